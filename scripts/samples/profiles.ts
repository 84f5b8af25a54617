/*
 * Fills the follows between the sample people, working only from the order of their ids.
 */
import type { Samples } from './samples'

/** Everybody follows a few others, each somebody else. */
export async function addFollows({ sql, idOf }: Samples) {
  const ids = Object.values(idOf)
  for (const [index, follower] of ids.entries()) {
    // The steps differ and are smaller than the 16 people, so nobody follows themselves or anybody
    // twice. Index 15 wraps round to 0, 1, 3 and 6.
    const followed = [1, 2, 4, 7].map(step => ids[(index + step) % ids.length])
    await sql('insert into public.follows (follower_id, following_id) select $1, unnest($2::uuid[])', [
      follower,
      followed,
    ])
  }
}
