import { type ReactNode, type Ref, use, useEffect, useId, useImperativeHandle, useRef, useState } from 'react'
import { TextInput, type TextInputProps } from 'react-native'
import { FieldFrame, type FieldLook } from './FieldFrame'
import { enterKey, noteProps } from './fieldPlatform'
import { FormContext } from './formContext'
import { IconButton } from './IconButton'
import { space } from './metrics'
import { textScale } from './textScale'
import { themedStyles, useTheme } from './theme'

export interface FieldProps extends FieldLook, Omit<TextInputProps, 'style'> {
  /** At the end of the field, as a button that empties it. */
  trailing?: ReactNode
  /** How many lines of text the field shows; more than one can then be typed. */
  lines?: number
  /** The field that the keyboard's "next" goes to. Without one it sends the `Form`. */
  next?: { current: TextInput | null }
  ref?: Ref<TextInput>
}

const LINE = 23 * textScale

/** A text field. With `secureTextEntry` it has a button that shows what is typed. */
export function Field({
  label,
  hideLabel,
  error,
  hint,
  icon,
  style,
  trailing,
  lines,
  next,
  secureTextEntry = false,
  multiline = Boolean(lines),
  autoFocus = false,
  editable = true,
  ref,
  onFocus,
  onBlur,
  ...input
}: FieldProps) {
  const styles = useStyles()
  const { colors, tones, isDark } = useTheme()
  const noteId = useId()
  const field = useRef<TextInput>(null)
  const submit = use(FormContext)
  const [focused, setFocused] = useState(false)
  const [revealed, setRevealed] = useState(false)
  useImperativeHandle(ref, () => field.current as TextInput)

  // Not the input's own autoFocus: that comes too early where a dialog is still about to open.
  useEffect(() => {
    if (autoFocus) field.current?.focus()
  }, [autoFocus])

  return (
    <FieldFrame {...{ label, hideLabel, error, hint, icon, style, noteId, focused }} disabled={!editable}>
      <TextInput
        ref={field}
        aria-label={label}
        {...noteProps(error || hint ? noteId : undefined, Boolean(error))}
        {...(!multiline && enterKey(next, submit))}
        placeholderTextColor={tones.faint}
        keyboardAppearance={isDark ? 'dark' : 'light'}
        multiline={multiline}
        readOnly={!editable}
        secureTextEntry={secureTextEntry && !revealed}
        {...input}
        onFocus={event => {
          setFocused(true)
          onFocus?.(event)
        }}
        onBlur={event => {
          setFocused(false)
          onBlur?.(event)
        }}
        style={[
          styles.input,
          multiline && styles.tall,
          multiline && { minHeight: (lines ?? 3) * LINE + 2 * space.m },
        ]}
      />
      {trailing}
      {secureTextEntry && (
        <IconButton
          icon={revealed ? 'eye-off-outline' : 'eye-outline'}
          label={revealed ? 'Hide password' : 'Show password'}
          size={20}
          color={colors.text.secondary}
          onPress={() => setRevealed(!revealed)}
          style={styles.reveal}
        />
      )}
    </FieldFrame>
  )
}

const useStyles = themedStyles(({ colors }) => ({
  input: {
    flex: 1,
    minWidth: 0,
    paddingVertical: space.m,
    fontSize: 16 * textScale,
    lineHeight: LINE,
    color: colors.text.primary,
    outlineWidth: 0,
  },
  tall: { textAlignVertical: 'top' },
  // Its own margin is enough beside the text.
  reveal: { marginHorizontal: -space.s },
}))
