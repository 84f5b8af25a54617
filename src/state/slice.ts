import type { StateCreator } from 'zustand'
import type { AppState } from './store'

/** One family of the shared state: its held values, its actions, and nothing of the other families' insides. */
export type Slice<Family> = StateCreator<AppState, [], [], Family>

/** Whether a member is still the one signed in: an answer that comes after they left must change nothing. */
export const isSignedInNow = (get: () => AppState) => (memberId: string) =>
  get().currentUser?.id === memberId && !get().isSigningOut
