/*
 * Shows a waiting screen while a mailed link is followed, and an explanation if that fails. The
 * work is done by followAuthLink, which gets a way to replace the route; this screen learns of a
 * failure only through the shared link state, whose status 'error' swaps the view.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '#/ui/Button'
import { brandBlue } from '#/ui/brand'
import { EmptyState } from '#/ui/EmptyState'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Spinner } from '#/ui/Spinner'
import { useScreenTitle } from '#/ui/useScreenTitle'
import { resetAuthLinkState, useAuthLink } from './authLinkState'
import { followAuthLink } from './followAuthLink'

/** Where mailed account links arrive. */
export function AuthCallbackScreen() {
  const hasFailed = useAuthLink(({ status }) => status === 'error')

  useEffect(() => {
    // The state is shared beyond this screen, so it is reset before the new link is followed;
    // afterwards it would wipe out what followAuthLink had already reported. What followAuthLink
    // returns becomes the effect's cleanup.
    resetAuthLinkState()
    return followAuthLink(route => router.replace(route))
  }, [])

  return hasFailed ? <LinkExpired /> : <Waiting />
}

function Waiting() {
  useScreenTitle('Opening your link')
  return (
    <View role="main" style={styles.waiting}>
      <Spinner size="large" color="#FFFFFF" />
    </View>
  )
}

function LinkExpired() {
  // Both buttons lead here, since a new reset email is requested from the sign-in screen too.
  // Replacing the route keeps the used link out of the way back.
  const openSignIn = () => {
    resetAuthLinkState()
    router.replace('/auth?mode=signin')
  }
  return (
    <Screen title="Link expired or invalid" bare width="narrow">
      <EmptyState
        icon="unlink"
        tone="danger"
        title="Link expired or invalid"
        text="This link may have been used already or has expired. Request a new reset email from the sign-in screen."
        action={
          <View style={styles.buttons}>
            <Button title="Back to Sign In" onPress={openSignIn} />
            <Button title="Request new reset email" variant="tinted" onPress={openSignIn} />
          </View>
        }
      />
    </Screen>
  )
}

const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: brandBlue },
  buttons: { alignSelf: 'stretch', gap: space.m, marginTop: space.m },
})
