/*
 * Decides from the signed-in user, the open route and the status in the store whether a member has
 * to be prompted, and mounts Prompt while that holds. Prompt keeps its own put-off state and
 * switches between sheet and banner. Completing writes a fresh status to the store, and one with
 * hasAllRequired set makes the prompt go away by itself.
 */
import { router, usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { alert } from '#/lib/dialogs'
import { checkUserLegalAcceptances, type LegalDocument } from '#/lib/legalAcceptance'
import { pause } from '#/lib/timing'
import { useAuth } from '#/state/session/useAuth'
import { useApp } from '#/state/store'
import { LegalAcceptanceModal } from './LegalAcceptanceModal'
import { LegalReminderBanner } from './LegalReminderBanner'
import { isSkipped, useAcceptanceCheck } from './useAcceptanceCheck'

const REMIND_AFTER_MS = 300_000
const BEFORE_CHECK_MS = 500
const BEFORE_OPENING_MS = 350

/** Asks members to accept what they must, over whatever screen is open. They may put it off; it comes back. */
export function LegalAcceptanceEnforcer() {
  const { user } = useAuth()
  const status = useApp(state => state.legalAcceptanceStatus)
  const path = usePathname()
  const [isReading, setIsReading] = useState(false)
  useAcceptanceCheck(isReading)

  // Once the document is open, its route says that it is being read.
  useEffect(() => {
    // Hands the hiding over: from here on isSkipped(path) alone decides whether the prompt shows.
    if (path.startsWith('/legal/')) setIsReading(false)
  }, [path])

  // Null without a status, otherwise the sum of both lists: 2 missing and 1 updated give 3. Null
  // and 0 both end in no prompt below.
  const listed = status && status.missingDocuments.length + status.needsReAcceptance.length
  const isNeeded =
    user?.emailVerified && !user.acceptedLegalDocs && path !== '/verify-email' && !status?.hasAllRequired
  if (!isNeeded || !listed) return null

  const read = async ({ slug }: LegalDocument) => {
    const name = slug?.trim()
    if (!name) {
      console.error('Document missing slug:', slug)
      return alert('This document cannot be opened right now. Please try again or contact support.')
    }
    // Hides the prompt without unmounting it, so its put-off state and timer outlast the reading.
    setIsReading(true)
    // The sheet goes first.
    await pause(BEFORE_OPENING_MS)
    // The slug is encoded so that a slash or question mark in it stays within one route segment.
    // The from parameter makes the page offer its way back to the sheet.
    router.push(`/legal/${encodeURIComponent(name)}?from=acceptance`)
  }
  return <Prompt {...status} isHidden={isReading || isSkipped(path)} onViewDocument={read} />
}

interface PromptProps {
  missingDocuments: LegalDocument[]
  needsReAcceptance: LegalDocument[]
  isHidden: boolean
  onViewDocument: (document: LegalDocument) => void
}

/** Lives for as long as something must be accepted: first the sheet, then a reminder, then the sheet again. */
function Prompt({ missingDocuments, needsReAcceptance, isHidden, onViewDocument }: PromptProps) {
  const { user, updateUser } = useAuth()
  const setStatus = useApp(state => state.setLegalAcceptanceStatus)
  const [isPutOff, setIsPutOff] = useState(false)

  useEffect(() => {
    if (!isPutOff) return
    // The third argument is what setIsPutOff receives after 300,000 ms, five minutes. Opening the
    // banner earlier clears the timer.
    const timer = setTimeout(setIsPutOff, REMIND_AFTER_MS, false)
    return () => clearTimeout(timer)
  }, [isPutOff])

  const complete = async () => {
    if (!user) return
    await pause(BEFORE_CHECK_MS)
    const status = await checkUserLegalAcceptances(user.id)
    // The account may have changed during the waits, so the store is asked for its present user; a
    // status read for one member must not be stored for another.
    if (useApp.getState().currentUser?.id !== user.id) return
    setStatus(status)
    if (status.hasAllRequired) updateUser({ acceptedLegalDocs: true })
  }

  // Stands after the hooks: a hidden prompt still runs its reminder timer.
  if (isHidden) return null
  if (isPutOff) {
    return (
      <LegalReminderBanner
        onOpen={() => setIsPutOff(false)}
        subtitle="Tap to review. We'll remind you again with a full prompt if needed."
      />
    )
  }
  return (
    <LegalAcceptanceModal
      visible
      missingDocuments={missingDocuments}
      needsReAcceptance={needsReAcceptance}
      onComplete={complete}
      onViewDocument={onViewDocument}
      onDismiss={() => setIsPutOff(true)}
    />
  )
}
