import { useEventListener } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect, useState } from 'react'
import { reachable } from '#/lib/reachable'

export interface VideoFrameProps {
  uri: string
  /** Whole, or filling its place. */
  fit?: 'contain' | 'cover'
  /** Only its first picture, as a preview. It plays once it is no longer still. */
  still?: boolean
  onError?: (message: string) => void
}

/** Enough to show the first picture and to start at once; the rest is loaded for those who watch. */
const AHEAD_SECONDS = 3

export default function VideoFrame({ uri, fit = 'contain', still = false, onError }: VideoFrameProps) {
  const player = useVideoPlayer(reachable(uri), created => {
    created.bufferOptions = { preferredForwardBufferDuration: AHEAD_SECONDS }
  })
  const [wasStill] = useState(still)
  useEffect(() => {
    if (wasStill && !still) player.play()
  }, [player, wasStill, still])
  useEventListener(player, 'statusChange', ({ status, error }) => {
    if (status === 'error') onError?.(error?.message ?? '')
  })
  return (
    <VideoView
      player={player}
      contentFit={fit}
      nativeControls={!still}
      // Android cuts only this kind to the shape of its frame.
      surfaceType="textureView"
      style={{ width: '100%', height: '100%' }}
    />
  )
}
