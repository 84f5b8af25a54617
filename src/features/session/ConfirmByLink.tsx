import { useQuery } from '@tanstack/react-query'
import { router } from 'expo-router'
import { useEffect } from 'react'
import { View } from 'react-native'
import { verifyEmailToken } from '#/lib/authApi'
import { UNREACHABLE } from '#/lib/failure'
import { useSession } from '#/state/session/session'
import { useAuth } from '#/state/session/useAuth'
import { Button } from '#/ui/Button'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { space } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { AccountScreen } from './AccountScreen'
import { EmailVerified } from './EmailVerified'

export function ConfirmByLink({ token }: { token: string }) {
  const { authReady, refreshSession } = useAuth()
  // Kept, since a link works once.
  const { data, refetch } = useQuery({
    queryKey: ['confirm address', token],
    queryFn: () => verifyEmailToken(token),
    staleTime: Number.POSITIVE_INFINITY,
  })
  const confirmed = data?.ok

  // The refreshed session leads a member on. On a device where nobody is signed in, that comes first.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once is enough
  useEffect(() => {
    if (!confirmed || !authReady) return
    refreshSession().then(() => {
      if (!useSession.getState().session) router.replace('/auth?mode=signin&verified=1')
    })
  }, [confirmed, authReady])

  if (confirmed) return <EmailVerified />
  return (
    <AccountScreen title="Verify Your Email">
      {!data ? (
        <View role="status" style={{ alignItems: 'center', gap: space.l }}>
          <Spinner size="large" />
          <Text>Verifying your email…</Text>
        </View>
      ) : data.error === UNREACHABLE ? (
        <ErrorState text={UNREACHABLE} onRetry={refetch} />
      ) : (
        <EmptyState
          icon="unlink"
          tone="danger"
          title="Link invalid or expired"
          text="This verification link is no longer valid. Request a new one from the app or sign in again."
          action={<Button title="Back to Sign In" onPress={() => router.replace('/auth?mode=signin')} />}
        />
      )}
    </AccountScreen>
  )
}
