/*
 * Keeps the progress of an account link in a small store, which components can watch through the
 * hook and other code can read and set through plain functions.
 */
import { create } from 'zustand'

type Intent = 'recovery' | 'verify'

const idle = {
  status: 'idle' as 'idle' | 'processing' | 'success' | 'error',
  intent: null as Intent | null,
  error: null as string | null,
}

/** How far the last account link has come. */
export const useAuthLink = create(() => idle)

export const getAuthLinkStatus = () => useAuthLink.getState().status
export const getAuthLinkIntent = () => useAuthLink.getState().intent
export const getAuthLinkError = () => useAuthLink.getState().error

export const setAuthLinkProcessing = (intent: Intent) =>
  useAuthLink.setState({ status: 'processing', intent, error: null })
/**
 * setState merges, so the intent given at the start is still there after success or an error.
 */
export const setAuthLinkSuccess = () => useAuthLink.setState({ status: 'success', error: null })
export const setAuthLinkError = (error: string) => useAuthLink.setState({ status: 'error', error })
export const resetAuthLinkState = () => useAuthLink.setState(idle)
