/*
 * Lists the staff and changes who belongs to them: a new role, removal, which sets the role back
 * to 'user', and adding a member found by email address. Every change goes through setRole inside
 * carryOut. The list and the address lookup start from the same select, so both give rows of the
 * same shape.
 */
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import type { Role } from '#/state/records'
import { canModifyRole, EQUAL_OR_HIGHER, setRole, staffRoles } from './members'

/**
 * A function, so that each caller gets a fresh query to add its filters to. StaffMember is derived
 * from these columns.
 */
const accounts = () =>
  supabase.from('accounts').select('id, full_name, email, profile_picture, role, created_at')

export type StaffMember = NonNullable<Awaited<ReturnType<typeof accounts>>['data']>[number]

/** Newest account first. */
export const useStaffMembers = () =>
  useStaffPages<StaffMember>(['users', 'staff'], last =>
    readBehind(last, 'created_at', accounts().in('role', [...staffRoles]), PAGE),
  )

export const handleChangeRole = ({ id }: StaffMember, role: Role) =>
  carryOut(() => setRole(id, role), {
    done: 'Role updated successfully',
    failed: reasonOr('Failed to update role'),
  })

export async function handleRemoveAdmin({ id, full_name }: StaffMember) {
  const isSure = await confirm({
    title: 'Remove Admin',
    message: `Are you sure you want to remove ${full_name} as admin?`,
    yes: 'Remove',
    destructive: true,
  })
  if (!isSure) return
  await carryOut(() => setRole(id, 'user'), {
    done: 'Admin removed successfully',
    // The shared text speaks of modifying, so it is swapped for one about removing. Any other
    // reason is shown as it is.
    failed: error => {
      const reason = reasonOf(error, 'Failed to remove admin')
      return reason === EQUAL_OR_HIGHER
        ? 'You cannot remove users with equal or higher role than yours'
        : reason
    },
  })
}

/** Gives the role to the member with this address. */
export async function handleAddAdmin(typed: string, role: Role, close: () => void) {
  const email = typed.trim().toLowerCase()
  if (!email) return alert('Error', 'Please enter an email address')
  const { data: found } = await accounts().eq('email', email).maybeSingle()
  if (!found?.id) return alert('Error', 'User not found')
  const { id, role: present } = found
  // Tests the role the member has now, not the one to be given: whoever was found may already rank
  // as high as the person adding them.
  if (!canModifyRole(present as Role)) return alert('Error', EQUAL_OR_HIGHER)
  // Reached only with a member found and a role that may be changed. `close` goes along to
  // carryOut, so the refusals above leave the form open.
  await carryOut(() => setRole(id, role), {
    done: `User promoted to ${role}`,
    close,
    failed: reasonOr('Failed to add admin'),
  })
}
