/*
 * Shows the member's own dating photos in a strip that scrolls sideways, with a button on each to
 * remove it and a tile to add another while there is room. The list comes from useOwnDatingProfile
 * and is not copied here: adding goes from the picker through the upload to addDatingPhoto,
 * removing calls deleteDatingPhoto, and the strip follows the query's data. Local state says only
 * which of the two is under way, so that controls can be disabled meanwhile.
 */
import { useState } from 'react'
import { ScrollView, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { pickMedia, uploadMedia } from '#/lib/media'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { addDatingPhoto, deleteDatingPhoto, useOwnDatingProfile } from './datingProfiles'

/**
 * At this number the add tile disappears. The Photos card in ProfileSetupScreen names the same
 * limit in its subtitle, so the two have to change together.
 */
const MOST_PHOTOS = 9

/** The member's own photos. What is added or removed here is stored at once. */
export function PhotoStrip() {
  const styles = useStyles()
  const { tones } = useTheme()
  const { data: profile } = useOwnDatingProfile()
  // While the profile loads, or where there is none, the strip is just the add tile.
  const photos = profile?.photos ?? []
  const [isAdding, setAdding] = useState(false)
  // The id of the photo being deleted, or null. An id here disables the remove buttons of all
  // photos, so deletions started from this strip run one at a time.
  const [removing, setRemoving] = useState<string | null>(null)

  const add = async () => {
    // Read at the moment of the press and not subscribed to, since the id is needed only for the
    // upload path.
    const me = useApp.getState().currentUser
    if (!me) return
    setAdding(true)
    try {
      const photo = await pickMedia({
        crop: [4, 5],
        refusedTitle: 'Permission needed',
        refused: 'Please grant camera roll permissions',
      })
      // Without a photo the attempt ends quietly, with no upload and no message.
      if (photo) {
        // The time in milliseconds and a random tail make a clash of names in the member's folder
        // unlikely. slice(6) drops '0.' and four more characters: '0.k3f9x2ab' leaves 'x2ab'.
        const name = `${Date.now()}_${Math.random().toString(36).slice(6)}.${photo.extension}`
        // The upload comes first, because its result is what addDatingPhoto takes. The success
        // message waits for both.
        await addDatingPhoto(await uploadMedia(photo, { bucket: 'media', path: `dating/${me.id}/${name}` }))
        alert('Success', 'Photo uploaded successfully!')
      }
    } catch (error) {
      console.warn('A dating photo could not be added:', (error as Error).message)
      alert('Upload Error', reasonOf(error, 'Failed to upload photo. Please try again.'))
    }
    // Reached after success, failure and an empty pick alike, as the catch does not throw again.
    setAdding(false)
  }

  const remove = async (id: string) => {
    setRemoving(id)
    try {
      await deleteDatingPhoto(id)
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to delete photo'))
    }
    setRemoving(null)
  }

  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.strip}>
      {photos.map(({ id, photo_url, is_primary }, index) => (
        <View key={id} style={styles.tile}>
          <Photo uri={photo_url} label={`Photo ${index + 1}`} style={styles.photo} />
          {is_primary && (
            <View style={styles.primary}>
              <Badge title="Primary" tone="primary" />
            </View>
          )}
          <IconButton
            icon="close"
            label={`Remove photo ${index + 1}`}
            size={18}
            color="#FFFFFF"
            disabled={removing !== null}
            onPress={() => remove(id)}
            style={styles.remove}
          />
        </View>
      ))}
      {photos.length < MOST_PHOTOS && (
        <Touchable
          aria-label="Add photo"
          aria-busy={isAdding}
          disabled={isAdding}
          onPress={add}
          style={[styles.tile, styles.add]}
          activeStyle={{ backgroundColor: tones.primary.tint }}
        >
          {isAdding ? (
            <Spinner color={tones.primary.fill} />
          ) : (
            <Icon name="add" size={34} color={tones.primary.text} />
          )}
          <Text variant="label" color="on-primary">
            Add photo
          </Text>
        </Touchable>
      )}
    </ScrollView>
  )
}

const useStyles = themedStyles(({ tones }) => ({
  strip: { gap: space.m },
  tile: { width: 128, height: 160 },
  photo: { width: '100%', height: '100%', borderRadius: radius.l },
  primary: { position: 'absolute', top: space.s, left: space.s },
  remove: {
    position: 'absolute',
    top: 0,
    right: 0,
    backgroundColor: '#000000A6',
    transform: [{ scale: 0.8 }],
  },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    borderRadius: radius.l,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: tones.control,
  },
}))
