/*
 * Shows one of two faces, depending on whether there is a `uri`: a dashed button that asks for a
 * photo, or the photo itself with an optional button to remove it. Picking, uploading and storing
 * are the owner's work, reported back through `uri` and `busy`. Since `onPick` is wired to the
 * empty face only, a photo is replaced by removing it first.
 */
import { View } from 'react-native'
import { Icon } from './Icon'
import { IconButton } from './IconButton'
import type { IconName } from './iconProps'
import { radius, space } from './metrics'
import { Photo } from './Photo'
import { Spinner } from './Spinner'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { themedStyles, useTheme } from './theme'

interface Props {
  /** What the button says while there is no photo: "Upload Face Photo". */
  title: string
  hint?: string
  icon?: IconName
  /** The photo shown: a stored address, or one just picked. */
  uri: string | null | undefined
  /** Picks one, with `pickMedia` or `takeMedia`, and keeps it. */
  onPick: () => void
  onRemove?: () => void
  /** While it is uploaded. */
  busy?: boolean
  /** Width by height. */
  ratio?: number
}

/** Asks for one photo and shows the one that was given. */
export function PhotoField({
  title,
  hint,
  icon = 'camera-outline',
  uri,
  onPick,
  onRemove,
  busy = false,
  ratio = 1,
}: Props) {
  const styles = useStyles()
  const { tones } = useTheme()

  // Null, undefined and an empty string all lead to the empty face.
  if (uri) {
    // While busy, a spinner on a dark veil covers the photo and the remove button is gone, so a
    // photo can't be removed in the middle of its upload.
    return (
      <View style={[styles.frame, { aspectRatio: ratio }]}>
        <Photo uri={uri} label={title} style={styles.photo} />
        {busy && <Spinner size="large" color="#FFFFFF" style={styles.busy} />}
        {onRemove && !busy && (
          <IconButton
            icon="close"
            label="Remove photo"
            color="#FFFFFF"
            onPress={onRemove}
            style={styles.remove}
          />
        )}
      </View>
    )
  }
  // Disabled while busy, so a second pick can't start before the first has ended.
  return (
    <Touchable
      aria-busy={busy}
      disabled={busy}
      onPress={onPick}
      style={styles.empty}
      activeStyle={{ backgroundColor: tones.primary.tint }}
    >
      {busy ? (
        <Spinner color={tones.primary.fill} />
      ) : (
        <Icon name={icon} size={32} color={tones.primary.text} />
      )}
      <Text variant="strong" color="on-primary" align="center">
        {title}
      </Text>
      {hint && (
        <Text variant="small" color="secondary" align="center">
          {hint}
        </Text>
      )}
    </Touchable>
  )
}

/**
 * The frame is at most 320 wide and gets its height from the ratio: 320 by 320 for 1, 320 by 160
 * for 2. The photo and the veil share a corner radius, or the veil would show at the corners.
 */
const useStyles = themedStyles(({ tones }) => ({
  frame: { width: '100%', maxWidth: 320, alignSelf: 'center' },
  photo: { width: '100%', height: '100%', borderRadius: radius.l },
  busy: { position: 'absolute', inset: 0, borderRadius: radius.l, backgroundColor: '#00000066' },
  remove: { position: 'absolute', top: space.s, right: space.s, backgroundColor: '#000000A6' },
  empty: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    minHeight: 148,
    padding: space.xl,
    borderRadius: radius.l,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: tones.control,
    backgroundColor: tones.surface,
  },
}))
