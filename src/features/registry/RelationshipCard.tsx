/*
 * Shows the member's relationship as a couple card whose contents depend on its status. A verified
 * one gets a badge and the days together; a pending one says whom it waits for and offers to take
 * the registration back. Just after the partner has agreed, isNew swaps the start date for a
 * button to the certificate.
 */
import { daysSince, longDate } from '#/lib/dates'
import { counted } from '#/lib/text'
import type { Relationship } from '#/state/records'
import { relationshipLabel } from '#/state/registry/relationshipTypes'
import { takeBackRegistration } from '#/state/registry/takeBackRegistration'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { CertificateButton } from '#/ui/CertificateButton'
import { CoupleCard } from '#/ui/CoupleCard'
import { Fact } from '#/ui/Fact'
import { Text } from '#/ui/Text'

interface Props {
  relationship: Pick<Relationship, 'id' | 'partnerName' | 'partnerUserId' | 'type' | 'status' | 'startDate'>
  /** The partner has just agreed. */
  isNew: boolean
  /** Whose relationship it is. */
  owner: { fullName: string; profilePicture?: string | undefined }
  /**
   * Passed separately because the relationship carries the partner's name and id but no picture.
   */
  partnerPicture: string | undefined
}

/** The member's own relationship, and what it waits for. */
export function RelationshipCard({ relationship, isNew, owner, partnerPicture }: Props) {
  const { id, partnerName, partnerUserId, type, status, startDate } = relationship
  const since = longDate(startDate)
  const isVerified = status === 'verified'
  // Without a start date the count is 0, which hides the "Together for" line below. A relationship
  // that started today is hidden in the same way if daysSince gives 0.
  const days = startDate ? daysSince(startDate) : 0
  // The second entry of `lines` becomes an empty string when the relationship is new or has no
  // date to show. The remark about verifying a phone number is added only while no user id is
  // linked to the partner, as there is then no known account to ask.
  return (
    <CoupleCard
      isVerified={isVerified}
      isNew={isNew}
      owner={owner}
      partner={{ fullName: partnerName, profilePicture: partnerPicture }}
      opening={isVerified ? 'You and' : undefined}
      title={partnerName}
      lines={[relationshipLabel(type), !isNew && since ? `Since ${since}` : '']}
    >
      <Fact label="Status">
        {isVerified ? (
          <Badge title="Verified" tone="verified" icon="checkmark-circle" />
        ) : (
          <Badge title="Pending Confirmation" tone="pending" icon="time-outline" />
        )}
      </Fact>
      {isVerified && days > 0 && <Fact label="Together for" value={counted(days, 'day', 'days')} />}
      {status === 'pending' && (
        <Text variant="small" color="secondary">
          Waiting for {partnerName} to confirm this relationship
        </Text>
      )}
      {status === 'pending' && !partnerUserId && (
        <Text variant="small" color="secondary">
          They are asked once they have verified their phone number here
        </Text>
      )}
      {status === 'pending' && (
        <Button
          title="Take Back Registration"
          variant="outline"
          tone="neutral"
          size="small"
          icon="arrow-undo"
          onPress={() => takeBackRegistration(relationship)}
        />
      )}
      {isNew && <CertificateButton relationshipId={id} />}
    </CoupleCard>
  )
}
