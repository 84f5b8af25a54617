/*
 * Lists a member's own ads with their results and the actions on them. MyAdsScreen owns the query
 * and keeps it fresh, while each AdDeskCard draws one ad and keeps its own busy state. Pausing,
 * resuming and deleting are tasks from myAds that the card runs and waits for. Creating and
 * editing lead to the same route, with an adId in the address when an ad is to be edited.
 */
import { type Href, router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import { useRefetchOnNotice } from '#/state/notifications/useRefetchOnNotice'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { AdMedia } from './AdMedia'
import { AdEngagements, AdFigures, AdStates } from './AdStates'
import { suggestion } from './adFigures'
import { buildAdCta, handleAdPress } from './callToAction'
import { handleDelete, handlePauseResume, MY_ADS, type OwnAd, useMyAds } from './myAds'
import { PAYMENT_DECISIONS } from './payments'

/**
 * Lets the buttons wrap onto another line on narrow screens. The const assertion keeps "row" and
 * "wrap" as literal types, which the style props demand.
 */
const row = { flexDirection: 'row', flexWrap: 'wrap', gap: space.s } as const

/** A member's own advertisements: how they do, and what can be done about them. */
export function MyAdsScreen() {
  const ads = useMyAds()
  // Editing takes place on another screen, so the ads are read again on coming back here.
  useReadOnReturn(MY_ADS)
  // Payments are decided elsewhere too. A notice about one makes the list load again, so the
  // payment badge and the receipt button follow without the member leaving the screen.
  useRefetchOnNotice(PAYMENT_DECISIONS, ads.refetch)
  return (
    <Screen title="My Ads" fixed>
      <List
        query={ads}
        gap={space.m}
        header={
          <View style={{ gap: space.m, paddingBottom: space.l }}>
            <Text color="secondary">Monitor performance, tweak targeting, and boost again in one place.</Text>
            <View style={row}>
              <Button
                title="Invoices"
                icon="receipt-outline"
                size="small"
                variant="outline"
                onPress={() => router.push('/ads/invoices' as Href)}
              />
              <Button
                title="Create Ad"
                icon="add"
                size="small"
                onPress={() => router.push('/ads/promote' as Href)}
              />
              <Button
                title="Boost"
                icon="trending-up-outline"
                size="small"
                variant="tinted"
                onPress={() => router.push('/ads/promote' as Href)}
              />
            </View>
          </View>
        }
        empty={
          <EmptyState
            icon="megaphone-outline"
            title="No ads yet"
            text="Tap “Boost” on your post/reel, or “Create Ad” to make a standalone ad."
          />
        }
        renderItem={ad => <AdDeskCard key={ad.id} ad={ad} />}
      />
    </Screen>
  )
}

function AdDeskCard({ ad }: { ad: OwnAd }) {
  // Kept per card, so work on one ad leaves the buttons of the others usable.
  const [isBusy, setBusy] = useState(false)
  // Makes a press handler out of a task: run(handleDelete) does nothing by itself, and the
  // function it returns starts the deletion when pressed. The ad is the one from the latest
  // render, so a task sees the current status.
  const run = (task: (ad: OwnAd) => Promise<void>) => async () => {
    setBusy(true)
    await task(ad)
    // Reached once the task has resolved, so a task given to run is expected to deal with its own
    // failures and not to reject.
    setBusy(false)
  }
  // Shared by all the card's buttons, so while one task runs neither a second one nor a change of
  // screen can be started from this card. It is spread first, which lets a button override any of
  // it.
  const small = { size: 'small', disabled: isBusy, style: { flexGrow: 1 } } as const
  // With a spend of 3.5 and a daily budget of 10 the line reads "Spend $3.50 • Budget $10/day"; a
  // budget of zero or none shows as "-". View CTA hands over to handleAdPress just when buildAdCta
  // finds a URL, and otherwise the press has no effect. The receipt button needs a receiptId.
  // Pause turns into Resume for a paused ad, and the spoken labels add the title, because the same
  // buttons repeat on each card.
  return (
    <Card>
      <AdMedia ad={ad} />
      <AdStates ad={ad} />
      <AdFigures ad={ad} />
      <View style={{ gap: space.xs }}>
        <Text variant="small">
          {`Spend $${ad.spend.toFixed(2)} • Budget ${ad.dailyBudget ? `$${ad.dailyBudget}/day` : '-'}`}
        </Text>
        <Text variant="small" color="secondary">
          {suggestion(ad)}
        </Text>
        <AdEngagements of={ad.engagementSummary} />
        {ad.rejectionReason ? (
          <Text variant="small" color="on-danger">{`Rejected: ${ad.rejectionReason}`}</Text>
        ) : null}
      </View>
      <View style={row}>
        <Button
          {...small}
          title="View CTA"
          variant="tinted"
          trailingIcon="open-outline"
          onPress={() => buildAdCta(ad).url && handleAdPress(ad)}
        />
        {ad.receiptId && (
          <Button
            {...small}
            title="Receipt"
            variant="tinted"
            icon="receipt-outline"
            onPress={() => router.push(`/ads/receipt?receiptId=${ad.receiptId}` as Href)}
          />
        )}
      </View>
      <View style={row}>
        <Button
          {...small}
          title={ad.status === 'paused' ? 'Resume' : 'Pause'}
          accessibilityLabel={`${ad.status === 'paused' ? 'Resume' : 'Pause'}: ${ad.title}`}
          variant="outline"
          onPress={run(handlePauseResume)}
        />
        <Button
          {...small}
          title="Edit"
          accessibilityLabel={`Edit: ${ad.title}`}
          variant="outline"
          onPress={() => router.push(`/ads/promote?adId=${ad.id}` as Href)}
        />
        <Button
          {...small}
          title="Delete"
          accessibilityLabel={`Delete: ${ad.title}`}
          variant="outline"
          tone="danger"
          onPress={run(handleDelete)}
        />
      </View>
    </Card>
  )
}
