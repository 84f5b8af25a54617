/*
 * Shows the form in which staff create a sticker pack or edit one. The fields write into one local
 * draft through change, and handleSavePack checks that draft before it gives it to savePack. The
 * icon goes another way: it is uploaded as soon as it is picked, and the draft keeps only its URL.
 * Whether pack was passed decides the title, the success message and whether savePack inserts a
 * row or updates one.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { NumberField } from '#/features/admin/NumberField'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { alert } from '#/lib/dialogs'
import { useApp } from '#/state/store'
import { Field } from '#/ui/Field'
import { PhotoField } from '#/ui/PhotoField'
import { SwitchRow } from '#/ui/SwitchRow'
import { type ListedPack, type PackDraft, pickCataloguePicture, savePack } from './stickerCatalogue'

interface Props {
  /** None for a new one. */
  pack?: ListedPack | undefined
  onClose: () => void
}

export function PackSheet({ pack, onClose }: Props) {
  // Filled from pack on the first render only, so a later change of pack doesn't reach a form that
  // is already open.
  const [draft, setDraft] = useState<PackDraft>({
    name: pack?.name ?? '',
    description: pack?.description ?? '',
    iconUrl: pack?.iconUrl ?? '',
    isActive: pack?.isActive ?? true,
    isFeatured: pack?.isFeatured ?? false,
    displayOrder: pack?.displayOrder ?? 0,
  })
  const [isUploading, setUploading] = useState(false)
  const memberId = useApp(state => state.currentUser?.id ?? '')
  // Merges into the latest draft, not the one of this render. An upload takes a while, and a name
  // typed meanwhile would be lost if the icon were merged into an older draft.
  const change = (fields: Partial<PackDraft>) => setDraft(before => ({ ...before, ...fields }))

  const handlePickPackIcon = async () => {
    setUploading(true)
    const picture = await pickCataloguePicture('sticker-packs', { crop: [1, 1] })
    // Null when nothing was picked or stored; the earlier icon then stays.
    if (picture) change({ iconUrl: picture.url })
    setUploading(false)
  }

  const handleSavePack = async () => {
    // A name of spaces alone counts as empty, since savePack trims it before storing.
    if (!draft.name.trim()) return alert('Error', 'Pack name is required')
    if (!draft.iconUrl) return alert('Error', 'Pack icon is required')
    await carryOut(() => savePack(draft, pack?.id, memberId), {
      done: pack ? 'Sticker pack updated successfully' : 'Sticker pack created successfully',
      close: onClose,
      failed: reasonOr('Failed to save sticker pack'),
    })
  }

  return (
    <FormSheet
      title={pack ? 'Edit Sticker Pack' : 'Create Sticker Pack'}
      button="Save Pack"
      disabled={isUploading}
      onClose={onClose}
      onSave={handleSavePack}
    >
      <Field
        label="Pack Name *"
        placeholder="Enter pack name"
        autoComplete="off"
        value={draft.name}
        onChangeText={name => change({ name })}
      />
      <Field
        label="Description"
        placeholder="Enter pack description"
        lines={3}
        value={draft.description}
        onChangeText={description => change({ description })}
      />
      <PhotoField
        title="Pack Icon *"
        hint="Tap to select icon"
        icon="image-outline"
        uri={draft.iconUrl}
        busy={isUploading}
        onPick={handlePickPackIcon}
        onRemove={() => change({ iconUrl: '' })}
      />
      <NumberField
        label="Display Order"
        placeholder="0"
        keyboardType="number-pad"
        value={draft.displayOrder}
        onChange={displayOrder => change({ displayOrder })}
      />
      <SwitchRow title="Active" value={draft.isActive} onValueChange={isActive => change({ isActive })} />
      <SwitchRow
        title="Featured"
        value={draft.isFeatured}
        onValueChange={isFeatured => change({ isFeatured })}
      />
    </FormSheet>
  )
}
