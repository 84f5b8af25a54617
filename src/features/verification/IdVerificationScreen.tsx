/*
 * Lets a member upload an identity document, submit it and follow its review. The latest
 * submission decides which half appears: the upload when there is none or it was rejected,
 * otherwise the document already handed in. Uploading and submitting are separate steps, joined by
 * the reference to the uploaded image that is kept in state. Notices of a decision refetch the
 * submission, and an approval then refreshes the member's proofs.
 */
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { pickMedia } from '#/lib/media'
import { alertFailure } from '#/state/alertFailure'
import { useRefetchOnNotice } from '#/state/notifications/useRefetchOnNotice'
import { decisionTypes } from '#/state/verification/followProofs'
import { refreshProofs } from '#/state/verification/refreshProofs'
import { Button } from '#/ui/Button'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { PhotoField } from '#/ui/PhotoField'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { Head } from './Head'
import { IdentityImage } from './IdentityImage'
import {
  discardIdentityImage,
  reloadSubmission,
  type Submission,
  submitIdentityImage,
  uploadIdentityImage,
  useSubmission,
} from './identityDocuments'
import { SubmissionStatus } from './SubmissionStatus'

/**
 * Shown as a list for the member to read; the upload does not compare the image with it.
 */
const documents = ["Driver's License", 'Passport', 'National ID Card', 'State ID']

/** Where a member hands in a government-issued ID, and learns what became of it. */
export function IdVerificationScreen() {
  const { data: latest, isPending, refetch } = useSubmission()
  useRefetchOnNotice(decisionTypes, refetch)
  const isApproved = latest?.status === 'approved'
  // Also true while the submission is loading, as there is none yet. The upload below therefore
  // waits for the loading to end, or it would appear briefly to members whose document is under
  // review.
  const mayUpload = !latest || latest.status === 'rejected'
  // Depends on the flag and not on the submission, so refetching an approved one does not refresh
  // the proofs again. It also runs when the screen opens on an approval.
  useEffect(() => {
    if (isApproved) void refreshProofs()
  }, [isApproved])

  return (
    <Screen title="ID Verification" reading={!mayUpload} onRefresh={refetch}>
      <Head
        icon="id-card-outline"
        title="Verify Your Identity"
        text="Upload a government-issued ID to complete your identity verification"
      />
      <SubmissionStatus submission={latest} isLoading={isPending} />
      <Notice title="Accepted Documents:">
        <View>
          {documents.map(name => (
            <Text key={name} variant="small">{`• ${name}`}</Text>
          ))}
        </View>
      </Notice>
      {!isPending &&
        (mayUpload ? (
          <Upload rejected={latest ?? undefined} />
        ) : (
          <View style={{ gap: space.s }}>
            <Text variant="label">Submitted Document</Text>
            <IdentityImage
              documentUrl={latest.document_url}
              label="The submitted document"
              badge={isApproved ? 'checkmark' : 'time'}
            />
          </View>
        ))}
      <Text variant="small" color="secondary" align="center">
        🔒 Only you and our reviewers can see the photo of your ID. It is deleted 30 days after the review.
      </Text>
    </Screen>
  )
}

/** Staff read the small print. */
const SMALL_PRINT_QUALITY = 0.9

function Upload({ rejected }: { rejected: Submission | undefined }) {
  // What the upload returned, not the local photo. It is what gets displayed, submitted, or
  // discarded when replaced.
  const [chosen, setChosen] = useState<string>()
  // Names the running step instead of just being true, so that one button can show progress while
  // the other is disabled.
  const [busy, setBusy] = useState<'uploading' | 'submitting'>()

  const uploadIdDocument = async () => {
    try {
      const photo = await pickMedia({ crop: 'freely', quality: SMALL_PRINT_QUALITY })
      // Leaving the picker without a photo changes nothing, and an earlier choice stays.
      if (!photo) return
      setBusy('uploading')
      setChosen(await uploadIdentityImage(photo))
      // Here chosen is still the image from before this upload, since setting state does not
      // change the variable in a running function. The old image goes only after the new one has
      // arrived, so a failed upload leaves it ready to submit. On a first upload there is nothing
      // to discard.
      if (chosen) void discardIdentityImage(chosen)
    } catch (error) {
      console.error('Failed to upload ID:', error)
      await alertFailure(reasonOf(error, 'Failed to upload ID document'))
    } finally {
      setBusy(undefined)
    }
  }

  const submitForVerification = async () => {
    if (!chosen) return alert('Error', 'Please upload your ID document first')
    setBusy('submitting')
    try {
      // The rejected submission goes along when there is one; on a first attempt it is undefined.
      await submitIdentityImage(chosen, rejected)
      // The submission is reloaded on OK, so the message is read before this form gives way to the
      // new status.
      alert(
        'Success',
        'Your ID has been submitted for verification. You will be notified once it is approved.',
        [{ text: 'OK', onPress: reloadSubmission }],
      )
    } catch (error) {
      console.error('Failed to submit verification:', error)
      alert('Error', reasonOf(error, 'Failed to submit verification request'))
    } finally {
      setBusy(undefined)
    }
  }

  if (!chosen) {
    return (
      <PhotoField
        title="Upload ID Document"
        hint="Tap to select from your photos"
        icon="cloud-upload-outline"
        uri={null}
        onPick={uploadIdDocument}
        busy={busy === 'uploading'}
      />
    )
  }
  return (
    <View style={{ gap: space.m }}>
      <Text variant="label">New Document</Text>
      <IdentityImage documentUrl={chosen} label="The new document" badge="checkmark" />
      <Button
        title="Change Document"
        variant="plain"
        loading={busy === 'uploading'}
        disabled={busy === 'submitting'}
        onPress={uploadIdDocument}
      />
      <Button
        title={rejected ? 'Resubmit for Verification' : 'Submit for Verification'}
        loading={busy === 'submitting'}
        disabled={busy === 'uploading'}
        onPress={submitForVerification}
      />
    </View>
  )
}
