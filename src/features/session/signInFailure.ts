/**
 * Turns whatever a failed sign-in or sign-up threw into a title and a sentence for the dialog. The
 * checks run from the particular to the general and the first that fits wins, so their order
 * matters.
 */
const SLOW =
  'We couldn’t complete sign-in right now. Please check your connection and try again. If you already verified your email recently, please wait 10-30 seconds first.'
const UNREACHABLE = 'We couldn’t reach the server. Please check your connection and try again in a moment.'
const UNKNOWN = 'Unable to sign you in right now. Please try again.'

/** What to tell somebody whose sign-in or sign-up failed. */
export function signInFailure(error: unknown): { title: string; message: string } {
  // Null and undefined can't be destructured, hence the empty object. Other values without these
  // fields simply give undefined.
  const { message, code } = (error ?? {}) as { message?: unknown; code?: unknown }
  const text = typeof message === 'string' ? message : ''

  if (text.includes('Invalid login credentials')) {
    return {
      title: 'Invalid credentials',
      message: 'Invalid email or password. Please check your credentials.',
    }
  }
  if (text.includes('already registered')) {
    return {
      title: 'Already registered',
      message:
        'There is an account with this email address. Please sign in. If you don’t know its password, choose "Forgot Password?" there.',
    }
  }
  if (text.includes('Email not confirmed')) {
    return { title: 'Email not verified', message: 'Please verify your email before signing in.' }
  }
  if (code === 'PGRST116') return { title: 'Sign-in failed', message: UNKNOWN }
  // Has to come before the network check: "Network request timed out" fits both and is told as
  // slow.
  if (/timed out|taking longer than usual/i.test(text)) {
    return { title: 'Sign-in is taking longer than usual', message: SLOW }
  }
  if (/network|fetch|timeout/i.test(text)) return { title: 'Connection issue', message: UNREACHABLE }
  // An unforeseen message is shown as it is; an empty one gives way to the general sentence.
  return { title: 'Sign-in failed', message: text || UNKNOWN }
}
