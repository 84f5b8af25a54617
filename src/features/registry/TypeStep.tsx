/*
 * Draws the wizard's choice of relationship type, with a tip that explains the types and a notice
 * on who will see the choice.
 */
import { relationshipTypes } from '#/state/registry/relationshipTypes'
import { Choices } from '#/ui/Choices'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import { Tip } from './Tip'
import type { Registration } from './useRegistration'

/**
 * Used by the tip alone. The choices come from relationshipTypes, so a type added there needs its
 * line here too, or the tip passes over it.
 */
const meanings = [
  ['Married:', 'Legally married couples'],
  ['Engaged:', 'Couples who are engaged to be married'],
  ['Serious Relationship:', 'Couples devoted to each other for the long term'],
  ['Dating:', 'Couples who are dating but not yet serious'],
]

/**
 * Picking a type merges just that entry into the form and leaves the others alone. The form starts
 * out as "serious", so a value is in place from the beginning and handleNext has no check for it.
 */
export const TypeStep = ({ form, change, tip }: Registration) => (
  <>
    <Tip label="What type of relationship is this?" title="Relationship Types" {...tip}>
      {meanings.map(([name, meaning]) => (
        <Text key={name} variant="small">
          • <Text variant="label">{name}</Text> {meaning}
        </Text>
      ))}
      <Text variant="small" style={{ marginTop: 12 }}>
        Choose the type that describes your relationship best. It tells others how serious the two of you are.
      </Text>
    </Tip>
    <Choices
      label="What type of relationship is this?"
      options={relationshipTypes}
      value={form.type}
      onChange={type => change({ type })}
    />
    <Notice>
      Your relationship type will be visible to others once verified. Make sure to select the type that
      accurately represents your relationship status.
    </Notice>
  </>
)
