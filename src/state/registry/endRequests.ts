import { supabase } from '#/lib/supabase'
import type { RelationshipType, User } from '#/state/records'

/** An open request to end a relationship of the member, made by either partner or by staff. */
export interface EndRelationshipRequest {
  /** Both the dispute's id. */
  id: string
  disputeId: string
  relationshipId: string
  /** Absent once the admin who asked has left. */
  initiatedBy?: string
  initiatedByName: string
  /** The other side, seen from who asks. */
  partnerName: string
  relationshipType: RelationshipType
  description: string
  /** When the relationship ends by itself, unless somebody declines. */
  endsAt: string
  canBeDeclined: boolean
  createdAt: string
  type: 'end_relationship'
}

/** Newest first, the member's own included. */
export async function readEndRequests(me: User): Promise<EndRelationshipRequest[]> {
  const relationships = await supabase
    .from('own_relationships')
    .select('id, user_id, partner_user_id, partner_name, type')
    .eq('status', 'verified')
  if (relationships.error) throw relationships.error
  if (relationships.data.length === 0) return []

  const disputes = await supabase
    .from('disputes')
    .select('id, relationship_id, initiated_by, description, auto_resolve_at, can_be_declined, created_at')
    .in(
      'relationship_id',
      relationships.data.map(({ id }) => id),
    )
    .match({ dispute_type: 'end_relationship', status: 'pending' })
    .order('created_at', { ascending: false })
  if (disputes.error) throw disputes.error

  return disputes.data.flatMap(dispute => {
    const relationship = relationships.data.find(({ id }) => id === dispute.relationship_id)
    if (!relationship) return []
    const isOwner = relationship.user_id === me.id
    const otherId = isOwner ? relationship.partner_user_id : relationship.user_id
    // As the member's own row has it, from when they agreed: somebody who was blocked can write anything into their
    // name today.
    const ownRow = isOwner ? relationship : relationships.data.find(row => row.partner_user_id === otherId)
    const otherName = ownRow?.partner_name || 'Your partner'
    const isMine = dispute.initiated_by === me.id
    const isPartners = otherId !== null && dispute.initiated_by === otherId
    return {
      id: dispute.id,
      disputeId: dispute.id,
      relationshipId: relationship.id,
      initiatedBy: dispute.initiated_by ?? undefined,
      initiatedByName: isMine ? me.fullName : isPartners ? otherName : 'An administrator',
      partnerName: isPartners ? me.fullName : otherName,
      relationshipType: relationship.type as RelationshipType,
      description: dispute.description ?? '',
      endsAt: dispute.auto_resolve_at ?? '',
      canBeDeclined: dispute.can_be_declined,
      createdAt: dispute.created_at,
      type: 'end_relationship',
    }
  })
}
