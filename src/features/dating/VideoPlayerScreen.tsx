import { useEvent, useEventListener } from 'expo'
import { useLocalSearchParams } from 'expo-router'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { maySound } from '#/lib/maySound'
import { reachable } from '#/lib/reachable'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { useInsets } from '#/ui/useInsets'
import { useScreenTitle } from '#/ui/useScreenTitle'

/** One video of a dating profile, over and over. */
export function VideoPlayerScreen() {
  const { videoUrl = '' } = useLocalSearchParams<{ videoUrl: string }>()
  const insets = useInsets()
  useScreenTitle('Video')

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
    <View role="main" style={styles.screen}>
      <VideoView player={player} nativeControls={false} contentFit="contain" style={styles.video} />
      {status === 'loading' && <Spinner size="large" color="#FFFFFF" style={StyleSheet.absoluteFill} />}
      <IconButton
        icon="close"
        label="Close"
        color="#FFFFFF"
        onPress={goBack}
        style={[styles.close, { top: insets.top + space.m }]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  video: { width: '100%', height: '100%' },
  close: { position: 'absolute', right: space.m, backgroundColor: '#FFFFFF33' },
})
