import { uploadPublication } from '#/features/publishing/uploadPublication'
import { alert } from '#/lib/dialogs'
import { isNetworkFailure, reasonOf } from '#/lib/failure'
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

/**
 * Stores what isn't stored yet and gives all addresses, in order. Where a file fails the others are sent all the same,
 * so that another try is short; then it throws, for a post without its picture is not what its author wrote.
 */
export async function uploadAttachments(attachments: Attachment[], onProgress?: (share: number) => void) {
  const urls: string[] = []
  let reason = ''
  for (const [index, one] of attachments.entries()) {
    const tell = (share: number) => onProgress?.((index + share) / attachments.length)
    try {
      urls.push(typeof one === 'string' ? one : await uploadPublication('post', one, tell))
    } catch (error) {
      console.error('Failed to upload media item:', error)
      // A lost connection is no fault of the file.
      if (!isNetworkFailure(error)) reason ||= reasonOf(error, '')
    }
  }
  const missing = attachments.length - urls.length
  if (missing === 0) return urls
  const some = attachments.length === 1 ? 'Your file' : `${missing} of ${attachments.length} files`
  throw new Error(`${reason || `${some} could not be uploaded.`} Nothing has been posted yet.`)
}
