/*
 * Collects one video and a caption and posts them as a reel. The video comes from the gallery or
 * from the recorder, and both end in the same state, which decides between preview and empty state
 * and whether posting is enabled. The posting hook then runs the upload and the creation in turn,
 * reports progress and leaves the screen on success.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ComposerScreen } from '#/features/publishing/ComposerScreen'
import { uploadPublication } from '#/features/publishing/uploadPublication'
import { usePosting } from '#/features/publishing/usePosting'
import { alert } from '#/lib/dialogs'
import { type Media, pickMedia } from '#/lib/media'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Field } from '#/ui/Field'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Video } from '#/ui/Video'
import { LONGEST_SECONDS, RecordButton } from './RecordButton'

/**
 * Feeds both the field's limit and its counter, so the two can't disagree: a caption of "hello"
 * shows 5/200.
 */
const LONGEST_CAPTION = 200

/** One short video with a caption. */
export function CreateReelScreen() {
  const createReel = useApp(state => state.createReel)
  const [caption, setCaption] = useState('')
  // Null stands for no video yet; removing the preview sets it back to null and brings the two
  // sources back, with the caption untouched.
  const [chosen, setChosen] = useState<Media | null>(null)

  const pickVideo = async () => {
    try {
      // The picker gets the same longest duration as the recorder, so both sources follow one
      // limit.
      const picked = await pickMedia({
        of: 'videos',
        crop: 'freely',
        longest: LONGEST_SECONDS,
        refused: 'You need to allow access to your videos to upload reels.',
      })
      // Picking nothing keeps what was chosen before.
      if (picked) setChosen(picked)
    } catch (error) {
      console.error('Error picking video:', error)
      alert('Error', 'Failed to pick video. Please try again.')
    }
  }

  // The upload must finish first, because the reel is created from the address it gives. Addresses
  // are remembered by the file's uri, so if creating fails after a good upload, trying again does
  // not send the video twice. Without a chosen video this answers null, which the hook treats as a
  // refusal.
  const { isPosting, progress, post } = usePosting(
    async onProgress =>
      chosen && createReel(await uploadPublication('reel', chosen, onProgress), caption.trim()),
    {
      done: 'Reel posted successfully!',
      failed: 'Failed to upload reel. Please try again.',
      log: 'Failed to upload reel:',
    },
  )
  // Both post buttons are already disabled without a video; this answers a call that arrives all
  // the same.
  const handlePost = () => (chosen ? post() : alert('Error', 'Please select or record a video'))

  // The 60 seconds in the line of text are written out and do not follow LONGEST_SECONDS, so
  // change both together. Removing the video is disabled while posting, since the preview should
  // match what is being sent.
  return (
    <ComposerScreen
      title="Create Reel"
      heading="Create a Reel"
      line="Short video • up to 60 seconds"
      badge={<Badge title="New" icon="sparkles" />}
      action="Post Reel"
      isReady={chosen !== null}
      isPosting={isPosting}
      progress={progress}
      onPost={handlePost}
    >
      {chosen ? (
        <View style={styles.preview}>
          <Video uri={chosen.uri} label="Your video" style={StyleSheet.absoluteFill} />
          <IconButton
            icon="trash-outline"
            label="Remove video"
            color="#FFFFFF"
            disabled={isPosting}
            onPress={() => setChosen(null)}
            style={styles.remove}
          />
        </View>
      ) : (
        <Card>
          <EmptyState
            icon="videocam-outline"
            title="Add a video"
            text="Record now or upload from your gallery"
            action={
              <View style={styles.sources}>
                <RecordButton onRecorded={setChosen} />
                <Button title="Upload" icon="images-outline" variant="tinted" onPress={pickVideo} />
              </View>
            }
          />
        </Card>
      )}
      <Field
        label="Caption"
        placeholder="Write something catchy…"
        lines={3}
        maxLength={LONGEST_CAPTION}
        value={caption}
        onChangeText={setCaption}
        hint={`${caption.length}/${LONGEST_CAPTION}`}
      />
    </ComposerScreen>
  )
}

/**
 * The preview is at most 260 wide, which at 9 to 16 makes it about 462 high. The video fills it
 * absolutely, so hiding the overflow is what rounds its corners.
 */
const styles = StyleSheet.create({
  preview: {
    width: '100%',
    maxWidth: 260,
    aspectRatio: 9 / 16,
    alignSelf: 'center',
    borderRadius: radius.l,
    overflow: 'hidden',
    backgroundColor: '#000000',
  },
  remove: { position: 'absolute', top: space.s, right: space.s, backgroundColor: '#000000A6' },
  sources: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.m },
})
