import { aRelationship } from '#/state/registry/relationshipTypes'
import type { SearchResult } from '#/state/search/searchResults'

/** What the registry says of somebody found. Null for a person named as a partner in nothing that can be shown. */
export function relationshipLine(result: SearchResult): string | null {
  const { relationshipType, relationshipStatus, partnerName, isRegisteredUser, relationshipId } = result
  if (relationshipStatus === 'private') return 'Relationship status is private'
  // With whom is nobody's business before the partner agreed.
  if (!relationshipType && relationshipStatus === 'pending') return 'Relationship awaiting confirmation'
  if (!relationshipType) return isRegisteredUser ? 'No registered relationship' : null

  const relationship = aRelationship(relationshipType)
  if (isRegisteredUser || relationshipId) return `In ${relationship} with ${partnerName || 'Unknown'}`

  const listing = partnerName
    ? `In ${relationship} with ${partnerName}`
    : `Listed as partner in ${relationship}`
  return relationshipStatus === 'verified' ? `${listing} (Verified)` : listing
}
