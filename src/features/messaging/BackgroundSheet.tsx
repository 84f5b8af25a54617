/*
 * Lets the member put a color or a picture behind one conversation. A color is saved as soon as it
 * is pressed, while a picture with its overlay and opacity is first tried out in a preview and
 * saved by the footer button. What is shown is the stored background with the member's unsaved
 * changes laid over it. Either way of saving goes through the store's `setChatBackground`, then
 * reloads the background and closes the sheet.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import type { Media } from '#/lib/media'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { radius, space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'
import { pickPicture, uploadImage } from './attachments'
import { backgroundColors, overlayColors } from './backgroundColors'
import { type Background, ChatGround } from './ChatGround'
import { reloadChatBackground } from './chatData'
import { OpacityControl } from './OpacityControl'

interface Props {
  conversationId: string
  background: Background | null | undefined
  visible: boolean
  onClose: () => void
}

interface Choice {
  /** Just picked, or the address of one that was stored before. */
  picture: Media | string
  /**
   * In tenths, as `ChatGround` divides it by 10: 4 covers the picture with the overlay at 0.4.
   */
  opacity: number
  overlay: string
}

/**
 * A color, or no background at all, gives an empty object, so the defaults of the merge apply. The
 * fallbacks for null here are the same as those defaults.
 */
const stored = (background: Props['background']): Partial<Choice> =>
  background?.background_type === 'image'
    ? {
        picture: background.background_value,
        opacity: background.opacity ?? 0,
        overlay: background.overlay_color ?? '#000000',
      }
    : {}

/** Keep it rendered: what was picked and not applied is still there when the sheet opens again. */
export function BackgroundSheet({ conversationId, background, visible, onClose }: Props) {
  const styles = useStyles()
  // Holds just what the member has changed. Anything absent is taken from the stored background.
  const [choice, setChoice] = useState<Partial<Choice>>({})
  const [saving, setSaving] = useState(false)
  // Later spreads win. With a stored picture at opacity 4 and a choice of `{ opacity: 7 }`, the
  // stored picture is shown at 7. The defaults count when neither side has a value.
  const { picture, opacity = 0, overlay = '#000000' } = { ...stored(background), ...choice }
  const { setChatBackground } = useApp.getState()

  // Once the color is stored, `stored` no longer yields a picture. The merged values are therefore
  // copied into `choice` before the reload, or the picture and its settings would vanish from the
  // sheet.
  const handleColor = async (color: string) => {
    if (!(await setChatBackground(conversationId, 'color', color))) return
    // The picture can still be gone back to.
    if (picture) setChoice({ picture, opacity, overlay })
    await reloadChatBackground(conversationId)
    onClose()
  }

  const handlePickBackgroundImage = async () => {
    const media = await pickPicture()
    // A picker closed without a picture changes nothing. A new picture keeps the overlay and
    // opacity shown so far.
    if (media) setChoice({ ...choice, picture: media })
  }

  const apply = async () => {
    if (!picture) return
    const failed = 'Failed to upload background image. Please try again.'
    // A string is the address of a picture stored earlier, so changing just its overlay or opacity
    // uploads nothing. The wording for a failure goes along to `uploadImage`; without an address,
    // this function simply stops.
    const address = typeof picture === 'string' ? picture : await uploadImage(conversationId, picture, failed)
    if (!address) return
    if (!(await setChatBackground(conversationId, 'image', address, opacity, overlay))) {
      alert('Error', 'Failed to save background. Please try again.')
      // The sheet stays open and `choice` is kept, so the member can apply it again.
      return
    }
    await reloadChatBackground(conversationId)
    // Comes after the reload: dropped sooner, the merge would fall back to the background stored
    // before and the preview would jump to it.
    setChoice({})
    onClose()
    alert('Success', 'Background saved! It will be available on all your devices.')
  }

  // Wraps `apply` so that its early returns also lead to lowering the flag. Meanwhile the
  // swatches, the picker and the opacity control are locked.
  const handleApply = async () => {
    setSaving(true)
    await apply()
    setSaving(false)
  }

  return (
    <Sheet
      visible={visible}
      title="Chat Background"
      onClose={onClose}
      busy={saving}
      footer={
        picture && (
          <Button title="Apply Background" loading={saving} onPress={handleApply} style={styles.apply} />
        )
      }
    >
      <Text variant="label">Colors</Text>
      <View style={styles.swatches}>
        {backgroundColors.map(([color, name]) => (
          <Touchable
            key={color}
            aria-label={name}
            disabled={saving}
            onPress={() => handleColor(color)}
            style={[styles.swatch, { backgroundColor: color }]}
          />
        ))}
      </View>
      <Text variant="label">Custom Image</Text>
      <Button
        title={picture ? 'Change Image' : 'Select from Gallery'}
        variant="tinted"
        icon="image-outline"
        disabled={saving}
        onPress={handlePickBackgroundImage}
      />
      {picture && (
        <>
          <View style={styles.preview}>
            <ChatGround
              background={{
                background_type: 'image',
                background_value: typeof picture === 'string' ? picture : picture.uri,
                opacity,
                overlay_color: overlay,
              }}
            />
          </View>
          <Text variant="label">Overlay Color</Text>
          <View role="radiogroup" aria-label="Overlay Color" style={styles.swatches}>
            {overlayColors.map(([color, name]) => (
              <Touchable
                key={color}
                role="radio"
                aria-label={name}
                aria-checked={color === overlay}
                disabled={saving}
                onPress={() => setChoice({ ...choice, overlay: color })}
                style={[styles.swatch, { backgroundColor: color }, color === overlay && styles.chosen]}
              />
            ))}
          </View>
          <OpacityControl
            value={opacity}
            disabled={saving}
            onChange={next => setChoice({ ...choice, opacity: next })}
          />
        </>
      )}
    </Sheet>
  )
}

/**
 * `chosen` comes last in the style list of an overlay swatch, so its thicker border replaces the
 * thin one of `swatch`.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  swatches: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m },
  swatch: {
    width: 52,
    height: 52,
    borderRadius: radius.round,
    borderWidth: 1,
    borderColor: colors.border.medium,
  },
  chosen: { borderWidth: 4, borderColor: tones.primary.text, transform: [{ scale: 1.1 }] },
  preview: { height: 150, overflow: 'hidden', borderRadius: radius.m },
  apply: { flex: 1 },
}))
