/*
 * Tells that the path has no screen and offers two ways on, to sign-in and to the home path. It
 * reads neither the session nor the path, so visitors and members see the same two links, handed
 * to the empty state together as its one action.
 */
import { Link } from 'expo-router'
import { View } from 'react-native'
import { EmptyState } from '#/ui/EmptyState'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'

/** A path that leads nowhere. */
export function NotFoundScreen() {
  return (
    <Screen title="Page not found">
      <EmptyState
        icon="compass-outline"
        title="This page doesn't exist."
        text="The link may be invalid or expired."
        action={
          <View style={{ gap: space.l, marginTop: space.s, alignItems: 'center' }}>
            <Link href="/auth">
              <Text variant="strong" color="on-primary">
                Go to Sign In
              </Text>
            </Link>
            <Link href="/">
              <Text variant="strong" color="on-primary">
                Go to home
              </Text>
            </Link>
          </View>
        }
      />
    </Screen>
  )
}
