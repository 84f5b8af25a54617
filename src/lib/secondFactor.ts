import { create } from 'zustand'
import { endDialogs } from './dialogs'

/** Whether the backend waits for this session's two-factor code. Until it has one it answers nothing else. */
export const useSecondFactor = create(() => ({ isNeeded: false }))

let settledAt = 0

/** A refusal of a request that was sent before the code was given says nothing about now. */
export function expectCode(requestedAt: number) {
  if (requestedAt <= settledAt) return
  endDialogs()
  useSecondFactor.setState({ isNeeded: true })
}

/** The code was given, or nobody is signed in any more. */
export function expectNoCode() {
  settledAt = Date.now()
  useSecondFactor.setState({ isNeeded: false })
}
