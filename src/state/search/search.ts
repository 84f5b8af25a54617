import { attempt } from '#/lib/attempt'
import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { supabase } from '#/lib/supabase'
import type { Relationship } from '#/state/records'
import type { Slice } from '#/state/slice'
import { type SearchResult, toMatch, toResults } from './searchResults'

/** What others see of a member's relationship. */
export type MemberRelationship =
  | ({ isShown: true } & Pick<
      Relationship,
      'id' | 'userId' | 'partnerUserId' | 'partnerName' | 'type' | 'status' | 'startDate' | 'verifiedDate'
    >)
  /** Nobody learns with whom: the partner hasn't agreed yet, or there may be one and may be none. */
  | { isShown: false; status: 'pending' | 'private' }

interface Actions {
  /** Members, then partners without an account. An empty list when the search fails. */
  searchUsers(text: string): Promise<SearchResult[]>
  /** Best match first. An empty list when the search fails. */
  searchByFace(image: string): Promise<SearchResult[]>
  /** The relationship that search shows of this member, for their profile. Null when there is none to see. */
  loadMemberRelationship(userId: string): Promise<MemberRelationship | null>
}

export type SearchSlice = Actions

// The same searches for those who must tell a failed one from one that found nobody.

export async function findPeople(text: string): Promise<SearchResult[]> {
  const typed = text.trim().toLowerCase()
  if (!typed) return []
  const { data } = await supabase
    .rpc('search_users', { search_query: normalizePhoneNumber(typed) ?? typed })
    .throwOnError()
  return toResults(data)
}

/** Fails with a reason for the member, where there is one. */
export async function findPeopleByFace(image: string): Promise<SearchResult[]> {
  const faceSearch = await import('#/lib/faceSearch')
  return (await faceSearch.findByFace(image)).map(toMatch)
}

export const searchSlice: Slice<SearchSlice> = () => ({
  searchUsers: text => attempt('Search users error:', [], () => findPeople(text)),

  searchByFace: image => attempt('Face search error:', [], () => findPeopleByFace(image)),

  loadMemberRelationship: async userId => {
    const { data, error } = await supabase.rpc('get_member_relationship', { member: userId })
    if (error) throw error
    const [row] = data
    if (!row) return null
    if (!row.id) return { isShown: false, status: row.status as 'pending' | 'private' }
    return {
      isShown: true,
      id: row.id,
      userId: row.user_id,
      partnerUserId: row.partner_user_id ?? undefined,
      partnerName: row.partner_name ?? '',
      type: row.type as Relationship['type'],
      status: row.status as Relationship['status'],
      startDate: row.start_date ?? undefined,
      verifiedDate: row.verified_date ?? undefined,
    }
  },
})
