import { publishableKey } from '../_shared/keys.ts'
import { staffOnly } from '../_shared/staffOnly.ts'

/**
 * Deletes a member's account for good: `{ userId }` → `{ success, message, deletedUserId, error? }`. The database
 * decides by the caller's own session, and refuses equals and the assistant.
 */
export default staffOnly(
  'super_admin',
  'Only super admins can delete accounts.',
  async ({ userId }, _caller, env, authorization) => {
    const response = await fetch(`${env.SUPABASE_URL}/rest/v1/rpc/delete_member`, {
      method: 'POST',
      headers: { apikey: publishableKey(env), authorization, 'content-type': 'application/json' },
      body: JSON.stringify({ member: userId }),
    })
    if (response.ok) return { success: true, message: 'User permanently deleted', deletedUserId: userId }
    const { message } = await response.json().catch(() => ({}))
    return { success: false, error: message ?? 'Delete failed' }
  },
)
