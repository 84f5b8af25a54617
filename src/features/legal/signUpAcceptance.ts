import { useQuery } from '@tanstack/react-query'
import { checkUserLegalAcceptances, type LegalDocument, toLegalDocument } from '#/lib/legalAcceptance'
import { supabase } from '#/lib/supabase'

async function readSignUpDocuments() {
  const { data, error } = await supabase
    .from('legal_documents')
    .select()
    .eq('is_active', true)
    .contains('display_location', ['signup'])
    .order('title')
  if (error) {
    console.error('Failed to load legal documents:', error.message)
    throw error
  }
  return data.map(toLegalDocument)
}

/** What somebody reads and accepts before they have an account. */
export const useSignUpDocuments = () =>
  useQuery({ queryKey: ['sign-up documents'], queryFn: readSignUpDocuments, staleTime: 0 })

async function save(userId: string, documents: LegalDocument[]) {
  const answers = await Promise.all(
    documents.map(({ id, version }) =>
      supabase.rpc('insert_user_legal_acceptance', {
        p_user_id: userId,
        p_document_id: id,
        p_document_version: version,
        p_context: 'signup',
      }),
    ),
  )
  const failed = answers.find(({ error }) => error)
  if (!failed) return
  console.warn('Function call failed, trying direct insert...', failed.error?.message)
  await supabase
    .from('user_legal_acceptances')
    .upsert(
      documents.map(({ id, version }) => ({
        user_id: userId,
        document_id: id,
        document_version: version,
        context: 'signup',
      })),
      { onConflict: 'user_id,document_id' },
    )
    .throwOnError()
}

/**
 * Stores what was accepted for the account that was just made, and tells whether that was all there is. A failure
 * never stands in the way of signing up: the member is asked again later.
 */
export async function saveSignUpAcceptances(userId: string, documents: LegalDocument[]) {
  try {
    await save(userId, documents)
    return (await checkUserLegalAcceptances(userId)).hasAllRequired
  } catch (error) {
    console.warn('Failed to save legal acceptances (user can accept later):', (error as Error).message)
    return false
  }
}
