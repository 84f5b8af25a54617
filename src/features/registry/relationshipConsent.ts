/*
 * Fetches the document that members agree to on registering a relationship, and records their
 * agreement through a database function. Failure is treated differently in the two halves: loading
 * throws, so that useQuery reports the error, while saving only logs it.
 */
import { useQuery } from '@tanstack/react-query'
import { type LegalDocument, toLegalDocument } from '#/lib/legalAcceptance'
import { supabase } from '#/lib/supabase'

async function loadRelationshipConsentDocument() {
  // Several active documents may match. Sorting by creation and taking one row picks the newest
  // and keeps maybeSingle from failing on more than one. No match gives null, not an error.
  const { data, error } = await supabase
    .from('legal_documents')
    .select()
    .eq('is_active', true)
    .contains('display_location', ['relationship'])
    .order('created_at', { ascending: false })
    .limit(1)
    .maybeSingle()
  if (error) {
    console.error('Failed to load relationship consent document:', error.message)
    throw error
  }
  return data && toLegalDocument(data)
}

/** What members agree to when they register a relationship. */
export const useConsentDocument = () =>
  useQuery({ queryKey: ['relationship consent'], queryFn: loadRelationshipConsentDocument })

/** The registration stands whether or not this could be stored. */
export async function saveRelationshipConsent(userId: string, { id, version }: LegalDocument) {
  const { error } = await supabase.rpc('insert_user_legal_acceptance', {
    p_user_id: userId,
    p_document_id: id,
    p_document_version: version,
    p_context: 'relationship_registration',
  })
  // Not thrown, because submitRelationship awaits this after the relationship was created, and its
  // catch would announce that the registration failed.
  if (error) console.error('Failed to save relationship consent:', error.message)
}
