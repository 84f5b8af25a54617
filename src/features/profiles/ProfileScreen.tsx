/*
 * Lays out the signed-in member's own page: the account card first, then relationship, stories and
 * menu. The current user is read from the store once and passed down, so the parts below can count
 * on having one. Until the store has a user, two grey blocks hold the place.
 */
import { StyleSheet, View } from 'react-native'
import { MyStories } from '#/features/stories/MyStories'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { Card } from '#/ui/Card'
import { Entrance } from '#/ui/Entrance'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Skeleton } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { AccountMenu } from './AccountMenu'
import { OwnRelationship } from './OwnRelationship'
import { ProfilePhoto } from './ProfilePhoto'
import type { PhotoPlace } from './useProfilePhoto'
import { VerificationBadges } from './VerificationBadges'

/** The member's own account. */
export function ProfileScreen() {
  const me = useApp(state => state.currentUser)
  // The guard narrows me to a User for everything below; without it the children would be given
  // null or undefined.
  if (!me) {
    return (
      <Screen title="Profile" tab>
        <Skeleton height={290} />
        <Skeleton height={330} />
      </Screen>
    )
  }
  return (
    <Screen title="Profile" tab>
      <Entrance rise={30}>
        <Account me={me} />
      </Entrance>
      <Entrance style={styles.rest}>
        <OwnRelationship me={me} />
        <MyStories />
        <AccountMenu me={me} />
      </Entrance>
    </Screen>
  )
}

/**
 * Tells useProfilePhoto where the picture goes and what to say afterwards. It sits outside the
 * component, so each render passes the same object.
 */
const place: PhotoPlace = {
  bucket: 'media',
  // A member id of 42 gives "profile_42_".
  name: memberId => `profile_${memberId}_`,
  updated: 'Profile picture updated!',
  failed: 'Failed to upload profile picture',
}

const Account = ({ me }: { me: User }) => (
  <Card style={styles.account}>
    <ProfilePhoto me={me} size={120} place={place} />
    <View style={styles.names}>
      <Text variant="title" level={2} align="center">
        {me.fullName}
      </Text>
      <Text color="secondary" align="center">
        {me.email}
      </Text>
      <Text color="secondary" align="center">
        {formatPhoneNumberForDisplay(me.phoneNumber)}
      </Text>
    </View>
    <VerificationBadges verifications={me.verifications} />
  </Card>
)

const styles = StyleSheet.create({
  account: { alignItems: 'center', gap: space.l, paddingVertical: space.xl },
  names: { alignSelf: 'stretch' },
  rest: { gap: space.l },
})
