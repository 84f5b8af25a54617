/*
 * Lists advertisements for admins, with figures and a filter above them and a card for each ad.
 * Advertisements holds the filter and which sheet is open; the filter chooses what useAdReviews
 * reads. The cards hand their decisions to the handlers in adReviews, and Edit goes back up to
 * open AdEditor over the list.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { Decisions } from '#/features/admin/Decisions'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { AdMedia } from '#/features/ads/AdMedia'
import { AdEngagements, AdFigures, AdStates } from '#/features/ads/AdStates'
import { scheduleOf } from '#/features/ads/adFigures'
import { alert } from '#/lib/dialogs'
import { inFigures } from '#/lib/text'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { space } from '#/ui/metrics'
import { Segmented } from '#/ui/Segmented'
import { Text } from '#/ui/Text'
import { AdEditor } from './AdEditor'
import { AdSettingsSheet } from './AdSettingsSheet'
import {
  type AdFilter,
  type AdReviewEntry,
  handleApprove,
  handleDeleteAd,
  handleMarkPaid,
  handleMarkUnpaid,
  handleReject,
  handleToggleActive,
  useAdReviews,
  useAdTotals,
} from './adReviews'

/**
 * Shared by the gate and the list, so the screen has the same name for those who get in and those
 * who don't.
 */
const TITLE = 'Advertisements'

/** Where admins look after every advertisement there is. */
export const AdminAdvertisementsScreen = () => (
  <StaffGate title={TITLE} text="You don't have permission to manage advertisements" atLeast="admin">
    <Advertisements />
  </StaffGate>
)

/**
 * The value 'waiting' is also what the address parameter show uses.
 */
const filters: { value: AdFilter; title: string }[] = [
  { value: 'all', title: 'All' },
  { value: 'waiting', title: 'Waiting for review' },
]

/**
 * A component of its own, so that its hooks run inside the gate. Moved up into the screen above,
 * they would start reading for everybody.
 */
function Advertisements() {
  const { show } = useLocalSearchParams<{ show?: string }>()
  // The parameter sets the filter at the start and no later: show=waiting opens the ads that wait,
  // anything else or nothing opens all. From then on the filter control decides.
  const [filter, setFilter] = useState<AdFilter>(show === 'waiting' ? 'waiting' : 'all')
  const ads = useAdReviews(filter)
  // Three states: null is closed, an object without an ad opens an empty form, and one with an ad
  // edits it. A bare ad or null couldn't tell a new one from a closed sheet.
  const [editor, setEditor] = useState<{ ad?: AdReviewEntry } | null>(null)
  const [showsSettings, setShowsSettings] = useState(false)
  return (
    <StaffList
      title={TITLE}
      query={ads}
      onFailure={error => {
        // The error itself goes to the console, while staff get a fixed sentence.
        console.warn('Failed to load advertisements:', error)
        alert('Error', 'Failed to load advertisements')
      }}
      header={
        <>
          <View>
            <Text variant="title">Manage Ads</Text>
            <Text color="secondary">Review, approve, and optimize ad performance.</Text>
          </View>
          <View style={{ flexDirection: 'row', gap: space.s }}>
            <Button
              title="Ad Settings"
              icon="settings-outline"
              size="small"
              variant="outline"
              onPress={() => setShowsSettings(true)}
            />
            <Button title="New Ad" icon="add" size="small" onPress={() => setEditor({})} />
          </View>
          <Totals />
          <Segmented label="Which ads" options={filters} value={filter} onChange={setFilter} />
        </>
      }
      empty={
        filter === 'waiting' ? (
          <EmptyState icon="checkmark-circle-outline" title="No ad waits for a decision" />
        ) : (
          <EmptyState
            icon="megaphone-outline"
            title="No advertisements yet"
            text="Create your first ad to start monetizing"
          />
        )
      }
      renderItem={ad => <AdReviewCard ad={ad} onEdit={() => setEditor({ ad })} />}
    >
      {editor && <AdEditor ad={editor.ad} onClose={() => setEditor(null)} />}
      {showsSettings && <AdSettingsSheet onClose={() => setShowsSettings(false)} />}
    </StaffList>
  )
}

