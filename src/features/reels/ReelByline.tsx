/*
 * Shows the author of a reel with a follow button, and the reel's caption. Name and picture come
 * with the reel itself, while the follow state and the author's status are read from the store, so
 * they change without a new reel object. A press on the button goes through handleFollow, which
 * speaks up only on failure.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { alertFailure } from '#/state/alertFailure'
import { toggleFollow } from '#/state/profiles/toggleFollow'
import type { Reel } from '#/state/records'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'

async function handleFollow(authorId: string) {
  // toggleFollow reports failure by a falsy result, which would pass unnoticed if it weren't
  // checked here.
  if (!(await toggleFollow(authorId))) await alertFailure('Failed to update follow status')
}

/** Who made a reel. */
export function ReelByline({ reel }: { reel: Reel }) {
  const { userId, userName, userAvatar } = reel
  // With nobody signed in this compares undefined with the author's id and is false, so the follow
  // button is shown.
  const isOwn = useApp(state => state.currentUser?.id === userId)
  const isFollowing = useApp(state => state.isFollowing(userId))
  const status = useApp(state => state.userStatuses[userId]?.statusType)
  return (
    <View style={styles.author}>
      <Touchable role="link" onPress={() => router.push(`/profile/${userId}`)} style={styles.person}>
        <View style={styles.ring}>
          <Avatar uri={userAvatar} name={userName} size={44} status={status} />
        </View>
        <Text variant="strong" color="white" numberOfLines={1} style={styles.handle}>
          @{userName.replace(/\s/g, '').toLowerCase()}
        </Text>
      </Touchable>
      {!isOwn && (
        <Button
          title={isFollowing ? 'Unfollow' : 'Follow'}
          size="small"
          variant={isFollowing ? 'glass' : 'filled'}
          onPress={() => handleFollow(userId)}
          style={[styles.follow, isFollowing && styles.followed]}
        />
      )}
    </View>
  )
}

/**
 * Gives null for a missing or empty caption, because a bare empty string inside a View is an error
 * on native platforms.
 */
export const ReelCaption = ({ reel }: { reel: Reel }) =>
  reel.caption ? (
    <LinkifiedText numberOfLines={3} style={styles.caption} linkStyle={styles.link}>
      {reel.caption}
    </LinkifiedText>
  ) : null

const styles = StyleSheet.create({
  author: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  person: { flexDirection: 'row', alignItems: 'center', gap: space.s, flexShrink: 1, minHeight: TOUCH },
  ring: { borderRadius: radius.round, borderWidth: 2, borderColor: '#FFFFFF' },
  handle: { flexShrink: 1 },
  follow: { paddingHorizontal: space.m },
  followed: { borderWidth: 1, borderColor: '#FFFFFF99' },
  caption: { color: '#FFFFFF', fontSize: 15, lineHeight: 21 },
  link: { color: '#FFFFFF' },
})
