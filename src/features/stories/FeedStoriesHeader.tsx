/*
 * Renders the top of a feed: a row that looks like an input but opens the page for a new post, and
 * below it the stories bar. In the 'messenger' context the bar stands alone. The context is passed
 * on to the bar in both cases.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'
import { StatusStoriesBar } from './StatusStoriesBar'
import type { StripContext } from './storyFeed'

/** What stands over the posts: the way to write one, and the stories. */
export function FeedStoriesHeader({ context }: { context: StripContext }) {
  // Both hooks run before the early return below, because React needs the same hooks in the same
  // order on every render.
  const styles = useStyles()
  // May be missing: the avatar then gets '+' for a name and no picture. An empty full name gives
  // '+' too, as `||` is used and not `??`.
  const me = useApp(state => state.currentUser)
  if (context === 'messenger') return <StatusStoriesBar context={context} />
  return (
    <View style={styles.header}>
      <Touchable onPress={() => router.push('/post/create')} style={styles.row}>
        <Avatar name={me?.fullName || '+'} uri={me?.profilePicture} size={40} />
        <View style={styles.field}>
          <Text color="secondary">What's on your mind?</Text>
        </View>
      </Touchable>
      <StatusStoriesBar context={context} />
    </View>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  header: { gap: space.l },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  field: {
    flex: 1,
    minHeight: 40,
    justifyContent: 'center',
    paddingHorizontal: space.l,
    borderWidth: 1,
    borderColor: colors.border.light,
    borderRadius: radius.round,
    backgroundColor: tones.surface,
  },
}))
