import { useEvent, useEventListener } from 'expo'
import { useLocalSearchParams } from 'expo-router'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { maySound } from '#/lib/maySound'
import { reachable } from '#/lib/reachable'
import { Spinner } from '#/ui/Spinner'
import { ViewerScreen } from '#/ui/ViewerScreen'

/** One video of a dating profile, over and over. */
export function VideoPlayerScreen() {
  const { videoUrl = '' } = useLocalSearchParams<{ videoUrl: string }>()

  const player = useVideoPlayer(reachable(videoUrl), created => {
    created.loop = true
    // After a reload the browser plays nothing aloud.
    created.muted = !maySound()
  })
  // A browser has nothing to play before the view is there.
  useEffect(() => player.play(), [player])
  const { status } = useEvent(player, 'statusChange', { status: player.status })
  useEventListener(player, 'statusChange', ({ error }) => {
    if (error) console.warn('Video error:', error.message)
  })

  return (
    <ViewerScreen title="Video">
      <VideoView player={player} nativeControls={false} contentFit="contain" style={styles.video} />
      {videoUrl !== '' && status === 'loading' && (
        <Spinner size="large" color="#FFFFFF" style={StyleSheet.absoluteFill} />
      )}
    </ViewerScreen>
  )
}

const styles = StyleSheet.create({
  video: { width: '100%', height: '100%' },
})
