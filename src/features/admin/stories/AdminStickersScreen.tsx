/*
 * Lets admins search, create, edit, switch and delete sticker packs, and opens the stickers of the
 * selected one. `StickerManagement` holds the filters, the selected id and the state of the sheet,
 * and derives the visible and the selected pack from the catalogue on each render. A card reports
 * selecting and editing to it, but carries out switching and deleting itself. After such a change
 * the card asks for the staff lists to be reloaded instead of altering its own copy of the pack.
 */
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Chip, Chips } from '#/ui/Chip'
import { EmptyState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Screen } from '#/ui/Screen'
import { SearchField } from '#/ui/SearchField'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { PackSheet } from './PackSheet'
import { PackStickers } from './PackStickers'
import {
  deletePack,
  filterPacks,
  type ListedPack,
  type PackFilters,
  switchPack,
  useCatalogue,
} from './stickerCatalogue'

/** The stickers that members can send and put on their stories. */
export const AdminStickersScreen = () => (
  <StaffGate title="Sticker Management" atLeast="admin">
    <StickerManagement />
  </StaffGate>
)

/**
 * The values must be ones that the `status` of `PackFilters` allows; `as const` keeps them literal
 * so that the compiler can check it.
 */
const statuses = [
  { value: 'all', title: 'All' },
  { value: 'active', title: 'Active' },
  { value: 'inactive', title: 'Inactive' },
] as const

function StickerManagement() {
  const { data: packs, isPending, error } = useCatalogue()
  const [filters, setFilters] = useState<PackFilters>({ search: '', status: 'all', onlyFeatured: false })
  // Just the id is kept, not the pack, so that the stickers below get the pack as the catalogue
  // has it now rather than as it was when pressed.
  const [selectedId, setSelectedId] = useState<string>()
  // Three states in one: undefined keeps the sheet closed, {} opens it for a new pack, and { pack
  // } opens it to edit that one. An empty object is truthy, which is what lets `form &&` tell the
  // first two apart.
  const [form, setForm] = useState<{ pack?: ListedPack }>()
  // While the catalogue is loading this is filtered from an empty list, so the empty state below
  // also has to ask for `isPending`.
  const shown = filterPacks(packs ?? [], filters)
  // Looked up in all packs, not in `shown`: narrowing the list leaves the open stickers in place.
  // Once a deleted pack is gone from the catalogue nothing is found, and its stickers disappear
  // without the id being reset. The id as key of `PackStickers` gives another pack a fresh state.
  const selected = packs?.find(({ id }) => id === selectedId)
  // Changes some filters and keeps the others: { status: 'active' } leaves the search text and the
  // featured switch alone. The updater form builds on the latest filters, even when two changes
  // come before the next render.
  const narrow = (change: Partial<PackFilters>) => setFilters(before => ({ ...before, ...change }))

  // In an effect, because a dialog opened while rendering would come again with each render. This
  // way it comes once for each new error object.
  useEffect(() => {
    if (error) alert('Error', 'Failed to load sticker packs')
  }, [error])

  return (
    <Screen title="Sticker Management">
      <SearchField label="Search packs" value={filters.search} onChange={search => narrow({ search })} />
      <Chips>
        {statuses.map(({ value, title }) => (
          <Chip
            key={value}
            title={title}
            selected={filters.status === value}
            onPress={() => narrow({ status: value })}
          />
        ))}
        <Chip
          title="Featured"
          icon="star"
          selected={filters.onlyFeatured}
          onPress={() => narrow({ onlyFeatured: !filters.onlyFeatured })}
        />
      </Chips>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
        <Text variant="heading">Sticker Packs</Text>
        <View>
          <Badge title={String(shown.length)} />
        </View>
        <View style={{ flex: 1 }} />
        <Button title="New Pack" icon="add" size="small" onPress={() => setForm({})} />
      </View>
      {isPending && <Loading rows={4} label="Loading packs..." />}
      {!isPending && shown.length === 0 && (
        <EmptyState
          icon="happy-outline"
          title="No sticker packs found"
          text="Create your first pack to get started"
          action={<Button title="Create First Pack" onPress={() => setForm({})} />}
        />
      )}
      {shown.map(pack => (
        <PackCard
          key={pack.id}
          pack={pack}
          isSelected={pack.id === selectedId}
          onSelect={() => setSelectedId(pack.id)}
          onEdit={() => setForm({ pack })}
        />
      ))}
      {selected && <PackStickers key={selected.id} pack={selected} />}
      {form && <PackSheet pack={form.pack} onClose={() => setForm(undefined)} />}
    </Screen>
  )
}

