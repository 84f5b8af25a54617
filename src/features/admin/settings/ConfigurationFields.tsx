/*
 * Draws the inputs of one configuration section: a switch where the current value is a boolean, a
 * text field for the rest.
 */
import { Field } from '#/ui/Field'
import { SwitchRow } from '#/ui/SwitchRow'
import { type Configuration, options } from './configuration'

interface Props {
  section: string
  configuration: Configuration
  /**
   * Gets just the one edited name with its new value, so the owner has to merge it into the whole.
   */
  onChange: (change: Configuration) => void
}

export const ConfigurationFields = ({ section, configuration, onChange }: Props) =>
  options[section]?.map(({ name, label, text, standard }) => {
    // The current value picks the kind of input, `standard` just the keyboard: '7' brings the
    // number pad, 'Tethervow' the default one.
    const value = configuration[name]
    return typeof value === 'boolean' ? (
      <SwitchRow
        key={name}
        title={label}
        subtitle={text}
        value={value}
        onValueChange={next => onChange({ [name]: next })}
      />
    ) : (
      <Field
        key={name}
        label={label}
        hint={text}
        keyboardType={/^\d+$/.test(String(standard)) ? 'number-pad' : 'default'}
        value={value}
        onChangeText={next => onChange({ [name]: next })}
      />
    )
  })
