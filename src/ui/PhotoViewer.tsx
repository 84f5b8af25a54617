/*
 * Opens a set of photos in a `Viewer` and lays a small pager over them. `PhotoPages` holds the
 * current place and hands it to the function given as its children, along with `show`, which
 * scrolls to another place. The pager therefore follows swipes as well as its own buttons.
 */
import { StyleSheet, View } from 'react-native'
import { IconButton } from './IconButton'
import { radius, space } from './metrics'
import { PhotoPages } from './PhotoPages'
import { Text } from './Text'
import { useInsets } from './useInsets'
import { Viewer } from './Viewer'

interface Props {
  photos: readonly string[]
  /** Which of them shows first. */
  start?: number
  /** What they belong to, for screen readers. */
  label: string
  onClose: () => void
}

/** Photos in full, over the screen. */
export function PhotoViewer({ photos, start = 0, label, onClose }: Props) {
  const insets = useInsets()
  // Places count from 0 and the text from 1, so place 0 of three photos reads "1 / 3". The buttons
  // are disabled at both ends, which keeps `show` from being asked for -1 or 3. With one photo or
  // none there is no pager.
  return (
    <Viewer label={label} onClose={onClose}>
      <PhotoPages photos={photos} start={start} label={label}>
        {(place, show) =>
          photos.length > 1 && (
            <View style={[styles.pager, { bottom: insets.bottom + space.l }]}>
              <IconButton
                icon="chevron-back"
                label="Previous"
                color="#FFFFFF"
                disabled={place === 0}
                onPress={() => show(place - 1)}
              />
              <Text variant="label" color="white">
                {place + 1} / {photos.length}
              </Text>
              <IconButton
                icon="chevron-forward"
                label="Next"
                color="#FFFFFF"
                disabled={place === photos.length - 1}
                onPress={() => show(place + 1)}
              />
            </View>
          )
        }
      </PhotoPages>
    </Viewer>
  )
}

const styles = StyleSheet.create({
  pager: {
    position: 'absolute',
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    borderRadius: radius.round,
    backgroundColor: '#000000A6',
  },
})
