/*
 * Lists the active legal documents marked for the settings page and opens each by its slug.
 * `readDocuments` fetches them from Supabase and the query caches the result under its key; the
 * section appears only when there is at least one row to show.
 */
import { useQuery } from '@tanstack/react-query'
import { router } from 'expo-router'
import { View } from 'react-native'
import { supabase } from '#/lib/supabase'
import { Badge } from '#/ui/Badge'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Section } from './Section'

async function readDocuments() {
  // A document may be shown in several places, so the filter asks whether `display_location`
  // contains "settings", not whether it equals it. The title settles the order of rows with the
  // same `created_at`. `throwOnError` turns a database error into a rejection, which the query
  // needs to register a failure.
  const { data } = await supabase
    .from('legal_documents')
    .select('id, title, slug, version, is_required')
    .eq('is_active', true)
    .contains('display_location', ['settings'])
    .order('created_at')
    .order('title')
    .throwOnError()
  return data
}

/** The documents that staff want to be found here. */
export function LegalDocuments() {
  const { data: documents } = useQuery({ queryKey: ['legal documents', 'settings'], queryFn: readDocuments })
  // While loading, after a failed first read and with no documents, the whole section is left out,
  // heading included.
  if (!documents?.length) return null
  return (
    <Section
      icon="document-text-outline"
      title="Legal & Policies"
      subtitle="Review our terms, policies, and guidelines"
    >
      {documents.map(({ id, title, slug, version, is_required }) => (
        <ListRow
          key={id}
          icon="document-outline"
          title={title}
          subtitle={
            <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
              <Text variant="small" color="secondary">{`v${version}`}</Text>
              {is_required && <Badge title="REQUIRED" tone="danger" />}
            </View>
          }
          onPress={() => router.push(`/legal/${slug}`)}
        />
      ))}
    </Section>
  )
}
