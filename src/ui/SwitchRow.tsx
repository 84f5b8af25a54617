import { StyleSheet, Switch, View } from 'react-native'
import { space, TOUCH } from './metrics'
import { Text } from './Text'
import { useTheme } from './theme'

interface Props {
  title: string
  subtitle?: string
  value: boolean
  onValueChange: (value: boolean) => void
  disabled?: boolean
}

/** A setting that is on or off and takes effect at once. */
export function SwitchRow({ title, subtitle, value, onValueChange, disabled }: Props) {
  const { colors, tones } = useTheme()
  const thumb = { thumbColor: colors.text.white, activeThumbColor: colors.text.white }
  return (
    <View style={styles.row}>
      <View style={styles.text}>
        <Text variant="strong">{title}</Text>
        {subtitle && (
          <Text variant="small" color="secondary">
            {subtitle}
          </Text>
        )}
      </View>
      <Switch
        aria-label={title}
        value={value}
        onValueChange={onValueChange}
        disabled={disabled}
        trackColor={{ true: tones.primary.fill, false: tones.control }}
        {...thumb}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.l,
    minHeight: TOUCH,
    paddingVertical: space.xs,
  },
  text: { flex: 1 },
})
