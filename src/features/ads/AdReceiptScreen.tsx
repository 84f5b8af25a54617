/*
 * Shows one receipt and makes a PDF of it on request. AdReceiptScreen takes the id from the route
 * and settles loading, failure and absence, so ReceiptPage can rely on having a receipt. The page
 * prepares its texts once, shows them, and hands the same ones to receiptDocument, whose result
 * savePdf turns into a file.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { dateAndTime } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { moneyInWords } from '#/lib/money'
import { capitalized } from '#/lib/text'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { goBack } from '#/ui/goBack'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { readLogo } from './readLogo'
import { receiptDocument } from './receiptDocument'
import { type Receipt, useReceipt } from './receipts'
import { savePdf } from './savePdf'

/** The receipt of one payment, to look at and to keep. */
export function AdReceiptScreen() {
  // A route without an id gives an empty string, so useReceipt gets a string either way.
  const { receiptId = '' } = useLocalSearchParams<{ receiptId: string }>()
  const { data: receipt, isPending, isError, refetch } = useReceipt(receiptId)
  // Data is looked at before the error, so a receipt that is already there stays on screen when a
  // later load fails.
  if (receipt) return <ReceiptPage receipt={receipt} />
  return (
    <Screen title="Receipt">
      {isPending ? (
        <Loading />
      ) : isError ? (
        <ErrorState title="The receipt did not load" onRetry={refetch} />
      ) : (
        <EmptyState
          icon="receipt-outline"
          title="Receipt not found"
          action={<Button title="Go back" icon="close" variant="tinted" onPress={goBack} />}
        />
      )}
    </Screen>
  )
}

function ReceiptPage({ receipt }: { receipt: Receipt }) {
  const me = useApp(state => state.currentUser)
  const [isBusy, setBusy] = useState(false)
  const { advertisement: ad, receipt_number: number, id } = receipt
  // Worded once for both the screen and the PDF, so the two cannot differ. A receipt whose
  // advertisement is gone still has all its lines: a dash for the title and placement, and "paid"
  // as the status, since a receipt stands for a payment.
  const facts = {
    number,
    id,
    amount: moneyInWords(receipt.amount, receipt.currency),
    issued: dateAndTime(receipt.issued_at),
    title: ad?.title || '—',
    placement: capitalized(ad?.placement || '—'),
    status: capitalized(ad?.billing_status || 'paid'),
  }

  // Reading the logo, building the document and saving it share one try, so a failure in any of
  // them ends in the same alert.
  const handleShareReceipt = async () => {
    setBusy(true)
    try {
      // Name and email are those of the signed-in member, as the receipt's own facts do not
      // include them.
      const page = receiptDocument({
        ...facts,
        name: me?.fullName || '—',
        email: me?.email ?? '',
        logo: await readLogo(),
      })
      await savePdf(page, `${number}.pdf`)
    } catch (error) {
      console.warn('Failed to make the receipt PDF:', error)
      alert('Error', 'Unable to generate receipt PDF.')
    }
    // Comes after the catch, so the button is released after a failure as well and the member can
    // try again.
    setBusy(false)
  }

  return (
    <Screen title="Ad Receipt">
      <Text variant="title">Payment Receipt</Text>
      <Text color="secondary">{`Receipt #${number}`}</Text>
      <Card title="Ad Details">
        <Fact label="Title" value={facts.title} />
        <Fact label="Placement" value={facts.placement} />
        <Fact label="Billing Status" value={facts.status} />
      </Card>
      <Card title="Payment Summary">
        <Fact label="Amount" value={facts.amount} />
        <Fact label="Issued" value={facts.issued} />
        <Fact label="Receipt ID" value={id} />
      </Card>
      <Card title="Notes">
        <Text>This receipt confirms payment for your advertisement. Keep it for your records.</Text>
      </Card>
      <Button title="Download PDF" icon="download-outline" loading={isBusy} onPress={handleShareReceipt} />
      <Button title="Done" variant="tinted" tone="neutral" onPress={goBack} />
    </Screen>
  )
}
