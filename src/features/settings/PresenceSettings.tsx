/*
 * Shows the member's presence and its audience as two rows, each opening a sheet to change it. The
 * parent reads the status from the store and passes it to whichever sheet is open. The sheets save
 * in different ways: `StatusSheet` saves as soon as a presence is picked, while
 * `StatusPrivacySheet` gathers its choices until the button is pressed. Both close only after the
 * store call reports success.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { alertFailure } from '#/state/alertFailure'
import type { Presence, User, UserStatus, Visibility } from '#/state/records'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { Choices } from '#/ui/Choices'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { presenceName } from '#/ui/StatusIndicator'
import { Text } from '#/ui/Text'
import { Section } from './Section'
import { Dot, StatusBadge } from './StatusBadge'

/**
 * The order here is the order in which the choices are listed.
 */
const presences: Presence[] = ['online', 'away', 'busy', 'offline']
/**
 * Enforced by the input's `maxLength` while typing; `save` doesn't check the length again.
 */
const longestText = 50

/**
 * `title` is used in the privacy sheet and `short` in the row's subtitle: for "contacts" these are
 * "Contacts Only" and "Contacts".
 */
const audiences: { value: Visibility; title: string; short: string }[] = [
  { value: 'everyone', title: 'Everyone', short: 'Everyone' },
  { value: 'contacts', title: 'Contacts Only', short: 'Contacts' },
  { value: 'nobody', title: 'Nobody', short: 'Nobody' },
]

/** How the member appears to others, and to whom. */
export function PresenceSettings({ me }: { me: User }) {
  // Undefined when the store holds no status for this member. Both rows are then disabled and
  // neither sheet is mounted, so the sheets can rely on having a status.
  const status = useApp(state => state.userStatuses[me.id])
  // A single value for both sheets means that two can't be open at once. Undefined stands for
  // none.
  const [open, setOpen] = useState<'status' | 'privacy'>()
  const close = () => setOpen(undefined)
  return (
    <Section icon="ellipse-outline" title="Status & Privacy">
      <ListRow
        leading={<Avatar name={me.fullName} uri={me.profilePicture} size={40} status={status?.statusType} />}
        title="Current Status"
        subtitle={
          status && <StatusBadge status={status.statusType} customStatusText={status.customStatusText} />
        }
        disabled={!status}
        onPress={() => setOpen('status')}
      />
      <ListRow
        icon="eye-outline"
        title="Status Privacy"
        subtitle={audiences.find(({ value }) => value === status?.statusVisibility)?.short}
        disabled={!status}
        onPress={() => setOpen('privacy')}
      />
      {status && open === 'status' && <StatusSheet status={status} onClose={close} />}
      {status && open === 'privacy' && <StatusPrivacySheet status={status} onClose={close} />}
    </Section>
  )
}

interface SheetProps {
  status: UserStatus
  onClose: () => void
}

/**
 * Mounted only while open, so the text field starts from the stored custom status each time it
 * opens, and text typed but not saved is dropped on closing.
 */
function StatusSheet({ status, onClose }: SheetProps) {
  const updateUserStatus = useApp(state => state.updateUserStatus)
  const [text, setText] = useState(status.customStatusText ?? '')

  // Sends presence and text together, whichever of the two was changed. With " At work " typed but
  // not saved, picking "busy" stores "busy" and "At work" in one go. An emptied field is sent as
  // an empty string. A falsy result from the store keeps the sheet open, with the typed text still
  // there.
  const save = async (statusType: Presence, saved: string, failed: string) => {
    if (!(await updateUserStatus(statusType, text.trim()))) return alertFailure(failed)
    onClose()
    alert('Success', saved)
  }
  const handleStatusChange = (chosen: Presence) =>
    save(chosen, 'Status updated successfully', 'Failed to update status')
  // Sends the presence already held, since the store call takes both values; only the text
  // differs.
  const handleSaveCustomStatus = () =>
    save(status.statusType, 'Custom status updated successfully', 'Failed to update custom status')

  return (
    <Sheet visible title="Set Your Status" onClose={onClose}>
      <Choices
        label="Status"
        options={presences.map(value => ({
          value,
          title: presenceName(value),
          leading: <Dot status={value} size={12} />,
        }))}
        value={status.statusType}
        onChange={handleStatusChange}
      />
      <Form onSubmit={handleSaveCustomStatus}>
        <Field
          label="Custom Status (Optional)"
          placeholder="e.g., At work, With family..."
          autoComplete="off"
          maxLength={longestText}
          value={text}
          onChangeText={setText}
        />
        <Button title="Save Custom Status" submit />
      </Form>
    </Sheet>
  )
}

function StatusPrivacySheet({ status, onClose }: SheetProps) {
  const updateStatusPrivacy = useApp(state => state.updateStatusPrivacy)
  // These two are drafts, filled from the status on mount. Picking an option changes just the
  // draft, and closing without saving discards it.
  const [statusVisibility, setStatusVisibility] = useState(status.statusVisibility)
  const [lastSeenVisibility, setLastSeenVisibility] = useState(status.lastSeenVisibility)

  const handleStatusPrivacyChange = async () => {
    // Both audiences go in one call, even if only one was changed. On failure the sheet stays open
    // with the drafts as chosen, so the member can press save again.
    if (!(await updateStatusPrivacy(statusVisibility, lastSeenVisibility))) {
      return alert('Error', 'Failed to update privacy settings')
    }
    onClose()
    alert('Success', 'Privacy settings updated successfully')
  }

  // Describes the two questions as data so that one piece of markup draws both. The question is
  // also the React key, so the texts must differ from each other.
  const groups = [
    { question: 'Who can see your status?', value: statusVisibility, onChange: setStatusVisibility },
    { question: 'Who can see your last seen?', value: lastSeenVisibility, onChange: setLastSeenVisibility },
  ]
  return (
    <Sheet
      visible
      title="Status Privacy"
      onClose={onClose}
      footer={
        <Button title="Save Privacy Settings" onPress={handleStatusPrivacyChange} style={{ flex: 1 }} />
      }
    >
      {groups.map(({ question, value, onChange }) => (
        <View key={question} style={{ gap: space.s }}>
          <Text variant="strong">{question}</Text>
          <Choices label={question} options={audiences} value={value} onChange={onChange} />
        </View>
      ))}
    </Sheet>
  )
}
