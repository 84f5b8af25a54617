/*
 * Adds a single reel by Priya, with its likes and one comment. The video and its still are stored
 * first, because the row holds their addresses, and the likes and the comment need the id that the
 * insert returns.
 */
import type { Samples } from './samples'

export async function addReels({ sql, idOf, file }: Samples) {
  const video = await file('lanterns.mp4', 'priya')
  const still = await file('lanterns.webp', 'priya')
  const { rows } = await sql(
    `insert into public.reels (user_id, video_url, thumbnail_url, caption, moderation_status, view_count, created_at)
     values ($1, $2, $3, 'One lantern, one wish each. We are not telling. 🏮', 'approved', 48, now() - interval '2 days')
     returning id`,
    [idOf.priya, video, still],
  )
  const reel: string = rows[0].id
  // `unnest` turns the array into one row for each person, so one statement adds all five likes.
  await sql('insert into public.reel_likes (reel_id, user_id) select $1, unnest($2::uuid[])', [
    reel,
    [idOf.daniel, idOf.noa, idOf.leila, idOf.jonas, idOf.tomas],
  ])
  await sql('insert into public.reel_comments (reel_id, user_id, content) values ($1, $2, $3)', [
    reel,
    idOf.daniel,
    'Mine has already come true.',
  ])
}
