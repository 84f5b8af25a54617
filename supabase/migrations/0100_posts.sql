set check_function_bodies = off; -- Functions here name tables of later files.

-- What members publish: posts and reels, the comments and likes on them, and the stickers in comments.
--
-- A post or reel waits for staff's approval, and again whenever its author edits it; others see what is approved.
-- Comments and likes are seen with what they belong to. Members write the tables themselves and read lists from the
-- views `feed_…`; triggers keep the numbers, and tell in `feed_changes` what can be read.

/* Stickers ------------------------------------------------------------------------------------------------- */

create table public.sticker_packs (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  description text,
  icon_url text,
  is_active boolean not null default true,
  is_featured boolean not null default false,
  display_order int not null default 0,
  created_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter table public.sticker_packs enable row level security;
revoke all on public.sticker_packs from anon, authenticated;
grant select, insert, update, delete on public.sticker_packs to authenticated;

create policy "members see every pack" on public.sticker_packs for select to authenticated using (true);

create policy "admins add packs" on public.sticker_packs for insert to authenticated
  with check ((select private.is_admin()));

create policy "admins change packs" on public.sticker_packs for update to authenticated
  using ((select private.is_admin()));

create policy "admins delete packs" on public.sticker_packs for delete to authenticated
  using ((select private.is_admin()));

create index sticker_packs_created_by_idx on public.sticker_packs (created_by);

create table public.stickers (
  id uuid primary key default gen_random_uuid(),
  pack_id uuid not null references public.sticker_packs (id) on delete cascade,
  name text not null,
  image_url text not null,
  is_animated boolean not null default false,
  display_order int not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter table public.stickers enable row level security;
revoke all on public.stickers from anon, authenticated;
grant select on public.stickers to anon;
grant select, insert, update, delete on public.stickers to authenticated;

create policy "everyone sees stickers" on public.stickers for select to anon, authenticated using (true);

create policy "admins add stickers" on public.stickers for insert to authenticated
  with check ((select private.is_admin()));

create policy "admins change stickers" on public.stickers for update to authenticated
  using ((select private.is_admin()));

create policy "admins delete stickers" on public.stickers for delete to authenticated
  using ((select private.is_admin()));

create index stickers_pack_id_idx on public.stickers (pack_id, display_order);

/* Posts and reels ------------------------------------------------------------------------------------------ */

create table public.posts (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  content text check (length(content) <= 20000),
  media_urls text[] check (length(media_urls::text) <= 20000)
    constraint posts_media_are_texts check (private.is_list_of_texts(media_urls)),
  media_type text check (media_type in ('image', 'video', 'mixed')),
  moderation_status text not null default 'pending'
    check (moderation_status in ('pending', 'approved', 'rejected', 'resubmit')),
  moderation_reason text,
  moderated_at timestamptz,
  moderated_by uuid references public.users (id) on delete set null,
  like_count int not null default 0,
  comment_count int not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
alter table public.posts enable row level security;
revoke all on public.posts from anon, authenticated;
grant select (id, user_id, content, media_urls, media_type, moderation_status, like_count, comment_count, created_at)
on public.posts to anon;
grant select, delete on public.posts to authenticated;
-- Everything starts in review, and counters belong to the backend: clients can't name those columns.
grant insert (id, user_id, content, media_urls, media_type) on public.posts to authenticated;
grant update (content, media_urls, media_type, updated_at,
  moderation_status, moderation_reason, moderated_at, moderated_by)
on public.posts to authenticated;

create policy "visitors read what is approved" on public.posts for select to anon
  using (moderation_status = 'approved');

create policy "members read what is approved and their own" on public.posts for select to authenticated
  using (moderation_status = 'approved' or user_id = (select auth.uid()) or (select private.is_staff()));

create policy "members post for themselves unless restricted" on public.posts for insert to authenticated
  with check (user_id = (select auth.uid()) and not private.is_restricted(user_id, 'posts'));

create policy "authors edit, staff review" on public.posts for update to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create policy "authors and staff delete" on public.posts for delete to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create index posts_created_at_idx on public.posts (created_at desc);
create index posts_user_id_idx on public.posts (user_id, created_at desc);
create index posts_moderation_status_idx on public.posts (moderation_status, created_at desc);
create index posts_moderated_by_idx on public.posts (moderated_by);
create index posts_files_idx on public.posts using gin (private.stored_files(variadic media_urls));

create table public.reels (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  video_url text not null check (length(video_url) <= 2000),
  thumbnail_url text check (length(thumbnail_url) <= 2000),
  caption text check (length(caption) <= 20000),
  moderation_status text not null default 'pending'
    check (moderation_status in ('pending', 'approved', 'rejected', 'resubmit')),
  moderation_reason text,
  moderated_at timestamptz,
  moderated_by uuid references public.users (id) on delete set null,
  like_count int not null default 0,
  comment_count int not null default 0,
  view_count int not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
alter table public.reels enable row level security;
revoke all on public.reels from anon, authenticated;
grant select (id, user_id, video_url, thumbnail_url, caption, moderation_status, like_count, comment_count, view_count,
  created_at)
on public.reels to anon;
grant select, delete on public.reels to authenticated;
grant insert (id, user_id, video_url, thumbnail_url, caption) on public.reels to authenticated;
grant update (caption, updated_at, moderation_status, moderation_reason, moderated_at, moderated_by)
on public.reels to authenticated;

create policy "visitors read what is approved" on public.reels for select to anon
  using (moderation_status = 'approved');

create policy "members read what is approved and their own" on public.reels for select to authenticated
  using (moderation_status = 'approved' or user_id = (select auth.uid()) or (select private.is_staff()));

create policy "members post for themselves unless restricted" on public.reels for insert to authenticated
  with check (user_id = (select auth.uid()) and not private.is_restricted(user_id, 'reels'));

create policy "authors edit, staff review" on public.reels for update to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create policy "authors and staff delete" on public.reels for delete to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create index reels_created_at_idx on public.reels (created_at desc);
create index reels_user_id_idx on public.reels (user_id, created_at desc);
create index reels_moderation_status_idx on public.reels (moderation_status, created_at desc);
create index reels_moderated_by_idx on public.reels (moderated_by);
create index reels_files_idx on public.reels using gin (private.stored_files(video_url, thumbnail_url));

-- Content is its author's, the review is the staff's, and an edit waits for review again. Takes the feature that a
-- restriction names.
create function private.guard_publication() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  review text[] := array['moderation_status', 'moderation_reason', 'moderated_at', 'moderated_by'];
begin
  if not private.is_client_write() then
    return new;
  end if;

  if to_jsonb(new) - review - 'updated_at' <> to_jsonb(old) - review - 'updated_at' then
    if old.user_id <> me then
      perform private.refuse('Only the author can change this.');
    end if;
    perform private.refuse_unless_active(tg_argv[0]);
    new.updated_at := now();
    new.moderation_status := 'pending';
    new.moderation_reason := null;
    new.moderated_at := null;
    new.moderated_by := null;
    return new;
  end if;

  -- The time of the last edit is how staff's app knows that it decides about what it shows.
  new.updated_at := old.updated_at;
  if (new.moderation_status, new.moderation_reason, new.moderated_at, new.moderated_by)
    is distinct from (old.moderation_status, old.moderation_reason, old.moderated_at, old.moderated_by) then
    if not private.is_staff() then
      perform private.refuse('Only staff can review this.');
    end if;
    if old.moderation_status = 'rejected' then
      perform private.refuse_to_overrule(old.moderated_by);
    end if;
    new.moderated_at := now();
    new.moderated_by := me;
  end if;
  return new;
end $$;

create trigger guard_update before update on public.posts
  for each row execute function private.guard_publication('posts');

create trigger guard_update before update on public.reels
  for each row execute function private.guard_publication('reels');

create trigger refuse_flood before insert on public.posts
  for each row when (private.is_client_write()) execute function private.refuse_flood('60');

create trigger refuse_flood before insert on public.reels
  for each row when (private.is_client_write()) execute function private.refuse_flood('60');

create trigger own_files before insert or update of media_urls on public.posts
  for each row execute function private.refuse_foreign_files('media_urls');

create trigger own_files before insert or update of video_url, thumbnail_url on public.reels
  for each row execute function private.refuse_foreign_files('video_url', 'thumbnail_url');

/* Their files ---------------------------------------------------------------------------------------------- */

-- Whether something that staff review shows the file of this name, whether there is one or not. Takes the name as it is
-- stored: read as an address, one with a question mark would end there and pass for another.
create function private.is_reviewed_file(bucket text, name text) returns boolean
language sql stable security definer set search_path = '' as $$
  with file as (select regexp_replace(bucket || '/' || name, '/(\.?/)+', '/', 'g') as id)
  select exists (select from public.posts, file where private.stored_files(variadic media_urls) @> array[file.id])
    or exists (select from public.reels, file where private.stored_files(video_url, thumbnail_url) @> array[file.id])
    or exists (select from public.advertisements, file where private.stored_file(image_url) = file.id)
$$;
revoke execute on function private.is_reviewed_file from public, anon;
grant execute on function private.is_reviewed_file to authenticated, service_role;

-- What staff approved is what others see: a file can be deleted, but no other takes its place.
create policy "nothing takes the place of a reviewed file" on storage.objects as restrictive
  for insert to authenticated with check (not private.is_reviewed_file(bucket_id, name));

-- Files go with their post or reel, unless something else shows them.
create function private.discard_publication_files() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  gone jsonb := to_jsonb(old);
  files text[] := private.stored_files(variadic array(select jsonb_array_elements_text(nullif(gone -> 'media_urls', 'null')))
    || array[gone ->> 'video_url', gone ->> 'thumbnail_url']);
begin
  insert into private.discarded_files (bucket_id, name)
  select o.bucket_id, o.name
  from unnest(files) file
    join storage.objects o on o.bucket_id = split_part(file, '/', 1) and o.name = substring(file from '/(.*)$')
  -- Whoever writes an address into a post doesn't own the file for that.
  where o.owner_id = old.user_id::text and o.name ~ '^(post|reel)_' and not private.is_reviewed_file(o.bucket_id, o.name)
  on conflict do nothing;
  return null;
end $$;
revoke execute on function private.discard_publication_files from public, anon, authenticated;

create trigger discard_files after delete on public.posts
  for each row execute function private.discard_publication_files();

create trigger discard_files after delete on public.reels
  for each row execute function private.discard_publication_files();

/* What the feed hears of ----------------------------------------------------------------------------------- */

-- Members follow this table instead of `posts` and `reels`. It also tells of what they may no longer read, and is
-- silent when only a counter moved. One row an item, which outlives the item.
create table public.feed_changes (
  item_id uuid primary key,
  kind text not null check (kind in ('post', 'reel')),
  -- Whether members can read the item now.
  visible boolean not null,
  changed_at timestamptz not null default now()
);
alter publication supabase_realtime add table public.feed_changes;
alter table public.feed_changes enable row level security;
revoke all on public.feed_changes from anon, authenticated;
grant select on public.feed_changes to authenticated;

create policy "members hear of every change" on public.feed_changes for select to authenticated using (true);

create policy "ended sessions hear nothing" on public.feed_changes as restrictive to authenticated
  using ((select private.is_session_open()));

create function private.tell_feed() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  approved boolean := tg_op <> 'DELETE' and new.moderation_status = 'approved';
begin
  -- What waits for review is nobody's news, also when its author edits it.
  if not approved and (tg_op = 'INSERT' or tg_op = 'UPDATE' and new.moderation_status = old.moderation_status) then
    return null;
  end if;
  insert into public.feed_changes (item_id, kind, visible)
  values (case when tg_op = 'DELETE' then old.id else new.id end, tg_argv[0], approved)
  on conflict (item_id) do update set visible = excluded.visible, changed_at = clock_timestamp();
  return null;
end $$;

create trigger tell_feed after insert or delete or update of content, media_urls, media_type, moderation_status
  on public.posts for each row execute function private.tell_feed('post');

create trigger tell_feed after insert or delete or update of caption, moderation_status
  on public.reels for each row execute function private.tell_feed('reel');

/* Likes ---------------------------------------------------------------------------------------------------- */

-- Visitors read the number with the post or reel, and nothing of those who like it.
create table public.post_likes (
  id uuid primary key default gen_random_uuid(),
  post_id uuid not null references public.posts (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade,
  unique (post_id, user_id)
);
alter table public.post_likes enable row level security;
revoke all on public.post_likes from anon, authenticated;
grant select, insert, delete on public.post_likes to authenticated;

create policy "members see likes unless blocked" on public.post_likes for select to authenticated
  using (user_id <> all ((select private.blockers())::uuid[]));

create policy "members like what they may read unless blocked" on public.post_likes
  for insert to authenticated with check (user_id = (select auth.uid()) and exists (select from public.posts p
    where p.id = post_id and not private.is_block_between((select auth.uid()), p.user_id)));

create policy "only active members like" on public.post_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));

create policy "members take back their likes" on public.post_likes for delete to authenticated
  using (user_id = (select auth.uid()));

create trigger refuse_flood before insert on public.post_likes
  for each row when (private.is_client_write()) execute function private.refuse_flood('1000');

create index post_likes_user_id_idx on public.post_likes (user_id);

create table public.reel_likes (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references public.reels (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade,
  unique (reel_id, user_id)
);
alter table public.reel_likes enable row level security;
revoke all on public.reel_likes from anon, authenticated;
grant select, insert, delete on public.reel_likes to authenticated;

create policy "members see likes unless blocked" on public.reel_likes for select to authenticated
  using (user_id <> all ((select private.blockers())::uuid[]));

create policy "members like what they may read unless blocked" on public.reel_likes
  for insert to authenticated with check (user_id = (select auth.uid()) and exists (select from public.reels r
    where r.id = reel_id and not private.is_block_between((select auth.uid()), r.user_id)));

create policy "only active members like" on public.reel_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));

create policy "members take back their likes" on public.reel_likes for delete to authenticated
  using (user_id = (select auth.uid()));

create trigger refuse_flood before insert on public.reel_likes
  for each row when (private.is_client_write()) execute function private.refuse_flood('1000');

create index reel_likes_user_id_idx on public.reel_likes (user_id);

-- Likes are counted when they change. Counted at each reading, one post with 100,000 of them slows the whole feed.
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

create trigger count_added after insert on public.post_likes referencing new table as changed_likes
  for each statement execute function private.count_likes('posts', 'post_id');

create trigger count_deleted after delete on public.post_likes referencing old table as changed_likes
  for each statement execute function private.count_likes('posts', 'post_id');

create trigger count_added after insert on public.reel_likes referencing new table as changed_likes
  for each statement execute function private.count_likes('reels', 'reel_id');

create trigger count_deleted after delete on public.reel_likes referencing old table as changed_likes
  for each statement execute function private.count_likes('reels', 'reel_id');

/* Comments ------------------------------------------------------------------------------------------------- */

create table public.comments (
  id uuid primary key default gen_random_uuid(),
  post_id uuid not null references public.posts (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade,
  content text not null default '' check (length(content) <= 10000),
  message_type text not null default 'text' check (message_type in ('text', 'sticker')),
  parent_comment_id uuid references public.comments (id) on delete cascade,
  sticker_id uuid references public.stickers (id) on delete set null,
  -- Stays when the catalogue no longer has the sticker.
  sticker_image_url text,
  like_count int not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
alter table public.comments enable row level security;
revoke all on public.comments from anon, authenticated;
grant select on public.comments to anon;
grant select, delete on public.comments to authenticated;
grant insert (id, post_id, user_id, content, message_type, parent_comment_id, sticker_id)
on public.comments to authenticated;
grant update (content) on public.comments to authenticated;

-- Is there such a comment on this post, by somebody who did not block me? A policy can't ask its own table.
create function private.may_reply(parent uuid, on_post uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.comments
    where id = parent and post_id = on_post and not private.is_block_between((select auth.uid()), user_id)
  )
$$;

create policy "comments are read with their post" on public.comments for select to anon, authenticated
  using (user_id = (select auth.uid()) or exists (select from public.posts where id = post_id));

create policy "members comment unless restricted or blocked" on public.comments for insert to authenticated
  with check (
    user_id = (select auth.uid())
    and not private.is_restricted(user_id, 'comments')
    and exists (select from public.posts p
      where p.id = post_id and not private.is_block_between((select auth.uid()), p.user_id))
    and (parent_comment_id is null or private.may_reply(parent_comment_id, post_id))
  );

create policy "authors edit their texts unless restricted" on public.comments for update to authenticated
  using (user_id = (select auth.uid()))
  with check (message_type = 'text' and not private.is_restricted(user_id, 'comments'));

create policy "authors and staff delete" on public.comments for delete to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create index comments_post_id_idx on public.comments (post_id, created_at desc);
create index comments_threads_idx on public.comments (post_id, created_at desc) where parent_comment_id is null;
create index comments_parent_comment_id_idx on public.comments (parent_comment_id, created_at desc);
create index comments_user_id_idx on public.comments (user_id);
create index comments_sticker_id_idx on public.comments (sticker_id);

create table public.reel_comments (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references public.reels (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade,
  content text not null default '' check (length(content) <= 10000),
  message_type text not null default 'text' check (message_type in ('text', 'sticker')),
  parent_comment_id uuid references public.reel_comments (id) on delete cascade,
  sticker_id uuid references public.stickers (id) on delete set null,
  sticker_image_url text,
  like_count int not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
alter table public.reel_comments enable row level security;
revoke all on public.reel_comments from anon, authenticated;
grant select on public.reel_comments to anon;
grant select, delete on public.reel_comments to authenticated;
grant insert (id, reel_id, user_id, content, message_type, parent_comment_id, sticker_id)
on public.reel_comments to authenticated;
grant update (content) on public.reel_comments to authenticated;

create function private.may_reply_on_reel(parent uuid, on_reel uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.reel_comments
    where id = parent and reel_id = on_reel and not private.is_block_between((select auth.uid()), user_id)
  )
$$;

create policy "comments are read with their reel" on public.reel_comments for select to anon, authenticated
  using (user_id = (select auth.uid()) or exists (select from public.reels where id = reel_id));

create policy "members comment unless restricted or blocked" on public.reel_comments for insert to authenticated
  with check (
    user_id = (select auth.uid())
    and not private.is_restricted(user_id, 'reel_comments')
    and exists (select from public.reels r
      where r.id = reel_id and not private.is_block_between((select auth.uid()), r.user_id))
    and (parent_comment_id is null or private.may_reply_on_reel(parent_comment_id, reel_id))
  );

create policy "authors edit their texts unless restricted" on public.reel_comments for update to authenticated
  using (user_id = (select auth.uid()))
  with check (message_type = 'text' and not private.is_restricted(user_id, 'reel_comments'));

create policy "authors and staff delete" on public.reel_comments for delete to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create index reel_comments_reel_id_idx on public.reel_comments (reel_id, created_at desc);
create index reel_comments_threads_idx on public.reel_comments (reel_id, created_at desc)
  where parent_comment_id is null;
create index reel_comments_parent_comment_id_idx on public.reel_comments (parent_comment_id, created_at desc);
create index reel_comments_user_id_idx on public.reel_comments (user_id);
create index reel_comments_sticker_id_idx on public.reel_comments (sticker_id);

-- A comment shows the sticker that it names, not a picture that its author gives.
create function private.keep_sticker_picture() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.sticker_image_url := (select image_url from public.stickers where id = new.sticker_id);
  return new;
end $$;
revoke execute on function private.keep_sticker_picture from public, anon;

create trigger refuse_flood before insert on public.comments
  for each row when (private.is_client_write()) execute function private.refuse_flood('150');

create trigger refuse_flood before insert on public.reel_comments
  for each row when (private.is_client_write()) execute function private.refuse_flood('150');

create trigger keep_sticker_picture before insert on public.comments
  for each row execute function private.keep_sticker_picture();

create trigger keep_sticker_picture before insert on public.reel_comments
  for each row execute function private.keep_sticker_picture();

-- An old comment would otherwise carry a new threat onto the page of whoever blocked its author.
create function private.refuse_edit_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  item uuid := coalesce(to_jsonb(new) ->> 'post_id', to_jsonb(new) ->> 'reel_id');
begin
  perform private.refuse_if_blocked(user_id) from (
    select user_id from public.posts where id = item
    union all select user_id from public.reels where id = item
    union all select user_id from public.comments where id = new.parent_comment_id
    union all select user_id from public.reel_comments where id = new.parent_comment_id
  ) beside;
  return new;
end $$;
revoke execute on function private.refuse_edit_across_block from public, anon, authenticated;

create trigger refuse_across_block before update of content on public.comments
  for each row execute function private.refuse_edit_across_block();

create trigger refuse_across_block before update of content on public.reel_comments
  for each row execute function private.refuse_edit_across_block();

create trigger touch before update of content on public.comments
  for each row execute function private.touch_updated_at();

create trigger touch before update of content on public.reel_comments
  for each row execute function private.touch_updated_at();

-- Once a statement, so that a thread that goes with its first comment counts as one change.
create function private.count_comments() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sign text := case tg_op when 'INSERT' then '+' else '-' end;
begin
  execute format(
    'update public.%1$I item set comment_count = item.comment_count %3$s changed.number
     from (select %2$I as id, count(*)::int as number from changed_comments group by 1) changed
     where item.id = changed.id',
    tg_argv[0], tg_argv[1], sign);
  return null;
end $$;

create trigger count_added after insert on public.comments referencing new table as changed_comments
  for each statement execute function private.count_comments('posts', 'post_id');

create trigger count_deleted after delete on public.comments referencing old table as changed_comments
  for each statement execute function private.count_comments('posts', 'post_id');

create trigger count_added after insert on public.reel_comments referencing new table as changed_comments
  for each statement execute function private.count_comments('reels', 'reel_id');

create trigger count_deleted after delete on public.reel_comments referencing old table as changed_comments
  for each statement execute function private.count_comments('reels', 'reel_id');

/* Likes of comments ---------------------------------------------------------------------------------------- */

create table public.comment_likes (
  comment_id uuid references public.comments (id) on delete cascade,
  user_id uuid references public.users (id) on delete cascade,
  primary key (comment_id, user_id)
);
alter table public.comment_likes enable row level security;
revoke all on public.comment_likes from anon, authenticated;
grant select, insert, delete on public.comment_likes to authenticated;

create policy "members see likes unless blocked" on public.comment_likes for select to authenticated
  using (user_id <> all ((select private.blockers())::uuid[]));

create policy "members like what they may read unless blocked" on public.comment_likes
  for insert to authenticated with check (user_id = (select auth.uid()) and exists (select from public.comments c
    where c.id = comment_id and not private.is_block_between((select auth.uid()), c.user_id)));

create policy "only active members like" on public.comment_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));

create policy "members take back their likes" on public.comment_likes for delete to authenticated
  using (user_id = (select auth.uid()));

create index comment_likes_user_id_idx on public.comment_likes (user_id);

create table public.reel_comment_likes (
  comment_id uuid references public.reel_comments (id) on delete cascade,
  user_id uuid references public.users (id) on delete cascade,
  primary key (comment_id, user_id)
);
alter table public.reel_comment_likes enable row level security;
revoke all on public.reel_comment_likes from anon, authenticated;
grant select, insert, delete on public.reel_comment_likes to authenticated;

create policy "members see likes unless blocked" on public.reel_comment_likes for select to authenticated
  using (user_id <> all ((select private.blockers())::uuid[]));

create policy "members like what they may read unless blocked" on public.reel_comment_likes
  for insert to authenticated with check (user_id = (select auth.uid()) and exists (select from public.reel_comments c
    where c.id = comment_id and not private.is_block_between((select auth.uid()), c.user_id)));

create policy "only active members like" on public.reel_comment_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));

create policy "members take back their likes" on public.reel_comment_likes for delete to authenticated
  using (user_id = (select auth.uid()));

create index reel_comment_likes_user_id_idx on public.reel_comment_likes (user_id);

create trigger count_added after insert on public.comment_likes referencing new table as changed_likes
  for each statement execute function private.count_likes('comments', 'comment_id');

create trigger count_deleted after delete on public.comment_likes referencing old table as changed_likes
  for each statement execute function private.count_likes('comments', 'comment_id');

create trigger count_added after insert on public.reel_comment_likes referencing new table as changed_likes
  for each statement execute function private.count_likes('reel_comments', 'comment_id');

create trigger count_deleted after delete on public.reel_comment_likes referencing old table as changed_likes
  for each statement execute function private.count_likes('reel_comments', 'comment_id');

/* What the feed shows -------------------------------------------------------------------------------------- */

-- A shared link opens without an account, and names whoever wrote what it shows.
create policy "visitors see the authors of what they may read" on public.users for select to anon using (
  exists (select from public.posts where user_id = users.id)
  or exists (select from public.reels where user_id = users.id)
  or exists (select from public.comments where user_id = users.id)
);

-- Each item with its author, and whether the caller likes it. Rights are those of the tables beneath. Authors read why
-- theirs isn't published; to others that is nobody's business.
create view public.feed_posts with (security_invoker) as
  select p.id, p.user_id, p.content, p.media_urls, p.media_type, p.moderation_status, p.comment_count, p.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, p.like_count,
    exists (select from public.post_likes l where l.post_id = p.id and l.user_id = (select auth.uid())) as liked,
    case when p.user_id = (select auth.uid()) then p.moderation_reason end as moderation_reason
  from public.posts p join public.users u on u.id = p.user_id;

create view public.feed_reels with (security_invoker) as
  select r.id, r.user_id, r.video_url, r.thumbnail_url, r.caption, r.moderation_status, r.comment_count,
    r.view_count, r.created_at, u.full_name as author_name, u.profile_picture as author_picture, r.like_count,
    exists (select from public.reel_likes l where l.reel_id = r.id and l.user_id = (select auth.uid())) as liked,
    case when r.user_id = (select auth.uid()) then r.moderation_reason end as moderation_reason
  from public.reels r join public.users u on u.id = r.user_id;

create view public.feed_comments with (security_invoker) as
  select c.id, c.post_id, c.user_id, c.content, c.message_type, c.parent_comment_id, c.sticker_id, c.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, c.sticker_image_url, c.like_count,
    exists (select from public.comment_likes l where l.comment_id = c.id and l.user_id = (select auth.uid())) as liked,
    (select count(*) from public.comments r where r.parent_comment_id = c.id)::int as reply_count
  from public.comments c join public.users u on u.id = c.user_id;

create view public.feed_reel_comments with (security_invoker) as
  select c.id, c.reel_id, c.user_id, c.content, c.message_type, c.parent_comment_id, c.sticker_id, c.created_at,
    u.full_name as author_name, u.profile_picture as author_picture, c.sticker_image_url, c.like_count,
    exists (select from public.reel_comment_likes l
      where l.comment_id = c.id and l.user_id = (select auth.uid())) as liked,
    (select count(*) from public.reel_comments r where r.parent_comment_id = c.id)::int as reply_count
  from public.reel_comments c join public.users u on u.id = c.user_id;

revoke all on public.feed_posts, public.feed_reels, public.feed_comments, public.feed_reel_comments
from anon, authenticated;
grant select on public.feed_posts, public.feed_reels, public.feed_comments, public.feed_reel_comments
to authenticated;

-- The newest threads of several posts in one answer: up to ten a post, each with its ten newest replies.
-- `before` asks for older ones.
create function public.post_threads(of_posts uuid[], before timestamptz default null) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(thread) || jsonb_build_object('replies', (
    select coalesce(jsonb_agg(reply order by reply.created_at), '[]') from (
      select * from public.feed_comments r
      where r.parent_comment_id = thread.id order by r.created_at desc limit 10
    ) reply
  )) order by thread.created_at), '[]')
  from unnest(of_posts[:200]) as post cross join lateral (
    select * from public.feed_comments c
    where c.post_id = post and c.parent_comment_id is null and c.created_at < coalesce(before, 'infinity')
    order by c.created_at desc limit 10
  ) thread
$$;

create function public.reel_threads(of_reels uuid[], before timestamptz default null) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(thread) || jsonb_build_object('replies', (
    select coalesce(jsonb_agg(reply order by reply.created_at), '[]') from (
      select * from public.feed_reel_comments r
      where r.parent_comment_id = thread.id order by r.created_at desc limit 10
    ) reply
  )) order by thread.created_at), '[]')
  from unnest(of_reels[:200]) as reel cross join lateral (
    select * from public.feed_reel_comments c
    where c.reel_id = reel and c.parent_comment_id is null and c.created_at < coalesce(before, 'infinity')
    order by c.created_at desc limit 10
  ) thread
$$;

revoke execute on function public.post_threads, public.reel_threads from public, anon;
grant execute on function public.post_threads, public.reel_threads to authenticated;
