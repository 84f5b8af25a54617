import { useEffect } from 'react'
import { View } from 'react-native'
import { AdLink } from '#/features/ads/AdLink'
import { AdPicture } from '#/features/ads/AdPicture'
import { handleAdPress } from '#/features/ads/callToAction'
import { useSmartAds } from '#/features/ads/useSmartAds'
import type { Advertisement } from '#/state/records'
import { Badge } from '#/ui/Badge'
import { column, radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'
import { Video } from '#/ui/Video'

const CHOICE = 5

/** The best ad for chats, where there is one. Render it only where it can be seen: it counts as seen then. */
export function ChatAd() {
  const { ads, countImpression } = useSmartAds('messages', CHOICE)
  const [ad] = ads
  const id = ad?.id

  useEffect(() => {
    if (id) countImpression(id)
  }, [id, countImpression])

  return ad ? <AdCard ad={ad} /> : null
}

function AdCard({ ad }: { ad: Advertisement }) {
  const styles = useStyles()
  const isVideo = ad.type === 'video'
  return (
    <View style={styles.card}>
      {isVideo && (
        <Video
          uri={ad.imageUrl ?? ''}
          label={`Ad: ${ad.title}`}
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
