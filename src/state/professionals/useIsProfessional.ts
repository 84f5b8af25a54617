import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

async function readApproval(userId: string) {
  const { data, error } = await supabase
    .from('professional_profiles')
    .select('id, approval_status')
    .match({ user_id: userId, approval_status: 'approved' })
    .maybeSingle()
  if (error) console.error('Error checking professional status:', error.message)
  return Boolean(data)
}

/** Undefined while it isn't known. Read again when the member's record changes. */
export function useIsProfessional({ enabled }: { enabled: boolean }) {
  const me = useApp(state => state.currentUser)
  const { data, isFetching } = useQuery({
    queryKey: ['is professional', me],
    queryFn: () => readApproval(me?.id ?? ''),
    enabled: enabled && me !== null,
    staleTime: 0,
    retry: false,
  })
  return isFetching ? undefined : data
}
