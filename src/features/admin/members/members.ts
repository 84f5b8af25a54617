/*
 * Reads members for the admin screens and carries out what staff do to them: bans, verification,
 * roles, dates of birth, lifted restrictions and deletion. The queries use throwOnError, so that a
 * backend error reaches React Query as a failure. The handlers mostly run in one order: check the
 * role where it matters, ask, then give the request to carryOut with the texts for success and
 * failure. Role rules and setRole are shared with staffMembers.ts.
 */
import { useQuery } from '@tanstack/react-query'
import { isAtLeast } from '#/features/admin/roles'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { asFigures, PAGE, useStaffPages } from '#/features/admin/staffPages'
import { changedRow } from '#/lib/changedRow'
import { isUnder18 } from '#/lib/dates'
import { alert, confirm, showDialog } from '#/lib/dialogs'
import { supabase } from '#/lib/supabase'
import { capitalized, inWords } from '#/lib/text'
import type { Role } from '#/state/records'
import { useApp } from '#/state/store'
import { adminDeleteUser } from './deleteMember'

/** Somebody as admins see them. */
export interface Account {
  id: string
  full_name: string
  email: string
  phone_number: string
  profile_picture: string | null
  role: Role
  phone_verified: boolean
  email_verified: boolean
  id_verified: boolean
  created_at: string
  banned_at: string | null
}

/** Newest first. The backend searches names, addresses and numbers. */
export const useAccounts = (search: string) =>
  useStaffPages<Account>(['users', 'accounts', search], async last => {
    // The first page has no `last`, so `behind` is undefined and spreads to nothing. Later pages
    // send the creation time and id of the last row loaded; the id tells apart accounts created at
    // the same moment.
    const behind = last && { last_created_at: last.created_at, last_id: last.id }
    const { data } = await supabase.rpc('find_accounts', { search, at_most: PAGE, ...behind }).throwOnError()
    return data as Account[]
  })

/** Over all members, whatever is searched. */
export const useAccountCounts = () =>
  useQuery({
    queryKey: ['staff', 'users', 'counts'],
    queryFn: async () => {
      // A function, because each of the three counts needs a fresh query to put its own filter on.
      // `head: true` asks for the count without fetching rows.
      const users = () => supabase.from('users').select('id', { count: 'exact', head: true })
      const answers = await Promise.all([
        users().throwOnError(),
        users().eq('phone_verified', true).throwOnError(),
        users().in('role', ['admin', 'super_admin']).throwOnError(),
      ])
      // The names follow the order of the requests above; moving one means moving the other. A
      // missing count becomes 0.
      const [total, verified, admins] = answers.map(({ count }) => count ?? 0)
      return { total, verified, admins }
    },
    ...asFigures,
  })

/**
 * Kept outside the hook so that the Restriction type can be taken from its columns: one added to
 * the select appears in the type as well.
 */
const restrictionsOf = (member: string) =>
  supabase
    .from('user_restrictions')
    .select('id, restricted_feature, reason, restricted_at')
    .eq('user_id', member)
    .eq('is_active', true)
    .order('restricted_at', { ascending: false })
export type Restriction = NonNullable<Awaited<ReturnType<typeof restrictionsOf>>['data']>[number]

export const useActiveRestrictions = (member: string) =>
  useQuery({
    queryKey: ['staff', 'restrictions', member],
    queryFn: async () => (await restrictionsOf(member).throwOnError()).data,
    staleTime: 0,
  })

/** The date of birth of somebody who is under 18 by it, which keeps them from dating; else null. */
export const useMinorsBirth = (member: string) =>
  useQuery({
    queryKey: ['staff', 'minors birth', member],
    // No account row, no date and a date that makes them 18 or older end alike as null. A query
    // function must not return undefined, which is what `data?.date_of_birth` gives without a row.
    queryFn: async () => {
      const { data } = await supabase
        .from('accounts')
        .select('date_of_birth')
        .eq('id', member)
        .maybeSingle()
        .throwOnError()
      const born = data?.date_of_birth
      return born && isUnder18(born) ? born : null
    },
    staleTime: 0,
  })

/** Members can't do this themselves once it says that they are under 18. */
export const handleCorrectBirth = (member: string, present: string) =>
  showDialog({
    title: 'Correct Date of Birth',
    message: 'Only after the member has proven their age.',
    input: { label: 'Date of Birth (YYYY-MM-DD)', defaultValue: present, maxLength: 10, required: true },
    buttons: [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Save',
        // The spaces around the date are taken off before it is sent, and the failure text repeats
        // the format asked for.
        onPress: born =>
          carryOut(
            () => supabase.rpc('correct_date_of_birth', { member, born: born.trim() }).throwOnError(),
            {
              done: 'Date of birth corrected',
              failed: reasonOr('Please enter a date as YYYY-MM-DD'),
            },
          ),
      },
    ],
  })

