-- Likes are counted when they change. Counted at each reading, one post with 100,000 of them slows the whole feed.

alter table public.posts add column like_count int not null default 0;
alter table public.reels add column like_count int not null default 0;
alter table public.comments add column like_count int not null default 0;
alter table public.reel_comments add column like_count int not null default 0;

-- Takes the table of what is liked and the column that names it.
create function private.count_likes() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sign text := case tg_op when 'INSERT' then '+' else '-' end;
begin
  execute format(
    'update public.%1$I item set like_count = item.like_count %3$s changed.number
     from (select %2$I as id, count(*)::int as number from changed_likes group by 1) changed
     where item.id = changed.id',
    tg_argv[0], tg_argv[1], sign);
  return null;
end $$;
revoke execute on function private.count_likes from public, anon, authenticated;

do $$
declare
  likes text;
  liked text;
  named text;
begin
  for likes, liked, named in values
    ('post_likes', 'posts', 'post_id'), ('reel_likes', 'reels', 'reel_id'),
    ('comment_likes', 'comments', 'comment_id'), ('reel_comment_likes', 'reel_comments', 'comment_id')
  loop
    execute format('update public.%2$I item set like_count = counted.number
      from (select %3$I as id, count(*)::int as number from public.%1$I group by 1) counted
      where item.id = counted.id', likes, liked, named);
    execute format('create trigger count_added after insert on public.%I referencing new table as changed_likes
      for each statement execute function private.count_likes(%L, %L)', likes, liked, named);
    execute format('create trigger count_deleted after delete on public.%I referencing old table as changed_likes
      for each statement execute function private.count_likes(%L, %L)', likes, liked, named);
  end loop;
end $$;

create or replace view public.feed_posts with (security_invoker) as
  select p.id, p.user_id, p.content, p.media_urls, p.media_type, p.moderation_status, p.comment_count, p.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, p.like_count,
    exists (select from public.post_likes l where l.post_id = p.id and l.user_id = (select auth.uid())) as liked,
    case when p.user_id = (select auth.uid()) then p.moderation_reason end as moderation_reason
  from public.posts p join public.users u on u.id = p.user_id;

create or replace view public.feed_reels with (security_invoker) as
  select r.id, r.user_id, r.video_url, r.thumbnail_url, r.caption, r.moderation_status, r.comment_count,
    r.view_count, r.created_at, u.full_name as author_name, u.profile_picture as author_picture, r.like_count,
    exists (select from public.reel_likes l where l.reel_id = r.id and l.user_id = (select auth.uid())) as liked,
    case when r.user_id = (select auth.uid()) then r.moderation_reason end as moderation_reason
  from public.reels r join public.users u on u.id = r.user_id;

create or replace view public.feed_comments with (security_invoker) as
  select c.id, c.post_id, c.user_id, c.content, c.message_type, c.parent_comment_id, c.sticker_id, c.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, c.sticker_image_url, c.like_count,
    exists (select from public.comment_likes l where l.comment_id = c.id and l.user_id = (select auth.uid())) as liked,
    (select count(*) from public.comments r where r.parent_comment_id = c.id)::int as reply_count
  from public.comments c join public.users u on u.id = c.user_id;

create or replace view public.feed_reel_comments with (security_invoker) as
  select c.id, c.reel_id, c.user_id, c.content, c.message_type, c.parent_comment_id, c.sticker_id, c.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, c.sticker_image_url, c.like_count,
    exists (select from public.reel_comment_likes l
      where l.comment_id = c.id and l.user_id = (select auth.uid())) as liked,
    (select count(*) from public.reel_comments r where r.parent_comment_id = c.id)::int as reply_count
  from public.reel_comments c join public.users u on u.id = c.user_id;

-- Visitors read the number with the post or reel, and nothing of those who like it.
grant select (like_count) on public.posts to anon;
grant select (like_count) on public.reels to anon;
drop policy "visitors count the likes of what they may read" on public.post_likes;
drop policy "visitors count the likes of what they may read" on public.reel_likes;
revoke select (id, post_id) on public.post_likes from anon;
revoke select (id, reel_id) on public.reel_likes from anon;
