/*
 * Checks how `toResults` merges search rows: those without an id fold into one per person, and a
 * member whose number belongs to one of them gives way, with the remaining members placed first.
 */
import { toResults } from './searchResults'

const hit = (fields: object) => ({
  id: null as unknown as string,
  full_name: 'Kim Lee',
  username: '',
  email: '',
  phone_number: '+12125550147',
  profile_picture: '',
  role: '',
  phone_verified: false,
  email_verified: false,
  id_verified: false,
  relationship_type: 'serious',
  relationship_status: 'pending',
  partner_name: '',
  partner_phone: '',
  partner_user_id: '',
  ...fields,
})

test('of several who name the same person, the better hit takes the place of the first', () => {
  // Ben replaces Ana because both rows name a partner and his is verified; setting an existing Map
  // key keeps its position, so he still precedes Eve. The fourth row is verified too but names no
  // partner, so it loses. The last has neither number nor name, hence no key, and is dropped.
  const results = toResults([
    hit({ partner_name: 'Ana' }),
    hit({ full_name: 'Somebody else', phone_number: '+12125550199', partner_name: 'Eve' }),
    hit({ phone_number: '(212) 555-0147', partner_name: 'Ben', relationship_status: 'verified' }),
    hit({ relationship_status: 'verified' }),
    hit({ full_name: ' ', phone_number: '' }),
  ])
  expect(results.map(({ partnerName }) => partnerName)).toEqual(['Ben', 'Eve'])
  expect(results[0]).toMatchObject({ id: null, isRegisteredUser: false, relationshipStatus: 'verified' })
})

test('a member who is also listed by number shows once, as listed; a namesake stays', () => {
  // Only `a` shares the number of the listed partner. `b` has the same name once trimmed and
  // lowercased, but another number, and `c` has no number to compare.
  const results = toResults([
    hit({ id: 'a', phone_number: '2125550147', full_name: 'K. Lee' }),
    hit({ id: 'b', phone_number: '+12125550111', full_name: 'kim lee ' }),
    hit({ id: 'c', phone_number: '', full_name: 'Kim Leeds', role: 'admin', phone_verified: true }),
    hit({ partner_name: 'Ana' }),
  ])
  expect(results.map(({ id }) => id)).toEqual(['b', 'c', null])
  expect(results[1]).toMatchObject({ role: 'admin', verifications: { phone: true, email: false, id: false } })
})
