import { type Ref, use } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { FormContext } from './formContext'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space, TOUCH } from './metrics'
import { Spinner } from './Spinner'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { mix, type ToneName, useTheme } from './theme'

export interface ButtonProps {
  title: string
  onPress?: () => void
  /**
   * `filled` for the one thing to do here, `tinted` and `outline` beside it, `plain` for the way out.
   * `white` and `glass` stand on pictures and strong colours.
   */
  variant?: 'filled' | 'tinted' | 'outline' | 'plain' | 'white' | 'glass'
  tone?: ToneName
  icon?: IconName
  /** After the title, as an arrow that leads on. */
  trailingIcon?: IconName
  size?: 'regular' | 'small'
  /** Shows that it is at work, and can't be pressed meanwhile. */
  loading?: boolean
  disabled?: boolean
  /** Sends the `Form` around it in place of `onPress`. */
  submit?: boolean
  /** For screen readers, where the title alone doesn't say enough. */
  accessibilityLabel?: string
  style?: StyleProp<ViewStyle>
  testID?: string
  ref?: Ref<View>
}

export function Button({
  title,
  onPress,
  variant = 'filled',
  tone = 'primary',
  icon,
  trailingIcon,
  size = 'regular',
  loading = false,
  disabled = false,
  submit = false,
  accessibilityLabel,
  style,
  ...rest
}: ButtonProps) {
  const { colors, tones } = useTheme()
  const send = use(FormContext)
  const { text, fill, tint } = tones[tone]

  const looks = {
    filled: { ground: fill, ink: colors.text.white, active: mix(fill, '#000000', 0.12) },
    // Towards the surface: a darker ground would make the title hard to read.
    tinted: { ground: tint, ink: text, active: mix(tint, tones.surface, 0.5) },
    outline: { ground: tones.surface, ink: text, active: tint },
    plain: { ground: undefined, ink: text, active: `${text}14` },
    white: { ground: colors.text.white, ink: '#174EA6', active: '#E8F0FE' },
    glass: { ground: '#FFFFFF24', ink: colors.text.white, active: '#FFFFFF3D' },
  }
  const { ground, ink, active } = looks[variant]
  const small = size === 'small'
  const iconSize = small ? 18 : 20

  return (
    <Touchable
      {...rest}
      aria-label={accessibilityLabel}
      aria-busy={loading}
      disabled={disabled || loading}
      onPress={submit ? send : onPress}
      style={[
        styles.button,
        small && styles.small,
        { backgroundColor: ground },
        variant === 'outline' && { borderWidth: 1, borderColor: colors.border.medium },
        style,
      ]}
      activeStyle={{ backgroundColor: active }}
    >
      <View style={[styles.content, loading && styles.hidden]}>
        {icon && <Icon name={icon} size={iconSize} color={ink} />}
        <Text variant={small ? 'label' : 'strong'} align="center" style={[styles.title, { color: ink }]}>
          {title}
        </Text>
        {trailingIcon && <Icon name={trailingIcon} size={iconSize} color={ink} />}
      </View>
      {loading && <Spinner color={ink} style={StyleSheet.absoluteFill} />}
    </Touchable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: 50,
    paddingHorizontal: space.xl,
    paddingVertical: space.m,
    borderRadius: radius.l,
    justifyContent: 'center',
  },
  small: { minHeight: TOUCH, paddingHorizontal: space.l, paddingVertical: space.s, borderRadius: radius.m },
  content: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.s },
  title: { flexShrink: 1 },
  hidden: { opacity: 0 },
})