interface PackProps {
  pack: ListedPack
  isSelected: boolean
  onSelect: () => void
  onEdit: () => void
}

/**
 * The icons and labels show what a press will do or what is set now: the eye stands for the coming
 * change, the star for the present state. A press writes the opposite of what the card was drawn
 * with.
 */
function PackCard({ pack, isSelected, onSelect, onEdit }: PackProps) {
  const styles = useStyles()
  const { colors, tones } = useTheme()
  const { id, name, description, iconUrl, isActive, isFeatured, stickerCount } = pack

  // For the quick switches: success is silent and just reloads the lists, and only a failure opens
  // a dialog. `task` is already running when it gets here, so this can report on it but not hold
  // it back. The failure is caught here, so callers needn't await the result.
  const change = async (task: Promise<unknown>, failure: string) => {
    try {
      await task
      await reloadStaffLists()
    } catch (error) {
      console.error(failure, error)
      alert('Error', failure)
    }
  }

  const handleDeletePack = async () => {
    // Waits for the answer, as the stickers go together with the pack. Without a yes, nothing has
    // been sent yet.
    const isSure = await confirm({
      title: 'Delete Sticker Pack',
      message: `Are you sure you want to delete "${name}"? This will also delete all stickers in this pack.`,
      yes: 'Delete',
      destructive: true,
    })
    if (!isSure) return
    // Takes a function, not a running promise, so the deletion starts inside `carryOut`, where a
    // failure is caught and told. Unlike `change` it also confirms success, and it reloads the
    // lists after a failure too.
    await carryOut(() => deletePack(id), {
      done: 'Sticker pack deleted successfully',
      failed: reasonOr('Failed to delete sticker pack'),
    })
  }

  return (
    <View style={[styles.card, isSelected && styles.selected]}>
      <Touchable onPress={onSelect} style={styles.head}>
        {iconUrl ? (
          <Photo uri={iconUrl} label="" style={styles.icon} />
        ) : (
          <View style={[styles.icon, styles.centre]}>
            <Icon name="happy-outline" size={30} color={colors.text.secondary} />
          </View>
        )}
        <View style={styles.grow}>
          <View style={styles.line}>
            <Text variant="strong" numberOfLines={1} style={styles.shrink}>
              {name}
            </Text>
            {isFeatured && <Icon name="star" size={16} color={tones.warning.text} />}
          </View>
          {description && (
            <Text variant="small" color="secondary" numberOfLines={1}>
              {description}
            </Text>
          )}
          <View style={styles.line}>
            <Text variant="caption" color="secondary">
              {stickerCount} stickers
            </Text>
            <Badge title={isActive ? 'Active' : 'Inactive'} tone={isActive ? 'success' : 'neutral'} />
          </View>
        </View>
        <Icon name="chevron-forward" size={18} color={colors.text.secondary} />
      </Touchable>
      <View style={styles.line}>
        <IconButton
          icon={isActive ? 'eye-off-outline' : 'eye-outline'}
          label={`${isActive ? 'Deactivate' : 'Activate'} ${name}`}
          onPress={() => change(switchPack(id, { is_active: !isActive }), 'Failed to update pack status')}
        />
        <IconButton
          icon={isFeatured ? 'star' : 'star-outline'}
          label={`${isFeatured ? 'Unfeature' : 'Feature'} ${name}`}
          onPress={() =>
            change(switchPack(id, { is_featured: !isFeatured }), 'Failed to update featured status')
          }
        />
        <IconButton icon="pencil" label={`Edit ${name}`} onPress={onEdit} />
        <View style={styles.grow} />
        <IconButton
          icon="trash-outline"
          label={`Delete ${name}`}
          color={tones.danger.text}
          onPress={handleDeletePack}
        />
      </View>
    </View>
  )
}

/**
 * The border is 2 wide whether or not a card is selected, so selecting changes just colours and
 * nothing moves. `shrink` lets a long name be cut off so that the star beside it keeps its place,
 * and `grow` doubles as the spacer that pushes the delete button to the far end.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  card: {
    gap: space.xs,
    padding: space.m,
    borderWidth: 2,
    borderColor: colors.border.light,
    borderRadius: 16,
    backgroundColor: tones.surface,
  },
  selected: { borderColor: tones.primary.fill, backgroundColor: tones.primary.tint },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  icon: { width: 60, height: 60, borderRadius: 12 },
  centre: { alignItems: 'center', justifyContent: 'center', backgroundColor: tones.neutral.tint },
  grow: { flex: 1, gap: 2 },
  shrink: { flexShrink: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s },
}))
