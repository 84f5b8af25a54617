-- What replies to stories and used stickers show, whatever becomes of the story and of the catalogue.

/* Replies to stories --------------------------------------------------------------------------------------- */

-- Until now a preview had to be the address of a public file, which a story's file never is.
drop trigger own_files on public.messages;
create trigger own_files before insert on public.messages
  for each row execute function private.refuse_foreign_files('document_url');

-- The preview is the story's own file, not a path that the member gives. Somebody who has seen the story may answer it
-- a moment after its end; an answer to any other story is an ordinary message.
create function private.show_answered_story() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  story public.statuses;
begin
  if (select auth.uid()) is null then return new; end if;
  select * into story from public.statuses s
  where s.id = new.status_id and s.user_id = new.receiver_id and (private.may_view_status(s.id)
    or exists (select from public.status_views v where v.status_id = s.id and v.viewer_id = new.sender_id));
  new.status_id := story.id;
  new.status_preview_url := story.media_path;
  return new;
end $$;
revoke execute on function private.show_answered_story from public, anon;
create trigger show_story before insert on public.messages
  for each row when (new.status_id is not null or new.status_preview_url is not null)
  execute function private.show_answered_story();

/* Stickers in comments ------------------------------------------------------------------------------------- */

-- Messages keep the picture of their sticker already; so do comments from now on.
alter table public.comments add column sticker_image_url text;
alter table public.reel_comments add column sticker_image_url text;
update public.comments c set sticker_image_url = s.image_url from public.stickers s where s.id = c.sticker_id;
update public.reel_comments c set sticker_image_url = s.image_url from public.stickers s where s.id = c.sticker_id;

create function private.keep_sticker_picture() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.sticker_image_url := (select image_url from public.stickers where id = new.sticker_id);
  return new;
end $$;
revoke execute on function private.keep_sticker_picture from public, anon;
create trigger keep_sticker_picture before insert on public.comments
  for each row execute function private.keep_sticker_picture();
create trigger keep_sticker_picture before insert on public.reel_comments
  for each row execute function private.keep_sticker_picture();

create or replace view public.feed_comments with (security_invoker) as
  select c.id, c.post_id, c.user_id, c.content, c.message_type, c.parent_comment_id, c.sticker_id, c.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, c.sticker_image_url,
    (select count(*) from public.comment_likes l where l.comment_id = c.id)::int as like_count,
    exists (select from public.comment_likes l where l.comment_id = c.id and l.user_id = (select auth.uid())) as liked,
    (select count(*) from public.comments r where r.parent_comment_id = c.id)::int as reply_count
  from public.comments c join public.users u on u.id = c.user_id;

create or replace view public.feed_reel_comments with (security_invoker) as
  select c.id, c.reel_id, c.user_id, c.content, c.message_type, c.parent_comment_id, c.sticker_id, c.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, c.sticker_image_url,
    (select count(*) from public.reel_comment_likes l where l.comment_id = c.id)::int as like_count,
    exists (select from public.reel_comment_likes l
      where l.comment_id = c.id and l.user_id = (select auth.uid())) as liked,
    (select count(*) from public.reel_comments r where r.parent_comment_id = c.id)::int as reply_count
  from public.reel_comments c join public.users u on u.id = c.user_id;
