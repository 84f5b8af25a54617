import { StyleSheet } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space, TOUCH } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { type ToneName, useTheme } from './theme'

interface Props {
  icon: IconName
  /** What it does, for screen readers. */
  label: string
  /** Beside the icon: a number or a word. */
  text?: string | number
  /** Draws it in this tone. */
  tone?: ToneName | undefined
  size?: 'regular' | 'small'
  disabled?: boolean
  onPress: () => void
}

/** One of the quiet buttons under a post or comment. */
export function ActionButton({ icon, label, text, tone, size = 'regular', ...rest }: Props) {
  const { colors, tones } = useTheme()
  const color = tone ? tones[tone].text : colors.text.secondary
  return (
    <Touchable
      {...rest}
      aria-label={label}
      style={styles.button}
      activeStyle={{ backgroundColor: `${colors.text.secondary}14` }}
    >
      <Icon name={icon} size={size === 'small' ? 17 : 23} color={color} />
      {text !== undefined && (
        <Text variant={size === 'small' ? 'caption' : 'label'} style={{ color }}>
          {text}
        </Text>
      )}
    </Touchable>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: TOUCH,
    minHeight: TOUCH,
    paddingHorizontal: space.s,
    borderRadius: radius.round,
  },
})
