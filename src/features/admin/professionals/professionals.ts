/*
 * Reads applications and profiles for staff and carries out the decisions about them. Each list is
 * read page by page, and withEmails adds the address to every row. The decisions follow one
 * pattern: ask staff, stop if they back out, then give carryOut a database call with the texts for
 * success and failure and the callback that closes the sheet. The changes are made by database
 * functions, not by direct table writes.
 */
import { useQuery } from '@tanstack/react-query'
import { readMembers } from '#/features/admin/readMembers'
import { askForReason, carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import type { CredentialDocument } from '#/features/professionals/credentialDocuments'
import { confirm } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'

/**
 * A function, so each page starts from a fresh query that carries no conditions from the page
 * before. The foreign key is named to settle which link to users the join follows.
 */
const applicationRows = () =>
  supabase.from('professional_applications').select(
    `id, user_id, status, application_data, review_notes, rejection_reason, created_at,
       user:users!professional_applications_user_id_fkey(full_name, profile_picture), role:professional_roles(name)`,
  )
/**
 * Derived from the select text above, so a column added to or dropped from it changes this type
 * too.
 */
type ApplicationRow = NonNullable<Awaited<ReturnType<typeof applicationRows>>['data']>[number]

/**
 * Selects updated_at because toggleProfileStatus sends it along when activating. The bio, location
 * and credentials are columns here, whereas an application has them inside application_data.
 */
const profileRows = () =>
  supabase.from('professional_profiles').select(
    `id, user_id, full_name, bio, location, credentials, credential_documents, approval_status, approved_at, is_active,
       rating_average, rating_count, created_at, updated_at,
       user:users!professional_profiles_user_id_fkey(full_name, profile_picture), role:professional_roles(name)`,
  )
type ProfileRow = NonNullable<Awaited<ReturnType<typeof profileRows>>['data']>[number]

interface WithEmail {
  /**
   * Undefined when readMembers returned no member for the row's user; the details then show 'N/A'.
   */
  email: string | undefined
}
export type Application = ApplicationRow & WithEmail
export type Profile = ProfileRow & WithEmail

/**
 * Keeps the rows in their order and number, and reads the members of a page in one call instead of
 * one per row.
 */
async function withEmails<Row extends { user_id: string }>(rows: Row[]): Promise<(Row & WithEmail)[]> {
  const members = await readMembers(rows.map(({ user_id }) => user_id))
  // Matched by id, not by position, so the members may come in another order or be fewer than the
  // rows.
  return rows.map(row => ({ ...row, email: members.find(({ id }) => id === row.user_id)?.email }))
}

/**
 * Pages follow created_at, which must therefore stay in the select. The enabled flag is handed on
 * to the paging.
 */
export const useApplications = (enabled: boolean) =>
  useStaffPages<Application>(
    ['professional_applications'],
    async last => withEmails(await readBehind(last, 'created_at', applicationRows(), PAGE)),
    enabled,
  )

/**
 * The same path as useApplications with the profile query; the key differs, so the two lists are
 * cached apart.
 */
export const useProfiles = (enabled: boolean) =>
  useStaffPages<Profile>(
    ['professional_profiles'],
    async last => withEmails(await readBehind(last, 'created_at', profileRows(), PAGE)),
    enabled,
  )

/** How many there are of both, whichever list is open. */
export const useTotals = () =>
  useQuery({
    queryKey: ['staff', 'professionals', 'totals'],
    // Either count failing fails the whole query, so one total is never shown without the other.
    queryFn: async () => {
      // With head the server sends the number and no rows; the const assertion keeps 'exact' a
      // literal type, as the client's options require.
      const count = { count: 'exact', head: true } as const
      // Both requests run at once, so the wait is that of the slower one.
      const [applications, profiles] = await Promise.all([
        supabase.from('professional_applications').select('id', count).throwOnError(),
        supabase.from('professional_profiles').select('id', count).throwOnError(),
      ])
      return { applications: applications.count, profiles: profiles.count }
    },
    staleTime: 0,
  })

/**
 * The common shape that ProfessionalDetails draws. The lists have no null, so it can test their
 * length directly.
 */
export interface Details {
  bio: string | null
  location: string | null
  credentials: string[]
  documents: CredentialDocument[]
}

/** What somebody says of themselves, whether they applied with it or changed it later. */
export function detailsOf(item: Application | Profile): Details {
  // Tells the two kinds apart by the key, not its value, so an application whose data is null
  // still comes this way and yields two nulls and two empty lists. Selecting a column of this name
  // for profiles would send them here as well.
  if ('application_data' in item) {
    // The cast only describes the stored JSON and checks nothing at run time. Its document key is
    // in camel case, unlike the profile column.
    const data = (item.application_data ?? {}) as {
      bio?: string
      location?: string
      credentials?: string[]
      credentialDocuments?: CredentialDocument[]
    }
    return {
      bio: data.bio ?? null,
      location: data.location ?? null,
      credentials: data.credentials ?? [],
      documents: data.credentialDocuments ?? [],
    }
  }
  // For profiles the columns are passed on as they are, with a cast for the JSON of the documents.
  return {
    bio: item.bio,
    location: item.location,
    credentials: item.credentials,
    documents: item.credential_documents as unknown as CredentialDocument[],
  }
}

/**
 * An average of 4.667 from 12 ratings gives '⭐ 4.7 (12 ratings)'.
 */
export const ratingOf = ({ rating_average, rating_count }: Profile) =>
  `⭐ ${rating_average.toFixed(1)} (${rating_count} ratings)`

/* Decisions ------------------------------------------------------------------------------------------------- */

export const approveApplication = async ({ id, user, role }: Application, notes: string, close: () => void) =>
  (await confirm({
    title: 'Approve Application',
    message: `Approve ${user?.full_name || 'this professional'} for ${role?.name || 'this role'}?`,
    yes: 'Approve',
  })) &&
  carryOut(
    () => supabase.rpc('approve_professional_application', { p_id: id, p_notes: notes }).throwOnError(),
    {
      done: 'Application approved and profile created',
      close,
      failed: reasonOr('Failed to approve application'),
    },
  )

/**
 * Asks for a reason instead of a plain yes, so giving one is also the confirmation. The reason and
 * the review notes travel as separate arguments.
 */
export async function rejectApplication({ id }: Application, notes: string, close: () => void) {
  const reason = await askForReason('Reject Application', 'Please provide a reason for rejection:')
  // Null is the answer that ends the rejection: no call is made and the sheet stays open.
  if (reason === null) return
  await carryOut(
    () =>
      supabase
        .rpc('reject_professional_application', { p_id: id, p_reason: reason, p_notes: notes })
        .throwOnError(),
    { done: 'Application rejected', close, failed: reasonOr('Failed to reject application') },
  )
}

/**
 * The direction comes from the profile as loaded: 'approved' leads to suspension, and any other
 * status to approval.
 */
export async function toggleProfileStatus(profile: Profile, close: () => void) {
  const isApproved = profile.approval_status === 'approved'
  const isSure = await confirm({
    title: isApproved ? 'Suspend Professional' : 'Activate Professional',
    message: `Are you sure you want to ${isApproved ? 'suspend' : 'activate'} this professional?`,
    yes: 'Confirm',
  })
  if (!isSure) return
  // Activation also sends the updated_at of the loaded profile, so the database learns which state
  // of the row staff were looking at; suspension sends the id alone.
  await carryOut(
    () =>
      isApproved
        ? supabase.rpc('suspend_professional', { p_id: profile.id }).throwOnError()
        : supabase
            .rpc('approve_professional', { p_id: profile.id, p_seen_at: profile.updated_at })
            .throwOnError(),
    {
      done: isApproved ? 'Professional suspended' : 'Professional activated',
      close,
      failed: reasonOr('Failed to update profile'),
    },
  )
}

/**
 * Sends the wanted value, not an order to flip: a profile loaded as active sends false, and
 * repeating the call from the same object sends false again.
 */
export async function toggleServiceStatus({ id, is_active }: Profile, close: () => void) {
  const isSure = await confirm({
    title: is_active ? 'Pause Service' : 'Resume Service',
    message: `Are you sure you want to ${is_active ? 'pause' : 'resume'} this professional's service?`,
    yes: 'Confirm',
  })
  if (!isSure) return
  await carryOut(
    () => supabase.rpc('set_professional_service', { p_id: id, p_is_active: !is_active }).throwOnError(),
    {
      done: is_active ? 'Service paused' : 'Service resumed',
      close,
      failed: reasonOr('Failed to update service status'),
    },
  )
}

/**
 * Marked destructive in the question, since the deletion cannot be undone.
 */
export async function deleteProfile({ id }: Profile, close: () => void) {
  const isSure = await confirm({
    title: 'Delete Professional Profile',
    message:
      'Are you sure you want to permanently delete this professional profile? This action cannot be undone.',
    yes: 'Delete',
    destructive: true,
  })
  // Backing out leaves the sheet open, because close is handed over only in the call below.
  if (!isSure) return
  await carryOut(() => supabase.rpc('delete_professional_profile', { p_id: id }).throwOnError(), {
    done: 'Professional profile deleted',
    close,
    failed: reasonOr('Failed to delete profile'),
  })
}
