import { Field, type FieldProps } from './Field'

interface Props extends Omit<FieldProps, 'maxLength'> {
  /** How many characters a code has at most, without what stands between them. */
  longest?: number
  onChangeText: (code: string) => void
}

/** For codes that arrive by text, mail or authenticator, which show them as "425 501". */
export const CodeField = ({ longest = 6, onChangeText, ...field }: Props) => (
  <Field
    placeholder="000000"
    autoComplete="one-time-code"
    {...field}
    // Not the input's own limit: that cuts a pasted code before the space is gone.
    onChangeText={text => onChangeText(text.replace(/[^\p{L}\p{N}]/gu, '').slice(0, longest))}
  />
)
