/*
 * Lists the staff for super admins and lets them add, change or remove roles. The screen holds the
 * state of the form for adding, so that closing the form does not lose it, while the list and the
 * totals come from two separate queries. Each card works out for itself which decisions it offers,
 * depending on who is looking and on the role the member has now.
 */
import { useState } from 'react'
import { Decisions } from '#/features/admin/Decisions'
import { MemberHead } from '#/features/admin/MemberHead'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { useStatusCounts } from '#/features/admin/staffPages'
import { Totals } from '#/features/admin/Totals'
import { alert } from '#/lib/dialogs'
import { inWords } from '#/lib/text'
import type { Role } from '#/state/records'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { ListRow } from '#/ui/ListRow'
import { AddAdminSheet } from './AddAdminSheet'
import { canModifyRole, roleTitle, staffRoles } from './members'
import { handleChangeRole, handleRemoveAdmin, type StaffMember, useStaffMembers } from './staffMembers'

/** Where super admins decide who belongs to the staff. */
export const AdminRolesScreen = () => (
  <StaffGate title="Admin Roles" text="Only Super Admins can manage roles" atLeast="super_admin">
    <Staff />
  </StaffGate>
)

/**
 * Inside the gate as its child, like the card list and the form it opens.
 */
function Staff() {
  const [isAdding, setAdding] = useState(false)
  // What was typed is still there when the form is opened again.
  const [email, setEmail] = useState('')
  // Kept here for the same reason as the address. It starts at moderator, so a higher role takes a
  // deliberate choice.
  const [role, setRole] = useState<Role>('moderator')
  const staff = useStaffMembers()
  // Counts users by their role column, apart from the list. Until they arrive, each total is
  // passed on as undefined and not as 0.
  const { data: counts } = useStatusCounts('users', staffRoles, 'role')

  return (
    <StaffList
      title="Manage Admin Roles"
      query={staff}
      onFailure={error => {
        // The log keeps the error itself, the alert says just that loading failed.
        console.error('Failed to load admins:', error)
        alert('Error', 'Failed to load admins')
      }}
      renderItem={member => <StaffCard member={member} />}
      empty={<EmptyState icon="shield-outline" title="Admins & Moderators" />}
      header={
        <>
          <ListRow
            icon="key-outline"
            title="Admins & Moderators"
            trailing={<Button title="Add" icon="add" size="small" onPress={() => setAdding(true)} />}
          />
          <Totals
            totals={[
              { title: 'Super Admins', count: counts?.get('super_admin') },
              { title: 'Admins', count: counts?.get('admin') },
              { title: 'Moderators', count: counts?.get('moderator') },
            ]}
          />
        </>
      }
    >
      {isAdding && (
        <AddAdminSheet
          email={email}
          onEmail={setEmail}
          role={role}
          onRole={setRole}
          onClose={() => setAdding(false)}
        />
      )}
    </StaffList>
  )
}

/**
 * Has an entry for user too, since it is looked up by Role and a missing key would leave the badge
 * without a tone.
 */
const badgeTones = { user: 'neutral', moderator: 'success', admin: 'primary', super_admin: 'danger' } as const

/**
 * One staff member with the decisions that can be taken about them.
 */
function StaffCard({ member }: { member: StaffMember }) {
  // Selects the id alone, so other changes to the current user do not concern the card.
  const me = useApp(state => state.currentUser?.id)
  // The row's role is wider than Role, so the cast is what allows the lookups below. It checks
  // nothing at run time.
  const role = member.role as Role
  // An empty name falls back as well, not just a missing one.
  const name = member.full_name || 'Unknown'
  // One's own card has no decisions, so super admins cannot demote or remove themselves here;
  // canModifyRole rules out further roles. The choices are the staff roles except the present one,
  // so a moderator is not offered moderator again, followed by removal.
  return (
    <Card>
      <MemberHead
        leading={<Avatar uri={member.profile_picture} name={name} />}
        name={name}
        badges={<Badge title={inWords(role).toUpperCase()} tone={badgeTones[role]} />}
        lines={[member.email]}
      />
      {member.id !== me && canModifyRole(role) && (
        <Decisions
          about={name}
          decisions={[
            ...staffRoles
              .filter(other => other !== role)
              .map(other => ({ title: roleTitle(other), take: () => handleChangeRole(member, other) })),
            { title: 'Remove', tone: 'danger', take: () => handleRemoveAdmin(member) },
          ]}
        />
      )}
    </Card>
  )
}
