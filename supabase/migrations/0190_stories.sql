set check_function_bodies = off; -- Functions here name tables that come further down.

-- Stories: texts, pictures and short videos for a chosen audience, gone after a day.
--
-- A story and what belongs to it are written by procedures, so that they change together. The policies on `statuses`
-- say who reads one. Its files lie in a private bucket and can be opened by whoever may read the story that names them.

/* Friends -------------------------------------------------------------------------------------------------- */

-- Two members who follow one another are friends: a row for each of them, kept in the step that changes a follow.
create table public.friends (
  user_id uuid not null references public.users (id) on delete cascade,
  friend_id uuid not null references public.users (id) on delete cascade,
  status text not null default 'accepted' check (status = 'accepted'),
  primary key (user_id, friend_id)
);
alter table public.friends enable row level security;
revoke all on public.friends from anon, authenticated;
grant select on public.friends to authenticated;

create policy "members read their friends" on public.friends for select to authenticated
  using (user_id = (select auth.uid()));

create index friends_friend_id_idx on public.friends (friend_id);

create function private.keep_friends(one uuid, other uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if not private.is_block_between(one, other)
    and (select count(*) from public.follows
      where (follower_id, following_id) in ((one, other), (other, one))) = 2 then
    insert into public.friends (user_id, friend_id) values (one, other), (other, one) on conflict do nothing;
  else
    delete from public.friends where (user_id, friend_id) in ((one, other), (other, one));
  end if;
end $$;

create function private.keep_friends_of_follow() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  follow public.follows := coalesce(new, old);
begin
  -- Two who follow one another at the same moment would each miss the other's follow.
  perform pg_advisory_xact_lock(hashtextextended(
    'friends ' || least(follow.follower_id, follow.following_id) || greatest(follow.follower_id, follow.following_id), 0));
  perform private.keep_friends(follow.follower_id, follow.following_id);
  return null;
end $$;

create trigger keep_friends after insert or delete on public.follows
  for each row execute function private.keep_friends_of_follow();

create function private.keep_friends_of_block() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  block public.blocked_users := coalesce(new, old);
begin
  perform private.keep_friends(block.blocker_id, block.blocked_id);
  return null;
end $$;

create trigger keep_friends after insert or delete on public.blocked_users
  for each row execute function private.keep_friends_of_block();

revoke execute on function private.keep_friends, private.keep_friends_of_follow, private.keep_friends_of_block
from public, anon;

/* Stories -------------------------------------------------------------------------------------------------- */

create table public.statuses (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  content_type text not null check (content_type in ('text', 'image', 'video')),
  text_content text check (length(text_content) <= 5000),
  -- "<bucket>/<owner>/<file>"
  media_path text check (length(media_path) <= 500),
  background_image_path text check (length(background_image_path) <= 500),
  background_color text check (length(background_color) <= 20),
  text_style text not null default 'classic' check (length(text_style) <= 50),
  text_effect text not null default 'default' check (length(text_effect) <= 50),
  text_alignment text not null default 'center' check (length(text_alignment) <= 20),
  text_position_x double precision not null default 0.5,
  text_position_y double precision not null default 0.5,
  privacy_level text not null check (privacy_level in ('public', 'friends', 'followers', 'only_me', 'custom')),
  created_at timestamptz not null default now(),
  expires_at timestamptz not null default now() + interval '24 hours',
  archived boolean not null default false,
  archived_at timestamptz,
  -- A text or sticker far outside the picture, or one that covers the screen, is no part of a story.
  constraint statuses_text_near_picture
    check (text_position_x between -10 and 10 and text_position_y between -10 and 10)
);
alter table public.statuses enable row level security;
revoke all on public.statuses from anon, authenticated;
grant select, delete on public.statuses to authenticated;

-- Is the caller in the audience, as far as the owner's choice goes? Reads past row-level security, since the tables
-- that it asks belong to others.
create function private.is_in_audience(status uuid, owner uuid, privacy_level text) returns boolean
language sql stable security definer set search_path = '' as $$
  select case privacy_level
    when 'public' then true
    when 'friends' then exists (select from public.friends where user_id = owner and friend_id = (select auth.uid()))
    when 'followers' then exists (select from public.follows
      where follower_id = (select auth.uid()) and following_id = owner)
    when 'custom' then exists (select from public.status_visibility
      where status_id = status and allowed_user_id = (select auth.uid()))
    else false
  end and not private.is_block_between((select auth.uid()), owner)
$$;
grant execute on function private.is_in_audience to authenticated, service_role;

create policy "owners read all of their stories, their audience the active ones" on public.statuses for select
  to authenticated using (
    user_id = (select auth.uid())
    or not archived and expires_at > now() and private.is_in_audience(id, user_id, privacy_level));

create policy "owners delete their stories" on public.statuses for delete to authenticated
  using (user_id = (select auth.uid()));

create index statuses_user_id_idx on public.statuses (user_id, created_at);
create index statuses_active_idx on public.statuses (expires_at, user_id) where not archived;
-- All stories live equally long, so the last to expire are the newest.
create index statuses_public_idx on public.statuses (expires_at desc) where privacy_level = 'public' and not archived;

-- Whom the owner chose for a story of the level `custom`.
create table public.status_visibility (
  status_id uuid not null references public.statuses (id) on delete cascade,
  allowed_user_id uuid not null references public.users (id) on delete cascade,
  primary key (status_id, allowed_user_id)
);
alter table public.status_visibility enable row level security;
revoke all on public.status_visibility from anon, authenticated;
grant select on public.status_visibility to authenticated;

create policy "owners read the audience" on public.status_visibility for select to authenticated
  using (status_id in (select id from public.statuses where user_id = (select auth.uid())));

create index status_visibility_allowed_user_id_idx on public.status_visibility (allowed_user_id);

create table public.status_stickers (
  id uuid primary key default gen_random_uuid(),
  status_id uuid not null references public.statuses (id) on delete cascade,
  -- The picture stays where it was used, also when the catalogue no longer has the sticker.
  sticker_id uuid references public.stickers (id) on delete set null,
  sticker_image_url text not null check (length(sticker_image_url) <= 2000),
  position_x double precision not null default 0.5,
  position_y double precision not null default 0.5,
  scale double precision not null default 1,
  rotation double precision not null default 0,
  -- Later ones lie on top.
  place int not null default 0,
  constraint status_stickers_near_picture
    check (position_x between -10 and 10 and position_y between -10 and 10 and scale between -10 and 10
      and rotation between -1e6 and 1e6)
);
alter table public.status_stickers enable row level security;
revoke all on public.status_stickers from anon, authenticated;
grant select on public.status_stickers to authenticated;

create policy "stickers are read with their story" on public.status_stickers for select to authenticated
  using (exists (select from public.statuses where id = status_id));

create index status_stickers_status_id_idx on public.status_stickers (status_id, place);
create index status_stickers_sticker_id_idx on public.status_stickers (sticker_id);

/* Telling a story ------------------------------------------------------------------------------------------ */

create function private.set_audience(status uuid, allowed uuid[]) returns void
language sql set search_path = '' as $$
  delete from public.status_visibility where status_id = status;
  insert into public.status_visibility (status_id, allowed_user_id)
  select status, id from public.users where id = any (allowed);
$$;

-- `story` has the columns of `statuses` that a member chooses; `stickers` those of `status_stickers`, lowest first.
-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own story.
create function public.create_status(
  story jsonb, stickers jsonb default '[]', allowed uuid[] default '{}', new_id uuid default gen_random_uuid()
) returns public.statuses
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  stored public.statuses;
  given public.statuses := jsonb_populate_record(null::public.statuses, story);
  path text;
begin
  perform private.refuse_unless_active();
  select * into stored from public.statuses where id = new_id and user_id = me;
  if found then return stored; end if;

  foreach path in array array[given.media_path, given.background_image_path] loop
    continue when path is null;
    if path !~ ('^(status-media|media)/' || me || '/[^/]+$') or not exists (select from storage.objects
      where bucket_id = split_part(path, '/', 1) and name = substring(path from '/(.*)$') and owner_id = me::text) then
      perform private.refuse('A story shows only files that you uploaded for it.');
    elsif starts_with(path, 'media/') and given.privacy_level <> 'public' then
      -- Everybody can open what lies there.
      perform private.refuse('This file can only be shown to everybody.');
    end if;
  end loop;
  if given.content_type <> 'text' and given.media_path is null
    or given.content_type = 'text' and btrim(coalesce(given.text_content, '')) = '' and jsonb_array_length(stickers) = 0
      and given.background_image_path is null then
    raise exception 'A story needs something to show.' using errcode = '22023';
  elsif jsonb_array_length(stickers) > 50 then
    raise exception 'A story has up to 50 stickers.' using errcode = '22023';
  end if;

  insert into public.statuses (id, user_id, content_type, text_content, media_path, privacy_level, background_color,
    text_style, text_effect, text_alignment, text_position_x, text_position_y, background_image_path)
  values (new_id, me, given.content_type, given.text_content,
    case when given.content_type <> 'text' then given.media_path end, given.privacy_level, given.background_color,
    coalesce(nullif(given.text_style, ''), 'classic'), coalesce(nullif(given.text_effect, ''), 'default'),
    coalesce(nullif(given.text_alignment, ''), 'center'), coalesce(given.text_position_x, 0.5),
    coalesce(given.text_position_y, 0.5), case when given.content_type = 'text' then given.background_image_path end)
  returning * into stored;
  if stored.privacy_level = 'custom' then
    perform private.set_audience(stored.id, allowed);
  end if;

  -- The picture is the catalogue's, not an address that the member gives.
  insert into public.status_stickers (status_id, sticker_id, sticker_image_url, position_x, position_y, scale, rotation, place)
  select stored.id, s.id, s.image_url, coalesce((one ->> 'position_x')::float, 0.5),
    coalesce((one ->> 'position_y')::float, 0.5), coalesce(nullif((one ->> 'scale')::float, 0), 1),
    coalesce((one ->> 'rotation')::float, 0), place
  from jsonb_array_elements(stickers) with ordinality listed (one, place)
  join public.stickers s on s.id = (one ->> 'sticker_id')::uuid;
  return stored;
end $$;

create function private.refuse_unless_own_status(status uuid) returns void
language plpgsql stable set search_path = '' as $$
begin
  if not exists (select from public.statuses where id = status and user_id = (select auth.uid())) then
    perform private.refuse('This is not your story.');
  end if;
end $$;

-- Whoever is banned or restricted can still hide a story, and delete it.
create function public.set_status_audience(status uuid, level text, allowed uuid[] default '{}') returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.refuse_unless_own_status(status);
  if level <> 'only_me' then perform private.refuse_unless_active(); end if;
  if level <> 'public' and exists (select from public.statuses
    where id = status and 'media/' in (left(media_path, 6), left(background_image_path, 6))) then
    perform private.refuse('This story''s file can only be shown to everybody.');
  end if;
  update public.statuses set privacy_level = level where id = status;
  perform private.set_audience(status, case when level = 'custom' then allowed else '{}' end);
end $$;

create function public.archive_status(status uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.refuse_unless_own_status(status);
  update public.statuses set archived = true, archived_at = coalesce(archived_at, now()) where id = status;
end $$;

revoke execute on function public.create_status, public.set_status_audience, public.archive_status from public, anon;
grant execute on function public.create_status, public.set_status_audience, public.archive_status to authenticated;

/* Looking and reacting ------------------------------------------------------------------------------------- */

create table public.status_views (
  id uuid primary key default gen_random_uuid(),
  status_id uuid not null references public.statuses (id) on delete cascade,
  viewer_id uuid not null references public.users (id) on delete cascade,
  viewed_at timestamptz not null default now(),
  unique (status_id, viewer_id)
);
alter table public.status_views enable row level security;
revoke all on public.status_views from anon, authenticated;
grant select on public.status_views to authenticated;

create policy "viewers read their own views, owners all of their stories'" on public.status_views for select
  to authenticated using (
    viewer_id = (select auth.uid())
    or status_id in (select id from public.statuses where user_id = (select auth.uid()))
      and viewer_id <> all ((select private.blockers())::uuid[]));

create index status_views_viewer_id_idx on public.status_views (viewer_id);

-- One a member; another one takes its place.
create table public.status_reactions (
  id uuid primary key default gen_random_uuid(),
  status_id uuid not null references public.statuses (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade,
  reaction_type text not null check (reaction_type in ('heart', 'like', 'laugh')),
  unique (status_id, user_id)
);
alter table public.status_reactions enable row level security;
revoke all on public.status_reactions from anon, authenticated;
grant select, delete on public.status_reactions to authenticated;

create policy "reactions are read with their story unless blocked" on public.status_reactions
  for select to authenticated
  using (user_id <> all ((select private.blockers())::uuid[]) and exists (select from public.statuses where id = status_id));

create policy "members take back their reactions" on public.status_reactions for delete to authenticated
  using (user_id = (select auth.uid()));

create index status_reactions_user_id_idx on public.status_reactions (user_id);

-- Whether the caller, who is not its owner, may read a story now.
create function private.may_view_status(status uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.statuses s
    where s.id = status and s.user_id <> (select auth.uid()) and not archived and expires_at > now()
      and private.is_in_audience(s.id, s.user_id, s.privacy_level))
$$;
grant execute on function private.may_view_status to authenticated, service_role;

create function public.view_status(status uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if not private.may_view_status(status) then perform private.refuse('This story is no longer there.'); end if;
  insert into public.status_views (status_id, viewer_id) values (status, (select auth.uid()))
  on conflict (status_id, viewer_id) do update set viewed_at = now();
end $$;

create function public.react_to_status(status uuid, reaction text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  owner uuid;
  had text;
begin
  perform private.refuse_unless_active();
  if not private.may_view_status(status) then perform private.refuse('This story is no longer there.'); end if;
  perform private.lock_members(me);
  select reaction_type into had from public.status_reactions where status_id = status and user_id = me;
  if had is not distinct from reaction then return; end if;
  insert into public.status_reactions (status_id, user_id, reaction_type) values (status, me, reaction)
  on conflict (status_id, user_id) do update set reaction_type = excluded.reaction_type;
  select user_id into owner from public.statuses where id = status;
  if not private.is_news(owner, 'status_reaction', status || ' ' || reaction) then return; end if;
  perform private.notify(owner, 'status_reaction', 'Status Reaction',
    (select full_name from public.users where id = me) || ' reacted '
      || case reaction when 'heart' then '❤️' when 'like' then '👍' else '😂' end || ' to your story',
    jsonb_build_object('statusId', status, 'statusOwnerId', owner, 'reactionType', reaction, 'userId', me));
end $$;

revoke execute on function public.view_status, public.react_to_status from public, anon;
grant execute on function public.view_status, public.react_to_status to authenticated;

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

/* Files ---------------------------------------------------------------------------------------------------- */

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('status-media', 'status-media', false, 104857600, array['image/jpeg', 'video/mp4']);

-- Looks through its owner's few stories, not through all that are active.
create function private.shows_story_file(file text, owner text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.statuses s
    where s.user_id = owner::uuid and 'status-media/' || file in (s.media_path, s.background_image_path)
      and private.may_view_status(s.id))
$$;
revoke execute on function private.shows_story_file from public, anon;
grant execute on function private.shows_story_file to authenticated, service_role;

-- A story opens only its owner's files: naming somebody else's path gives nothing.
create policy "files are read with a story of their owner" on storage.objects for select to authenticated
  using (bucket_id = 'status-media'
    and (owner_id = (select auth.uid())::text or private.shows_story_file(name, owner_id)));

create policy "members add files of their stories" on storage.objects for insert to authenticated
  with check (bucket_id = 'status-media' and starts_with(name, (select auth.uid()) || '/')
    and not private.is_restricted((select auth.uid()), 'all'));

create policy "members remove files of their stories" on storage.objects for delete to authenticated
  using (bucket_id = 'status-media' and owner_id = (select auth.uid())::text);

create function private.discard_status_files() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.discarded_files (bucket_id, name)
  select o.bucket_id, o.name
  from unnest(array[old.media_path, old.background_image_path]) path
  join storage.objects o on o.bucket_id = split_part(path, '/', 1) and o.name = substring(path from '/(.*)$')
  where o.owner_id = old.user_id::text
  on conflict do nothing;
  return null;
end $$;
revoke execute on function private.discard_status_files from public, anon;

create trigger discard_files after delete on public.statuses
  for each row execute function private.discard_status_files();

/* The strip of stories ------------------------------------------------------------------------------------- */

-- One entry for each member with an active story: unseen ones first, then by their newest story. `held` are members
-- whose entries the device has already. With `among_contacts`, only friends, recent chat partners and the caller,
-- and no stories for chosen members.
--
-- Looks at the people whom a member knows and at the newest strangers, however many tell stories.
create function public.status_feed(
  among_contacts boolean default false, held uuid[] default '{}', page_size int default 20
) returns table (user_id uuid, user_name text, user_avatar text, latest_status jsonb, has_unviewed boolean)
language sql stable security definer set search_path = '' as $$
  with me as (select (select auth.uid()) as id),
  known as (
    select id from me
    union
    select friend_id from public.friends, me where friends.user_id = me.id
    union
    select unnest(participant_ids) from (
      select participant_ids from public.conversations, me
      where participant_ids @> array[me.id] order by updated_at desc limit 50
    ) recent
    union
    select following_id from public.follows, me where follower_id = me.id and not among_contacts
    union
    select s.user_id from public.status_visibility v join public.statuses s on s.id = v.status_id, me
    where v.allowed_user_id = me.id and not s.archived and s.expires_at > now() and not among_contacts
  ),
  strangers as (
    select s.id from public.statuses s
    where not among_contacts and s.privacy_level = 'public' and not s.archived and s.expires_at > now()
      and s.user_id <> all (held)
      -- Only each one's newest, so that nobody crowds the others out.
      and not exists (select from public.statuses later
        where later.user_id = s.user_id and (later.created_at, later.id) > (s.created_at, s.id)
          and later.privacy_level = 'public' and not later.archived and later.expires_at > now())
    order by s.expires_at desc limit 300
  ),
  newest as (
    select told.* from known k cross join me cross join lateral (
      select s.* from public.statuses s
      where s.user_id = k.id and not s.archived and s.expires_at > now()
        and (s.user_id = me.id or private.is_in_audience(s.id, s.user_id, s.privacy_level)
          and not (among_contacts and s.privacy_level = 'custom'))
      order by s.created_at desc limit 1
    ) told
    where k.id <> all (held)
    union all
    select s.* from strangers join public.statuses s using (id)
    where s.user_id not in (select id from known where id is not null)
      and private.is_in_audience(s.id, s.user_id, s.privacy_level)
  )
  select u.id, coalesce(nullif(u.full_name, ''), case when u.id = me.id then 'You' else 'Unknown' end), u.profile_picture,
    to_jsonb(n), unseen
  from newest n join public.users u on u.id = n.user_id cross join me
  cross join lateral (select n.user_id <> me.id and not exists (select from public.status_views v
    where v.status_id = n.id and v.viewer_id = me.id) as unseen) seen
  where u.id = me.id or u.banned_at is null
  -- The first page brings the caller's own story, wherever it stands.
  order by n.user_id = me.id desc, unseen desc, n.created_at desc, n.id
  limit least(page_size, 100)
$$;
revoke execute on function public.status_feed from public, anon;
grant execute on function public.status_feed to authenticated;
