/*
 * Makes a round, pressable area around a single icon and gives it a spoken label, since the icon
 * itself is hidden from screen readers.
 */
import type { Ref } from 'react'
import { type ColorValue, type StyleProp, StyleSheet, type View, type ViewStyle } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, TOUCH } from './metrics'
import { Touchable } from './Touchable'
import { useTheme } from './theme'

interface Props {
  icon: IconName
  /** What it does, for those who can't see the icon. */
  label: string
  onPress?: () => void
  color?: ColorValue
  /**
   * Size of the icon only; the area to press stays `TOUCH` wide and high unless `style` changes
   * it.
   */
  size?: number
  disabled?: boolean
  style?: StyleProp<ViewStyle>
  testID?: string
  ref?: Ref<View>
}

export function IconButton({ icon, label, color, size = 24, style, ...rest }: Props) {
  // The active ground appends `1F`, an alpha of about 12 %, to the secondary text colour, which
  // therefore has to be a six-digit hex string.
  const { colors } = useTheme()
  return (
    <Touchable
      {...rest}
      aria-label={label}
      style={[styles.button, style]}
      activeStyle={{ backgroundColor: `${colors.text.secondary}1F` }}
    >
      <Icon name={icon} size={size} color={color ?? colors.text.primary} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: TOUCH,
    height: TOUCH,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
