/*
 * Draws a banner for the pending relationship requests in the store, or nothing while there are
 * none. The first request supplies the name and the picture; the others only add to the count. The
 * two touch areas are siblings, so a press on the face opens the sender's profile and a press on
 * the words opens the requests among the notifications.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { useProfilePicture } from '#/state/profiles/useProfilePicture'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { gradient } from '#/ui/gradient'
import { Icon } from '#/ui/Icon'
import { radius, shadow, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { mix, themedStyles, useTheme } from '#/ui/theme'

/** Somebody asks the member to be their partner. Their face leads to their profile, the rest to the answer. */
export function RequestInvitation() {
  const styles = useStyles()
  const { tones } = useTheme()
  const requests = useApp(state => state.relationshipRequests)
  // Nothing is sorted here: this is the newest request only as long as the store keeps the list in
  // that order. It is undefined for an empty list.
  const [newest] = requests
  // Stands before the early return because hooks must run in the same order on every render, hence
  // the "?." for an empty list.
  const picture = useProfilePicture(newest?.fromUserId)
  if (!newest) return null

  const { fromUserId, fromUserName } = newest
  // With three requests, the first from Ann, this is 2 and the heading begins "Ann and 2 more".
  // With one request it is 0, which counts as false: the name stands alone and the line below says
  // "request" in the singular.
  const others = requests.length - 1
  const who = others ? `${fromUserName} and ${others} more` : fromUserName
  return (
    <View style={styles.invitation}>
      <Touchable
        aria-label={`Profile of ${fromUserName}`}
        onPress={() => router.push(`/profile/${fromUserId}`)}
        style={styles.face}
      >
        <Avatar name={fromUserName} uri={picture} size={64} />
        <View style={styles.heart}>
          <Icon name="heart" size={15} color="#FFFFFF" />
        </View>
      </Touchable>
      <Touchable onPress={() => router.push('/(tabs)/notifications?view=requests')} style={styles.words}>
        <View style={styles.lines}>
          <Text variant="heading">{who} would like to make it official</Text>
          <Text variant="small" color="secondary">
            {`You have ${requests.length} pending relationship ${others ? 'requests' : 'request'}`}
          </Text>
        </View>
        <Icon name="chevron-forward" size={20} color={tones.danger.text} />
      </Touchable>
    </View>
  )
}

/**
 * The heart is positioned absolutely, so it takes no room in the face's layout, and its negative
 * offsets let it hang over the lower right corner.
 */
const useStyles = themedStyles(({ tones }) => ({
  invitation: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.l,
    padding: space.l,
    borderRadius: radius.xl,
    backgroundColor: tones.danger.tint,
    ...gradient(`120deg, ${tones.danger.tint} 0%, ${mix(tones.danger.tint, tones.primary.tint, 0.75)} 100%`),
    ...shadow.card,
  },
  face: { padding: 3, borderRadius: radius.round, backgroundColor: '#FFFFFF', ...shadow.card },
  heart: {
    position: 'absolute',
    right: -4,
    bottom: -2,
    width: 28,
    height: 28,
    borderRadius: radius.round,
    borderWidth: 2,
    borderColor: '#FFFFFF',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#D93025',
  },
  words: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s, borderRadius: radius.m },
  lines: { flex: 1, gap: 2 },
}))
