/*
 * Draws an advertisement among the posts in one of three shapes, chosen by its type: a banner, a
 * video, or a card that looks like a post. Banners and videos share a frame with a "Sponsored"
 * badge, while the post-like card names its sponsor at the top and ends with reactions. Presses on
 * the ad's content go through `handleAdPress`, and the wording of the link comes mostly from
 * `buildFeedAdCta`. The impression is counted once for all shapes, before the choice is made.
 */
import { router } from 'expo-router'
import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AdLink } from '#/features/ads/AdLink'
import { AdPicture } from '#/features/ads/AdPicture'
import { AdVideo } from '#/features/ads/AdVideo'
import { buildFeedAdCta, handleAdPress } from '#/features/ads/callToAction'
import { alert } from '#/lib/dialogs'
import { useProfilePicture } from '#/state/profiles/useProfilePicture'
import type { Advertisement } from '#/state/records'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useRouteExists } from '#/ui/useRouteExists'
import { VerifiedMark } from '#/ui/VerifiedMark'
import { AdReactions } from './AdReactions'

interface Props {
  ad: Advertisement
  countImpression: (adId: string) => void
}

/** An advertisement among the posts. */
export function AdCard({ ad, countImpression }: Props) {
  // Runs after the card is drawn, and again when it is given another ad. `countImpression` has to
  // keep its identity between renders, or each new one would count the same ad again.
  useEffect(() => countImpression(ad.id), [ad.id, countImpression])
  if (ad.type === 'banner') return <BannerAd ad={ad} />
  // Whatever is neither a banner nor a video is drawn like a post, so an unfamiliar type still
  // shows.
  return ad.type === 'video' ? <VideoAd ad={ad} /> : <PostLikeAd ad={ad} />
}

/**
 * The whole banner is one press target, picture and text alike.
 */
const BannerAd = ({ ad }: { ad: Advertisement }) => (
  <Touchable onPress={() => handleAdPress(ad)}>
    <Framed>
      <AdPicture ad={ad} height={120} />
      <View style={styles.text}>
        <Text variant="strong">{ad.title}</Text>
        <Description ad={ad} lines={1} />
        <AdLink ad={ad} cta={buildFeedAdCta(ad)} />
      </View>
    </Framed>
  </Touchable>
)

/** Those whose video failed: said once, however often the card comes by. */
const failed = new Set<string>()

function VideoAd({ ad }: { ad: Advertisement }) {
  const tellFailure = (reason: string) => {
    // The set belongs to the module and not to the card, so a card that is unmounted and drawn
    // again does not repeat the alert. It is emptied only when the app starts anew.
    if (failed.has(ad.id)) return
    failed.add(ad.id)
    console.warn('Failed to load video ad:', ad.id, reason)
    alert('Error', 'Failed to load video advertisement')
  }
  // The video stands outside the touchable, so only the text below it carries this press to the
  // ad. An ad with its own `linkUrl` reads 'Learn More'; the others take the label and address
  // that `buildFeedAdCta` gives.
  return (
    <Framed>
      <AdVideo ad={ad} onError={tellFailure} style={styles.video} />
      <Touchable onPress={() => handleAdPress(ad)} style={styles.text}>
        <Text variant="strong">{ad.title}</Text>
        <Description ad={ad} lines={2} />
        <AdLink ad={ad} cta={ad.linkUrl ? { url: ad.linkUrl, label: 'Learn More' } : buildFeedAdCta(ad)} />
      </Touchable>
    </Framed>
  )
}

/**
 * The badge comes after the children, so it is drawn over the picture or video in the top right
 * corner.
 */
const Framed = ({ children }: { children: ReactNode }) => (
  <Card style={styles.card}>
    {children}
    <View style={styles.sponsored}>
      <Badge title="Sponsored" />
    </View>
  </Card>
)

/**
 * Gives nothing for a missing or empty description, so no blank line takes up room in the column.
 */
const Description = ({ ad, lines }: { ad: Advertisement; lines: number }) =>
  ad.description ? (
    <Text variant="small" color="secondary" numberOfLines={lines}>
      {ad.description}
    </Text>
  ) : null

