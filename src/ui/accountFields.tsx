/*
 * Presets of `Field` for an email address and a password. The caller's props are spread last, so
 * they win over the presets.
 */
import { Field, type FieldProps } from './Field'

type Props = Omit<FieldProps, 'label'>

export const EmailField = (props: Props) => (
  <Field
    label="Email"
    placeholder="Enter your email"
    icon="mail-outline"
    keyboardType="email-address"
    autoCapitalize="none"
    autoCorrect={false}
    {...props}
  />
)

/**
 * `Props` leaves the label out, so it is added back here as optional.
 */
export const PasswordField = ({ label = 'Password', ...props }: Props & { label?: string }) => (
  <Field
    label={label}
    placeholder="Enter your password"
    icon="lock-closed-outline"
    secureTextEntry
    autoCapitalize="none"
    autoCorrect={false}
    {...props}
  />
)
