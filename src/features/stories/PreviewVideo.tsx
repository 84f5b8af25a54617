/*
 * Plays a picked video in a loop and covers it until it can be shown. The player's status decides
 * what lies on top: a spinner while loading, a message after an error, nothing once it is ready.
 */
import { useEvent } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { StyleSheet, View } from 'react-native'
import { maySound } from '#/lib/maySound'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'

/** The chosen video, over and over, with the platform's controls. */
export default function PreviewVideo({ uri }: { uri: string }) {
  const player = useVideoPlayer(uri, created => {
    created.loop = true
    // Sound is decided once, when the player is set up, and before playing starts.
    created.muted = !maySound()
    created.play()
  })
  // The player's present status serves until the first event arrives.
  const { status } = useEvent(player, 'statusChange', { status: player.status })
  return (
    <>
      <VideoView player={player} contentFit="contain" playsInline style={styles.fill} />
      {status !== 'readyToPlay' && (
        <View style={[styles.fill, styles.over]}>
          {status === 'error' ? (
            <Text color="white" align="center">
              Failed to load video. Please try selecting it again.
            </Text>
          ) : (
            <Spinner size="large" color="#FFFFFF" />
          )}
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  fill: { position: 'absolute', width: '100%', height: '100%' },
  over: { alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
})
