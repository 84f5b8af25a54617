/*
 * Asks for an address and a role and hands both to handleAddAdmin. The sheet keeps nothing but its
 * busy state; what was entered belongs to the parent.
 */
import { useState } from 'react'
import type { Role } from '#/state/records'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { Segmented } from '#/ui/Segmented'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { roleTitle, staffRoles } from './members'
import { handleAddAdmin } from './staffMembers'

/**
 * Address and role are held by the parent, because this sheet is unmounted on closing and would
 * lose them.
 */
interface Props {
  email: string
  onEmail: (email: string) => void
  role: Role
  onRole: (role: Role) => void
  onClose: () => void
}

/** Where a member joins the staff, found by address. */
export function AddAdminSheet({ email, onEmail, role, onRole, onClose }: Props) {
  const [isBusy, setBusy] = useState(false)
  // Busy spans the whole call, so the sheet and its button show that the request is running.
  const add = async () => {
    setBusy(true)
    // The callback empties the address before closing, so the next opening starts without it. The
    // chosen role is kept.
    await handleAddAdmin(email, role, () => {
      onEmail('')
      onClose()
    })
    setBusy(false)
  }
  return (
    <Sheet visible title="Add Admin or Moderator" onClose={onClose} busy={isBusy}>
      <Form onSubmit={add}>
        <Field
          label="User Email"
          placeholder="user@example.com"
          keyboardType="email-address"
          autoCapitalize="none"
          autoComplete="off"
          value={email}
          onChangeText={onEmail}
        />
        <Text variant="label">Role</Text>
        <Segmented
          label="Role"
          value={role}
          onChange={onRole}
          options={staffRoles.map(value => ({ value, title: roleTitle(value) }))}
        />
        <Button submit title="Add Admin" loading={isBusy} />
      </Form>
    </Sheet>
  )
}
