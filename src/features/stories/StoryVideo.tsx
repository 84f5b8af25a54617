import { useEventListener } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { maySound } from '#/lib/maySound'
import { reachable } from '#/lib/reachable'

interface StoryVideoProps {
  uri: string
  isPlaying: boolean
  /** A story that is entered, also once more, begins anew. */
  entry: string | undefined
  /** With its length in milliseconds; without one when it can't be played. */
  onReady: (length?: number) => void
}

/** A story's film without controls: it plays and stands still with its story. */
export default function StoryVideo({ uri, isPlaying, entry, onReady }: StoryVideoProps) {
  const player = useVideoPlayer(reachable(uri), created => {
    created.muted = !maySound()
  })
  useEventListener(player, 'statusChange', ({ status }) => {
    if (status === 'error') onReady()
    if (status === 'readyToPlay' && player.duration > 0) onReady(player.duration * 1000)
  })
  useEffect(() => {
    if (entry && player.currentTime > 0) player.seekBy(-player.currentTime)
  }, [player, entry])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a film that had ended stands still when it is entered again
  useEffect(() => {
    if (isPlaying) player.play()
    else player.pause()
  }, [player, isPlaying, entry])
  return (
    <VideoView
      player={player}
      contentFit="contain"
      nativeControls={false}
      playsInline
      // Android's other kind lies behind the page, where the next story's film would show through.
      surfaceType="textureView"
      style={{ width: '100%', height: '100%' }}
    />
  )
}
