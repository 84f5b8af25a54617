import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'

/** Null when the member shows none, undefined while it isn't known. */
export const useProfilePicture = (userId: string | undefined) =>
  useQuery({
    queryKey: ['profile picture', userId],
    queryFn: async () => {
      const { data } = await supabase
        .from('users')
        .select('profile_picture')
        .eq('id', userId ?? '')
        .maybeSingle()
        .throwOnError()
      return data?.profile_picture ?? null
    },
    enabled: Boolean(userId),
  }).data
