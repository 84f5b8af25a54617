import { useEvent } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { reachable } from '#/lib/reachable'
import { Entrance } from '#/ui/Entrance'
import { Icon } from '#/ui/Icon'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import type { Command } from './playback'

interface ReelPlayerProps {
  uri: string
  /** Whose reel it is, for screen readers. */
  author: string
  command: Command
  isMuted: boolean
  onPress: (isPlaying: boolean) => void
}

/** A reel's film, over and over, as large as its place. A tap anywhere on it is its only control. */
export default function ReelPlayer({ uri, author, command, isMuted, onPress }: ReelPlayerProps) {
  const player = useVideoPlayer(reachable(uri), created => {
    created.loop = true
    created.muted = isMuted
  })
  const { status } = useEvent(player, 'statusChange', { status: player.status })

  useEffect(() => {
    player.muted = isMuted
  }, [player, isMuted])

  useEffect(() => {
    if (command === 'play') return player.play()
    player.pause()
    if (command === 'stop') player.currentTime = 0
  }, [player, command])

  const press = () => {
    const isPlaying = player.playing
    // Something else may have stopped it: a call, or a browser that wants a tap first.
    if (!isPlaying && command === 'play') player.play()
    onPress(isPlaying)
  }

  return (
    <>
      <VideoView player={player} nativeControls={false} contentFit="cover" style={styles.fill} />
      <Touchable
        aria-label={`${command === 'play' ? 'Pause' : 'Play'} reel by ${author}`}
        onPress={press}
        style={[styles.fill, styles.centre]}
      >
        {status === 'error' ? (
          <Text color="white">This video can’t be played.</Text>
        ) : command === 'pause' ? (
          <Icon name="play" size={72} color="#FFFFFFCC" />
        ) : (
          status === 'loading' && (
            // Not for the moment in which it starts over.
            <Entrance delay={500}>
              <Spinner size="large" color="#FFFFFF" />
            </Entrance>
          )
        )}
      </Touchable>
    </>
  )
}

const styles = StyleSheet.create({
  fill: { position: 'absolute', width: '100%', height: '100%' },
  centre: { alignItems: 'center', justifyContent: 'center' },
})
