-- The strip of stories looks at the people whom a member knows and at the newest strangers, however many tell stories.

-- All stories live equally long, so the last to expire are the newest.
create index statuses_public_idx on public.statuses (expires_at desc) where privacy_level = 'public' and not archived;

-- One entry for each member with an active story: unseen ones first, then by their newest story. `held` are members
-- whose entries the device has already. With `among_contacts`, only friends, recent chat partners and the caller,
-- and no stories for chosen members.
create or replace function public.status_feed(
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
