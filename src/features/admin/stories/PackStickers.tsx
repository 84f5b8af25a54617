/*
 * Lists the stickers of one pack as a grid of cards, from which staff add, edit and delete them.
 * usePackStickers loads the list by the pack's id, so another pack brings another query. Adding
 * and editing share one StickerSheet, opened through the form state, while a card handles its own
 * deletion.
 */
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import type { Sticker } from '#/features/stories/stickers'
import { alert, confirm } from '#/lib/dialogs'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'
import { StickerSheet } from './StickerSheet'
import { deleteSticker, type ListedPack, usePackStickers } from './stickerCatalogue'

/** What is in the pack that was chosen. */
export function PackStickers({ pack }: { pack: ListedPack }) {
  const styles = useStyles()
  // Stickers is an empty list until the first load is through, so the badge shows 0 meanwhile.
  // isPending keeps the empty state from claiming then that the pack has none.
  const { data: stickers = [], isPending, error } = usePackStickers(pack.id)
  // Undefined means no sheet, {} a sheet for a new sticker, and { sticker } one for editing it.
  // Closing sets it back to undefined, which unmounts the sheet, so the next opening starts with a
  // fresh draft.
  const [form, setForm] = useState<{ sticker?: Sticker }>()
  const add = () => setForm({})

  // An effect that depends on the error, so that rendering again with the same error doesn't raise
  // the alert again.
  useEffect(() => {
    if (error) alert('Error', 'Failed to load stickers')
  }, [error])

  return (
    <>
      <View style={styles.head}>
        <Text variant="heading" numberOfLines={1} style={styles.shrink}>
          {pack.name}
        </Text>
        <View>
          <Badge title={String(stickers.length)} />
        </View>
        <View style={styles.grow} />
        <Button title="Add" icon="add" size="small" onPress={add} />
      </View>
      {!isPending && stickers.length === 0 && (
        <EmptyState
          icon="happy-outline"
          title="No stickers in this pack"
          text="Add your first sticker to get started"
          action={<Button title="Add First Sticker" onPress={add} />}
        />
      )}
      <View style={styles.grid}>
        {stickers.map(sticker => (
          <StickerCard key={sticker.id} sticker={sticker} onEdit={() => setForm({ sticker })} />
        ))}
      </View>
      {form && <StickerSheet packId={pack.id} sticker={form.sticker} onClose={() => setForm(undefined)} />}
    </>
  )
}

/**
 * Leaves editing to PackStickers through onEdit, because the sheet is held there once for the
 * whole grid.
 */
function StickerCard({ sticker, onEdit }: { sticker: Sticker; onEdit: () => void }) {
  const styles = useStyles()
  const { tones } = useTheme()
  const { id, name, imageUrl, isAnimated } = sticker

  const handleDeleteSticker = async () => {
    const isSure = await confirm({
      title: 'Delete Sticker',
      message: `Are you sure you want to delete "${name}"?`,
      yes: 'Delete',
      destructive: true,
    })
    // Without a yes nothing is deleted and no message follows.
    if (!isSure) return
    await carryOut(() => deleteSticker(id), {
      done: 'Sticker deleted successfully',
      failed: reasonOr('Failed to delete sticker'),
    })
  }

  return (
    <View style={styles.card}>
      <Photo uri={imageUrl} label="" contentFit="contain" style={styles.picture} />
      {isAnimated && (
        <View style={styles.gif}>
          <Badge title="GIF" />
        </View>
      )}
      <Text variant="caption" numberOfLines={1}>
        {name}
      </Text>
      <View style={styles.buttons}>
        <IconButton icon="pencil" size={18} label={`Edit ${name}`} onPress={onEdit} />
        <IconButton
          icon="trash-outline"
          size={18}
          color={tones.danger.text}
          label={`Delete ${name}`}
          onPress={handleDeleteSticker}
        />
      </View>
    </View>
  )
}

/**
 * Three cards fit in a row: 3 × 31% and two gaps of 3% make 99%, so a fourth wraps. A wider card
 * or gap would leave two. In the head, shrink cuts a long pack name short, and the empty grow view
 * pushes the Add button to the far end.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  grow: { flex: 1 },
  shrink: { flexShrink: 1 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: '3%', rowGap: space.m },
  card: {
    width: '31%',
    alignItems: 'center',
    padding: space.s,
    borderWidth: 1,
    borderColor: colors.border.light,
    borderRadius: 12,
    backgroundColor: tones.surface,
  },
  picture: { width: '100%', aspectRatio: 1, backgroundColor: 'transparent' },
  gif: { position: 'absolute', top: space.xs, right: space.xs },
  buttons: { flexDirection: 'row' },
}))
