/*
 * Plays an ad's video inside a card where a press can also open the ad. Before playing, two touch
 * layers cover the still video: one over the whole area for the ad, and above it the play button.
 * Pressing play removes both, and touches then reach the video.
 */
import { useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { Advertisement } from '#/state/records'
import { Icon } from '#/ui/Icon'
import { radius } from '#/ui/metrics'
import { Touchable } from '#/ui/Touchable'
import { Video } from '#/ui/Video'
import { handleAdPress } from './callToAction'

interface Props {
  ad: Advertisement
  fit?: 'contain' | 'cover'
  onError: (reason: string) => void
  /**
   * Has to give the box its size, since the video and the layers are positioned absolutely and add
   * no height.
   */
  style?: StyleProp<ViewStyle>
}

/** An ad's video. Until it is played, a press beside the play button opens the ad; then it has the platform's controls. */
export function AdVideo({ ad, fit, onError, style }: Props) {
  // Nothing sets this back, so the layers stay away until the component is mounted anew.
  const [isPlayed, setPlayed] = useState(false)
  return (
    <View style={style}>
      <Video
        uri={ad.imageUrl ?? ''}
        label={ad.title}
        fit={fit}
        still={!isPlayed}
        onError={onError}
        style={StyleSheet.absoluteFill}
      />
      {!isPlayed && (
        <>
          <Touchable
            aria-label={`Ad: ${ad.title}`}
            onPress={() => handleAdPress(ad)}
            style={StyleSheet.absoluteFill}
          />
          <View style={styles.middle}>
            <Touchable aria-label={`Play: ${ad.title}`} onPress={() => setPlayed(true)} style={styles.play}>
              <Icon name="play" size={32} color="#FFFFFF" />
            </Touchable>
          </View>
        </>
      )}
    </View>
  )
}

/**
 * The middle layer covers the whole video to center the button. With box-none it takes no presses
 * itself, so those beside the button fall through to the layer that opens the ad.
 */
const styles = StyleSheet.create({
  middle: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
  play: {
    width: 64,
    height: 64,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#00000099',
  },
})
