/*
 * Draws one request to become partners as a couple card with two states, chosen by whether a
 * relationship is passed in. Without one, the card tells who asks, for what and when, and offers
 * to decline or accept. With one, it is marked as verified, names the kind of relationship and
 * offers the certificate. Declining goes straight to the store, while accepting goes through the
 * parent, which keeps the card in its list and passes the relationship back down.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { monthDayAndTime } from '#/lib/dates'
import { useProfilePicture } from '#/state/profiles/useProfilePicture'
import type { Relationship, RelationshipRequest } from '#/state/records'
import { rememberSeen } from '#/state/registry/newCouples'
import { aRelationship, relationshipLabel } from '#/state/registry/relationshipTypes'
import { useApp } from '#/state/store'
import { CertificateButton } from '#/ui/CertificateButton'
import { CoupleCard } from '#/ui/CoupleCard'
import { Text } from '#/ui/Text'
import { Answers } from './Answers'

interface Props {
  request: RelationshipRequest
  /** The member's own, once they have said yes. */
  relationship: Relationship | undefined
  /**
   * The parent's accept, which also notes the request as accepted, so that the card outlives its
   * answer.
   */
  accept: () => Promise<unknown>
}

/** Somebody asks the member to be their partner. Accepted, the two on the card come together. */
export function RegistrationRequest({ request, relationship, accept }: Props) {
  const me = useApp(state => state.currentUser)
  const decline = useApp(state => state.rejectRelationshipRequest)
  // The request is used for the asker's id and name; the picture is looked up by that id.
  const picture = useProfilePicture(request.fromUserId)
  const { fromUserId, fromUserName, relationshipType, createdAt } = request

  // Home needn't tell it again.
  useEffect(() => {
    // Skipped while the request is unanswered, and run once the card is given a relationship.
    if (relationship) rememberSeen(relationship)
  }, [relationship])

  return (
    <CoupleCard
      heading={relationship ? undefined : { icon: 'heart', title: 'Relationship Request', tone: 'danger' }}
      isVerified={relationship !== undefined}
      isNew
      owner={{
        fullName: fromUserName,
        profilePicture: picture,
        // Only the asker's side opens a profile: the member's own side gets no onPress.
        onPress: () => router.push(`/profile/${fromUserId}`),
      }}
      partner={{ fullName: me?.fullName ?? '', profilePicture: me?.profilePicture }}
      words={
        !relationship && (
          <>
            <Text align="center">
              <Text variant="strong">{fromUserName}</Text>
              {` wants to register you as their partner in ${aRelationship(relationshipType)}`}
            </Text>
            <Text variant="caption" color="secondary">
              {monthDayAndTime(createdAt)}
            </Text>
          </>
        )
      }
      lines={relationship && [relationshipLabel(relationship.type)]}
    >
      {relationship ? (
        <CertificateButton relationshipId={relationship.id} />
      ) : (
        <>
          <Text variant="small" color="secondary">
            If you accept, your relationship becomes public: others can see that you are together. Each of you
            can limit who sees it in the settings.
          </Text>
          <Answers
            answers={[
              { title: 'Decline', icon: 'close', variant: 'outline', give: () => decline(request.id) },
              { title: 'Accept', icon: 'checkmark', give: accept },
            ]}
          />
        </>
      )}
    </CoupleCard>
  )
}
