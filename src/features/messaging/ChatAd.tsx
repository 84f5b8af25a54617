/*
 * Draws an ad as a card between messages and reports that it was shown. The ad's `type` decides
 * the form: a video plays above the text, while other kinds have a picture that is pressed
 * together with the text. Presses go to `handleAdPress`, impressions to the callback of the
 * parent.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import { AdLink } from '#/features/ads/AdLink'
import { AdPicture } from '#/features/ads/AdPicture'
import { AdVideo } from '#/features/ads/AdVideo'
import { handleAdPress } from '#/features/ads/callToAction'
import type { Advertisement } from '#/state/records'
import { Badge } from '#/ui/Badge'
import { column, radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'

interface Props {
  ad: Advertisement
  countImpression: (adId: string) => void
}

/** An ad among the messages of a chat. */
export function ChatAd({ ad, countImpression }: Props) {
  const styles = useStyles()
  const isVideo = ad.type === 'video'
  // Counts when the card is mounted, in sight or not, and again if it is given another ad.
  // `countImpression` has to keep its identity between renders, or the same ad would be counted
  // anew.
  useEffect(() => countImpression(ad.id), [ad.id, countImpression])
  // The video stands outside the `Touchable`, so pressing it doesn't reach the `handleAdPress`
  // here. A banner gets a lower picture, 100 instead of 150, and no description.
  return (
    <View style={styles.card}>
      {isVideo && (
        <AdVideo
          ad={ad}
          fit="cover"
          onError={reason => console.warn('Failed to load video ad:', ad.id, reason)}
          style={styles.video}
        />
      )}
      <Touchable onPress={() => handleAdPress(ad)}>
        {!isVideo && <AdPicture ad={ad} height={ad.type === 'banner' ? 100 : 150} />}
        <View style={styles.text}>
          <Text variant="strong">{ad.title}</Text>
          {ad.type !== 'banner' && ad.description !== '' && (
            <Text variant="small" color="secondary" numberOfLines={2}>
              {ad.description}
            </Text>
          )}
          <AdLink ad={ad} />
        </View>
      </Touchable>
      <View style={styles.sponsored}>
        <Badge title="Sponsored" />
      </View>
    </View>
  )
}

/**
 * `overflow` clips the picture or video to the rounded corners. The badge is positioned over the
 * top right one and comes last, so it lies above either.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  card: {
    width: '100%',
    maxWidth: column.regular - 2 * space.m,
    alignSelf: 'center',
    marginTop: space.m,
    overflow: 'hidden',
    borderWidth: 1,
    borderColor: colors.border.light,
    borderRadius: radius.l,
    backgroundColor: tones.surface,
  },
  video: { width: '100%', height: 200 },
  text: { gap: space.xs, padding: space.m },
  sponsored: { position: 'absolute', top: space.s, right: space.s },
}))
