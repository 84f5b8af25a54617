import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space } from './metrics'
import { Text } from './Text'
import { themedStyles, useTheme } from './theme'

export interface FieldLook {
  label: string
  /** Only screen readers hear the label, as where the placeholder says it all. */
  hideLabel?: boolean
  /** What is wrong and how to mend it. */
  error?: string | null | undefined
  /** What to give here, told before anything is wrong. */
  hint?: string | undefined
  icon?: IconName
  style?: StyleProp<ViewStyle>
}

interface Props extends FieldLook {
  noteId: string
  focused?: boolean
  disabled?: boolean
  children: ReactNode
}

/** What all fields have in common: the label above, the box, the line below. */
export function FieldFrame({
  label,
  hideLabel = false,
  error,
  hint,
  icon,
  style,
  noteId,
  focused = false,
  disabled = false,
  children,
}: Props) {
  const styles = useStyles()
  const { colors } = useTheme()
  const note = error || hint
  return (
    <View style={[styles.field, style]}>
      {!hideLabel && <Text variant="label">{label}</Text>}
      <View
        style={[styles.box, focused && styles.focused, error && styles.wrong, disabled && styles.disabled]}
      >
        {icon && <Icon name={icon} size={20} color={colors.text.secondary} />}
        {children}
      </View>
      {note && (
        <Text
          nativeID={noteId}
          variant="small"
          color={error ? 'on-danger' : 'secondary'}
          aria-live={error ? 'polite' : 'off'}
        >
          {note}
        </Text>
      )}
    </View>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  field: { gap: 6 },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: 50,
    paddingHorizontal: space.m,
    borderWidth: 1,
    borderColor: tones.control,
    borderRadius: radius.m,
    backgroundColor: tones.surface,
  },
  focused: { borderColor: tones.primary.text, boxShadow: `0 0 0 3px ${tones.primary.fill}33` },
  wrong: { borderColor: tones.danger.text },
  disabled: { backgroundColor: colors.background.tertiary },
}))
