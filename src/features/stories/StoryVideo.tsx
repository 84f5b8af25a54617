import { useEventListener } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { maySound } from '#/lib/maySound'
import { reachable } from '#/lib/reachable'

interface StoryVideoProps {
  uri: string
  isPlaying: boolean
  /** With its length in milliseconds; without one when it can't be played. */
  onReady: (length?: number) => void
}

/** A story's film without controls: it plays and stands still with its story. */
export default function StoryVideo({ uri, isPlaying, onReady }: StoryVideoProps) {
  const player = useVideoPlayer(reachable(uri), created => {
    created.muted = !maySound()
  })
  useEventListener(player, 'statusChange', ({ status }) => {
    if (status === 'error') onReady()
    if (status === 'readyToPlay' && player.duration > 0) onReady(player.duration * 1000)
  })
  useEffect(() => {
    if (isPlaying) player.play()
    else player.pause()
  }, [player, isPlaying])
  return (
    <VideoView
      player={player}
      contentFit="contain"
      nativeControls={false}
      playsInline
      style={{ width: '100%', height: '100%' }}
    />
  )
}
