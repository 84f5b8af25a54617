import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space, TOUCH } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { useTheme } from './theme'

interface Props {
  title: string
  /** One of several that can be on at once. Leave it out for a chip that only does something. */
  selected?: boolean
  onPress: () => void
  icon?: IconName | undefined
  disabled?: boolean
  /** `radio` where only one of them can be on. */
  role?: 'radio' | 'checkbox' | 'button'
}

export function Chip({
  title,
  selected,
  onPress,
  icon,
  disabled,
  role = selected === undefined ? 'button' : 'checkbox',
}: Props) {
  const { colors, tones } = useTheme()
  const ink = selected ? tones.primary.text : colors.text.primary
  return (
    <Touchable
      role={role}
      aria-checked={selected}
      aria-label={title}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.chip,
        {
          backgroundColor: selected ? tones.primary.tint : tones.surface,
          borderColor: selected ? tones.primary.text : colors.border.medium,
        },
      ]}
      activeStyle={{ borderColor: tones.primary.text }}
    >
      {icon && <Icon name={icon} size={16} color={ink} />}
      <Text variant="label" style={{ color: ink }}>
        {title}
      </Text>
    </Touchable>
  )
}

/** Chips in as many lines as they need. */
export const Chips = ({ children }: { children: React.ReactNode }) => (
  <View style={styles.chips}>{children}</View>
)

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: TOUCH,
    paddingHorizontal: 14,
    paddingVertical: space.s,
    borderRadius: radius.round,
    borderWidth: 1,
  },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
})
