/*
 * Shows the dating interests, filtered by category, and lets admins add, switch and delete them.
 * The categories in the filter come from the loaded interests, while those in the form are a fixed
 * list. The draft of a new interest is kept here, outside the sheet, so it is still there after
 * the sheet was closed without cancelling. Writing, reporting and reloading happen in the
 * functions from catalogues.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { alert } from '#/lib/dialogs'
import { capitalized } from '#/lib/text'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { Field } from '#/ui/Field'
import { PickOne } from '#/ui/Pick'
import { CatalogueCard } from './CatalogueCard'
import { addInterest, deleteInterest, switchInterest, useAllInterests } from './catalogues'

const TITLE = 'Dating Interests'

/** Where admins say which interests members can put into their dating profile. */
export const AdminDatingInterestsScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Interests />
  </StaffGate>
)

/**
 * Shared by the filter and the form, so that a category has the same title in both.
 */
const optionsOf = (categories: string[]) =>
  categories.map(category => ({ value: category, title: capitalized(category) }))

/**
 * What the form offers. An interest whose category is missing here can still be filtered, because
 * the filter does not use this list.
 */
const categories = optionsOf([
  'sports',
  'music',
  'entertainment',
  'food',
  'travel',
  'arts',
  'tech',
  'lifestyle',
  'social',
  'hobbies',
  'other',
])

/**
 * Sits among the category values in the filter, so no category may have this value.
 */
const ALL = 'all'
/**
 * The category has to be one of those above, or the form would open with a choice it does not
 * offer.
 */
const EMPTY = { name: '', icon: '', category: 'hobbies' }

function Interests() {
  const interests = useAllInterests()
  const all = interests.data ?? []
  // Drops duplicates and interests without a category: 'music', null, 'music' gives just 'music'.
  // Those without one are thus found under All.
  const found = [...new Set(all.flatMap(({ category }) => category || []))]
  const [chosen, setChosen] = useState(ALL)
  // The last one of a category may have been deleted.
  const category = found.includes(chosen) ? chosen : ALL
  const [isAdding, setAdding] = useState(false)
  const [draft, setDraft] = useState(EMPTY)
  const change = (fields: Partial<typeof EMPTY>) => setDraft(before => ({ ...before, ...fields }))

  // Also puts the category of the draft back to 'hobbies', not just the texts.
  const cancel = () => {
    setAdding(false)
    setDraft(EMPTY)
  }
  const add = async () => {
    const name = draft.name.trim()
    if (!name) return alert('Error', 'Please enter an interest name')
    // The order counts the interests of all categories and not just the filtered ones: with 12
    // loaded, the new one gets 13.
    const isAdded = await addInterest({
      name,
      icon_emoji: draft.icon || null,
      category: draft.category,
      display_order: all.length + 1,
    })
    // A failed write leaves the sheet open with the draft, for example when the name has to be
    // changed.
    if (isAdded) cancel()
  }

  return (
    <StaffList
      title={TITLE}
      query={{
        ...interests,
        data: interests.data?.filter(interest => category === ALL || interest.category === category),
      }}
      onFailure={error => alert('Error', error.message)}
      header={
        <>
          <PickOne
            label="Category"
            options={[{ value: ALL, title: 'All' }, ...optionsOf(found)]}
            value={category}
            onChange={setChosen}
          />
          <Button title="Add Interest" icon="add" onPress={() => setAdding(true)} />
        </>
      }
      empty={<EmptyState icon="sparkles-outline" title="No interests found" />}
      renderItem={interest => (
        <CatalogueCard
          title={[interest.icon_emoji, interest.name].filter(Boolean).join(' ')}
          text={capitalized(interest.category || 'uncategorized')}
          isActive={interest.is_active}
          onToggle={() => switchInterest(interest)}
          onDelete={() => deleteInterest(interest)}
        />
      )}
    >
      {isAdding && (
        <FormSheet
          title="Add New Interest"
          button="Add Interest"
          onClose={() => setAdding(false)}
          onCancel={cancel}
          onSave={add}
        >
          <Field
            label="Name"
            placeholder="e.g., Photography"
            maxLength={100}
            value={draft.name}
            onChangeText={name => change({ name })}
          />
          <Field
            label="Emoji Icon (optional)"
            placeholder="📷"
            maxLength={20}
            value={draft.icon}
            onChangeText={icon => change({ icon })}
          />
          <PickOne
            label="Category"
            options={categories}
            value={draft.category}
            onChange={value => change({ category: value })}
          />
        </FormSheet>
      )}
    </StaffList>
  )
}
