import { useState } from 'react'
import { wholeNumber } from '#/lib/numbers'
import { Field, type FieldProps } from '#/ui/Field'

interface Props extends Omit<FieldProps, 'value' | 'onChange'> {
  value: number
  /** Nothing for what can't be taken. Whole numbers when not given, and 0 for what is none. */
  read?: (text: string) => number | undefined
  onChange: (value: number) => void
}

/** Takes what can be taken while it is typed, and shows what it took when it is left. */
export function NumberField({ value, read = text => wholeNumber(text) ?? 0, onChange, ...field }: Props) {
  const [typed, setTyped] = useState<string>()
  return (
    <Field
      {...field}
      value={typed ?? String(value)}
      onChangeText={text => {
        setTyped(text)
        const number = read(text)
        if (number !== undefined) onChange(number)
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}
