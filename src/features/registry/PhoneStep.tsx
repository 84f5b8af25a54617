/*
 * Asks for the partner's phone number, unless the selected partner needs none, in which case their
 * card is shown instead. The number goes into the shared form as typed, and submitting the form
 * runs the same handler as the Continue button.
 */
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { SelectedPartner } from './PartnerStep'
import { Tip, TipLines } from './Tip'
import type { Registration } from './useRegistration'

const tips = [
  "We'll send a notification to your partner to verify the relationship",
  'Phone numbers are normalized automatically (format: +1234567890)',
  'Include country code for international numbers',
  'Your partner must confirm before the relationship is verified',
  'This prevents false relationship registrations',
]

/** How a partner without an account is reached. */
export function PhoneStep({ form, change, selected, needsPhone, tip, handleNext }: Registration) {
  // Both conditions matter: a name typed by hand leaves nobody selected, and a selected person may
  // still need a number. The card gets no onClear here, so the choice is changed back on the
  // partner step.
  if (selected && !needsPhone) return <SelectedPartner partner={selected} />
  return (
    <Form onSubmit={handleNext}>
      <Tip label="Partner's Phone Number" title="Why We Need Phone Number" {...tip}>
        <TipLines lines={tips} />
      </Tip>
      <Field
        label="Partner's Phone Number"
        hideLabel
        icon="call-outline"
        placeholder="+1 (555) 000-0000"
        keyboardType="phone-pad"
        autoComplete="off"
        autoFocus
        value={form.partnerPhone}
        onChangeText={partnerPhone => change({ partnerPhone })}
      />
    </Form>
  )
}
