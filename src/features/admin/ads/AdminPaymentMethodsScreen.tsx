/*
 * Lists the ways to pay for an ad, with a card for each that can be switched on or off, edited or
 * deleted. The list component decides which method the sheet edits, while each card keeps track of
 * its own switching. Changes go through the handlers in paymentMethods.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { Decisions } from '#/features/admin/Decisions'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { accountLines, type PaymentMethod } from '#/features/ads/payments'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { space } from '#/ui/metrics'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import { PaymentMethodSheet } from './PaymentMethodSheet'
import { handleDelete, handleToggleActive, typeOf, usePaymentMethods } from './paymentMethods'
import { TypeBadge } from './TypeBadge'

/**
 * Names the screen both in the gate and in the list.
 */
const TITLE = 'Payment Methods'

/** Where admins publish how advertisements can be paid. */
export const AdminPaymentMethodsScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <PaymentMethods />
  </StaffGate>
)

/**
 * Kept apart from the gated screen so that the methods are read for admins and nobody else.
 */
function PaymentMethods() {
  const methods = usePaymentMethods()
  // Null means closed, an object without a method adds one, and an object with a method edits it.
  const [editor, setEditor] = useState<{ method?: PaymentMethod } | null>(null)
  return (
    <StaffList
      title={TITLE}
      query={methods}
      onFailure={error => alert('Error', reasonOf(error, 'Failed to load payment methods'))}
      header={
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
          <Text color="secondary" style={{ flex: 1 }}>
            Members choose one of the active ones when they pay for an ad.
          </Text>
          <Button title="Add" icon="add" size="small" onPress={() => setEditor({})} />
        </View>
      }
      empty={<EmptyState icon="card-outline" title="No Payment Methods" />}
      renderItem={method => <MethodCard method={method} onEdit={() => setEditor({ method })} />}
    >
      {editor && <PaymentMethodSheet method={editor.method} onClose={() => setEditor(null)} />}
    </StaffList>
  )
}

/**
 * Shows what the method holds and leaves out what it lacks: description, instructions and account
 * details appear when there are any. A payment type that typeOf doesn't find is shown by its raw
 * name. Deleting goes through Decisions because it has to be waited for; Edit merely opens the
 * sheet and is a plain button.
 */
function MethodCard({ method, onEdit }: { method: PaymentMethod; onEdit: () => void }) {
  // Belongs to one card, so switching one method leaves the switches of the others usable.
  const [isSwitching, setSwitching] = useState(false)
  // An empty result hides the whole block with its heading. The labels serve as React keys, so
  // they have to differ within one method.
  const lines = accountLines(method.account_details)
  // Ignores any value the switch passes and hands over the method instead. The switch shows
  // method.is_active, so it moves when the list brings the changed method and not at the press.
  const toggle = async () => {
    // Set before the waiting starts, so that a second press can't send another change while the
    // first is under way.
    setSwitching(true)
    await handleToggleActive(method)
    setSwitching(false)
  }
  return (
    <Card>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
        <View style={!method.is_active && { opacity: 0.4 }}>
          <TypeBadge type={method.payment_type} emoji={method.icon_emoji} />
        </View>
        <View style={{ flex: 1 }}>
          <Text variant="heading">{method.name}</Text>
          <Text variant="small" color="secondary">
            {typeOf(method.payment_type)?.label ?? method.payment_type}
          </Text>
        </View>
        {!method.is_active && <Badge title="Inactive" />}
      </View>
      <SwitchRow title="Active" value={method.is_active} disabled={isSwitching} onValueChange={toggle} />
      {method.description && <Text color="secondary">{method.description}</Text>}
      {lines.length > 0 && (
        <View>
          <Text variant="label">Account Details</Text>
          {lines.map(({ label, value }) => (
            <Fact key={label} label={label} value={value} />
          ))}
        </View>
      )}
      {method.instructions && (
        <View>
          <Text variant="label">Instructions</Text>
          <Text variant="small">{method.instructions}</Text>
        </View>
      )}
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
        <Button
          title="Edit"
          accessibilityLabel={`Edit: ${method.name}`}
          size="small"
          variant="tinted"
          onPress={onEdit}
        />
        <Decisions
          about={method.name}
          decisions={[{ title: 'Delete', tone: 'danger', take: () => handleDelete(method) }]}
        />
        <Text variant="small" color="secondary" align="right" style={{ flex: 1 }}>
          {`Order: ${method.display_order}`}
        </Text>
      </View>
    </Card>
  )
}
