/*
 * Shows admins the legal documents with totals, a search and a status filter, and opens an editor
 * for new or existing ones. The documents are read once and narrowed in memory, while the
 * acceptance counts come from a second query and are looked up by document id for each card. One
 * piece of state decides whether the editor is open and for which document. Saving, switching and
 * deleting happen in the card and the editor, whose changes come back here when the queries are
 * read again.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import type { LegalDocument } from '#/lib/legalAcceptance'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { List } from '#/ui/List'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { SearchField } from '#/ui/SearchField'
import { Segmented } from '#/ui/Segmented'
import { Text } from '#/ui/Text'
import { themedStyles } from '#/ui/theme'
import { LegalDocumentCard } from './LegalDocumentCard'
import { LegalDocumentEditor } from './LegalDocumentEditor'
import { useAcceptanceCounts, useLegalDocuments } from './legalDocuments'

const TITLE = 'Legal & Policies'

/**
 * Kept as literals, so that Filter below is the union of the three values and not just string.
 */
const filters = [
  { value: 'all', title: 'All' },
  { value: 'active', title: 'Active' },
  { value: 'inactive', title: 'Inactive' },
] as const
type Filter = (typeof filters)[number]['value']

/** Where staff write the documents that members read and accept. */
export const AdminLegalPoliciesScreen = () => (
  <StaffGate title={TITLE} text="You don't have admin permissions" atLeast="admin">
    <LegalPolicies />
  </StaffGate>
)

/**
 * Keeps the documents that pass both the status filter and the search in title or slug, in the
 * order they came.
 */
function filterDocuments(documents: LegalDocument[], search: string, filter: Filter) {
  // A search of blanks alone becomes an empty string, which every text includes, so it narrows
  // nothing.
  const sought = search.trim() && search.toLowerCase()
  // For 'inactive' the right side of the comparison is false, so documents with isActive false
  // pass; 'all' skips the comparison.
  return documents.filter(
    ({ title, slug, isActive }) =>
      (filter === 'all' || isActive === (filter === 'active')) &&
      (title.toLowerCase().includes(sought) || slug.toLowerCase().includes(sought)),
  )
}

/**
 * Separate from the screen above, so that its queries sit inside the gate as its child.
 */
function LegalPolicies() {
  const documents = useLegalDocuments()
  const counts = useAcceptanceCounts()
  const [search, setSearch] = useState('')
  const [filter, setFilter] = useState<Filter>('all')
  // Three cases: null is closed, an empty object writes a new document, and one with a document
  // edits that. The editor is mounted just while this is set, so each opening starts from a fresh
  // draft.
  const [editor, setEditor] = useState<{ document?: LegalDocument } | null>(null)

  // Empty until the documents have arrived, so the totals read 0 until then.
  const all = documents.data ?? []
  // Counted before narrowing, so the totals stay put while staff search. With five documents of
  // which three are active they read 5, 3 and 2.
  const active = all.filter(({ isActive }) => isActive).length
  // Picks the words for an empty list: nothing matches, or nothing was written yet.
  const isNarrowed = Boolean(search) || filter !== 'all'

  // The list gets the query with its data swapped for the narrowed documents; data that is still
  // undefined stays so, which keeps loading apart from empty. The acceptance counts go in as
  // extraData because they can arrive after the documents, which by themselves would not have
  // changed.
  return (
    <Screen title={TITLE} fixed>
      <List
        query={{ ...documents, data: documents.data && filterDocuments(all, search, filter) }}
        renderItem={document => (
          <LegalDocumentCard
            document={document}
            acceptances={counts.data?.get(document.id)}
            onEdit={() => setEditor({ document })}
          />
        )}
        extraData={counts.data}
        gap={space.l}
        empty={
          <EmptyState
            icon="document-text-outline"
            title={isNarrowed ? 'No documents found' : 'No documents yet'}
            text={
              isNarrowed
                ? 'Try adjusting your search or filters'
                : 'Create your first legal document to get started'
            }
          />
        }
        header={
          <View style={{ gap: space.l, paddingBottom: space.l }}>
            <View style={{ flexDirection: 'row', gap: space.m }}>
              <Count name="Total Documents" count={all.length} />
              <Count name="Active" count={active} highlighted />
              <Count name="Inactive" count={all.length - active} />
            </View>
            <SearchField label="Search documents" value={search} onChange={setSearch} />
            <Segmented label="Status" options={filters} value={filter} onChange={setFilter} />
            <Button title="Create New Document" icon="add" onPress={() => setEditor({})} />
          </View>
        }
      />
      {editor && <LegalDocumentEditor document={editor.document} onClose={() => setEditor(null)} />}
    </Screen>
  )
}

/**
 * One of the totals above the list.
 */
interface CountProps {
  name: string
  count: number
  highlighted?: boolean
}

function Count({ name, count, highlighted = false }: CountProps) {
  const styles = useStyles()
  const color = highlighted ? 'on-success' : 'secondary'
  return (
    <View style={[styles.count, highlighted && styles.highlighted]}>
      <Text variant="title" level={null} color={color}>
        {count}
      </Text>
      <Text variant="caption" color={color} align="center" style={{ textTransform: 'uppercase' }}>
        {name}
      </Text>
    </View>
  )
}

/**
 * Equal flex gives the three totals the same width, whatever their numbers.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  count: {
    flex: 1,
    alignItems: 'center',
    padding: space.m,
    borderRadius: radius.l,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
  },
  highlighted: { backgroundColor: tones.success.tint },
}))
