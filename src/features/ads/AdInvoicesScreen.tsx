/*
 * Lists the receipts for a member's ad payments, and opens one when its card is pressed.
 * useReceipts supplies the query, and List takes it whole along with the header, the empty state
 * and the way to draw a row. A press passes on just the receipt's id in the route, so the receipt
 * screen reads the receipt for itself.
 */
import { type Href, router } from 'expo-router'
import { View } from 'react-native'
import { shortDate } from '#/lib/dates'
import { moneyInWords } from '#/lib/money'
import { capitalized } from '#/lib/text'
import { useRefetchOnNotice } from '#/state/notifications/useRefetchOnNotice'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { List } from '#/ui/List'
import { RowIcon } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { PAYMENT_DECISIONS } from './payments'
import { useReceipts } from './receipts'

/** What a member has paid for advertisements. */
export function AdInvoicesScreen() {
  const receipts = useReceipts()
  // A receipt comes into being when a payment is approved, so a notice of a payment decision makes
  // the list load again while it is open.
  useRefetchOnNotice(PAYMENT_DECISIONS, receipts.refetch)
  return (
    <Screen title="Ad Invoices" fixed>
      <List
        query={receipts}
        gap={space.m}
        header={
          <View style={{ paddingBottom: space.l }}>
            <Text variant="title">Invoices</Text>
            <Text color="secondary">All receipts for your ad payments.</Text>
          </View>
        }
        empty={
          <EmptyState
            icon="receipt-outline"
            title="No invoices yet"
            text="Receipts appear here once an ad payment is approved."
          />
        }
        renderItem={receipt => {
          const { id, receipt_number, issued_at, advertisement } = receipt
          // The advertisement can be absent from a receipt, hence the optional access here and for
          // the placement. With || an empty title gets the substitute too, where ?? would leave
          // the line blank.
          const title = advertisement?.title || 'Ad Receipt'
          // Amount and currency are the receipt's own, so the row does not depend on the
          // advertisement being there.
          const amount = moneyInWords(receipt.amount, receipt.currency)
          return (
            <Card onPress={() => router.push(`/ads/receipt?receiptId=${id}` as Href)}>
              <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
                <RowIcon icon="document-text-outline" />
                <View style={{ flex: 1 }}>
                  <Text variant="strong" numberOfLines={1}>
                    {title}
                  </Text>
                  <Text variant="caption" color="secondary">
                    {`Receipt #${receipt_number} • ${shortDate(issued_at)}`}
                  </Text>
                </View>
                <View style={{ alignItems: 'flex-end' }}>
                  <Text variant="strong">{amount}</Text>
                  <Text variant="caption" color="secondary">
                    {capitalized(advertisement?.placement || '—')}
                  </Text>
                </View>
              </View>
            </Card>
          )
        }}
      />
    </Screen>
  )
}
