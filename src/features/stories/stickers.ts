/*
 * Reads sticker packs and the stickers of one pack, and turns the database's rows into objects
 * with camel-case names. The packs come first: the id of one of them is what `useStickers` needs
 * before it runs. Backend errors are thrown, so they show up as the query's error.
 */
import { useQuery } from '@tanstack/react-query'
import type { Database } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'

type Tables = Database['public']['Tables']

export interface StickerPack {
  id: string
  name: string
  description: string | null
  iconUrl: string | null
  isActive: boolean
  isFeatured: boolean
  displayOrder: number
  createdBy: string | null
  createdAt: string
  updatedAt: string
}

/**
 * `packId` is the `id` of its `StickerPack`.
 */
export interface Sticker {
  id: string
  packId: string
  name: string
  imageUrl: string
  isAnimated: boolean
  displayOrder: number
  createdAt: string
  updatedAt: string
}

/**
 * The row type comes from the database's types, so a column renamed there fails to compile here
 * and not in the screens.
 */
export const toStickerPack = (row: Tables['sticker_packs']['Row']): StickerPack => ({
  id: row.id,
  name: row.name,
  description: row.description,
  iconUrl: row.icon_url,
  isActive: row.is_active,
  isFeatured: row.is_featured,
  displayOrder: row.display_order,
  createdBy: row.created_by,
  createdAt: row.created_at,
  updatedAt: row.updated_at,
})

export const toSticker = (row: Tables['stickers']['Row']): Sticker => ({
  id: row.id,
  packId: row.pack_id,
  name: row.name,
  imageUrl: row.image_url,
  isAnimated: row.is_animated,
  displayOrder: row.display_order,
  createdAt: row.created_at,
  updatedAt: row.updated_at,
})

/** The packs that members are offered, the featured ones first. Read whenever somebody looks for a sticker. */
export const useStickerPacks = () =>
  useQuery({
    queryKey: ['stickers', 'packs'],
    queryFn: async () => {
      // False sorts before true, hence the descending order for featured packs. `display_order`
      // decides just within each group: a featured pack with 7 still precedes a plain one with 1.
      const { data } = await supabase
        .from('sticker_packs')
        .select()
        .eq('is_active', true)
        .order('is_featured', { ascending: false })
        .order('display_order')
        .throwOnError()
      return data.map(toStickerPack)
    },
    staleTime: 0,
  })

/**
 * Idle until a pack is known. The pack's id is part of the key, so each pack has its own cache
 * entry and switching doesn't mix their stickers.
 */
export const useStickers = (packId: string | undefined) =>
  useQuery({
    queryKey: ['stickers', 'of', packId],
    queryFn: async () => {
      const { data } = await supabase
        .from('stickers')
        .select()
        .eq('pack_id', packId ?? '')
        .order('display_order')
        .throwOnError()
      return data.map(toSticker)
    },
    enabled: packId !== undefined,
    staleTime: 0,
  })
