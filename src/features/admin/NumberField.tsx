import { useState } from 'react'
import { Field, type FieldProps } from '#/ui/Field'

interface Props extends Omit<FieldProps, 'value' | 'onChange'> {
  value: number
  /** Nothing for what can't be taken. */
  read: (text: string) => number | undefined
  onChange: (value: number) => void
}

/** Takes what can be taken while it is typed, and shows what it took when it is left. */
export function NumberField({ value, read, onChange, ...field }: Props) {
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
