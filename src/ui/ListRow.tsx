import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { type ToneName, useTheme } from './theme'

interface Props {
  title: string
  /** One line, or a node of its own under the title. */
  subtitle?: ReactNode
  /** An icon on a tinted ground; or anything of your own, as an `Avatar`. */
  icon?: IconName
  tone?: ToneName
  leading?: ReactNode
  /** At the right. A row that leads somewhere has an arrow there unless this is given. */
  trailing?: ReactNode
  onPress?: () => void
  disabled?: boolean
  testID?: string
}

/** One thing in a list or a group of settings. */
export function ListRow({
  title,
  subtitle,
  icon,
  tone = 'primary',
  leading,
  trailing,
  onPress,
  disabled,
  testID,
}: Props) {
  const { colors } = useTheme()
  const content = (
    <>
      {leading}
      {icon && <RowIcon icon={icon} tone={tone} />}
      <View style={styles.text}>
        <Text variant="strong">{title}</Text>
        {typeof subtitle === 'string' ? (
          <Text variant="small" color="secondary">
            {subtitle}
          </Text>
        ) : (
          subtitle
        )}
      </View>
      {trailing ?? (onPress && <Icon name="chevron-forward" size={18} color={colors.text.secondary} />)}
    </>
  )
  if (!onPress) {
    return (
      <View testID={testID} style={styles.row}>
        {content}
      </View>
    )
  }
  return (
    <Touchable
      testID={testID}
      onPress={onPress}
      disabled={disabled}
      style={styles.row}
      activeStyle={{ backgroundColor: `${colors.text.secondary}14` }}
    >
      {content}
    </Touchable>
  )
}

export function RowIcon({ icon, tone = 'primary' }: { icon: IconName; tone?: ToneName }) {
  const { tones } = useTheme()
  return (
    <View style={[styles.icon, { backgroundColor: tones[tone].tint }]}>
      <Icon name={icon} size={20} color={tones[tone].text} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 56,
    marginHorizontal: -space.s,
    paddingHorizontal: space.s,
    paddingVertical: space.s,
    borderRadius: radius.m,
  },
  icon: { width: 40, height: 40, borderRadius: radius.m, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, gap: 1 },
})
