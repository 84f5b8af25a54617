import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { sendVerificationEmail } from '#/lib/authApi'
import { supabase } from '#/lib/supabase'
import { useAuth } from '#/state/session/useAuth'

const LOOK_EVERY_MS = 3000

async function isConfirmed(userId: string) {
  const { data, error } = await supabase.from('profiles').select('is_verified').eq('id', userId).maybeSingle()
  if (error) {
    console.warn('Error checking email verification:', error.message)
    throw error
  }
  return data?.is_verified ?? false
}

/**
 * Looks whether the member has opened the mailed link, wherever that was, until they have. Their first look finds
 * out whether a mail is needed at all; if so, one is sent unless there was one lately.
 */
export function useConfirmedAddress() {
  const { user, session, refreshSession } = useAuth()
  const userId = user?.id
  const look = useQuery({
    queryKey: ['address confirmed', userId],
    queryFn: () => isConfirmed(userId ?? ''),
    enabled: Boolean(userId),
    retry: false,
    staleTime: 0,
    gcTime: 0,
    refetchInterval: LOOK_EVERY_MS,
  })
  const confirmed = look.data === true

  // With its flags read again, the session leads the member on; a failed refresh is tried again after the next look.
  // biome-ignore lint/correctness/useExhaustiveDependencies: every look that finds it confirmed counts
  useEffect(() => {
    if (confirmed) void refreshSession()
  }, [confirmed, look.dataUpdatedAt])

  const needsMail = look.isFetched && !confirmed
  // biome-ignore lint/correctness/useExhaustiveDependencies: a renewed session is no reason for another mail
  useEffect(() => {
    if (needsMail && user?.email) {
      void sendVerificationEmail(session?.access_token, user.email, { automatic: true })
    }
  }, [needsMail, user?.email])

  return { confirmed, isLooking: Boolean(userId) && !look.isFetched, lookAgain: look.refetch }
}
