/*
 * Reads, drafts and saves professional roles for staff. draftOf turns a stored role, or none, into
 * the plain values a form needs, and saveRole turns the draft back into a row. Updates and
 * deletions match by id and ask for that id back, so changedRow has the affected row to go by.
 */
import { useQuery } from '@tanstack/react-query'
import { changedRow } from '#/lib/changedRow'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'
import type { ProfessionalRole } from '#/state/professionals/roles'
import { useApp } from '#/state/store'

/** What the editor writes. */
export type RoleDraft = Pick<
  ProfessionalRole,
  | 'name'
  | 'category'
  | 'requires_credentials'
  | 'requires_verification'
  | 'eligible_for_live_chat'
  | 'approval_required'
  | 'is_active'
  | 'display_order'
> & { description: string; disclaimer_text: string }

/** Every role, the inactive ones too. */
export const useRoles = () =>
  useQuery({
    queryKey: ['staff', 'professional_roles'],
    queryFn: async () => {
      // Roles with the same display_order fall back to their age, the oldest first.
      const { data } = await supabase
        .from('professional_roles')
        .select()
        .order('display_order')
        .order('created_at')
        .throwOnError()
      return data
    },
    staleTime: 0,
  })

/**
 * The ?? keeps a stored false or 0. Without a role the switches start on and the order is the
 * count: with four roles numbered 0 to 3, the new one gets 4.
 */
export const draftOf = (role: ProfessionalRole | undefined, count: number): RoleDraft => ({
  name: role?.name ?? '',
  category: role?.category ?? '',
  description: role?.description ?? '',
  disclaimer_text: role?.disclaimer_text ?? '',
  requires_credentials: role?.requires_credentials ?? true,
  requires_verification: role?.requires_verification ?? true,
  eligible_for_live_chat: role?.eligible_for_live_chat ?? true,
  approval_required: role?.approval_required ?? true,
  is_active: role?.is_active ?? true,
  display_order: role?.display_order ?? count,
})

/**
 * Name and category are trimmed but not checked for emptiness here; RoleEditor does that before
 * calling.
 */
export function saveRole(id: string | undefined, draft: RoleDraft) {
  const now = new Date().toISOString()
  // The draft is spread first so that the cleaned values below replace it; blank texts become
  // null, which draftOf reads back as empty.
  const row = {
    ...draft,
    name: draft.name.trim(),
    category: draft.category.trim(),
    description: draft.description.trim() || null,
    disclaimer_text: draft.disclaimer_text.trim() || null,
    updated_at: now,
  }
  const created_by = useApp.getState().currentUser?.id ?? null
  // The creator, the creation time and the empty matching rules go only into a new row, so an edit
  // leaves them as they were. On creation both times are the same instant.
  return id
    ? changedRow(supabase.from('professional_roles').update(row).eq('id', id).select('id'))
    : storeOnce('professional_roles', { ...row, ai_matching_rules: {}, created_by, created_at: now })
}

/**
 * Writes the opposite of the value as loaded and touches no other column.
 */
export const switchRole = ({ id, is_active }: ProfessionalRole) =>
  changedRow(supabase.from('professional_roles').update({ is_active: !is_active }).eq('id', id).select('id'))

export const deleteRole = ({ id }: ProfessionalRole) =>
  changedRow(supabase.from('professional_roles').delete().eq('id', id).select('id'))

/** As much as a failed save says of itself. */
export function failureText(error: unknown) {
  if (typeof error === 'string') return error
  // The fallback object lets null and undefined through, which could not be taken apart otherwise.
  const { message, error_description, hint, details, code } = (error ?? {}) as Record<
    string,
    string | undefined
  >
  // The first text that is not empty wins. An error with nothing but code '23505' reads 'Error
  // 23505: Unknown error'.
  return (
    message ||
    error_description ||
    hint ||
    details ||
    (code ? `Error ${code}: Unknown error` : 'Failed to save role')
  )
}
