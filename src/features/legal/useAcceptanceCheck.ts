import { usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { checkUserLegalAcceptances, type LegalAcceptanceStatus } from '#/lib/legalAcceptance'
import { useAuth } from '#/state/session/useAuth'
import { useApp } from '#/state/store'

const ALL_CLEAR: LegalAcceptanceStatus = { hasAllRequired: true, missingDocuments: [], needsReAcceptance: [] }

/** Where the member has something else to do first, or is reading a document. */
export const isSkipped = (path: string) =>
  path.startsWith('/legal/') || /^\/(verify-email|reset-password)$/.test(path)

/** Keeps what is known of the member's acceptances current while something is open. */
export function useAcceptanceCheck(isReading: boolean) {
  const { user, profileHydrated, updateUser } = useAuth()
  const status = useApp(state => state.legalAcceptanceStatus)
  const setStatus = useApp(state => state.setLegalAcceptanceStatus)
  const path = usePathname()
  // An answer stands for the status that it replaced: it is no reason to ask again.
  const [origins] = useState(() => new WeakMap<LegalAcceptanceStatus, LegalAcceptanceStatus>())
  const origin = status && (origins.get(status) ?? status)

  const hasAccepted = user?.acceptedLegalDocs ?? false
  useEffect(() => {
    if (hasAccepted && status && !status.hasAllRequired) setStatus(ALL_CLEAR)
  }, [hasAccepted, status, setStatus])

  const memberId = user?.id
  const isDue = profileHydrated && user?.emailVerified && !hasAccepted && !isReading && !isSkipped(path)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new screen is a reason to look again
  useEffect(() => {
    if (!isDue || !memberId || !origin) return
    let isCurrent = true
    checkUserLegalAcceptances(memberId).then(answer => {
      if (!isCurrent) return
      origins.set(answer, origin)
      setStatus(answer)
      if (answer.hasAllRequired) updateUser({ acceptedLegalDocs: true })
    })
    return () => {
      isCurrent = false
    }
  }, [isDue, memberId, origin, path, origins, setStatus, updateUser])
}
