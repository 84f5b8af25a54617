import { supabase } from '#/lib/supabase'
import { toUser, USER_COLUMNS } from '#/state/records'
import { useApp } from '#/state/store'

/** Reads again what the backend holds proven of the member: staff may have decided meanwhile. */
export async function refreshProofs() {
  const { currentUser } = useApp.getState()
  if (!currentUser) return
  const { data, error } = await supabase
    .from('accounts')
    .select(USER_COLUMNS)
    .eq('id', currentUser.id)
    .maybeSingle()
  if (error) console.error('Failed to read verifications:', error.code || error.message)
  else if (data && useApp.getState().currentUser?.id === data.id)
    useApp.setState({ currentUser: toUser(data) })
}
