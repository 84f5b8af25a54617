import { create } from 'zustand'

/** Set while the signed-in member's own row could not be read, without which no screen can show anything. */
export const useStartFailure = create<{ retry: (() => void) | null }>(() => ({ retry: null }))
