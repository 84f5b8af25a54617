/*
 * Pairs up ten of the sample people, each couple as one relationship that is entered by the first
 * and then verified for the second.
 */
import type { Name } from './people'
import type { Samples } from './samples'

const couples: [Name, Name, type: string, together: string][] = [
  ['robin', 'noa', 'engaged', '3 years 2 months'],
  ['amara', 'mateo', 'married', '6 years 1 month'],
  ['leila', 'yusuf', 'married', '11 years'],
  ['jonas', 'felix', 'serious', '2 years 5 months'],
  ['priya', 'daniel', 'dating', '7 months'],
]

/** Partners who are found by a photo: try `pictures/noa-on-another-day.jpg`. */
const photographed = ['noa', 'mateo']

export async function addCouples({ sql, idOf, file }: Samples) {
  for (const [one, other, type, together] of couples) {
    // The photo shows the partner but belongs to `one`, who enters the relationship: Noa's face is
    // Robin's file. Other couples get null.
    const face = photographed.includes(other) ? await file(`face-of-${other}.webp`, one) : null
    const { rows } = await sql(
      `insert into public.relationships (user_id, partner_user_id, partner_name, partner_phone, type, start_date,
         partner_face_photo)
       select $1, id, full_name, phone_number, $3, now() - $4::interval, $5 from public.users where id = $2
       returning id`,
      [idOf[one], idOf[other], type, together, face],
    )
    // Runs after the insert, as it needs the new relationship's id; the partner's id and the type
    // match that row.
    await sql('select private.verify_couple($1, $2, $3)', [rows[0].id, idOf[other], type])
  }
}
