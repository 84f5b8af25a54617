import { daysSince, longDate } from '#/lib/dates'
import type { Relationship } from '#/state/records'
import { relationshipLabel } from '#/state/registry/relationshipTypes'
import { Badge } from '#/ui/Badge'
import { CoupleCard } from '#/ui/CoupleCard'
import { Fact } from '#/ui/Fact'
import { Text } from '#/ui/Text'

interface Props {
  relationship: Pick<Relationship, 'partnerName' | 'partnerUserId' | 'type' | 'status' | 'startDate'>
  /** Whose relationship it is. */
  owner: { fullName: string; profilePicture?: string | undefined }
  partnerPicture: string | undefined
}

/** The member's own relationship, and what it waits for. */
export function RelationshipCard({ relationship, owner, partnerPicture }: Props) {
  const { partnerName, partnerUserId, type, status, startDate } = relationship
  const since = longDate(startDate)
  const isVerified = status === 'verified'
  const days = startDate ? daysSince(startDate) : 0
  return (
    <CoupleCard
      isVerified={isVerified}
      owner={owner}
      partner={{ fullName: partnerName, profilePicture: partnerPicture }}
      opening={isVerified ? 'You and' : undefined}
      title={partnerName}
      lines={[relationshipLabel(type), since && `Since ${since}`]}
    >
      <Fact label="Status">
        {isVerified ? (
          <Badge title="Verified" tone="verified" icon="checkmark-circle" />
        ) : (
          <Badge title="Pending Confirmation" tone="pending" icon="time-outline" />
        )}
      </Fact>
      {isVerified && days > 1 && <Fact label="Together for" value={`${days.toLocaleString('en-US')} days`} />}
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
    </CoupleCard>
  )
}
