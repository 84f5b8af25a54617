/*
 * Lists the professional roles and lets admins create, edit, activate, deactivate and delete them.
 * One editor state serves both creating and editing. Switching and deleting are plain functions
 * outside the components: they report failures in a dialog and then reload the staff lists, which
 * is how a card comes to show the new state. A card itself remembers only whether its switch is
 * under way.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import type { ProfessionalRole } from '#/state/professionals/roles'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { RoleEditor } from './RoleEditor'
import { deleteRole, switchRole, useRoles } from './roles'

const TITLE = 'Professional Roles'

/** Where admins say which kinds of professional help there are. */
export const AdminProfessionalRolesScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Roles />
  </StaffGate>
)

function Roles() {
  const roles = useRoles()
  // Null keeps the editor closed, an empty object opens it for a new role, and an object with a
  // role opens it for that one.
  const [editor, setEditor] = useState<{ role?: ProfessionalRole } | null>(null)
  // Used in two places but shown in one: as the header once there are roles, and otherwise inside
  // the empty state.
  const create = <Button title="Create Role" icon="add" onPress={() => setEditor({})} />
  return (
    <StaffList
      title={TITLE}
      query={roles}
      onFailure={error => {
        console.warn('Error loading roles:', error)
        alert('Error', 'Failed to load professional roles')
      }}
      header={roles.data?.length ? create : null}
      empty={
        <EmptyState
          icon="briefcase-outline"
          title="No professional roles yet"
          text="Create your first role to get started"
          action={create}
        />
      }
      renderItem={role => <RoleCard role={role} onEdit={() => setEditor({ role })} />}
    >
      {editor && (
        <RoleEditor role={editor.role} count={roles.data?.length ?? 0} onClose={() => setEditor(null)} />
      )}
    </StaffList>
  )
}

/**
 * A failed switch is reported here and not thrown on, so the card that awaits this function still
 * gets to clear its busy flag.
 */
const handleToggleActive = async (role: ProfessionalRole) => {
  try {
    await switchRole(role)
  } catch (error) {
    console.warn('Error toggling role:', error)
    alert('Error', reasonOf(error, 'Failed to update role status'))
  }
  // Runs after a failure as well, and is awaited so that the button keeps showing progress until
  // the reload settles, not just until the role is saved.
  await reloadStaffLists()
}

const handleDelete = async (role: ProfessionalRole) => {
  const isSure = await confirm({
    title: 'Delete Role',
    message: `Are you sure you want to delete "${role.name}"? This action cannot be undone.`,
    yes: 'Delete',
    destructive: true,
  })
  // Without a yes nothing is deleted and the lists are not reloaded.
  if (!isSure) return
  try {
    // The success message is reached only if the deletion did not throw. On failure the dialog has
    // a fixed text, and the actual error goes to the console.
    await deleteRole(role)
    alert('Success', 'Role deleted successfully')
  } catch (error) {
    console.warn('Error deleting role:', error)
    alert('Error', 'Failed to delete role. It may be in use by active professionals.')
  }
  // Follows both outcomes, so a role that could not be deleted is read again along with the rest.
  await reloadStaffLists()
}

function RoleCard({ role, onEdit }: { role: ProfessionalRole; onEdit: () => void }) {
  // Kept per card, so switching one role does not put the buttons of the others into their loading
  // state.
  const [isBusy, setBusy] = useState(false)
  const toggle = async () => {
    setBusy(true)
    await handleToggleActive(role)
    setBusy(false)
  }
  // Badge, tone and button label all follow is_active from the props. Nothing is flipped ahead of
  // time, so they change when the reloaded list brings the new value.
  return (
    <Card>
      <ListRow
        icon="briefcase-outline"
        tone={role.is_active ? 'primary' : 'neutral'}
        title={role.name}
        subtitle={role.category}
        trailing={
          role.is_active ? (
            <Badge title="Active" tone="success" icon="checkmark-circle" />
          ) : (
            <Badge title="Inactive" icon="alert-circle-outline" />
          )
        }
        onPress={onEdit}
      />
      {role.description && (
        <Text color="secondary" numberOfLines={2}>
          {role.description}
        </Text>
      )}
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
        <Badge
          icon="shield-outline"
          tone={role.requires_credentials ? 'primary' : 'neutral'}
          title={role.requires_credentials ? 'Credentials' : 'No Credentials'}
        />
        <Badge
          icon="chatbubbles-outline"
          tone={role.eligible_for_live_chat ? 'primary' : 'neutral'}
          title={role.eligible_for_live_chat ? 'Live Chat' : 'No Live Chat'}
        />
      </View>
      <View style={{ flexDirection: 'row', gap: space.s }}>
        <Button
          title={role.is_active ? 'Deactivate' : 'Activate'}
          accessibilityLabel={`${role.is_active ? 'Deactivate' : 'Activate'}: ${role.name}`}
          size="small"
          variant="tinted"
          loading={isBusy}
          onPress={toggle}
          style={{ flex: 1 }}
        />
        <Button
          title="Edit"
          accessibilityLabel={`Edit: ${role.name}`}
          size="small"
          variant="outline"
          icon="pencil"
          onPress={onEdit}
        />
        <Button
          title="Delete"
          accessibilityLabel={`Delete: ${role.name}`}
          size="small"
          variant="outline"
          tone="danger"
          icon="trash-outline"
          onPress={() => handleDelete(role)}
        />
      </View>
    </Card>
  )
}