/** Looks like a post, and can be liked and discussed like one. */
function PostLikeAd({ ad }: { ad: Advertisement }) {
  const exists = useRouteExists()
  // The selector gives a boolean, so the card is drawn again only when the answer changes, not on
  // every change of the current user.
  const isOwn = useApp(state => state.currentUser?.id === ad.userId)
  // An empty `url` means there is nowhere to go, and the button below is then left out.
  const cta = buildFeedAdCta(ad)
  // Title, description and picture are each optional and leave no gap when they are missing.
  // Members see the way to their insights only under their own ads, and only where the '/ads'
  // route exists. The two buttons share the row equally, and one alone fills it.
  return (
    <Card style={styles.card}>
      <Sponsor ad={ad} />
      <View style={[styles.text, styles.underSponsor]}>
        {ad.title ? <Text variant="strong">{ad.title}</Text> : null}
        {ad.description ? <LongDescription text={ad.description} /> : null}
      </View>
      {ad.imageUrl ? (
        <Touchable aria-label={`Ad: ${ad.title}`} onPress={() => handleAdPress(ad)}>
          <AdPicture ad={ad} height={200} />
        </Touchable>
      ) : null}
      <View style={styles.buttons}>
        {isOwn && exists('/ads') && (
          <Button
            title="See insights & ads"
            size="small"
            variant="outline"
            tone="neutral"
            onPress={() => router.push('/ads' as never)}
            style={styles.button}
          />
        )}
        {cta.url !== '' && (
          <Button
            title={cta.label}
            size="small"
            variant="tinted"
            trailingIcon="open-outline"
            onPress={() => handleAdPress(ad)}
            style={styles.button}
          />
        )}
      </View>
      <AdReactions ad={ad} />
    </Card>
  )
}

function Sponsor({ ad }: { ad: Advertisement }) {
  // `||` rather than `??`, so an empty name falls back too. The avatar gets the same name as the
  // text.
  const name = ad.sponsorName || 'Sponsored'
  const picture = useProfilePicture(ad.userId)
  // An ad without a `userId` has no profile to open; disabling the press keeps it from going to
  // '/profile/undefined'.
  return (
    <Touchable
      role="link"
      disabled={!ad.userId}
      onPress={() => router.push(`/profile/${ad.userId}`)}
      style={styles.sponsor}
    >
      <Avatar name={name} uri={picture} />
      <View style={{ flex: 1 }}>
        <View style={styles.name}>
          <Text variant="strong">{name}</Text>
          {ad.sponsorVerified && <VerifiedMark label="Verified" size={16} />}
        </View>
        <Text variant="caption" color="secondary">
          Sponsored
        </Text>
      </View>
    </Touchable>
  )
}

/**
 * Characters. A text of 150 gets no button, one of 151 does.
 */
const SHORT = 150

function LongDescription({ text }: { text: string }) {
  const [isExpanded, setExpanded] = useState(false)
  // The text is held to three lines until it is expanded; `undefined` lifts the limit altogether.
  return (
    <View>
      <LinkifiedText numberOfLines={isExpanded ? undefined : 3}>{text}</LinkifiedText>
      {text.length > SHORT && (
        <Button
          title={isExpanded ? 'See less' : 'See more'}
          size="small"
          variant="plain"
          onPress={() => setExpanded(!isExpanded)}
          style={styles.more}
        />
      )}
    </View>
  )
}

/**
 * The card gives up its own padding and gap so that pictures reach its edges, and `overflow` cuts
 * them to its corners. The text blocks bring their own padding instead; `underSponsor` drops the
 * upper one, since the sponsor row already leaves room there.
 */
const styles = StyleSheet.create({
  card: { gap: 0, padding: 0, overflow: 'hidden' },
  text: { gap: space.xs, padding: space.l },
  underSponsor: { paddingTop: 0 },
  video: { width: '100%', height: 300 },
  sponsored: { position: 'absolute', top: space.m, right: space.m },
  sponsor: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    padding: space.l,
    paddingBottom: space.m,
    borderRadius: radius.l,
  },
  name: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  more: { alignSelf: 'flex-start', marginLeft: -space.l, marginBottom: -space.m },
  buttons: { flexDirection: 'row', gap: space.s, paddingHorizontal: space.l, paddingTop: space.m },
  button: { flex: 1, paddingHorizontal: space.s },
})
