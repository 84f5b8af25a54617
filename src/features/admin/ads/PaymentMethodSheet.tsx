/*
 * Lets an admin add a payment method or edit an existing one in a single form. All inputs are kept
 * as text in one state object, and the presence of a method decides between updating and creating.
 * On saving, the name and the account details are checked first, then the texts are trimmed and
 * converted, and only then is anything written. After a successful write the sheet closes and the
 * staff lists are reloaded; after a failed one it stays open with what was typed.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { FormSheet } from '#/features/admin/FormSheet'
import { reloadStaffLists } from '#/features/admin/staffPages'
import type { PaymentMethod } from '#/features/ads/payments'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { wholeNumber } from '#/lib/numbers'
import { Field } from '#/ui/Field'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import {
  createPaymentMethod,
  paymentTypes,
  readAccountDetails,
  typeOf,
  updatePaymentMethod,
} from './paymentMethods'
import { TypeBadge } from './TypeBadge'

const EXAMPLE = '{"bank_name": "Example Bank", "account_number": "1234567890"}'

/**
 * Numbers and JSON are strings here too, because text fields edit them; handleSubmit converts
 * them. The keys also define what field() accepts.
 */
const newForm = {
  name: '',
  description: '',
  paymentType: 'bank_transfer',
  accountDetails: '',
  instructions: '',
  displayOrder: '0',
  iconEmoji: '',
}

/**
 * Fills the form from a stored method, with missing texts as ''. Missing account details show as
 * "{}", which readAccountDetails turns back into null, so saving them untouched stores no empty
 * object.
 */
const formOf = (method: PaymentMethod): typeof newForm => ({
  name: method.name,
  description: method.description ?? '',
  paymentType: method.payment_type || 'bank_transfer',
  accountDetails: JSON.stringify(method.account_details ?? {}, null, 2),
  instructions: method.instructions ?? '',
  displayOrder: String(method.display_order ?? 0),
  iconEmoji: method.icon_emoji ?? '',
})

interface Props {
  /** None for a new one. */
  method?: PaymentMethod | undefined
  onClose: () => void
}

export function PaymentMethodSheet({ method, onClose }: Props) {
  // The method is read only when the sheet mounts. Passing another one to a mounted sheet would
  // not refill the form.
  const [form, setForm] = useState(method ? formOf(method) : newForm)
  // Undefined when the stored type isn't among paymentTypes; the subtitle then falls back to a
  // general text.
  const type = typeOf(form.paymentType)
  // Gives a text field its value and its change handler, to be spread into Field, so that each
  // input is tied to the form by its key alone.
  const field = (key: keyof typeof newForm) => ({
    value: form[key],
    // Builds on the latest state rather than on the form of this render, so two changes in quick
    // succession don't undo each other.
    onChangeText: (text: string) => setForm(before => ({ ...before, [key]: text })),
  })

  const handleSubmit = async () => {
    if (!form.name.trim()) return alert('Error', 'Please enter a payment method name')
    let accountDetails: ReturnType<typeof readAccountDetails>
    try {
      // Throws for broken JSON and also for valid JSON that is no object, such as [1] or 5; both
      // end in the same message. Blank text gives null, which means no details.
      accountDetails = readAccountDetails(form.accountDetails)
    } catch {
      return alert('Error', 'Invalid JSON in account details. Please check the format.')
    }
    // Every field is sent, even the empty ones. On an update this matters: '' clears a stored
    // text, whereas a field left out would keep its old value. An order that can't be read as a
    // whole number becomes 0.
    const input = {
      name: form.name.trim(),
      description: form.description.trim(),
      paymentType: form.paymentType,
      accountDetails,
      instructions: form.instructions.trim(),
      displayOrder: wholeNumber(form.displayOrder) ?? 0,
      iconEmoji: form.iconEmoji.trim(),
    }
    try {
      await (method ? updatePaymentMethod(method.id, input) : createPaymentMethod(input))
      // Reached only when the write succeeded, so a failure leaves the sheet and its input in
      // place for another try.
      onClose()
      alert('Success', `Payment method ${method ? 'updated' : 'created'} successfully`)
      // Not awaited, so that saving counts as finished without waiting for the lists to load
      // again.
      void reloadStaffLists()
    } catch (error) {
      console.warn('Failed to save payment method:', error)
      alert('Error', reasonOf(error, 'Failed to save payment method'))
    }
  }

  return (
    <FormSheet
      title={method ? 'Edit Payment Method' : 'Add Payment Method'}
      button={method ? 'Update' : 'Create'}
      icon={<TypeBadge type={form.paymentType} />}
      onClose={onClose}
      onSave={handleSubmit}
    >
      <Text variant="small" color="secondary">
        {type?.label ?? 'Configure payment settings'}
      </Text>
      <Field {...field('name')} label="Name *" placeholder="e.g., Bank Transfer" maxLength={200} />
      <Field
        {...field('description')}
        label="Description"
        placeholder="Brief description of the payment method"
        lines={2}
        maxLength={1000}
      />
      <TypeGrid
        value={form.paymentType}
        onChange={paymentType => setForm(before => ({ ...before, paymentType }))}
      />
      <Field
        {...field('accountDetails')}
        label="Account Details (JSON)"
        placeholder={EXAMPLE}
        hint={`Example: ${EXAMPLE}`}
        lines={6}
        maxLength={10_000}
        autoCapitalize="none"
        autoCorrect={false}
        spellCheck={false}
      />
      <Field
        {...field('instructions')}
        label="Instructions"
        placeholder={'1. Step one\\n2. Step two\\n3. Step three'}
        hint={'Step-by-step instructions for users (use \\n for new lines)'}
        lines={5}
        maxLength={5000}
      />
      <Field {...field('iconEmoji')} label="Icon Emoji" placeholder="🏦" maxLength={2} />
      <Field
        {...field('displayOrder')}
        label="Display Order"
        placeholder="0"
        keyboardType="numeric"
        maxLength={9}
      />
    </FormSheet>
  )
}

/**
 * A radio group drawn as tiles. It keeps no choice itself: the value comes from the form, and a
 * press only reports the new one. If the stored type is unknown, no tile is checked, and the form
 * keeps that type until one is pressed.
 */
function TypeGrid({ value, onChange }: { value: string; onChange: (value: string) => void }) {
  const { colors, tones } = useTheme()
  return (
    <View style={{ gap: space.s }}>
      <Text variant="label">Payment Type *</Text>
      <View
        role="radiogroup"
        aria-label="Payment Type"
        style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}
      >
        {paymentTypes.map(type => {
          // The chosen tile is tinted with its type's colour. The "1A" appended to the six-digit
          // hex colour is its alpha, 26 of 255 or about 10%.
          const chosen = type.value === value
          return (
            <Touchable
              key={type.value}
              role="radio"
              aria-checked={chosen}
              aria-label={type.label}
              onPress={() => onChange(type.value)}
              style={{
                flexBasis: '45%',
                flexGrow: 1,
                flexDirection: 'row',
                alignItems: 'center',
                gap: space.s,
                padding: space.m,
                borderWidth: 1.5,
                borderRadius: radius.m,
                borderColor: chosen ? type.color : colors.border.medium,
                backgroundColor: chosen ? `${type.color}1A` : tones.surface,
              }}
            >
              <Text aria-hidden>{type.icon}</Text>
              <Text variant={chosen ? 'label' : 'small'} style={{ flex: 1 }}>
                {type.label}
              </Text>
              {chosen && <Icon name="checkmark" size={18} color={colors.text.primary} />}
            </Touchable>
          )
        })}
      </View>
    </View>
  )
}
