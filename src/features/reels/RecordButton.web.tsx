/*
 * Asks the browser for a video through takeMedia and hands the result to onRecorded. The request
 * carries the longest duration, the text for a refused camera and offerToSave, which takeMedia
 * gets as its handler for a film that is too large. Whatever is thrown on the way ends in the log
 * and in one alert.
 */
import { alert } from '#/lib/dialogs'
import { savePicture } from '#/lib/gallery'
import { MOST_MEGABYTES, takeMedia } from '#/lib/media'
import { Button } from '#/ui/Button'
import type { RecordButtonProps } from './RecordButton'

export const LONGEST_SECONDS = 60

/** The browser opens the device's own camera, which decides on the quality. */
export function RecordButton({ onRecorded }: RecordButtonProps) {
  const record = async () => {
    try {
      const video = await takeMedia({
        of: 'videos',
        longest: LONGEST_SECONDS,
        refused: 'Camera permission is required to record videos.',
        onTooLarge: offerToSave,
      })
      // Without a video the press ends silently. onRecorded runs inside the try, so an error it
      // throws at once is also reported as a failed recording.
      if (video) onRecorded(video)
    } catch (error) {
      console.error('Error recording video:', error)
      alert('Error', 'Failed to record video. Please try again.')
    }
  }
  return <Button title="Record" icon="camera-outline" variant="tinted" onPress={record} />
}

/** What was just recorded may lie nowhere else. */
const offerToSave = (uri: string) =>
  alert(
    'Video Too Large',
    `Videos can have up to ${MOST_MEGABYTES} MB. Save this one to shorten it, or record in a lower quality.`,
    [
      { text: 'Close', style: 'cancel' },
      { text: 'Save video', onPress: () => savePicture(uri, { failed: 'Failed to save the video.' }) },
    ],
  )
