/*
 * Shows the member's picture with a camera mark and lets a press replace it. The upload itself,
 * and the flag that says it is running, come from useProfilePhoto, which is told through place
 * where the picture goes. During an upload a dimmed spinner covers the picture and presses are
 * disabled, so a second upload can't start from here.
 */
import { StyleSheet, View } from 'react-native'
import type { User } from '#/state/records'
import { Avatar } from '#/ui/Avatar'
import { Icon } from '#/ui/Icon'
import { radius } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import { type PhotoPlace, useProfilePhoto } from './useProfilePhoto'

interface Props {
  me: User
  size: number
  place: PhotoPlace
}

/** The member's own picture: a press changes it. */
export function ProfilePhoto({ me, size, place }: Props) {
  const { tones } = useTheme()
  const { isUploading, uploadProfilePicture } = useProfilePhoto(me, place)
  // The order matters: the transparent pressable comes last and fills the whole box, so it lies
  // over the avatar, the spinner and the camera mark and catches presses on each.
  return (
    <View>
      <Avatar name={me.fullName} uri={me.profilePicture} size={size} />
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
  )
}

const styles = StyleSheet.create({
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
})
