/*
 * Reads and changes the legal documents for staff. Both queries live under one key, and each
 * change ends by invalidating that key, so documents and acceptance counts are read again
 * together. Updates and deletions go through changedRow, new rows through storeOnce.
 */
import { useQuery } from '@tanstack/react-query'
import { changedRow } from '#/lib/changedRow'
import { type LegalDocument, toLegalDocument } from '#/lib/legalAcceptance'
import { queryClient } from '#/lib/queryClient'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

/** What staff write of a document; the backend keeps the rest. */
export type Draft = Pick<
  LegalDocument,
  'title' | 'slug' | 'content' | 'version' | 'isActive' | 'isRequired' | 'displayLocation'
>

/**
 * Invalidation matches by prefix, so this reaches both queries below. A new query needs it in
 * front to be refreshed as well.
 */
const KEY = ['legal policies']

/**
 * The title settles the order among documents created at the same time.
 */
async function readDocuments() {
  const { data } = await supabase
    .from('legal_documents')
    .select()
    .order('created_at', { ascending: false })
    .order('title')
    .throwOnError()
  return data.map(toLegalDocument)
}

/**
 * Keyed by document id, so a card finds its count without a search through rows.
 */
async function countAcceptances() {
  const { data } = await supabase.rpc('count_legal_acceptances').throwOnError()
  return new Map((data ?? []).map(row => [row.document_id, row.acceptances]))
}

/** Newest first, drafts included. */
export const useLegalDocuments = () =>
  useQuery({ queryKey: [...KEY, 'documents'], queryFn: readDocuments, staleTime: 0 })

/** How many members accepted each document; nothing for one that nobody did. */
export const useAcceptanceCounts = () =>
  useQuery({ queryKey: [...KEY, 'acceptances'], queryFn: countAcceptances, staleTime: 0 })

const showChange = () => queryClient.invalidateQueries({ queryKey: KEY })
/**
 * Read from the store at the moment of the call, since this runs outside of components. Null when
 * nobody is signed in.
 */
const staffId = () => useApp.getState().currentUser?.id ?? null

/**
 * Inserts without an id, updates with one.
 */
export async function saveDocument(id: string | undefined, draft: Draft) {
  // Columns are listed one by one, so other fields on the draft object stay out of the row.
  const row = {
    title: draft.title,
    slug: draft.slug,
    content: draft.content,
    version: draft.version,
    is_active: draft.isActive,
    is_required: draft.isRequired,
    display_location: draft.displayLocation,
    last_updated_by: staffId(),
  }
  // The creator is written on insert alone; an update leaves it as it was. Selecting the id makes
  // the update return the rows it touched.
  if (!id) await storeOnce('legal_documents', { ...row, created_by: staffId() })
  else await changedRow(supabase.from('legal_documents').update(row).eq('id', id).select('id'))
  // Not awaited, so the editor can close without waiting for the lists.
  void showChange()
}

/**
 * Flips the state it was given, not the stored one, so the caller's document has to be current.
 */
export async function switchDocument({ id, isActive }: LegalDocument) {
  await changedRow(
    supabase
      .from('legal_documents')
      .update({ is_active: !isActive, last_updated_by: staffId() })
      .eq('id', id)
      .select('id'),
  )
  // Awaited, unlike after saving, so the caller stays busy until the new state has been read.
  await showChange()
}

/**
 * Also returns before the lists are read again.
 */
export async function deleteDocument({ id }: LegalDocument) {
  await changedRow(supabase.from('legal_documents').delete().eq('id', id).select('id'))
  void showChange()
}
