/*
 * Shows the form in which staff add a sticker to a pack or edit one. Input gathers in a local
 * draft, which handleSaveSticker checks and passes to saveSticker; without a sticker, and so
 * without an id, that becomes an insert. A picked image is uploaded before the form is saved, and
 * saving is disabled until that has ended.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { NumberField } from '#/features/admin/NumberField'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import type { Sticker } from '#/features/stories/stickers'
import { alert } from '#/lib/dialogs'
import { Field } from '#/ui/Field'
import { PhotoField } from '#/ui/PhotoField'
import { SwitchRow } from '#/ui/SwitchRow'
import { pickCataloguePicture, type StickerDraft, saveSticker } from './stickerCatalogue'

interface Props {
  /**
   * Goes into the row on an edit as well, so it has to be the pack the sticker belongs to.
   */
  packId: string
  /** None for a new one. */
  sticker?: Sticker | undefined
  onClose: () => void
}

export function StickerSheet({ packId, sticker, onClose }: Props) {
  // Taken from sticker on mount only; PackStickers mounts a new sheet for each opening.
  const [draft, setDraft] = useState<StickerDraft>({
    name: sticker?.name ?? '',
    imageUrl: sticker?.imageUrl ?? '',
    isAnimated: sticker?.isAnimated ?? false,
    displayOrder: sticker?.displayOrder ?? 0,
  })
  const [isUploading, setUploading] = useState(false)
  // Works on the newest draft, so an image that arrives late doesn't undo what was typed during
  // the upload.
  const change = (fields: Partial<StickerDraft>) => setDraft(before => ({ ...before, ...fields }))

  const handlePickStickerImage = async () => {
    setUploading(true)
    const picture = await pickCataloguePicture('stickers', { quality: 1 })
    // Sets the animated switch from the file: a GIF turns it on, a PNG turns it off again. Staff
    // can still change it by hand afterwards.
    if (picture) change({ imageUrl: picture.url, isAnimated: picture.isAnimated })
    setUploading(false)
  }

  const handleSaveSticker = async () => {
    if (!draft.name.trim()) return alert('Error', 'Sticker name is required')
    // An image that was removed leaves an empty URL and is caught here.
    if (!draft.imageUrl) return alert('Error', 'Sticker image is required')
    await carryOut(() => saveSticker(draft, packId, sticker?.id), {
      done: sticker ? 'Sticker updated successfully' : 'Sticker created successfully',
      close: onClose,
      failed: reasonOr('Failed to save sticker'),
    })
  }

  return (
    <FormSheet
      title={sticker ? 'Edit Sticker' : 'Create Sticker'}
      button="Save Sticker"
      disabled={isUploading}
      onClose={onClose}
      onSave={handleSaveSticker}
    >
      <Field
        label="Sticker Name *"
        placeholder="Enter sticker name"
        autoComplete="off"
        value={draft.name}
        onChangeText={name => change({ name })}
      />
      <PhotoField
        title="Sticker Image * (Supports PNG, JPG, and GIF)"
        hint="Tap to select image or GIF"
        icon="image-outline"
        uri={draft.imageUrl}
        busy={isUploading}
        onPick={handlePickStickerImage}
        onRemove={() => change({ imageUrl: '' })}
      />
      <NumberField
        label="Display Order"
        placeholder="0"
        keyboardType="number-pad"
        value={draft.displayOrder}
        onChange={displayOrder => change({ displayOrder })}
      />
      <SwitchRow
        title="Animated (GIF)"
        value={draft.isAnimated}
        onValueChange={isAnimated => change({ isAnimated })}
      />
    </FormSheet>
  )
}
