/*
 * Asks the server function to delete an account and turns whatever happens, be it no session, a
 * refusal, an unreadable answer or a network failure, into one result that callers test by
 * `success`.
 */
import { postToFunction } from './postToFunction'

type Deletion = { success: true; message: string; deletedUserId: string } | { success: false; error: string }

/** Deletes a member's account for good. Never throws. */
export async function adminDeleteUser(userId: string): Promise<Deletion> {
  try {
    const response = await postToFunction('admin-delete-user', { userId })
    if (!response) return { success: false, error: 'You must be logged in' }
    // A body that isn't JSON becomes null and then an empty object, so unpacking it can't throw. A
    // 502 with an HTML page ends as "HTTP 502".
    const { success, message, error, deletedUserId } = (await response.json().catch(() => null)) ?? {}
    // Both are needed: a 200 whose body lacks `success: true` is still a failure, and reads
    // "Delete failed" if it gives no reason.
    if (response.ok && success === true) {
      return { success, message: message || 'User permanently deleted', deletedUserId }
    }
    const otherwise = response.ok ? 'Delete failed' : `HTTP ${response.status}`
    return { success: false, error: error || message || otherwise }
  } catch (error) {
    console.error('adminDeleteUser error:', error)
    return { success: false, error: (error as Error).message || 'Failed to delete user' }
  }
}
