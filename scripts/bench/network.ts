import type pg from 'pg'

/**
 * Grows the network from so many posts to so many. To each ten posts there is a member and a reel, to each post five likes and
 * two comments, one of them a reply. Written without triggers, so the comment counts are written here.
 */
export async function growNetwork(pool: pg.Pool, from: number, to: number) {
  const client = await pool.connect()
  try {
    await client.query('begin')
    await client.query('set local session_replication_role = replica')
    await client.query(GROW.replaceAll('$from', String(from + 1)).replaceAll('$to', String(to)))
    await client.query('commit')
    await client.query('vacuum analyze')
  } finally {
    client.release()
  }
}

/** Ids are made from numbers, so that rows find each other without being read. */
const GROW = `
  create or replace function pg_temp.id(kind text, n bigint) returns uuid language sql immutable as
    $$ select md5(kind || n)::uuid $$;

  insert into auth.users (id, email)
    select pg_temp.id('member', n), 'member' || n || '@example.com' from generate_series($from / 10, $to / 10 - 1) n;
  insert into public.users (id, full_name, email, profile_picture)
    select pg_temp.id('member', n), 'Member ' || n, 'member' || n || '@example.com', 'https://example.com/' || n || '.jpg'
    from generate_series($from / 10, $to / 10 - 1) n;

  insert into public.posts (id, user_id, content, media_urls, media_type, moderation_status, comment_count, created_at)
    select pg_temp.id('post', n), pg_temp.id('member', n % ($to / 10)), 'Our day number ' || n,
      array['https://example.com/post' || n || '.jpg'], 'image', 'approved', 2, now() - (100000 - n) * interval '1 minute'
    from generate_series($from, $to) n;
  insert into public.post_likes (post_id, user_id)
    select pg_temp.id('post', n), pg_temp.id('member', (n + l) % ($to / 10))
    from generate_series($from, $to) n, generate_series(1, 5) l;
  insert into public.comments (id, post_id, user_id, content, parent_comment_id, created_at)
    select pg_temp.id('comment' || c, n), pg_temp.id('post', n), pg_temp.id('member', (n + c) % ($to / 10)),
      'What a lovely picture of you two', case c when 2 then pg_temp.id('comment1', n) end,
      now() - (100000 - n) * interval '1 minute' + c * interval '1 second'
    from generate_series($from, $to) n, generate_series(1, 2) c;

  insert into public.reels (id, user_id, video_url, caption, moderation_status, comment_count, created_at)
    select pg_temp.id('reel', n), pg_temp.id('member', n % ($to / 10)), 'https://example.com/reel' || n || '.mp4',
      'Reel ' || n, 'approved', 1, now() - (100000 - n) * interval '1 minute'
    from generate_series($from, $to) n where n % 10 = 0;
  insert into public.reel_likes (reel_id, user_id)
    select pg_temp.id('reel', n), pg_temp.id('member', (n + l) % ($to / 10))
    from generate_series($from, $to) n, generate_series(1, 5) l where n % 10 = 0;
  insert into public.reel_comments (reel_id, user_id, content, created_at)
    select pg_temp.id('reel', n), pg_temp.id('member', (n + 1) % ($to / 10)), 'So sweet',
      now() - (100000 - n) * interval '1 minute'
    from generate_series($from, $to) n where n % 10 = 0;
`
