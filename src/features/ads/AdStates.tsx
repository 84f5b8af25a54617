/*
 * Draws the parts of an ad that tell its owner or staff how it stands. AdStates shows review and
 * payment as two separate badges, and adds a line on the budget while part of it is unpaid.
 * AdFigures and AdEngagements show how the ad does. They hold no state and take everything from
 * what they are given, filling gaps with defaults: a video ad without a placement is headed "FEED
 * • VIDEO".
 */
import { View } from 'react-native'
import { inFigures } from '#/lib/text'
import type { Advertisement } from '#/state/records'
import { Badge } from '#/ui/Badge'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'
import { clickRate, difference } from './adFigures'

/**
 * Just the two final decisions have a tone here. Any other status falls back to "warning", so a
 * missing one reads "PENDING" in that tone and a paused ad reads "PAUSED" in it. The cast at the
 * lookup merely satisfies the key type; the real status is what gets looked up.
 */
const reviewTones = new Map([
  ['approved', 'success'],
  ['rejected', 'danger'],
] as const)

/** What an ad is called, where it shows, and how its review and payment stand. */
export const AdStates = ({ ad }: { ad: Advertisement }) => (
  <View style={{ gap: space.s }}>
    <View>
      <Text variant="heading">{ad.title}</Text>
      <Text variant="caption" color="secondary">
        {`${ad.placement || 'feed'} • ${ad.type || 'card'}`.toUpperCase()}
      </Text>
    </View>
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', columnGap: space.l, rowGap: space.s }}>
      <State
        of="Review"
        title={(ad.status || 'pending').toUpperCase()}
        tone={reviewTones.get(ad.status as 'approved') ?? 'warning'}
      />
      <State
        of="Payment"
        title={(ad.billingStatus || 'unpaid').toUpperCase()}
        tone={ad.billingStatus === 'paid' ? 'success' : 'neutral'}
      />
    </View>
    {difference(ad.totalBudget, ad.paidBudget) > 0 && (
      <Text variant="small" color="on-warning">
        {`Paid for a budget of $${ad.paidBudget}. $${difference(ad.totalBudget, ad.paidBudget).toFixed(2)} are still to be paid.`}
      </Text>
    )}
    {ad.description ? (
      <Text variant="small" color="secondary" numberOfLines={2}>
        {ad.description}
      </Text>
    ) : null}
  </View>
)

/** Both can be "PENDING", so each says what is. */
const State = ({ of, title, tone }: { of: string; title: string; tone: ToneName }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.xs }}>
    <Text variant="caption" color="secondary">
      {of}
    </Text>
    <Badge title={title} tone={tone} />
  </View>
)

/**
 * The columns share the width equally, whatever the length of their numbers. The labels are the
 * React keys, so they have to differ.
 */
export const AdFigures = ({ ad }: { ad: Advertisement }) => (
  <View style={{ flexDirection: 'row', gap: space.s }}>
    {[
      ['Impressions', inFigures(ad.impressions)],
      ['Clicks', inFigures(ad.clicks)],
      ['CTR', clickRate(ad)],
    ].map(([label, value]) => (
      <View key={label} style={{ flex: 1, alignItems: 'center' }}>
        <Text variant="heading" level={null}>
          {value}
        </Text>
        <Text variant="caption" color="secondary">
          {label}
        </Text>
      </View>
    ))}
  </View>
)

/** "3 likes • 1 comments • 0 shares"; nothing when there was none. */
export const AdEngagements = ({ of }: { of: { likes: number; comments: number; shares: number } }) =>
  of.likes + of.comments + of.shares > 0 ? (
    <Text variant="small">{`${of.likes} likes • ${of.comments} comments • ${of.shares} shares`}</Text>
  ) : null
