import { StyleSheet, View } from 'react-native'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Card } from '#/ui/Card'
import { Entrance } from '#/ui/Entrance'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import { AccountMenu } from './AccountMenu'
import { OwnRelationship } from './OwnRelationship'
import { useProfilePhoto } from './useProfilePhoto'
import { VerificationBadges } from './VerificationBadges'

/** The member's own account. */
export function ProfileScreen() {
  const me = useApp(state => state.currentUser)
  if (!me) return null
  return (
    <Screen title="Profile" tab>
      <Entrance rise={30}>
        <Account me={me} />
      </Entrance>
      <Entrance style={styles.rest}>
        <OwnRelationship me={me} />
        <AccountMenu me={me} />
      </Entrance>
    </Screen>
  )
}

function Account({ me }: { me: User }) {
  const { tones } = useTheme()
  const { isUploading, uploadProfilePicture } = useProfilePhoto(me)
  return (
    <Card style={styles.account}>
      <View>
        <Avatar name={me.fullName} uri={me.profilePicture} size={120} />
        {isUploading && <Spinner color="#FFFFFF" style={styles.busy} />}
        <View style={[styles.camera, { backgroundColor: tones.primary.fill, borderColor: tones.surface }]}>
          <Icon name="camera" size={18} color="#FFFFFF" />
        </View>
        <Touchable
          aria-label="Change profile picture"
          aria-busy={isUploading}
          disabled={isUploading}
          onPress={uploadProfilePicture}
          style={styles.photo}
        />
      </View>
      <View>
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
}

const styles = StyleSheet.create({
  account: { alignItems: 'center', gap: space.l, paddingVertical: space.xl },
  photo: { position: 'absolute', inset: 0, borderRadius: radius.round },
  busy: { position: 'absolute', inset: 0, borderRadius: radius.round, backgroundColor: '#00000080' },
  camera: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 3,
    borderRadius: radius.round,
  },
  rest: { gap: space.l },
})
