/*
 * Gives sample members a dating profile and one photo each. For each entry the profile is inserted
 * first, because the photo row needs the id that the insert returns. The photo is the member's own
 * profile picture, read from public.users, so the members and their pictures must be there before
 * this runs.
 */
import type { Name } from './people'
import type { Samples } from './samples'

/**
 * What differs from one profile to the next; the place and whom they look for are the same for all
 * and stand in the insert.
 */
interface Dater {
  /**
   * Key into idOf, which gives the user's id.
   */
  name: Name
  age: number
  gender: 'male' | 'female'
  headline: string
  bio: string
  /**
   * Goes into the database as a list, like `values` and `goals`; the order written here is the
   * order stored.
   */
  interests: string[]
  values: string[]
  goals: string[]
  /**
   * Stored as it stands, like `weekend`: both are short codes such as 'out_with_friends', not text
   * for people.
   */
  mood: string
  weekend: string
  /**
   * Becomes, with `answer`, the single entry of the profile's prompts.
   */
  question: string
  answer: string
}

/** Those without a partner. */
const daters: Dater[] = [
  {
    name: 'grace',
    age: 31,
    gender: 'female',
    headline: 'Will race you to the last dumpling',
    bio: 'Nurse on nights, swimmer on mornings. I laugh loudly and cook far too much.',
    interests: ['Swimming', 'Cooking', 'Live Music'],
    values: ['Family', 'Honesty'],
    goals: ['Long-term'],
    mood: 'fun',
    weekend: 'exploring',
    question: "What's your ideal first date?",
    answer: 'A market, two forks and no plan.',
  },
  {
    name: 'tomas',
    age: 34,
    gender: 'male',
    headline: 'Knows where the lake is still quiet',
    bio: 'Carpenter. I build tables and then invite people to sit at them.',
    interests: ['Hiking', 'Crafts', 'Coffee'],
    values: ['Growth', 'Honesty'],
    goals: ['Long-term', 'Friendship'],
    mood: 'chill',
    weekend: 'exploring',
    question: "What's something you're passionate about?",
    answer: 'Things that are repaired rather than replaced.',
  },
  {
    name: 'ivy',
    age: 28,
    gender: 'female',
    headline: 'Three libraries, one umbrella',
    bio: 'I write software by day and detective stories by night. Nobody has guessed the ending yet.',
    interests: ['Reading', 'Board Games', 'Museums'],
    values: ['Growth', 'Adventure'],
    goals: ['Long-term'],
    mood: 'chill',
    weekend: 'homebody',
    question: 'What makes you laugh?',
    answer: 'Signs that were translated by somebody brave.',
  },
  {
    name: 'sofia',
    age: 36,
    gender: 'female',
    headline: 'Teaches physics, dances badly',
    bio: 'Two left feet and no shame about it. Looking for somebody who stays until the last song.',
    interests: ['Dancing', 'Science', 'Baking'],
    values: ['Family', 'Adventure'],
    goals: ['Marriage'],
    mood: 'romantic',
    weekend: 'out_with_friends',
    question: "What's a goal you're working towards?",
    answer: 'Bread that my grandmother would approve of.',
  },
  {
    name: 'marcus',
    age: 38,
    gender: 'male',
    headline: 'Dad of one, uncle of nine',
    bio: 'My daughter picks the films, I make the popcorn. The rest of the week is yours to suggest.',
    interests: ['Movies', 'Basketball', 'Family Time'],
    values: ['Family', 'Faith'],
    goals: ['Long-term', 'Marriage'],
    mood: 'serious',
    weekend: 'church_faith',
    question: "What's your favorite way to spend a weekend?",
    answer: 'A long breakfast that turns into lunch.',
  },
  {
    name: 'elif',
    age: 30,
    gender: 'female',
    headline: 'Has a spare helmet',
    bio: 'Cycled here from Izmir, slowly. I know every bakery on the way.',
    interests: ['Cycling', 'Photography', 'Street Food'],
    values: ['Adventure', 'Honesty'],
    goals: ['Long-term', 'Short-term'],
    mood: 'adventurous',
    weekend: 'exploring',
    question: "What's your ideal first date?",
    answer: 'Anywhere that we reach by ourselves.',
  },
]

/**
 * Adds rows on each call without looking for existing ones, so it is meant for a database that has
 * no sample profiles yet.
 */
export async function addDaters({ sql, idOf }: Samples) {
  // One dater after the other, each insert awaited, so the profiles are created in the order of
  // the list.
  for (const dater of daters) {
    // "values" is quoted because it is a reserved word in SQL. The prompts go in as JSON text; for
    // grace that is a list with one object, her question about the ideal first date and the answer
    // about a market and two forks. The 11 parameters follow the columns, with 'everyone' and the
    // place written in between.
    const { rows } = await sql(
      `insert into public.dating_profiles (user_id, age, gender, looking_for, headline, bio, interests, "values",
         relationship_goals, mood, weekend_style, prompts, location_city, location_country)
       values ($1, $2, $3, 'everyone', $4, $5, $6, $7, $8, $9, $10, $11, 'Berlin', 'Germany') returning id`,
      [
        idOf[dater.name],
        dater.age,
        dater.gender,
        dater.headline,
        dater.bio,
        dater.interests,
        dater.values,
        dater.goals,
        dater.mood,
        dater.weekend,
        JSON.stringify([{ question: dater.question, answer: dater.answer }]),
      ],
    )
    // Copies the picture's address inside the database, so it needn't be fetched first. A user id
    // without a row in public.users would select nothing and leave the profile without a photo,
    // and no error would tell. As the only photo, it is the primary one.
    await sql(
      `insert into public.dating_photos (dating_profile_id, photo_url, is_primary)
       select $1, profile_picture, true from public.users where id = $2`,
      [rows[0].id, idOf[dater.name]],
    )
  }
}
