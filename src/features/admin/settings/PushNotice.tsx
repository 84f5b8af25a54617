import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { Notice } from '#/ui/Notice'

/** Shows only while pushes can't be sent for want of a setting: nothing else would tell. */
export function PushNotice() {
  const { data: missing = [] } = useQuery({
    queryKey: ['staff', 'missing push settings'],
    queryFn: async () => (await supabase.rpc('missing_push_settings').throwOnError()).data,
    staleTime: 0,
  })
  if (!missing.length) return null
  return (
    <Notice tone="warning" title="Push notifications can't be sent">
      {`Missing in the table private.settings of the database: ${missing.join(' and ')}. docs/deployment.md says what to enter.`}
    </Notice>
  )
}
