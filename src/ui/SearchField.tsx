import { Field } from './Field'
import { IconButton } from './IconButton'
import { space } from './metrics'

interface Props {
  label: string
  /** The label with three dots when not given. */
  placeholder?: string
  value: string
  onChange: (text: string) => void
}

/** Narrows or fills the list under it while somebody types. */
export const SearchField = ({ label, placeholder = `${label}...`, value, onChange }: Props) => (
  <Field
    label={label}
    hideLabel
    icon="search-outline"
    placeholder={placeholder}
    autoCapitalize="none"
    autoCorrect={false}
    autoComplete="off"
    inputMode="search"
    value={value}
    onChangeText={onChange}
    trailing={
      value !== '' && (
        <IconButton
          icon="close-circle"
          label="Clear search"
          size={20}
          onPress={() => onChange('')}
          style={{ marginRight: -space.s }}
        />
      )
    }
  />
)
