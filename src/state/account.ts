import type { LegalAcceptanceStatus } from '#/lib/legalAcceptance'
import type { User } from './records'
import type { Slice } from './slice'

const held = {
  currentUser: null as User | null,
  /** True while somebody is signed in whose row is not here yet. */
  isLoading: true,
  /** Set first of all at sign-out: what still arrives for the member is ignored from then on. */
  isSigningOut: false,
  /** Null while unknown. */
  hasCompletedOnboarding: null as boolean | null,
  legalAcceptanceStatus: null as LegalAcceptanceStatus | null,
  isPasswordRecoveryFlow: false,
  certificates: [] as never[],
  anniversaries: [] as never[],
}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type AccountSlice = typeof held & Actions

export const accountSlice: Slice<AccountSlice> = () => ({ ...held })

type CleanUp = () => unknown
const cleanUps = new Set<CleanUp>()

/**
 * For what lives outside the store: channels and timers opened for a member. Each clean-up runs once, when that
 * member signs out or another one comes. Returns a function that takes the clean-up back.
 */
export function whenMemberLeaves(cleanUp: CleanUp) {
  cleanUps.add(cleanUp)
  return () => {
    cleanUps.delete(cleanUp)
  }
}