/**
 * Reads its figures with a query of its own, apart from the list, so changing the filter doesn't
 * touch them.
 */
function Totals() {
  const { data } = useAdTotals()
  // Without data each count is undefined and shows as '…', which keeps it apart from a real 0. The
  // const assertion keeps each pair a tuple, so title and count have their own types below.
  const figures = [
    ['Total Ads', data?.ads],
    ['Active', data?.active],
    ['Impressions', data?.impressions],
  ] as const
  return (
    <Card style={{ flexDirection: 'row' }}>
      {figures.map(([title, count]) => (
        <View key={title} style={{ flex: 1, alignItems: 'center' }}>
          <Text variant="title" level={null}>
            {count === undefined ? '…' : inFigures(count)}
          </Text>
          <Text variant="caption" color="secondary">
            {title}
          </Text>
        </View>
      ))}
    </Card>
  )
}

/**
 * The buttons stand in three separate Decisions, and each keeps track of its own running decision.
 * While Approve runs, Reject is disabled with it, but the two rows below are not.
 */
function AdReviewCard({ ad, onEdit }: { ad: AdReviewEntry; onEdit: () => void }) {
  // Without a total budget, or with 0, the spending stands alone. A spend of 12.5 with a budget of
  // 50 reads 'Spend $12.50 / 50.00'.
  const budget = ad.totalBudget ? ` / ${ad.totalBudget.toFixed(2)}` : ''
  return (
    <Card>
      <AdMedia ad={ad} />
      <View style={{ flexDirection: 'row' }}>
        {ad.active ? <Badge title="Active" tone="success" /> : <Badge title="Inactive" />}
      </View>
      <AdStates ad={ad} />
      <AdFigures ad={ad} />
      <View>
        <Text variant="small">{`Spend $${ad.spend.toFixed(2)}${budget}`}</Text>
        <Text variant="small">{`Bid x${ad.bidMultiplier.toFixed(2)}`}</Text>
        <Text variant="small" color="secondary">{`Runs ${scheduleOf(ad)}`}</Text>
        <AdEngagements of={ad} />
        {ad.rejectionReason ? (
          <Text variant="small" color="on-danger">{`Rejected: ${ad.rejectionReason}`}</Text>
        ) : null}
      </View>
      <Decisions
        about={ad.title}
        decisions={[
          {
            title: ad.status === 'approved' ? 'Approved' : 'Approve',
            tone: 'success',
            disabled: ad.status === 'approved',
            // Must return the promise: Decisions awaits it to show the button as loading and to
            // hold back the other one.
            take: () => handleApprove(ad),
          },
          {
            title: ad.status === 'rejected' ? 'Rejected' : 'Reject',
            tone: 'danger',
            disabled: ad.status === 'rejected',
            // Just the state an ad already has is disabled, so an approved ad can still be
            // rejected, and a rejected one approved.
            take: () => handleReject(ad),
          },
        ]}
      />
      <Decisions
        about={ad.title}
        decisions={[
          { title: 'Mark Paid (manual)', variant: 'outline', take: () => handleMarkPaid(ad) },
          { title: 'Mark Unpaid', variant: 'outline', take: () => handleMarkUnpaid(ad) },
        ]}
      />
      <Decisions
        about={ad.title}
        decisions={[
          {
            title: ad.active ? 'Deactivate' : 'Activate',
            variant: 'outline',
            // The title names what a press will do, the opposite of the badge above: an active ad
            // offers Deactivate.
            take: () => handleToggleActive(ad),
          },
          { title: 'Edit', variant: 'outline', take: async () => onEdit() },
          { title: 'Delete', variant: 'outline', tone: 'danger', take: () => handleDeleteAd(ad) },
        ]}
      />
    </Card>
  )
}
