/*
 * Wraps a plain HTML input whose type, limits and disabled state pass straight through from the
 * props, while the change event is reduced to its text. A missing value becomes an empty string,
 * which keeps the input controlled by React from the first render.
 */
import { space } from './metrics'
import { textScale } from './textScale'
import { useTheme } from './theme'

interface Props {
  type: 'date' | 'time'
  label: string
  value: string | null | undefined
  onChange: (value: string) => void
  min?: string | undefined
  max?: string | undefined
  disabled: boolean
}

/** The browser's own calendar or clock, in the member's own notation. */
export function BrowserPicker({ label, value, onChange, ...rest }: Props) {
  const { colors } = useTheme()
  return (
    <input
      {...rest}
      aria-label={label}
      value={value ?? ''}
      onChange={event => onChange(event.target.value)}
      style={{
        flex: 1,
        minWidth: 0,
        padding: `${space.m}px 0`,
        border: 0,
        outline: 0,
        font: 'inherit',
        fontSize: 16 * textScale,
        color: colors.text.primary,
        background: 'none',
      }}
    />
  )
}
