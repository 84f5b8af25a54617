import { publishableKey } from '../_shared/keys.ts'
import { staffOnly } from '../_shared/staffOnly.ts'

/** Deletes every sample member with all they have: `{}` → `{ success, message }` */
export default staffOnly(
  'admin',
  'Only admins can delete sample members.',
  async (_body, _member, env, authorization) => {
    // With the admin's own rights: the database knows whom they may delete, and notes who did it.
    const response = await fetch(`${env.SUPABASE_URL}/rest/v1/rpc/delete_sample_members`, {
      method: 'POST',
      headers: { apikey: publishableKey(env), authorization, 'content-type': 'application/json' },
      body: '{}',
    })
    const answer = await response.json()
    if (response.ok) return { success: true, message: `Sample members deleted: ${answer}.` }
    console.error('Sample members could not be deleted:', answer)
    return { success: false, message: 'The sample members could not be deleted.' }
  },
)
