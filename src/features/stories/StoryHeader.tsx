/*
 * Draws the line above an open story: whose it is, its age and the button to leave. The owner also
 * sees why the story is past, how many have viewed it, and a menu. The viewers and the menu are
 * opened through the player, which also says whether the story is the reader's own. The view count
 * comes from a query keyed by story, so all users of the hook share one cached answer.
 */
import { useQuery } from '@tanstack/react-query'
import { StyleSheet, View } from 'react-native'
import { ago, monthAndDay } from '#/lib/dates'
import { Avatar } from '#/ui/Avatar'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { type Status, type StatusRecord, viewers, whyPast } from './story'
import { getStatusViewCount } from './storyActions'
import type { StoryPlayer } from './useStoryPlayer'

/** "5m", "3h", "6d"; after a week "Mar 5". */
export const storyTime = (time: string, suffix = '', now = Date.now()) =>
  ago(time, now, (count, unit) => `${count}${unit[0]}${suffix}`, monthAndDay)

/** How many have seen a story, for its owner. */
export const useViewCount = ({ id }: Status, isOwn: boolean) =>
  useQuery({
    queryKey: ['stories', 'views', id],
    // Asked for the owner alone. An answer counts as stale at once, so a new mount shows the
    // cached number and fetches again.
    queryFn: () => getStatusViewCount(id),
    enabled: isOwn,
    staleTime: 0,
  })

/** Whose story it is, and the way out. */
export function StoryHeader({ story, player }: { story: StatusRecord; player: StoryPlayer }) {
  const { isOwn } = player
  // Zero while the count loads, if it fails, and for readers who don't own the story. In each case
  // the button for viewers is left out.
  const { data: count = 0 } = useViewCount(story, isOwn)
  const name = story.user?.full_name || 'User'
  // False for other readers, so the reason is shown to the owner alone.
  const past = isOwn && whyPast(story)
  // The archive link appears just when the player supplies a handler for it.
  return (
    <View style={styles.row}>
      <Avatar name={name} uri={story.user?.profile_picture} size={32} />
      <View style={styles.names}>
        <Text variant="label" color="white" numberOfLines={1} style={styles.shaded}>
          {name}
        </Text>
        <View style={styles.facts}>
          <Text variant="caption" color="white" style={styles.shaded}>
            {storyTime(story.created_at)}
          </Text>
          {past && (
            <Text variant="caption" color="white" style={styles.shaded}>
              · {past}
            </Text>
          )}
          {count > 0 && (
            <Touchable onPress={() => player.open('viewers')} hitSlop={12}>
              <Text variant="caption" color="white" style={styles.shaded}>
                · {viewers(count)}
              </Text>
            </Touchable>
          )}
          {player.openPast && (
            <Touchable onPress={player.openPast} hitSlop={12}>
              <Text variant="caption" color="white" style={styles.shaded}>
                · Archive
              </Text>
            </Touchable>
          )}
        </View>
      </View>
      {isOwn && (
        <IconButton
          icon="ellipsis-horizontal"
          label="More"
          color="#FFFFFF"
          onPress={() => player.open('menu')}
        />
      )}
      <IconButton icon="close" label="Close" color="#FFFFFF" onPress={goBack} />
    </View>
  )
}

/**
 * The row and the names let touches on their empty parts fall through to whatever lies beneath,
 * while their buttons still respond.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s, pointerEvents: 'box-none' },
  names: { flex: 1, pointerEvents: 'box-none' },
  facts: { flexDirection: 'row', gap: space.xs },
  shaded: { textShadowColor: '#000000A6', textShadowOffset: { width: 0, height: 1 }, textShadowRadius: 3 },
})
