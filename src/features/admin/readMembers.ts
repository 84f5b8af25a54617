import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'

/** Names and addresses, for lists that are useful without them too: a failure is only logged. */
export const readMembers = (ids: (string | null)[]) =>
  attempt('Failed to load members:', [], async () => {
    const known = [...new Set(ids)].filter(id => id !== null)
    if (!known.length) return []
    const { data } = await supabase
      .from('member_addresses')
      .select('id, full_name, email')
      .in('id', known)
      .throwOnError()
    return data
  })
