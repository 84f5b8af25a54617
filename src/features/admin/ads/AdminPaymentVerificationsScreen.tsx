/*
 * Shows staff, from the admin level up, a filterable list of payments submitted for ads and lets
 * them decide on the pending ones. The chosen filter goes to usePaymentReviews, and each review
 * that comes back is drawn as one card. A card holds no state of its own: its buttons hand the
 * whole review to approvePayment, rejectPayment or viewProof, which do the asking, the writing and
 * the reporting. The status stored with the review decides the badge and whether the decision
 * buttons appear.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { Decisions } from '#/features/admin/Decisions'
import { MemberHead } from '#/features/admin/MemberHead'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { AdMedia } from '#/features/ads/AdMedia'
import { scheduleOf } from '#/features/ads/adFigures'
import { buildAdCta } from '#/features/ads/callToAction'
import { dateAndTime, longDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { moneyInWords } from '#/lib/money'
import { capitalized } from '#/lib/text'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import { type Advertisement, toAdvertisement } from '#/state/records'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { space } from '#/ui/metrics'
import { PickOne } from '#/ui/Pick'
import { Text } from '#/ui/Text'
import {
  approvePayment,
  type PaymentFilter,
  type PaymentReview,
  paymentFilters,
  rejectPayment,
  usePaymentReviews,
  viewProof,
} from './paymentReviews'

const TITLE = 'Payment Verifications'
/**
 * Begins like the query key in usePendingPayments, so the list and the count of waiting payments
 * share this prefix. Change both together.
 */
const KEY = ['staff', 'payment_submissions']

/** Where admins compare what members say they paid with what arrived. */
export const AdminPaymentVerificationsScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Payments />
  </StaffGate>
)

/**
 * Typed by PaymentFilter, so a filter added to paymentFilters won't compile until it has a text
 * here.
 */
const emptyTexts: Record<PaymentFilter, string> = {
  all: 'No all ad payments',
  pending: 'No pending ad payments to verify',
  approved: 'No approved ad payments',
  rejected: 'No rejected ad payments',
}

/**
 * Kept apart from the exported screen so that its hooks run only once StaffGate renders its
 * children; nothing is requested before that. The filter is part of the query, so picking another
 * status reads another list instead of sifting the rows already loaded.
 */
function Payments() {
  const [filter, setFilter] = useState<PaymentFilter>('pending')
  const payments = usePaymentReviews(filter)
  useReadOnReturn(KEY)
  return (
    <StaffList
      title={TITLE}
      query={payments}
      onFailure={error => alert('Error', reasonOf(error, 'Failed to load payment submissions'))}
      header={
        <View style={{ gap: space.m }}>
          <Text color="secondary">Review pending payments and keep billing up to date.</Text>
          <PickOne
            label="Status"
            options={paymentFilters.map(value => ({ value, title: capitalized(value) }))}
            value={filter}
            onChange={setFilter}
          />
        </View>
      }
      empty={<EmptyState icon="cash-outline" title={emptyTexts[filter]} />}
      renderItem={review => <PaymentCard review={review} />}
    />
  )
}

/** What members will see, and where it takes them. */
function Creative({ ad }: { ad: Advertisement }) {
  // An ad whose call to action yields no url simply gets no "Leads to" line. The address is
  // selectable so that an admin can copy it.
  const { url } = buildAdCta(ad)
  return (
    <View style={{ gap: space.s }}>
      <AdMedia ad={ad} />
      {ad.description ? <Text variant="small">{ad.description}</Text> : null}
      {url ? (
        <Text variant="small" color="secondary" selectable>
          {`Leads to ${url}`}
        </Text>
      ) : null}
    </View>
  )
}

/**
 * Only the decided statuses have a tone here. Any other, such as 'pending', finds nothing in the
 * map and becomes 'warning' in PaymentCard, where the cast merely satisfies the map's literal key
 * type.
 */
const statusTones = new Map([
  ['approved', 'success'],
  ['rejected', 'danger'],
] as const)

/**
 * Draws one submission. The member, the ad and the payment method are joined records that may be
 * absent, so each has a fallback or is left out: a method without an emoji gives " Cash", trimmed
 * to "Cash", and no method gives "N/A". The decision buttons exist only while the status is
 * 'pending'. They pass on the full review because verifyAdPayment needs its id and the updated_at
 * of its ad.
 */
function PaymentCard({ review }: { review: PaymentReview }) {
  const { user, advertisement: ad, payment_method: method, status, payment_proof_url: proof } = review
  // An empty name falls back too, not just a missing member. The name also stands in for the ad's
  // title in the accessibility label and in Decisions.
  const name = user?.full_name || 'Unknown User'
  const amount = moneyInWords(review.amount, review.currency)
  return (
    <Card>
      <MemberHead
        leading={user?.profile_picture && <Avatar name={name} uri={user.profile_picture} />}
        name={name}
        badges={
          <Badge title={capitalized(status)} tone={statusTones.get(status as 'approved') ?? 'warning'} />
        }
        lines={[review.email]}
      />
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
        <View style={{ flex: 1 }}>
          <Text variant="caption" color="secondary">
            Amount
          </Text>
          <Text variant="heading" level={null}>
            {amount}
          </Text>
        </View>
        <Badge title="Ad Payment" tone="primary" />
      </View>
      <View>
        <Fact label="Ad:" value={`${ad?.title || 'N/A'} $${ad?.total_budget || review.amount || 0}`} />
        <Fact label="Method:" value={method ? `${method.icon_emoji ?? ''} ${method.name}`.trim() : 'N/A'} />
        {ad && <Fact label="Runs:" value={scheduleOf(toAdvertisement(ad))} />}
        {review.transaction_reference && (
          <Fact label="Reference:">
            <Text selectable align="right" style={{ flexShrink: 1, fontFamily: 'monospace' }}>
              {review.transaction_reference}
            </Text>
          </Fact>
        )}
        <Fact label="Date:" value={longDate(review.payment_date)} />
        {review.notes && <Fact label="Notes:" value={review.notes} />}
        {review.rejection_reason && <Fact label="Rejection Reason:" value={review.rejection_reason} />}
      </View>
      {ad && <Creative ad={toAdvertisement(ad)} />}
      {proof && (
        <Button
          title="View Payment Proof"
          accessibilityLabel={`View Payment Proof: ${ad?.title || name}`}
          icon="eye-outline"
          size="small"
          variant="outline"
          onPress={() => viewProof(proof)}
        />
      )}
      {review.verified_by && review.verified_at && (
        <Text variant="caption" color="secondary">
          {`Verified by admin on ${dateAndTime(review.verified_at)}`}
        </Text>
      )}
      {status === 'pending' && (
        <Decisions
          about={ad?.title || name}
          decisions={[
            { title: 'Approve', tone: 'success', take: () => approvePayment(review) },
            { title: 'Reject', tone: 'danger', take: () => rejectPayment(review) },
          ]}
        />
      )}
    </Card>
  )
}
