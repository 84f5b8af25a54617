/*
 * Takes the slug from the route, loads the active document that has it, and hands the result to
 * the viewer. A failed request gets an error screen with a retry, apart from the viewer's
 * not-found screen.
 */
import { useQuery } from '@tanstack/react-query'
import { useLocalSearchParams } from 'expo-router'
import { toLegalDocument } from '#/lib/legalAcceptance'
import { supabase } from '#/lib/supabase'
import { ErrorState } from '#/ui/EmptyState'
import { Screen } from '#/ui/Screen'
import { LegalDocumentViewer } from './LegalDocumentViewer'

async function loadDocument(slug: string) {
  // With maybeSingle, no matching row gives null data and no error, which ends in the not-found
  // screen.
  const { data, error } = await supabase
    .from('legal_documents')
    .select()
    .eq('slug', slug)
    .eq('is_active', true)
    .maybeSingle()
  if (error) {
    console.warn('Failed to load legal document:', error.message)
    // Thrown on so that the query reports isError.
    throw error
  }
  return data && toLegalDocument(data)
}

/** One legal document, for anybody. */
export function LegalPage() {
  const { slug: given, from } = useLocalSearchParams<{ slug: string | string[]; from?: string }>()
  const slug = (Array.isArray(given) ? given[0] : given) ?? ''
  // With a gcTime of 0 the answer is dropped once no screen uses it, so opening the document later
  // loads it anew.
  const {
    data: document,
    isPending,
    isError,
    refetch,
  } = useQuery({
    queryKey: ['legal document', slug],
    queryFn: () => loadDocument(slug),
    enabled: Boolean(slug),
    gcTime: 0,
  })

  // No answer is not the answer that there is no document.
  if (isError) {
    return (
      <Screen title="Legal Document">
        <ErrorState onRetry={refetch} />
      </Screen>
    )
  }
  return (
    <LegalDocumentViewer document={document} isLoading={isPending} fromAcceptance={from === 'acceptance'} />
  )
}
