/*
 * Plays a video ad over a reel and calls onClose when it ends, is skipped or fails to load. The
 * player is made for this ad alone and runs only while isSeen is true, so scrolling away pauses it
 * and coming back resumes it. The impression is reported from an effect of its own, independent of
 * playback.
 */
import { useEventListener } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { handleAdPress } from '#/features/ads/callToAction'
import { alert } from '#/lib/dialogs'
import { maySound } from '#/lib/maySound'
import { reachable } from '#/lib/reachable'
import { Badge } from '#/ui/Badge'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { SkipButton } from './SkipButton'
import type { ReelAdOverlay } from './useOverlayAds'

interface ReelVideoAdProps {
  overlay: ReelAdOverlay
  /** It rests while the member looks at something else. */
  isSeen: boolean
  onClose: () => void
  countImpression: (adId: string) => void
}

/** Covers a reel until it has ended or may be skipped. */
export default function ReelVideoAd({ overlay, isSeen, onClose, countImpression }: ReelVideoAdProps) {
  // The moment of opening comes with the overlay and isn't taken when this mounts, so SkipButton
  // reckons from the same time as the overlay's owner.
  const { ad, openedAt } = overlay
  // Decided once when the ad mounts; there is no sound button here that could change it.
  const [isMuted] = useState(() => !maySound())
  // The film's address is in imageUrl, the same field for a video ad as for a picture. Setting up
  // doesn't start it; the effect on isSeen does.
  const player = useVideoPlayer(reachable(ad.imageUrl ?? ''), created => {
    created.muted = isMuted
  })

  // Runs again if countImpression changes its identity, so the caller must pass a stable function.
  useEffect(() => countImpression(ad.id), [ad.id, countImpression])
  useEffect(() => {
    if (isSeen) player.play()
    else player.pause()
  }, [player, isSeen])

  useEventListener(player, 'playToEnd', onClose)
  useEventListener(player, 'statusChange', ({ status, error }) => {
    // Other changes of status, such as loading, pass through here too and must not close the ad.
    if (status !== 'error') return
    console.warn('Failed to load video ad:', ad.id, error?.message)
    alert('Error', 'Failed to load video advertisement. Skipping ad.')
    // Without this an ad that can't play would go on covering the reel, as its end would never
    // come.
    onClose()
  })

  return (
    <View style={styles.layer}>
      <View style={styles.box}>
        <View style={styles.bar}>
          <Badge title="Ad" />
          <SkipButton openedAt={openedAt} title="Skip Ad" onSkip={onClose} />
        </View>
        <Touchable aria-label={`Ad: ${ad.title}`} onPress={() => handleAdPress(ad)} style={styles.ad}>
          <VideoView
            player={player}
            nativeControls={false}
            contentFit="cover"
            // It lies over the reel's film, which Android else mixes up with it.
            surfaceType="textureView"
            style={styles.video}
          />
          <Text variant="strong" color="white">
            {ad.title}
          </Text>
          {ad.description ? (
            <Text variant="small" color="white" numberOfLines={1}>
              {ad.description}
            </Text>
          ) : null}
        </Touchable>
      </View>
    </View>
  )
}

/**
 * The layer fills the whole reel at about 95 percent black (0xF2 of 0xFF), so the film beneath
 * barely shows around the box.
 */
const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#000000F2',
  },
  box: { width: '90%', height: '70%', gap: space.m },
  bar: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  ad: { flex: 1, gap: space.xs },
  video: { flex: 1, width: '100%', borderRadius: radius.m, overflow: 'hidden' },
})
