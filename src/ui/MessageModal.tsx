/*
 * Shows a dialog with an icon, a title, a message and one or two buttons, or renders nothing while
 * `visible` is false. The variant is turned into an icon and two colours first, and the card is
 * then laid out inside `Overlay`. No state is kept here: a press only calls back, and the dialog
 * goes away when the owner passes a false `visible`.
 */
import { View } from 'react-native'
import { Button } from './Button'
import { DialogCard } from './DialogCard'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space } from './metrics'
import { Overlay } from './Overlay'
import { Text } from './Text'
import { type Theme, useTheme } from './theme'

interface Props {
  visible: boolean
  onClose: () => void
  /** `success`, `error` or `info`. */
  variant: string
  title: string
  message: string
  buttonText?: string
  /** The second button needs both of these; it closes the dialog first. */
  secondaryButtonText?: string
  onSecondaryPress?: () => void
}

interface Face {
  icon: IconName
  color: string
  ground: string
}

/**
 * Any string is accepted: whatever is neither `success` nor `error`, so `info` but also a misspelt
 * value, gets the mail icon in the primary colour.
 */
function faceOf(variant: string, { colors, tones }: Theme): Face {
  if (variant === 'success')
    return { icon: 'checkmark-circle', color: colors.status.verified, ground: colors.badge.verified }
  if (variant === 'error') return { icon: 'alert-circle', color: colors.danger, ground: tones.danger.tint }
  return { icon: 'mail', color: colors.primary, ground: tones.primary.tint }
}

/** Tells the outcome of an action on the account screens. It holds nothing: the screen says what is shown. */
export default function MessageModal({
  visible,
  onClose,
  variant,
  title,
  message,
  buttonText = 'OK',
  secondaryButtonText,
  onSecondaryPress,
}: Props) {
  // The theme hook has to run before the early return, since React needs the same hooks in the
  // same order on every render, shown or hidden.
  const face = faceOf(variant, useTheme())
  if (!visible) return null

  // Either an object or undefined, never a string, so the `second &&` below can't leave an empty
  // string as a bare child of the View.
  const second = secondaryButtonText && onSecondaryPress ? { title: secondaryButtonText } : undefined
  const pressSecond = () => {
    onClose()
    onSecondaryPress?.()
  }

  return (
    <Overlay label={title} urgent onClose={onClose} onEnter={onClose}>
      <DialogCard>
        <View
          style={{
            alignSelf: 'center',
            padding: space.m,
            borderRadius: radius.round,
            backgroundColor: face.ground,
          }}
        >
          <Icon name={face.icon} size={36} color={face.color} />
        </View>
        <Text variant="heading" align="center">
          {title}
        </Text>
        <Text color="secondary" align="center">
          {message}
        </Text>
        <View style={{ flexDirection: 'row', gap: space.m, marginTop: space.s }}>
          <Button title={buttonText} onPress={onClose} style={{ flex: 1 }} />
          {second && <Button {...second} variant="outline" onPress={pressSecond} style={{ flex: 1 }} />}
        </View>
      </DialogCard>
    </Overlay>
  )
}
