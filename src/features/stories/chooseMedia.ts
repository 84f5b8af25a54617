import { alert } from '#/lib/dialogs'
import { pickMedia, pickSeveral, takeMedia } from '#/lib/media'

/** A photo or video for a story, wherever it comes from. */
export interface ChosenMedia {
  uri: string
  kind: 'photo' | 'video'
  seconds: number
}

type Choose = (uri: string, kind: ChosenMedia['kind']) => void

const LONGEST_SECONDS = 15
/** Recorders stop a little late. */
const TOLERATED_SECONDS = 15.1

/** Takes it for the story, or offers to trim a video that is too long. */
export function handleSelectMedia({ uri, kind, seconds }: ChosenMedia, choose: Choose) {
  if (!uri) return alert('Error', 'Invalid media selected. Please try again.')
  if (kind === 'photo' || seconds <= TOLERATED_SECONDS) return choose(uri, kind)
  alert(
    'Video Too Long',
    `This video is ${Math.round(seconds)} seconds. Story videos must be 15 seconds or less. Please select the same video again to trim it.`,
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Trim Video', onPress: () => trimVideo(choose) },
    ],
  )
}

/** Not every device can trim: the first seconds of what is chosen now will play. */
async function trimVideo(choose: Choose) {
  try {
    const video = await pickMedia({ of: 'videos', crop: 'freely', longest: LONGEST_SECONDS })
    if (video) choose(video.uri, 'video')
  } catch (error) {
    console.error('Video not trimmed:', error)
    alert('Error', 'Failed to trim video. Please try again.')
  }
}

/** From the system's own picker. Of several, the first is taken. */
export async function handleSelectMultiple(choose: Choose) {
  try {
    const [first] = await pickSeveral({ of: 'both', refused: 'We need access to your photos.' })
    if (first) handleSelectMedia({ ...first, seconds: first.seconds ?? 0 }, choose)
  } catch (error) {
    console.error('Media not selected:', error)
    alert('Error', 'Failed to select media. Please try again.')
  }
}

export async function handleTakePhoto(choose: Choose) {
  try {
    const photo = await takeMedia({ crop: [9, 16], refused: 'We need camera access to take photos.' })
    if (photo) choose(photo.uri, 'photo')
  } catch (error) {
    console.error('Photo not taken:', error)
    alert('Error', 'Failed to select media. Please try again.')
  }
}
