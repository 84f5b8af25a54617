/*
 * Shows one identity document with its member's details and lets an admin approve or reject it.
 * Approving runs straight from the main sheet, while rejecting first opens RejectSheet on top to
 * ask for a reason. Both hand a closing callback to approveDocument or rejectDocument, so it is
 * those functions that decide when the review is over. A busy flag in each sheet locks its buttons
 * while a decision is under way.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { IdentityImage } from '#/features/verification/IdentityImage'
import { dateAndTime } from '#/lib/dates'
import { inWords } from '#/lib/text'
import { Button } from '#/ui/Button'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { approveDocument, type IdentityReview, rejectDocument } from './identityReviews'

interface Props {
  review: IdentityReview
  /**
   * Ends the whole review. RejectSheet takes the same props but gets a narrower onClose, which
   * closes only itself.
   */
  onClose: () => void
}

/** A member's identity document, whole, and the decision about it. */
export function IdentityReviewSheet({ review, onClose }: Props) {
  const [isApproving, setApproving] = useState(false)
  // Controls whether RejectSheet is mounted. Cancelling unmounts it, so a reason typed before is
  // gone when it is opened again.
  const [isRejecting, setRejecting] = useState(false)

  const approve = async () => {
    // Set before the call, so that Reject is disabled while the approval runs and the two
    // decisions can't cross.
    setApproving(true)
    await approveDocument(review, onClose)
    // Frees the buttons again in case the sheet is still open after the call.
    setApproving(false)
  }

  return (
    <>
      <Sheet
        visible
        title="ID Verification Review"
        onClose={onClose}
        busy={isApproving}
        footer={
          <>
            <Button
              title="Reject"
              variant="tinted"
              tone="danger"
              disabled={isApproving}
              onPress={() => setRejecting(true)}
              style={{ flex: 1 }}
            />
            <Button
              title="Approve"
              tone="success"
              loading={isApproving}
              onPress={approve}
              style={{ flex: 1 }}
            />
          </>
        }
      >
        <View style={{ gap: space.xs }}>
          <Text variant="heading" level={3}>
            User Information
          </Text>
          <Fact inline label="Name:" value={review.fullName} />
          <Fact inline label="Email:" value={review.email} />
          <Fact inline label="Document Type:" value={inWords(review.document_type)} />
          <Fact inline label="Submitted:" value={dateAndTime(review.submitted_at)} />
        </View>
        <View style={{ gap: space.s }}>
          <Text variant="heading" level={3}>
            ID Document
          </Text>
          <IdentityImage
            documentUrl={review.document_url}
            label={`The document of ${review.fullName}`}
            height={400}
          />
        </View>
      </Sheet>
      {isRejecting && (
        <RejectSheet review={review} onClose={() => setRejecting(false)} onRejected={onClose} />
      )}
    </>
  )
}

/**
 * Has two ways out: onClose goes back to the document, and onRejected closes the review with it.
 */
function RejectSheet({ review, onClose, onRejected }: Props & { onRejected: () => void }) {
  // The Reject button stays disabled while this is empty or only spaces, since the member is to
  // read it.
  const [reason, setReason] = useState('')
  const [isBusy, setBusy] = useState(false)

  const reject = async () => {
    setBusy(true)
    // Passes onRejected, not onClose; with onClose the document would stay open after it was
    // rejected.
    await rejectDocument(review, reason, onRejected)
    setBusy(false)
  }

  return (
    <Sheet
      visible
      title="Reject Verification"
      onClose={onClose}
      busy={isBusy}
      footer={
        <>
          <Button title="Cancel" variant="outline" disabled={isBusy} onPress={onClose} style={{ flex: 1 }} />
          <Button
            title="Reject"
            tone="danger"
            loading={isBusy}
            disabled={!reason.trim()}
            onPress={reject}
            style={{ flex: 1 }}
          />
        </>
      }
    >
      <Text color="secondary">
        Please provide a reason for rejecting this ID verification. This will be shown to the user.
      </Text>
      <Field
        label="Rejection Reason"
        placeholder="Enter rejection reason..."
        lines={6}
        value={reason}
        onChangeText={setReason}
        editable={!isBusy}
        autoFocus
      />
    </Sheet>
  )
}
