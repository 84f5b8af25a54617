set check_function_bodies = off; -- Functions here name tables of later files.

-- Ties between members: who blocked whom, who follows whom, and what follows from that: who may reach whom, who sees
-- whom, and who sees who is online.

/* Blocks --------------------------------------------------------------------------------------------------- */

create table public.blocked_users (
  id uuid primary key default gen_random_uuid(),
  blocker_id uuid not null references public.users (id) on delete cascade,
  blocked_id uuid not null references public.users (id) on delete cascade,
  created_at timestamptz not null default now(),
  unique (blocker_id, blocked_id),
  check (blocker_id <> blocked_id)
);
alter table public.blocked_users enable row level security;
revoke all on public.blocked_users from anon, authenticated;
grant select, delete on public.blocked_users to authenticated;
-- Not the time, or a block could be dated back.
grant insert (blocker_id, blocked_id) on public.blocked_users to authenticated;

create policy "members read whom they blocked" on public.blocked_users for select to authenticated
  using (blocker_id = (select auth.uid()));

create policy "members block for themselves" on public.blocked_users for insert to authenticated
  with check (blocker_id = (select auth.uid()));

create policy "members take back their blocks" on public.blocked_users for delete to authenticated
  using (blocker_id = (select auth.uid()));

create index blocked_users_blocked_id_idx on public.blocked_users (blocked_id);

/* Who may reach whom --------------------------------------------------------------------------------------- */

-- A block keeps two members from one another, whichever of them made it. These questions read past row-level security,
-- so any policy may ask without recursion.

-- True when either of the two blocked the other.
create function private.is_block_between(one uuid, other uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.blocked_users
    where (blocker_id, blocked_id) in ((one, other), (other, one)))
$$;

-- For procedures that reach one member. Doesn't tell which of the two blocked the other.
create function private.refuse_if_blocked(other uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if private.is_block_between((select auth.uid()), other) then
    perform private.refuse('You can''t reach this member.');
  end if;
end $$;

-- Did `blocker` block `blocked`? For what the one who blocked may still see.
create function private.is_blocked(blocked uuid, blocker uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.blocked_users b where b.blocker_id = blocker and b.blocked_id = blocked)
$$;

-- Whose follows, likes and reactions the caller no longer reads. For policies, which ask once a statement.
create function private.blockers() returns uuid[]
language sql stable security definer set search_path = '' as $$
  select case when private.is_staff() then '{}' else array(
    select blocker_id from public.blocked_users where blocked_id = (select auth.uid())) end
$$;
revoke execute on function private.blockers from public, anon;
grant execute on function private.blockers to authenticated, service_role;

/* Who sees whom -------------------------------------------------------------------------------------------- */

-- Whoever was blocked doesn't learn the present name and picture of whoever blocked them, unless anybody can read them
-- beside what that member published, or the two still have something to do with one another.
--
-- Asked with nearly every request, so it keeps its plans, and looks no further for members whom nobody blocked.
create function private.hidden_members() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if not exists (select from public.blocked_users where blocked_id = me) or private.is_staff() then return '{}'; end if;
  return array(
    select other from (select blocker_id as other, created_at from public.blocked_users where blocked_id = me) b
    where not exists (select from public.posts where user_id = other and moderation_status = 'approved')
      and not exists (select from public.reels where user_id = other and moderation_status = 'approved')
      and not exists (select from public.comments where user_id = other)
      and not exists (select from public.reel_comments where user_id = other)
      and not exists (select from public.conversations
        where lower_id = least(me, other) and higher_id = greatest(me, other))
      and not exists (select from public.relationships
        where (user_id, partner_user_id) in ((me, other), (other, me)) and status <> 'ended')
      and not exists (select from public.professional_sessions s join public.professional_profiles p on p.id = s.professional_id
        where (s.user_id, p.user_id) in ((me, other), (other, me)))
      -- Both blocked one another: whoever did it first still knows whom to unblock.
      and not exists (select from public.blocked_users mine
        where mine.blocker_id = me and mine.blocked_id = other and mine.created_at < b.created_at)
  );
end $$;
revoke execute on function private.hidden_members from public, anon;
grant execute on function private.hidden_members to authenticated, service_role;

create policy "members see one another unless blocked" on public.users for select to authenticated
  using (id <> all ((select private.hidden_members())::uuid[]));

/* Follows -------------------------------------------------------------------------------------------------- */

create table public.follows (
  id uuid primary key default gen_random_uuid(),
  follower_id uuid not null references public.users (id) on delete cascade,
  following_id uuid not null references public.users (id) on delete cascade,
  created_at timestamptz not null default now(),
  unique (follower_id, following_id)
);
alter table public.follows enable row level security;
revoke all on public.follows from anon, authenticated;
grant select, delete on public.follows to authenticated;
grant insert (follower_id, following_id) on public.follows to authenticated;

create policy "members see who follows whom unless blocked" on public.follows for select to authenticated
  using (follower_id = (select auth.uid())
    or not array[follower_id, following_id] && (select private.blockers())::uuid[]);

create policy "members follow unless blocked" on public.follows for insert to authenticated
  with check (follower_id = (select auth.uid()) and not private.is_block_between(follower_id, following_id));

create policy "only active members follow" on public.follows as restrictive for insert to authenticated
  with check ((select private.is_active()));

create policy "members take back their follows" on public.follows for delete to authenticated
  using (follower_id = (select auth.uid()));

create trigger refuse_flood before insert on public.follows
  for each row when (private.is_client_write()) execute function private.refuse_flood('300');

create index follows_following_id_idx on public.follows (following_id);

/* Who sees who is online ----------------------------------------------------------------------------------- */

-- The contacts of a member: whom they follow, and to whom they have written. Not who wrote to them: anybody can.
create function private.is_contact(owner uuid, other uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  if exists (select from public.follows where follower_id = owner and following_id = other) then
    return true;
  end if;
  return exists (select from public.messages
    where sender_id = owner and receiver_id = other and conversation_id = (select id from public.conversations
      where lower_id = least(owner, other) and higher_id = greatest(owner, other)));
end $$;

-- Presence and the time of the last visit each have their own visibility.
create function private.is_shown(visibility text, owner uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select owner = (select auth.uid()) or case visibility
    when 'everyone' then true
    when 'contacts' then private.is_contact(owner, (select auth.uid()))
    else false
  end and not private.is_block_between(owner, (select auth.uid()))
$$;

create policy "members see the presence that is shown to them" on public.user_status for select to authenticated
  using (private.is_shown(status_visibility, user_id));
