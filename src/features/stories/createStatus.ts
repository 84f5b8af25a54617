import type { Json } from '#/lib/database.types'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'
import type { ContentType, PrivacyLevel, Status } from './story'
import { refreshStrips, showInStrips } from './storyFeed'
import { uploadStoryFile } from './storyFiles'

/** A sticker on a story that is being made. Its position is its centre, as shares of the story's width and height. */
export interface PlacedSticker {
  /** Of the catalogue's sticker. */
  id: string
  imageUrl: string
  positionX: number
  positionY: number
  scale: number
  rotation: number
}

export interface CreateStatusOptions {
  backgroundColor?: string
  textStyle?: string
  textEffect?: string
  textAlignment?: string
  textPositionX?: number
  textPositionY?: number
  /** A photo on the device, for a text story. */
  backgroundImageUri?: string | undefined
  stickers?: PlacedSticker[]
  /** Made on the device: a story that is sent again after its answer got lost is stored once. */
  id?: string
  /** Hears which share of the photo or video has left, from 0 to 1. */
  onProgress?: (share: number) => void
}

/**
 * Stores a story with its files, stickers and audience. Gives null when the backend doesn't take it, and throws when
 * its photo or video can't be stored.
 */
export async function createStatus(
  contentType: ContentType,
  text: string | null,
  mediaUri: string | null,
  privacyLevel: PrivacyLevel,
  allowed: string[] = [],
  options: CreateStatusOptions = {},
): Promise<Status | null> {
  const me = useApp.getState().currentUser
  if (!me) return null
  const upload = (uri: string, name: string, ending: 'jpg' | 'mp4') =>
    uploadStoryFile(me.id, { uri, name, ending, onProgress: options.onProgress }, privacyLevel === 'public')

  const media =
    contentType !== 'text' && mediaUri
      ? await upload(mediaUri, String(Date.now()), contentType === 'video' ? 'mp4' : 'jpg')
      : null
  const background =
    contentType === 'text' && options.backgroundImageUri
      ? await upload(options.backgroundImageUri, `bg-${Date.now()}`, 'jpg').catch(error => {
          // The words matter more than what is behind them.
          console.warn('Story background not stored:', error)
          return null
        })
      : null

  const { data, error } = await supabase.rpc('create_status', {
    story: {
      content_type: contentType,
      text_content: text,
      media_path: media,
      privacy_level: privacyLevel,
      background_color: options.backgroundColor,
      text_style: options.textStyle,
      text_effect: options.textEffect,
      text_alignment: options.textAlignment,
      text_position_x: options.textPositionX,
      text_position_y: options.textPositionY,
      background_image_path: background,
    } as Json,
    stickers: (options.stickers ?? []).map(sticker => ({
      sticker_id: sticker.id,
      position_x: sticker.positionX,
      position_y: sticker.positionY,
      scale: sticker.scale,
      rotation: sticker.rotation,
    })),
    allowed,
    ...(options.id && { new_id: options.id }),
  })
  if (error) {
    console.error('Story not stored:', error)
    return null
  }
  const status = data as Status
  showInStrips(status, me)
  void refreshStrips()
  void queryClient.invalidateQueries({ queryKey: ['stories', 'of', me.id] })
  return status
}
