/*
 * Gives four of the sample people approved professional profiles and adds a few reviews of them.
 * The two tables at the top hold the content, and `addProfessionals` writes them through the `sql`
 * and `idOf` that it is handed. Profiles go in first, because each review looks up the profile of
 * its professional. Both inserts use a `with` query, so that the id of the first new row feeds the
 * second within one statement.
 */
import type { Name } from './people'
import type { Samples } from './samples'

/**
 * The role has to equal a name in `professional_roles`: the insert selects from that table, so an
 * unknown role adds no row and raises no error. A rate of null means that no price is given.
 */
const professionals: [Name, role: string, bio: string, location: string, rate: number | null][] = [
  [
    'leila',
    'Relationship Therapist',
    'Eleven years of marriage and fourteen of practice. I help couples hear one another again.',
    'Berlin, Germany',
    60,
  ],
  [
    'mateo',
    'Life Coach',
    'Small steps, kept up. Bring a goal and we find the next one.',
    'Lisbon, Portugal',
    null,
  ],
  [
    'grace',
    'Counselor',
    'I worked on a crisis line for nine years. Tell me as much as you like.',
    'Nairobi, Kenya',
    null,
  ],
  ['priya', 'Career Mentor', 'Changed careers twice myself. Happy to share what worked.', 'London, UK', 35],
]

/**
 * The client comes first, then the professional, who needs an entry in the table above. With any
 * other name the query finds no profile and adds neither session nor review.
 */
const reviews: [Name, Name, rating: number, text: string][] = [
  ['amara', 'leila', 5, 'She asked the question that we had both avoided.'],
  ['jonas', 'leila', 4, 'Calm, clear and never on one side.'],
  ['felix', 'mateo', 5, 'I am still running every morning.'],
]

/** Somebody can sign in as each of them, and they are online only then: who is offered has to be able to answer. */
export const professionalEmails = professionals.map(([name]) => `${name}@example.com`)

export async function addProfessionals({ sql, idOf }: Samples) {
  for (const [name, role, bio, location, rate] of professionals) {
    // `rate &&` passes null through, so 60 becomes { rate: 60, currency: 'EUR', unit: 'session' }
    // while null stays null in `pricing_info`.
    await sql(
      `with profile as (
         insert into public.professional_profiles
           (user_id, role_id, full_name, bio, location, credentials, in_person_availability, pricing_info,
             approval_status, approved_at)
         select u.id, r.id, u.full_name, $3, $4, '{}', true, $5, 'approved', now()
         from public.users u, public.professional_roles r where u.id = $1 and r.name = $2
         returning id
       )
       insert into public.professional_status (professional_id, status) select id, 'online' from profile`,
      [idOf[name], role, bio, location, rate && { rate, currency: 'EUR', unit: 'session' }],
    )
  }
  // A review refers to a session, so a completed one from 20 days ago is made for it first. Its
  // role is copied from the professional's profile, which keeps the two in agreement.
  for (const [client, professional, rating, text] of reviews) {
    await sql(
      `with session as (
         insert into public.professional_sessions
           (user_id, professional_id, role_id, session_type, status, scheduled_date, scheduled_duration_minutes, location_type)
         select $1, id, role_id, 'offline_booking', 'completed', now() - interval '20 days', 60, 'video'
         from public.professional_profiles where user_id = $2
         returning id, professional_id
       )
       insert into public.professional_reviews
         (session_id, professional_id, user_id, rating, review_text, moderation_status)
       select id, professional_id, $1, $3, $4, 'approved' from session`,
      [idOf[client], idOf[professional], rating, text],
    )
  }
}
