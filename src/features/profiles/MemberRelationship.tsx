/*
 * Shows another member's relationship in one of two forms. If the answer says it may be shown, a
 * couple card lists the facts, followed by a notice once it is verified. Otherwise a plain card
 * holds a placeholder, an error with a retry, or a note that says why there is no couple to see.
 */
import { longDate } from '#/lib/dates'
import { aRelationship } from '#/state/registry/relationshipTypes'
import { usePartnerPicture } from '#/state/registry/usePartnerPicture'
import { Card } from '#/ui/Card'
import { CoupleCard } from '#/ui/CoupleCard'
import { ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { Notice } from '#/ui/Notice'
import { Skeleton } from '#/ui/Skeleton'
import { type MemberProfile, useMemberRelationship } from './memberProfile'
import { RelationshipNote } from './RelationshipNote'

/** Whether the member is together with somebody, as the registry says it to everybody who may know. */
export function MemberRelationship({ member }: { member: MemberProfile }) {
  // Undefined means no answer yet or a failed one, null means that there is no relationship. The
  // strict test against null below keeps "No registered relationship" from showing during loading.
  const { data: relationship, isPending, isError, refetch } = useMemberRelationship(member.id)
  // Called ahead of the early return because hooks must run in the same order on every render;
  // null is passed when no partner may be shown.
  const partnerPicture = usePartnerPicture(relationship?.isShown ? relationship : null)

  if (!relationship?.isShown) {
    return (
      <Card title="Relationship Status">
        {isPending && <Skeleton height={120} />}
        {isError && <ErrorState onRetry={refetch} />}
        {relationship === null && <RelationshipNote text="No registered relationship" />}
        {relationship?.status === 'private' && (
          <RelationshipNote text="Relationship status is private" icon="lock-closed-outline" />
        )}
        {relationship?.status === 'pending' && (
          <RelationshipNote text="Relationship awaiting confirmation" icon="hourglass-outline" />
        )}
      </Card>
    )
  }
  const { type, status, partnerName, startDate, verifiedDate } = relationship
  const isVerified = status === 'verified'
  const since = longDate(startDate)
  // False unless the relationship is verified, so a pending one shows no "Verified On" line even
  // if it carries a date.
  const verifiedOn = isVerified && longDate(verifiedDate)
  return (
    <>
      <CoupleCard
        isVerified={isVerified}
        owner={member}
        partner={{ fullName: partnerName, profilePicture: partnerPicture }}
        title={isVerified ? 'Verified Relationship' : 'Pending Verification'}
      >
        <Fact label="Status" value={`In ${aRelationship(type)}`} />
        <Fact label="Partner" value={partnerName} />
        {since && <Fact label="Since" value={since} />}
        {verifiedOn && <Fact label="Verified On" value={verifiedOn} />}
      </CoupleCard>
      {isVerified && (
        <Notice tone="success" icon="shield-checkmark-outline">
          This relationship has been verified by both partners. The information displayed is accurate as of
          the verification date.
        </Notice>
      )}
    </>
  )
}