export async function handleBanUser({ id, role, banned_at }: Account) {
  // Comes before the question, so staff aren't asked to confirm something that is then refused.
  if (!canModifyRole(role)) return alert('Error', EQUAL_OR_HIGHER)
  // `banned_at` decides the direction: a date means this tap unbans, null means it bans. Title,
  // button, question and outcome all follow from it, and only banning is marked destructive.
  const [title, verb, done] = banned_at ? ['Unban User', 'Unban', 'unbanned'] : ['Ban User', 'Ban', 'banned']
  const isSure = await confirm({
    title,
    message: `Are you sure you want to ${verb.toLowerCase()} this user?`,
    yes: verb,
    destructive: !banned_at,
  })
  if (!isSure) return
  // Unbanning also sends the `banned_at` that this row showed, which tells the backend which ban
  // staff were looking at. A new ban has nothing of the kind to send.
  await carryOut(
    () =>
      (banned_at
        ? supabase.rpc('unban_member', { member: id, seen: banned_at })
        : supabase.rpc('ban_member', { member: id })
      ).throwOnError(),
    { done: `User has been ${done}`, failed: reasonOr(`Failed to ${verb.toLowerCase()} user`) },
  )
}

export async function handleRemoveRestriction(restriction: string, close: () => void) {
  const isSure = await confirm({
    title: 'Remove Restriction',
    message: 'Are you sure you want to remove this restriction?',
    yes: 'Remove',
    destructive: true,
  })
  if (!isSure) return
  await carryOut(() => supabase.rpc('lift_restriction', { restriction }).throwOnError(), {
    done: 'Restriction removed',
    close,
    failed: reasonOr('Failed to remove restriction'),
  })
}

/**
 * The columns each proof sets. There is no entry that sets one back to false, and the keys also
 * appear in the success text, as in "User phone verified".
 */
const proven = {
  phone: { phone_verified: true },
  email: { email_verified: true },
  id: { id_verified: true },
}
export type Proof = keyof typeof proven

/**
 * An update that matches no row is no error to Supabase. Selecting the id brings back the rows
 * that did change, and changedRow gets that answer to judge.
 */
export const handleVerifyUser = ({ id }: Account, proof: Proof) =>
  carryOut(() => changedRow(supabase.from('users').update(proven[proof]).eq('id', id).select('id')), {
    done: `User ${proof} verified`,
    failed: reasonOr('Failed to verify user'),
  })

/** With everything they have. */
export async function handleDeleteUser({ id }: Account) {
  const isSure = await confirm({
    title: 'Delete User',
    message: 'Are you sure you want to permanently delete this user? This action cannot be undone.',
    yes: 'Delete',
    destructive: true,
  })
  if (!isSure) return
  await carryOut(
    async () => {
      const deletion = await adminDeleteUser(id)
      // adminDeleteUser reports failure in its result, while carryOut takes an action that throws.
      // Without this line a refused deletion would be announced as done.
      if (!deletion.success) throw new Error(deletion.error)
    },
    { done: 'User has been permanently deleted.', failed: reasonOr('Failed to delete user') },
  )
}

// Roles

export const roleTitle = (role: string) => capitalized(inWords(role))

/**
 * Leaves out 'user', so it also defines who counts as staff: useStaffMembers filters by it, and
 * the role dialog offers 'user' separately in front of it.
 */
export const staffRoles = ['moderator', 'admin', 'super_admin'] as const

/** Staff change members of a lower role only. The backend sees to it; this spares them the attempt. */
export const canModifyRole = (role: Role) => {
  // Read from the store at the moment of the call, not through a hook, since handlers call this
  // outside rendering. With nobody signed in the answer is false. Equal roles fail too: an admin
  // can't change another admin.
  const own = useApp.getState().currentUser?.role
  return own !== undefined && !isAtLeast(role, own)
}

/**
 * handleRemoveAdmin compares a failure's reason with this exact text, so a change of wording here
 * also affects which message it shows.
 */
export const EQUAL_OR_HIGHER = 'You cannot modify users with equal or higher role than yours'

export const setRole = (member: string, role: Role) =>
  changedRow(supabase.from('users').update({ role }).eq('id', member).select('id'))

export function handleChangeRole({ id, role }: Account) {
  if (!canModifyRole(role)) return alert('Error', EQUAL_OR_HIGHER)
  // Builds the dialog button for one role. Tapping it changes the role at once; the choice itself
  // serves as the confirmation.
  const give = (next: Role) => ({
    text: roleTitle(next),
    onPress: () =>
      carryOut(() => setRole(id, next), {
        done: `Role updated to ${roleTitle(next)}`,
        failed: reasonOr('Failed to update role'),
      }),
  })
  showDialog({
    title: 'Change User Role',
    message: 'Select new role for this user:',
    buttons: [give('user'), ...staffRoles.map(give), { text: 'Cancel', style: 'cancel' }],
  })
}
