/*
 * Lists the trigger words in an active and an inactive section, each split into one collapsible
 * card per category, with totals above. Words owns the query and the state of the screen, and
 * hands the sections their data and callbacks. The add and edit sheets share one component but
 * write to separate state, so an unfinished new word is untouched by editing another. Rows switch
 * and delete words through the handlers in triggerWords.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { Totals } from '#/features/admin/Totals'
import { readTriggerWords, type TriggerWord } from '#/state/moderation/moderation'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { ErrorState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import { TriggerWordSheet } from './TriggerWordSheet'
import {
  categories,
  emptyWord,
  handleDelete,
  handleToggleActive,
  severityTones,
  type WordDraft,
} from './triggerWords'

const TITLE = 'Trigger Words'

/** Where staff keep the words that chats are screened for. */
export const TriggerWordsManagementScreen = () => (
  <StaffGate title={TITLE} text="Only admins can manage trigger words" atLeast="moderator">
    <Words />
  </StaffGate>
)

/**
 * Kept apart from the gate so that the query starts only once StaffGate renders its children.
 */
function Words() {
  // With staleTime 0 the list counts as stale at once and is fetched again whenever the screen
  // mounts. isLoading and isLoadingError below concern only a first load without data, so a later
  // refetch leaves the words on screen.
  const words = useQuery({ queryKey: ['staff', 'trigger_words'], queryFn: readTriggerWords, staleTime: 0 })
  // What was typed is still there when the sheet is opened again.
  const [draft, setDraft] = useState<WordDraft>(emptyWord)
  const [isAdding, setAdding] = useState(false)
  // Starts as the word of the pressed row and is replaced by a changed copy with each edit, so the
  // list shows the stored word until it is reloaded. null means that the edit sheet is closed.
  const [edited, setEdited] = useState<WordDraft | null>(null)
  const [collapsed, setCollapsed] = useState<string[]>([])
  // Stores what is closed, not what is open, so every category starts out open. With ['romantic',
  // 'secret'] collapsed, pressing "secret" leaves ['romantic'], and pressing "meetup" adds it.
  const toggleCategory = (category: string) =>
    setCollapsed(
      collapsed.includes(category) ? collapsed.filter(other => other !== category) : [...collapsed, category],
    )

  // Undefined until the first load succeeds, so the totals get no count instead of a 0. The
  // sections are wrapped in Boolean() because a bare length of 0 would itself be rendered.
  const active = words.data?.filter(word => word.active)
  const inactive = words.data?.filter(word => !word.active)
  // The props that both sections have in common. The edit callback is the state setter itself,
  // which works because a TriggerWord has all that a WordDraft needs.
  const section = { collapsed, onToggle: toggleCategory, onEdit: setEdited }

  return (
    <Screen
      title={TITLE}
      actions={<IconButton icon="add" label="Add Trigger Word" onPress={() => setAdding(true)} />}
    >
      <View style={{ gap: space.xs }}>
        <Text variant="heading">Trigger Words Management</Text>
        <Text color="secondary">Manage words and phrases that trigger infidelity warnings</Text>
      </View>
      <Totals
        totals={[
          { title: 'Active', count: active?.length },
          { title: 'Inactive', count: inactive?.length },
          { title: 'Total', count: words.data?.length },
        ]}
      />
      {words.isLoadingError && <ErrorState onRetry={words.refetch} />}
      {words.isLoading && <Loading rows={5} />}
      {Boolean(active?.length) && <Section title="Active Words" words={active ?? []} {...section} />}
      {Boolean(inactive?.length) && <Section title="Inactive Words" words={inactive ?? []} {...section} />}
      <Button title="Add Trigger Word" icon="add" variant="tinted" onPress={() => setAdding(true)} />
      {isAdding && <TriggerWordSheet word={draft} onChange={setDraft} onClose={() => setAdding(false)} />}
      {edited && <TriggerWordSheet word={edited} onChange={setEdited} onClose={() => setEdited(null)} />}
    </Screen>
  )
}

interface SectionProps {
  title: string
  words: TriggerWord[]
  /** The categories whose words are out of sight, in both sections alike. */
  collapsed: string[]
  onToggle: (category: string) => void
  onEdit: (word: TriggerWord) => void
}

const Section = ({ title, words, collapsed, onToggle, onEdit }: SectionProps) => (
  <View style={{ gap: space.m }}>
    <Text variant="heading">{title}</Text>
    {categories.map(({ value, title: name, icon }) => {
      // Cards follow the order of categories, not that of the words. A category has to be listed
      // there for its words to get a card, while the totals above count words of any category.
      const own = words.filter(word => word.category === value)
      // Past this point own has at least one word. Since each section was filtered by active, the
      // first word can speak for the whole card when "(Inactive)" is added to the title.
      if (!own.length) return null
      const isOpen = !collapsed.includes(value)
      return (
        <Card key={value}>
          <Touchable aria-expanded={isOpen} onPress={() => onToggle(value)}>
            <ListRow
              leading={<Text variant="heading">{icon}</Text>}
              title={own[0]?.active ? name : `${name} (Inactive)`}
              subtitle={`${own.length} word${own.length === 1 ? '' : 's'}`}
              trailing={<Chevron isOpen={isOpen} />}
            />
          </Touchable>
          {isOpen && own.map(word => <WordRow key={word.id} word={word} onEdit={() => onEdit(word)} />)}
        </Card>
      )
    })}
  </View>
)

function Chevron({ isOpen }: { isOpen: boolean }) {
  const { tones } = useTheme()
  return <Icon name={isOpen ? 'chevron-down' : 'chevron-forward'} size={18} color={tones.neutral.text} />
}

function WordRow({ word, onEdit }: { word: TriggerWord; onEdit: () => void }) {
  const { wordPhrase, active, severity } = word
  // Each row has its own flag, so switching one word shows a spinner on that row alone.
  const [isBusy, setBusy] = useState(false)
  const toggle = async () => {
    setBusy(true)
    // handleToggleActive also waits for the lists to reload, so the spinner lasts until then and
    // not just until the word is changed.
    await handleToggleActive(word)
    setBusy(false)
  }
  return (
    // On a phone the words have a line of their own.
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.xs }}>
      <View style={{ flexGrow: 1, flexShrink: 1, flexBasis: 240, gap: space.xs }}>
        <Text
          variant="strong"
          color={active ? 'primary' : 'secondary'}
          style={{ textDecorationLine: active ? 'none' : 'line-through' }}
        >
          {wordPhrase}
        </Text>
        <Badge title={severity.toUpperCase()} tone={severityTones[severity]} />
      </View>
      <View style={{ flexDirection: 'row', alignItems: 'center', marginLeft: 'auto' }}>
        <Button
          title={active ? 'Deactivate' : 'Activate'}
          accessibilityLabel={`${active ? 'Deactivate' : 'Activate'} ${wordPhrase}`}
          size="small"
          variant="plain"
          loading={isBusy}
          onPress={toggle}
        />
        <IconButton icon="pencil" label={`Edit ${wordPhrase}`} onPress={onEdit} />
        <IconButton icon="trash-outline" label={`Delete ${wordPhrase}`} onPress={() => handleDelete(word)} />
      </View>
    </View>
  )
}
