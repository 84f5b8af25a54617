import { isNetworkFailure, UNREACHABLE } from '#/lib/failure'
import { supabase } from '#/lib/supabase'
import { refreshProofs } from '#/state/verification/refreshProofs'

export type CodeType = 'phone' | 'email'

/**
 * The backend makes the code, sends it and keeps it to itself. Throws what the member should know. `isKnown` when the
 * newest message that arrived already has it.
 */
export async function requestCode(type: CodeType, destination: string) {
  const { data, error } = await supabase.functions.invoke<{
    success: boolean
    error?: string
    isKnown?: boolean
  }>('verification-code', { body: { type, destination } })
  if (error) {
    console.error('Failed to send verification code:', error.message)
    throw new Error(isNetworkFailure(error) ? UNREACHABLE : 'Failed to send verification code')
  }
  if (!data?.success) throw new Error(data?.error || 'Failed to send verification code')
  return { isKnown: data.isKnown === true }
}

/** Whether the code was right. The member's profile then says so, and has the proven number. */
export async function checkCode(type: CodeType, destination: string, code: string) {
  const { data: isRight, error } = await supabase.rpc('check_verification_code', {
    verification_type: type,
    destination,
    code,
  })
  if (error) {
    console.error('Verification failed:', error.code || error.message)
    throw new Error(isNetworkFailure(error) ? UNREACHABLE : 'Invalid or expired verification code')
  }
  if (isRight) await refreshProofs()
  return isRight
}
