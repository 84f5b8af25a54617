/*
 * Shows the signed-in member's own relationship from the store. While the first loads run and
 * nothing is known yet, a placeholder stands in; after that comes either an offer to register a
 * relationship or the couple card with its facts. The card also has a button that reports the
 * relationship as false, which asks for confirmation before it calls the store.
 */
import { router } from 'expo-router'
import { longDate } from '#/lib/dates'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import type { User } from '#/state/records'
import { relationshipLabel } from '#/state/registry/relationshipTypes'
import { usePartnerPicture } from '#/state/registry/usePartnerPicture'
import { useApp } from '#/state/store'
import { useFirstLoad } from '#/state/useFirstLoad'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { CoupleCard } from '#/ui/CoupleCard'
import { ExpectedCouple } from '#/ui/ExpectedCouple'
import { Fact } from '#/ui/Fact'
import { RelationshipNote } from './RelationshipNote'

/** The member's relationship, with a way to say that it isn't true. */
export function OwnRelationship({ me }: { me: User }) {
  const relationship = useApp(state => state.getCurrentUserRelationship())
  const isOnItsWay = useFirstLoad('loadRelationships', 'loadRelationshipRequests')
  // Stays above the returns below, since hooks may not be skipped on some renders.
  const partnerPicture = usePartnerPicture(relationship)

  // A relationship already in the store is shown at once, even during loading. Without this check
  // the offer to register would flash up for members whose relationship is still being read.
  if (!relationship && isOnItsWay) return <ExpectedCouple />
  if (!relationship) {
    return (
      <Card title="Relationship Status">
        <RelationshipNote text="No active relationship registered" />
        <Button
          title="Register Relationship"
          icon="add"
          onPress={() => router.push('/relationship/register')}
        />
      </Card>
    )
  }
  const { id, partnerName, type, status, startDate } = relationship
  // Any status other than verified gets the "Pending" badge below.
  const isVerified = status === 'verified'
  return (
    <CoupleCard
      isVerified={isVerified}
      owner={me}
      partner={{ fullName: partnerName, profilePicture: partnerPicture }}
    >
      <Fact label="Partner" value={partnerName} />
      <Fact label="Type" value={relationshipLabel(type)} />
      <Fact label="Status">
        {isVerified ? (
          <Badge title="Verified" tone="verified" icon="checkmark-circle" />
        ) : (
          <Badge title="Pending" tone="pending" icon="time-outline" />
        )}
      </Fact>
      <Fact label="Since" value={longDate(startDate)} />
      <Button
        title="Report False Relationship"
        variant="plain"
        tone="neutral"
        size="small"
        onPress={() => handleReportFalseRelationship(id)}
      />
    </CoupleCard>
  )
}

/**
 * Needs no component state, so it lives outside and takes the store through getState. It handles
 * its own failures, which lets the button call it without awaiting.
 */
async function handleReportFalseRelationship(relationshipId: string) {
  const isSure = await confirm({
    title: 'Report False Relationship',
    message: 'Are you sure this relationship is incorrect? This will notify administrators for review.',
    yes: 'Report',
    destructive: true,
  })
  // Declining ends here, before anything is sent.
  if (!isSure) return
  try {
    await useApp.getState().reportFalseRelationship(relationshipId)
    alert('Report Submitted', 'Your report has been submitted. Administrators will review it shortly.')
  } catch (error) {
    // Shows the reason reasonOf finds in the error, with the fixed sentence as its fallback.
    alert('Error', reasonOf(error, 'Failed to submit report. Please try again.'))
  }
}
