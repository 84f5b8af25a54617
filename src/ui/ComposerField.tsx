/*
 * Holds a growing text input and a round send button side by side. The text belongs to the caller,
 * who gets each change and has to empty the value after sending; only the focus is kept here, for
 * the border. The button and the keyboard's way of sending run through the same function, which
 * decides again whether there is anything to send.
 */
import { type Ref, useImperativeHandle, useRef, useState } from 'react'
import { TextInput, View } from 'react-native'
import { enterSends, growing } from './composerPlatform'
import { Icon } from './Icon'
import { radius, space, TOUCH } from './metrics'
import { Spinner } from './Spinner'
import { Touchable } from './Touchable'
import { textScale } from './textScale'
import { themedStyles, useTheme } from './theme'

interface Props {
  /** What is written here, for screen readers. */
  label: string
  placeholder: string
  value: string
  onChange: (text: string) => void
  onSend: () => void
  /** There is something else to send than text. */
  ready?: boolean
  /**
   * While true the text can't be edited or sent, and a spinner takes the place of the send icon.
   */
  busy?: boolean
  maxLength?: number
  ref?: Ref<TextInput>
}

/**
 * Height of one line of text, which the input's smallest and largest heights are counted in.
 */
const LINE = 22 * textScale

/** Where one writes to others: grows with its lines, and has the button that sends. */
export function ComposerField({
  label,
  placeholder,
  value,
  onChange,
  onSend,
  ready = false,
  busy = false,
  maxLength,
  ref,
}: Props) {
  const styles = useStyles()
  const { colors, tones, isDark } = useTheme()
  const field = useRef<TextInput>(null)
  // The component needs a ref of its own to give the focus back after sending, so the caller's ref
  // is pointed at the same input.
  useImperativeHandle(ref, () => field.current as TextInput)
  const [focused, setFocused] = useState(false)
  // Text of nothing but spaces or line breaks doesn't count, yet `ready` lets even an empty text
  // go out.
  const canSend = !busy && (ready || value.trim() !== '')

  // Checks `canSend` itself because `enterSends` gets this function too, and the button's
  // `disabled` doesn't cover that way. `value` is the text from this render, so it is still filled
  // after `onSend` has asked for it to be cleared; sending without any text leaves the focus
  // alone.
  const send = () => {
    if (!canSend) return
    onSend()
    // The next one is written at once; a press on the button has taken the focus.
    if (value) field.current?.focus()
  }

  return (
    <View style={styles.row}>
      <View style={[styles.box, focused && styles.focused]}>
        <TextInput
          ref={field}
          aria-label={label}
          placeholder={placeholder}
          placeholderTextColor={tones.faint}
          keyboardAppearance={isDark ? 'dark' : 'light'}
          multiline
          readOnly={busy}
          maxLength={maxLength}
          value={value}
          onChangeText={onChange}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          {...enterSends(send)}
          style={[styles.input, growing]}
        />
      </View>
      <Touchable
        aria-label="Send"
        aria-busy={busy}
        disabled={!canSend}
        onPress={send}
        style={styles.send}
        activeStyle={{ opacity: 0.85 }}
      >
        {busy ? (
          <Spinner color={colors.text.white} />
        ) : (
          <Icon name="send" size={19} color={colors.text.white} />
        )}
      </Touchable>
    </View>
  )
}

/**
 * The input's 18 is its vertical padding, twice 9. With a `textScale` of 1 a line is 22, so the
 * input grows from 40 for one line to 106 for four.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  row: { flex: 1, flexDirection: 'row', alignItems: 'flex-end', gap: space.s },
  box: {
    flex: 1,
    justifyContent: 'center',
    minHeight: TOUCH,
    borderWidth: 1,
    borderColor: tones.control,
    borderRadius: TOUCH / 2,
    backgroundColor: tones.surface,
  },
  focused: { borderColor: tones.primary.text, boxShadow: `0 0 0 3px ${tones.primary.fill}33` },
  input: {
    minHeight: LINE + 18,
    maxHeight: 4 * LINE + 18,
    paddingHorizontal: space.l,
    paddingVertical: 9,
    fontSize: 16 * textScale,
    lineHeight: LINE,
    color: colors.text.primary,
    outlineWidth: 0,
  },
  send: {
    width: TOUCH,
    height: TOUCH,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: tones.primary.fill,
  },
}))
