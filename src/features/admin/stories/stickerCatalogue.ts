/*
 * Reads and writes sticker packs and their stickers for the staff screens. The two queries turn
 * database rows into app types, while the save functions turn a draft back into column names. A
 * missing id makes a save an insert through storeOnce; otherwise it is an update through
 * changedRow. Pictures come first: pickCataloguePicture uploads the file and returns its URL,
 * which the form puts into the draft that is saved later.
 */
import { useQuery } from '@tanstack/react-query'
import { type Sticker, type StickerPack, toSticker, toStickerPack } from '#/features/stories/stickers'
import { changedRow } from '#/lib/changedRow'
import { alert } from '#/lib/dialogs'
import { type PickOptions, pickMedia, uploadMedia } from '#/lib/media'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'

export interface ListedPack extends StickerPack {
  stickerCount: number
}

/** Every pack, also those that members aren't offered. */
export const useCatalogue = () =>
  useQuery({
    queryKey: ['staff', 'sticker_packs'],
    queryFn: async (): Promise<ListedPack[]> => {
      // Packs with the same display_order come newest first. throwOnError turns a database error
      // into a rejection, which useQuery reports as its error; without it the error would be
      // dropped here.
      const { data } = await supabase
        .from('sticker_packs')
        .select('*, stickers(count)')
        .order('display_order')
        .order('created_at', { ascending: false })
        .throwOnError()
      // The count arrives as a list with one object, such as [{ count: 12 }], which gives 12. An
      // empty list gives 0.
      return data.map(row => ({
        ...toStickerPack(row),
        stickerCount: (row.stickers as unknown as { count: number }[])[0]?.count ?? 0,
      }))
    },
    staleTime: 0,
  })

export const usePackStickers = (packId: string) =>
  useQuery({
    queryKey: ['staff', 'stickers', packId],
    // Same order as the packs: display_order, then newest first.
    queryFn: async () => {
      const { data } = await supabase
        .from('stickers')
        .select()
        .eq('pack_id', packId)
        .order('display_order')
        .order('created_at', { ascending: false })
        .throwOnError()
      return data.map(toSticker)
    },
    staleTime: 0,
  })

export interface PackFilters {
  search: string
  status: 'all' | 'active' | 'inactive'
  onlyFeatured: boolean
}

/**
 * A pack has to pass the search, the status and the featured test. With status 'inactive' the
 * comparison becomes isActive === false, so only inactive packs pass.
 */
export function filterPacks<Pack extends StickerPack>(packs: Pack[], filters: PackFilters) {
  const { search, status, onlyFeatured } = filters
  // A search of spaces alone becomes '', which every name contains, so it filters nothing out.
  const sought = search.trim() ? search.toLowerCase() : ''
  return packs.filter(
    ({ name, description, isActive, isFeatured }) =>
      [name, description].some(text => text?.toLowerCase().includes(sought)) &&
      (status === 'all' || isActive === (status === 'active')) &&
      (!onlyFeatured || isFeatured),
  )
}

export type PackDraft = Pick<StickerPack, 'name' | 'isActive' | 'isFeatured' | 'displayOrder'> & {
  description: string
  iconUrl: string
}

export async function savePack(draft: PackDraft, packId: string | undefined, memberId: string) {
  // Shared by insert and update. A blank description is stored as null, not as an empty text.
  const row = {
    name: draft.name.trim(),
    description: draft.description.trim() || null,
    icon_url: draft.iconUrl,
    is_active: draft.isActive,
    is_featured: draft.isFeatured,
    display_order: draft.displayOrder,
    updated_at: new Date().toISOString(),
  }
  // created_by is written on insert only, so an edit by somebody else leaves the creator as it
  // was.
  if (!packId) await storeOnce('sticker_packs', { ...row, created_by: memberId })
  else await changedRow(supabase.from('sticker_packs').update(row).eq('id', packId).select('id'))
}

/**
 * Sends just the given flag and the time, so the pack's other columns keep what they hold.
 */
export const switchPack = (packId: string, change: { is_active: boolean } | { is_featured: boolean }) =>
  changedRow(
    supabase
      .from('sticker_packs')
      .update({ ...change, updated_at: new Date().toISOString() })
      .eq('id', packId)
      .select('id'),
  )

/** With its stickers. */
export const deletePack = (packId: string) =>
  changedRow(supabase.from('sticker_packs').delete().eq('id', packId).select('id'))

export type StickerDraft = Pick<Sticker, 'name' | 'imageUrl' | 'isAnimated' | 'displayOrder'>

export async function saveSticker(draft: StickerDraft, packId: string, stickerId: string | undefined) {
  const row = {
    pack_id: packId,
    name: draft.name.trim(),
    image_url: draft.imageUrl,
    is_animated: draft.isAnimated,
    display_order: draft.displayOrder,
    updated_at: new Date().toISOString(),
  }
  if (!stickerId) await storeOnce('stickers', row)
  else await changedRow(supabase.from('stickers').update(row).eq('id', stickerId).select('id'))
}

export const deleteSticker = (stickerId: string) =>
  changedRow(supabase.from('stickers').delete().eq('id', stickerId).select('id'))

/** Lets staff choose a picture and stores it at once; null, and they know, when there is none. */
export async function pickCataloguePicture(folder: 'sticker-packs' | 'stickers', options: PickOptions) {
  // Caught apart from the upload, so that staff read which of the two steps failed. The null then
  // ends the function below without a second alert.
  const media = await pickMedia(options).catch(error => {
    console.error('Failed to pick image:', error)
    alert('Error', 'Failed to pick image')
    return null
  })
  if (!media) return null
  try {
    // Time and random part keep two uploads from taking the same path. Of a random text like
    // 0.k3f9x2ab1, slice(2, 9) drops the "0." and keeps k3f9x2a.
    const name = `${Date.now()}_${Math.random().toString(36).slice(2, 9)}.${media.extension}`
    const url = await uploadMedia(media, { bucket: 'stickers', path: `${folder}/${name}` })
    // Judged by the media type alone: other animated formats count as still.
    return { url, isAnimated: media.type === 'image/gif' }
  } catch (error) {
    console.error('Failed to upload image:', error)
    alert('Error', `Failed to upload image: ${(error as Error).message || 'Unknown error'}`)
    return null
  }
}
