import { supabase } from '#/lib/supabase'
import type { RelationshipType, User } from '#/state/records'

/** An open request to end a relationship of the member, made by either partner or by staff. */
export interface EndRelationshipRequest {
  /** Both the dispute's id. */
  id: string
  disputeId: string
  relationshipId: string
  initiatedBy: string
  initiatedByName: string
  /** The other side, seen from who asks. */
  partnerName: string
  relationshipType: RelationshipType
  description: string
  createdAt: string
  type: 'end_relationship'
}

/** Newest first, the member's own included. */
export async function readEndRequests(me: User): Promise<EndRelationshipRequest[]> {
  const relationships = await supabase
    .from('relationships')
    .select(
      'id, user_id, partner_user_id, partner_name, type, owner:users!relationships_user_id_fkey(full_name)',
    )
    .or(`user_id.eq.${me.id},partner_user_id.eq.${me.id}`)
    .eq('status', 'verified')
  if (relationships.error) throw relationships.error
  if (relationships.data.length === 0) return []

  const disputes = await supabase
    .from('disputes')
    .select('id, relationship_id, initiated_by, description, created_at')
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
    const otherName = (isOwner ? relationship.partner_name : relationship.owner?.full_name) || 'Your partner'
    const isMine = dispute.initiated_by === me.id
    const isPartners =
      dispute.initiated_by === (isOwner ? relationship.partner_user_id : relationship.user_id)
    return {
      id: dispute.id,
      disputeId: dispute.id,
      relationshipId: relationship.id,
      initiatedBy: dispute.initiated_by,
      initiatedByName: isMine ? me.fullName : isPartners ? otherName : 'An administrator',
      partnerName: isPartners ? me.fullName : otherName,
      relationshipType: relationship.type as RelationshipType,
      description: dispute.description ?? '',
      createdAt: dispute.created_at,
      type: 'end_relationship',
    }
  })
}
