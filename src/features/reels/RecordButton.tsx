/*
 * Opens a full-screen camera on demand and hands over one recorded video. The button asks for
 * permissions and mounts the recorder, which lives until it reports a video or null. A recording
 * is one pending promise: stopping, closing or reaching a limit settles it, and the code waiting
 * on it delivers the result. The start time drives both the controls and the seconds shown.
 */
import { Camera, CameraView } from 'expo-camera'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { type Media, MOST_MEGABYTES } from '#/lib/media'
import { Button } from '#/ui/Button'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useInsets } from '#/ui/useInsets'
import { Viewer } from '#/ui/Viewer'

export interface RecordButtonProps {
  onRecorded: (video: Media) => void
}

/**
 * Also limits videos picked from the gallery on the screen that creates reels.
 */
export const LONGEST_SECONDS = 60

/** A minute of it takes 60 MB. What phones record by themselves would be too large after half a minute. */
const BITS_PER_SECOND = 8_000_000
/**
 * Keeps 5 MB below the shared maximum: with 100 that is 95 × 1024 × 1024, or 99,614,720 bytes.
 */
const LARGEST = (MOST_MEGABYTES - 5) * 1024 * 1024

export function RecordButton({ onRecorded }: RecordButtonProps) {
  const [isOpen, setIsOpen] = useState(false)

  const open = async () => {
    const camera = await Camera.requestCameraPermissionsAsync()
    // The microphone is asked for only once the camera is granted; `sound` is false when the
    // camera was refused.
    const sound = camera.granted && (await Camera.requestMicrophonePermissionsAsync())
    if (sound !== false && sound.granted) setIsOpen(true)
    else alert('Permission Required', 'Please allow the camera and the microphone to record videos.')
  }
  return (
    <>
      <Button title="Record" icon="camera-outline" variant="tinted" onPress={open} />
      {isOpen && (
        <Recorder
          onDone={video => {
            // The recorder goes away for any outcome, but the parent hears only of a real video,
            // not of a camera closed unused.
            setIsOpen(false)
            if (video) onRecorded(video)
          }}
        />
      )}
    </>
  )
}

/** The app's own camera: the system's can't be told how large a video may become. */
function Recorder({ onDone }: { onDone: (video: Media | null) => void }) {
  const camera = useRef<CameraView>(null)
  const insets = useInsets()
  const [isReady, setIsReady] = useState(false)
  const [isFront, setIsFront] = useState(false)
  // Doubles as the recording flag: null shows the Record controls, a time shows Stop and makes
  // closing the viewer stop first.
  const [startedAt, setStartedAt] = useState<number | null>(null)
  const seconds = useSecondsSince(startedAt)

  const record = async () => {
    // Kept in a local as well, because `startedAt` in this closure keeps its old value after the
    // state is set.
    const start = Date.now()
    setStartedAt(start)
    try {
      // Waits here for the whole recording, until it is stopped or reaches the time or size limit.
      const video = await camera.current?.recordAsync({ maxDuration: LONGEST_SECONDS, maxFileSize: LARGEST })
      if (!video) throw new Error('The camera gave no video.')
      // Width and height are fixed portrait values for 720p, not read from the file. The length is
      // clock time around the call, so 12,500 ms gives 12.5.
      onDone({
        uri: video.uri,
        kind: 'video',
        type: 'video/mp4',
        extension: 'mp4',
        width: 720,
        height: 1280,
        seconds: (Date.now() - start) / 1000,
      })
    } catch (error) {
      console.error('Error recording video:', error)
      // Brings the Record controls back, so another try needs no reopening.
      setStartedAt(null)
      alert('Error', 'Failed to record video. Please try again.')
    }
  }
  // Only ends the recording. The waiting `record` then gets the video and calls `onDone`, so
  // calling that here too would report twice.
  const stop = () => camera.current?.stopRecording()

  return (
    // Closing it ends a recording, and keeps it.
    <Viewer label="Record a video" onClose={() => (startedAt ? stop() : onDone(null))}>
      <CameraView
        ref={camera}
        mode="video"
        videoQuality="720p"
        videoBitrate={BITS_PER_SECOND}
        facing={isFront ? 'front' : 'back'}
        onCameraReady={() => setIsReady(true)}
        onMountError={({ message }) => {
          // A camera that fails to mount can't record, so after the alert the recorder closes with
          // null.
          console.error('Camera not opened:', message)
          alert('Error', 'The camera could not be opened. Please try again.')
          onDone(null)
        }}
        style={StyleSheet.absoluteFill}
      />
      <View style={[styles.controls, { bottom: insets.bottom + space.xl }]}>
        {startedAt ? (
          <>
            <Text color="white">
              {seconds} of {LONGEST_SECONDS} seconds
            </Text>
            <Button title="Stop" icon="stop" tone="danger" onPress={stop} />
          </>
        ) : (
          <>
            <IconButton
              icon="camera-reverse-outline"
              label="Turn the camera"
              color="#FFFFFF"
              onPress={() => setIsFront(!isFront)}
            />
            <Button
              title="Record"
              icon="radio-button-on"
              tone="danger"
              disabled={!isReady}
              onPress={record}
            />
          </>
        )}
      </View>
    </Viewer>
  )
}

function useSecondsSince(start: number | null) {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    if (start === null) return
    // Counts from the clock rather than adding up ticks, so late ticks cause no drift; rounding
    // down shows 2 at 2.9 seconds.
    const timer = setInterval(() => setSeconds(Math.floor((Date.now() - start) / 1000)), 250)
    // Stops the timer when the start changes or the recorder unmounts, so none keeps setting state
    // afterwards.
    return () => clearInterval(timer)
  }, [start])
  return seconds
}

const styles = StyleSheet.create({
  controls: {
    position: 'absolute',
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.l,
  },
})
