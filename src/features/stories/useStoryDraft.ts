/*
 * Holds one story in React state while it is being made, and hands it to `createStatus` in the
 * end. Plain fields are merged into the draft through `change`, while sticker changes are worked
 * out from the latest draft, so quick successive ones add up. `post` instead reads the draft of
 * the render it came from, and leaves out what the content type has no use for.
 */
import { useState } from 'react'
import { newId } from '#/lib/newId'
import { createStatus, type PlacedSticker } from './createStatus'
import type { Sticker } from './stickers'
import type { ContentType, PrivacyLevel } from './story'
import { DEFAULT_COLOR, type TextAlignment, type textEffects } from './textStyles'

/** A story that is being made. */
export interface Draft {
  contentType: ContentType
  text: string
  mediaUri?: string | undefined
  backgroundColor: string
  backgroundImage?: string | undefined
  textStyle: string
  textEffect: (typeof textEffects)[number]
  textAlignment: TextAlignment
  /** Whether words lie over the photo or video, and where. */
  hasOverlay: boolean
  overlay: { x: number; y: number }
  stickers: PlacedSticker[]
  privacyLevel: PrivacyLevel
}

/** Beneath the first stickers. */
const overlayStart = { x: 0.5, y: 0.8 }

const empty: Draft = {
  contentType: 'text',
  text: '',
  backgroundColor: DEFAULT_COLOR,
  textStyle: 'classic',
  textEffect: 'default',
  textAlignment: 'center',
  hasOverlay: false,
  overlay: overlayStart,
  stickers: [],
  privacyLevel: 'friends',
}

export function useStoryDraft() {
  const [draft, setDraft] = useState(empty)
  // `useState` calls `newId` on the first render and keeps the result, so posting again after a
  // failure sends the same id.
  const [id] = useState(newId)
  // A field given as undefined overwrites the old value; one left out keeps it.
  const change = (fields: Partial<Draft>) => setDraft(before => ({ ...before, ...fields }))

  return {
    draft,
    change,

    // The words go back to their starting place, but the text, the stickers and `hasOverlay` stay
    // as they were.
    showMedia: (mediaUri: string, kind: 'photo' | 'video') =>
      change({ mediaUri, contentType: kind === 'video' ? 'video' : 'image', overlay: overlayStart }),

    addSticker: ({ id: stickerId, imageUrl }: Sticker) =>
      setDraft(before => {
        const count = before.stickers.length
        // Stickers zigzag downwards: on a text story the first three land at (0.5, 0.4), (0.7,
        // 0.5) and (0.5, 0.6).
        const [first, step] = before.contentType === 'text' ? [0.4, 0.1] : [0.3, 0.15]
        const place = { positionX: 0.5 + (count % 2) * 0.2, positionY: first + count * step }
        return {
          ...before,
          stickers: [...before.stickers, { id: stickerId, imageUrl, ...place, scale: 1, rotation: 0 }],
        }
      }),

    changeSticker: (index: number, fields: Partial<PlacedSticker>) =>
      setDraft(before => ({
        ...before,
        stickers: before.stickers.map((one, place) => (place === index ? { ...one, ...fields } : one)),
      })),

    // Those after the removed one move up, so their indexes drop by one.
    removeSticker: (index: number) =>
      setDraft(before => ({ ...before, stickers: before.stickers.filter((_, place) => place !== index) })),

    /** What is posted is what can be seen now. */
    post: (onProgress: (share: number) => void) => {
      const isText = draft.contentType === 'text'
      // Without an overlay the stored position is the middle, wherever the words were dragged
      // before.
      const position = draft.hasOverlay ? draft.overlay : { x: 0.5, y: 0.5 }
      // Words typed for a photo stay in the draft while its overlay is off, but are posted as
      // null, as empty text is.
      return createStatus(
        draft.contentType,
        (isText || draft.hasOverlay) && draft.text ? draft.text : null,
        isText ? null : (draft.mediaUri ?? null),
        draft.privacyLevel,
        [],
        {
          id,
          onProgress,
          backgroundColor: draft.backgroundColor,
          textStyle: draft.textStyle,
          textEffect: draft.textEffect,
          textAlignment: draft.textAlignment,
          textPositionX: position.x,
          textPositionY: position.y,
          backgroundImageUri: isText ? draft.backgroundImage : undefined,
          stickers: draft.stickers,
        },
      )
    },
  }
}

export type StoryDraft = ReturnType<typeof useStoryDraft>
