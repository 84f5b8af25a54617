/*
 * Shows image ads among the reels in two forms: a card that slides over a reel, and a page of its
 * own between reels. Both report themselves through useImpression, open the ad through
 * handleAdPress and share their styles and Description. The card is driven by its overlay, whose
 * isLeaving turns the way in into the way out; the page depends on isSeen, since it can be mounted
 * before anybody looks at it.
 */
import { useEffect, useState } from 'react'
import { Animated, View } from 'react-native'
import { AdLink } from '#/features/ads/AdLink'
import { AdPicture } from '#/features/ads/AdPicture'
import { handleAdPress } from '#/features/ads/callToAction'
import type { Advertisement } from '#/state/records'
import { Badge } from '#/ui/Badge'
import { radius, shadow, space } from '#/ui/metrics'
import { nativeDriver } from '#/ui/nativeDriver'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'
import { SkipButton } from './SkipButton'
import { type ReelAdOverlay, SLIDE_MS } from './useOverlayAds'

type CountImpression = (adId: string) => void

/**
 * Reports after rendering, and again whenever the ad, the callback or isSeen changes while isSeen
 * is true. The callback must therefore keep its identity between renders, or each new one would
 * report the same ad again. A page that is left and seen again also calls it again.
 */
const useImpression = (ad: Advertisement, count: CountImpression, isSeen = true) =>
  useEffect(() => {
    if (isSeen) count(ad.id)
  }, [ad.id, count, isSeen])

/** How far below its place an ad waits. */
const BELOW = 200

interface CardAdProps {
  overlay: ReelAdOverlay
  onSkip: () => void
  countImpression: CountImpression
}

/** A banner or card that slides up over a reel while that plays on. */
export function ReelCardAd({ overlay, onSkip, countImpression }: CardAdProps) {
  const styles = useStyles()
  const { ad, openedAt, isLeaving = false } = overlay
  const isBanner = ad.type === 'banner'
  useImpression(ad, countImpression)

  // Made once and kept in state, so a new render doesn't throw the card back to its start. It
  // begins 200 below its place, and the effect brings it to 0.
  const [offset] = useState(() => new Animated.Value(BELOW))
  useEffect(() => {
    const move = isLeaving
      ? Animated.timing(offset, { toValue: BELOW, duration: SLIDE_MS, useNativeDriver: nativeDriver })
      : Animated.spring(offset, { toValue: 0, damping: 15, stiffness: 100, useNativeDriver: nativeDriver })
    move.start()
    // When isLeaving changes, this stops the running spring before the next animation starts. A
    // card skipped halfway, say at 90, thus slides from 90 back to 200 without a jump.
    return () => move.stop()
  }, [offset, isLeaving])

  // A banner puts its title and link in one row, so the title may shrink to leave room for the
  // link. A card stacks them, with the description between.
  return (
    <Animated.View style={[styles.overlay, { transform: [{ translateY: offset }] }]}>
      <View style={styles.bar}>
        <Badge title="Ad" />
        <SkipButton openedAt={openedAt} title="Skip" onSkip={onSkip} />
      </View>
      <Touchable aria-label={`Ad: ${ad.title}`} onPress={() => handleAdPress(ad)} style={styles.card}>
        <AdPicture ad={ad} height={isBanner ? 100 : 150} />
        <View style={[styles.text, isBanner && styles.oneRow]}>
          <Text variant="strong" numberOfLines={1} style={{ flexShrink: 1 }}>
            {ad.title}
          </Text>
          {!isBanner && <Description ad={ad} />}
          <AdLink ad={ad} />
        </View>
      </Touchable>
    </Animated.View>
  )
}

interface AdPageProps {
  ad: Advertisement
  /** Whether it is the page that the member looks at. */
  isSeen: boolean
  countImpression: CountImpression
}

/** An ad that has the screen to itself, between two reels. */
export function ReelAdPage({ ad, isSeen, countImpression }: AdPageProps) {
  const styles = useStyles()
  const isBanner = ad.type === 'banner'
  // Neighbouring pages are mounted ahead of time, so mounting alone must not count as an
  // impression here.
  useImpression(ad, countImpression, isSeen)
  return (
    <View style={styles.page}>
      <Touchable
        aria-label={`Ad: ${ad.title}`}
        onPress={() => handleAdPress(ad)}
        style={[styles.card, isBanner ? styles.banner : styles.wide]}
      >
        <AdPicture ad={ad} height={isBanner ? 120 : 200} />
        <View style={styles.sponsored}>
          <Badge title="Sponsored" />
        </View>
        <View style={styles.text}>
          <Text variant="strong">{ad.title}</Text>
          {!isBanner && <Description ad={ad} />}
          <AdLink ad={ad} />
        </View>
      </Touchable>
    </View>
  )
}

const Description = ({ ad }: { ad: Advertisement }) =>
  ad.description ? (
    <Text variant="small" color="secondary" numberOfLines={2}>
      {ad.description}
    </Text>
  ) : null

const useStyles = themedStyles(({ tones }) => ({
  overlay: {
    position: 'absolute',
    // Above the caption and beside the buttons, which all stay within reach.
    bottom: 176,
    left: space.m,
    right: 80,
    gap: space.s,
    padding: space.s,
    borderRadius: radius.l,
    backgroundColor: '#000000A6',
    ...shadow.raised,
  },
  bar: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  card: { borderRadius: radius.m, overflow: 'hidden', backgroundColor: tones.surface },
  text: { gap: space.xs, padding: space.m },
  oneRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: space.m },
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
  banner: { alignSelf: 'stretch', marginHorizontal: space.l },
  wide: { width: '90%' },
  sponsored: { position: 'absolute', top: space.s, right: space.s },
}))
