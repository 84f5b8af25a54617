/*
 * Draws a search box that keeps no text of its own: typing and the clear button both report
 * through onChange, and the caller hands the text back as value.
 */
import { View } from 'react-native'
import { Field } from '#/ui/Field'
import { IconButton } from '#/ui/IconButton'

interface Props {
  label: string
  /**
   * An empty string hides the clear button, which lies over the field's right end.
   */
  value: string
  onChange: (text: string) => void
}

/** Narrows the list under it while somebody types. */
export const SearchField = ({ label, value, onChange }: Props) => (
  <View>
    <Field
      label={label}
      hideLabel
      icon="search-outline"
      placeholder={`${label}...`}
      autoCapitalize="none"
      autoCorrect={false}
      value={value}
      onChangeText={onChange}
    />
    {value !== '' && (
      <IconButton
        icon="close-circle"
        label="Clear search"
        size={20}
        onPress={() => onChange('')}
        style={{ position: 'absolute', right: 4, top: 3 }}
      />
    )}
  </View>
)
