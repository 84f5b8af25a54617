import type { Database } from '#/lib/database.types'
import type { FaceSearchMatch } from '#/lib/faceSearch'
import { comparePhoneNumbers, normalizePhoneNumber } from '#/lib/phoneNumbers'
import type { Role } from '#/state/records'

/** Somebody found in the registry, with the relationship to show. */
export interface SearchResult {
  /** Null for a partner without an account. */
  id: string | null
  fullName: string
  /** Empty unless it is what was searched for. */
  phoneNumber: string
  profilePicture?: string
  username?: string
  email?: string
  role?: Role
  isRegisteredUser: boolean
  relationshipType?: string
  /** "pending", "verified" or "private". Without a type it is all that the searcher may know. */
  relationshipStatus?: string
  /** The other side of that relationship. */
  partnerName?: string
  partnerPhone?: string
  partnerUserId?: string
  verifications: { phone: boolean; email: boolean; id: boolean }
  createdAt?: string
  relationshipId?: string
  facePhotoUrl?: string
  similarityScore?: number
}

export const keyOfResult = ({ relationshipId, id, partnerUserId, phoneNumber, fullName }: SearchResult) =>
  relationshipId ?? id ?? `${partnerUserId} ${phoneNumber} ${fullName}`

type Hit = Database['public']['Functions']['search_users']['Returns'][number]

const UNPROVEN = { phone: false, email: false, id: false }

/** The hits of `search_users`, one a person. */
export function toResults(hits: Hit[]): SearchResult[] {
  const absent = onePerPerson(hits.filter(hit => !hit.id).map(toAbsentPartner))
  // Only a number says that two are the same person: namesakes are many.
  const isListed = (member: SearchResult) =>
    absent.some(partner => sameNumber(member.phoneNumber, partner.phoneNumber))
  const members = hits.filter(hit => hit.id).map(toMember)
  return [...members.filter(member => !isListed(member)), ...absent]
}

const shared = (hit: Hit) => ({
  fullName: hit.full_name ?? '',
  phoneNumber: hit.phone_number ?? '',
  profilePicture: hit.profile_picture ?? undefined,
  relationshipType: hit.relationship_type ?? undefined,
  relationshipStatus: hit.relationship_status ?? undefined,
  partnerName: hit.partner_name ?? undefined,
  partnerPhone: hit.partner_phone ?? undefined,
  partnerUserId: hit.partner_user_id ?? undefined,
  createdAt: '',
})

const toMember = (hit: Hit): SearchResult => ({
  ...shared(hit),
  id: hit.id,
  username: hit.username ?? undefined,
  email: hit.email ?? '',
  role: (hit.role ?? 'user') as Role,
  isRegisteredUser: true,
  verifications: { phone: hit.phone_verified, email: hit.email_verified, id: hit.id_verified },
})

const toAbsentPartner = (hit: Hit): SearchResult => ({
  ...shared(hit),
  id: null,
  isRegisteredUser: false,
  verifications: UNPROVEN,
})

export const toMatch = (match: FaceSearchMatch): SearchResult => ({
  id: match.partnerUserId ?? null,
  fullName: match.partnerName,
  phoneNumber: match.partnerPhone,
  profilePicture: match.facePhotoUrl,
  facePhotoUrl: match.facePhotoUrl,
  isRegisteredUser: Boolean(match.partnerUserId),
  relationshipId: match.relationshipId,
  relationshipType: match.relationshipType,
  relationshipStatus: match.relationshipStatus,
  partnerName: match.userName,
  partnerPhone: match.userPhone,
  partnerUserId: match.userId,
  similarityScore: match.similarityScore,
  verifications: UNPROVEN,
})

// Several members may have named the same person. Where no number tells, two of the same name stay two.

const nameKey = (person: SearchResult) => person.fullName.trim().toLowerCase()
const digits = (phone: string) => phone.replace(/\D/g, '')
const sameNumber = (one: string, other: string) =>
  comparePhoneNumbers(one, other) || (digits(one) !== '' && digits(one) === digits(other))

function onePerPerson(hits: SearchResult[]): SearchResult[] {
  const kept = new Map<string, SearchResult>()
  for (const hit of hits) {
    const name = nameKey(hit)
    const key =
      normalizePhoneNumber(hit.phoneNumber) ||
      digits(hit.phoneNumber) ||
      (name && `${name} ${hit.partnerUserId}`)
    const earlier = kept.get(key)
    // A better hit takes the earlier one's place.
    if (key && (!earlier || isBetter(hit, earlier))) kept.set(key, hit)
  }
  return [...kept.values()]
}

function isBetter(hit: SearchResult, earlier: SearchResult) {
  if (Boolean(hit.partnerName) !== Boolean(earlier.partnerName)) return Boolean(hit.partnerName)
  return hit.relationshipStatus === 'verified' && earlier.relationshipStatus !== 'verified'
}
