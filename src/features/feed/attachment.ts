import { alert } from '#/lib/dialogs'
import { isVideo } from '#/lib/isVideo'
import { type Media, pickSeveral } from '#/lib/media'

/** A photo or video of a post: stored already, by its address, or chosen on this device. */
export type Attachment = string | Media

export const isFilm = (attachment: Attachment) =>
  typeof attachment === 'string' ? isVideo(attachment) : attachment.kind === 'video'

export const addressOf = (attachment: Attachment) =>
  typeof attachment === 'string' ? attachment : attachment.uri

/** What a post says of its media as a whole; one without any counts among the pictures. */
export function mediaTypeOf(attachments: Attachment[]) {
  const films = attachments.filter(isFilm).length
  if (films === 0) return 'image'
  return films === attachments.length ? 'video' : 'mixed'
}

/** Photos and videos from the library, or none. */
export async function pickAttachments(): Promise<Media[]> {
  try {
    return await pickSeveral({
      of: 'both',
      longest: 60,
      refused: 'You need to allow access to your photos and videos.',
    })
  } catch (error) {
    console.error('Error picking media:', error)
    alert('Error', 'Failed to pick media. Please try again.')
    return []
  }
}
