/*
 * Handles an opened verification link: it sends the token as soon as the session is known and
 * shows whatever the answer calls for. That answer lives in the query cache under the token. Where
 * the backend asks whose account it is, the reply is written to the same entry, so a "yes" goes on
 * like a direct confirmation. Once confirmed, the session is refreshed, and a device where nobody
 * is signed in is led to the sign-in page.
 */
import { useQuery } from '@tanstack/react-query'
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { answerVerification, verifyEmailToken } from '#/lib/authApi'
import { alert } from '#/lib/dialogs'
import { UNREACHABLE } from '#/lib/failure'
import { queryClient } from '#/lib/queryClient'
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
  const { authReady, accessToken, refreshSession } = useAuth()
  const queryKey = ['confirm address', token]
  // It waits for authReady so that the access token, if there is one, goes along. The endless
  // staleTime keeps the library from sending the token again by itself while the answer is cached.
  const { data, refetch } = useQuery({
    queryKey,
    queryFn: () => verifyEmailToken(token, accessToken),
    enabled: authReady,
    staleTime: Number.POSITIVE_INFINITY,
  })
  const [isRemoved, setRemoved] = useState(false)
  const answer = async (isOwn: boolean) => {
    const result = await answerVerification(token, isOwn)
    // A failed reply lands here too, for "yes" and "no" alike, and the branches below read it like
    // an answer to the link itself.
    if (result.ok && !isOwn) setRemoved(true)
    else queryClient.setQueryData(queryKey, result)
  }
  const confirmed = data?.ok

  // The refreshed session leads a member on. On a device where nobody is signed in, that comes first.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once is enough
  useEffect(() => {
    if (!confirmed || !authReady) return
    refreshSession().then(() => {
      // Read from the store, because the values of this render date from before the refresh.
      if (useSession.getState().session) return
      router.replace('/auth?mode=signin&verified=1')
      alert('Email Verified!', 'Sign in here, or go on where you signed up.')
    })
  }, [confirmed, authReady])

  // The order matters. After a successful "no" the cached answer still holds the question, so the
  // removal has to be looked at first, or the question would come back.
  if (confirmed) return <EmailVerified />
  if (isRemoved) return <AccountRemoved />
  if (data?.ask) return <WhoseAccount onAnswer={answer} />
  // Having no data covers the wait for the session as well. Only an unreachable backend offers
  // another try; other errors count as a dead link.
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

/** Anybody can sign up with somebody else's address. */
function WhoseAccount({ onAnswer }: { onAnswer: (isOwn: boolean) => Promise<void> }) {
  // Undefined while no reply is under way, otherwise the reply being sent. It blocks both buttons
  // and puts the spinner on the pressed one.
  const [answering, setAnswering] = useState<boolean>()
  const answer = (isOwn: boolean) => {
    setAnswering(isOwn)
    onAnswer(isOwn).finally(() => setAnswering(undefined))
  }
  const isBusy = answering !== undefined
  return (
    <AccountScreen title="Verify Your Email">
      <EmptyState
        icon="mail-outline"
        title="Did you sign up for Tethervow?"
        text="An account was made with this address on another device. Confirm it only if that was you."
        action={
          <View style={{ alignSelf: 'stretch', gap: space.m, marginTop: space.m }}>
            <Button
              title="Yes, that was me"
              loading={answering === true}
              disabled={isBusy}
              onPress={() => answer(true)}
            />
            <Button
              title="No, that wasn't me"
              variant="tinted"
              loading={answering === false}
              disabled={isBusy}
              onPress={() => answer(false)}
            />
          </View>
        }
      />
    </AccountScreen>
  )
}

const AccountRemoved = () => (
  <AccountScreen title="Account removed">
    <EmptyState
      icon="shield-checkmark-outline"
      tone="success"
      title="Account removed"
      text="Nobody uses your address on Tethervow now. You can sign up with it whenever you like."
      action={<Button title="Back to Start" onPress={() => router.replace('/')} />}
    />
  </AccountScreen>
)
