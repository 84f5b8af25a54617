import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { reachable } from '#/lib/reachable'
import { Viewer } from './Viewer'

interface Props {
  uri: string
  /** What it is, for screen readers. */
  label: string
  onClose: () => void
}

/** Plays a video at once, in full, with the platform's own controls. */
export function VideoViewer({ uri, label, onClose }: Props) {
  const player = useVideoPlayer(reachable(uri))
  // A browser has nothing to play before the view is there.
  useEffect(() => player.play(), [player])
  return (
    <Viewer label={label} onClose={onClose}>
      <VideoView player={player} contentFit="contain" style={styles.video} />
    </Viewer>
  )
}

const styles = StyleSheet.create({ video: { width: '100%', height: '100%' } })
