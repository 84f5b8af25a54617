-- Ties between members (follows, blocks), who sees who is online, and what staff forbid a member.

/* Blocks --------------------------------------------------------------------------------------------------- */

create table public.blocked_users (
  id uuid primary key default gen_random_uuid(),
  blocker_id uuid not null references public.users (id) on delete cascade,
  blocked_id uuid not null references public.users (id) on delete cascade,
  created_at timestamptz not null default now(),
  unique (blocker_id, blocked_id)
);
create index blocked_users_blocked_id_idx on public.blocked_users (blocked_id);
alter table public.blocked_users enable row level security;
revoke all on public.blocked_users from anon, authenticated;
grant select, insert, delete on public.blocked_users to authenticated;
create policy "members read whom they blocked" on public.blocked_users for select to authenticated
  using (blocker_id = (select auth.uid()));
create policy "members block for themselves" on public.blocked_users for insert to authenticated
  with check (blocker_id = (select auth.uid()));
create policy "members take back their blocks" on public.blocked_users for delete to authenticated
  using (blocker_id = (select auth.uid()));

-- Did `blocker` block `blocked`? Reads past row-level security, so any policy may ask without recursion.
create function private.is_blocked(blocked uuid, blocker uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.blocked_users b where b.blocker_id = blocker and b.blocked_id = blocked)
$$;

/* Follows -------------------------------------------------------------------------------------------------- */

create table public.follows (
  id uuid primary key default gen_random_uuid(),
  follower_id uuid not null references public.users (id) on delete cascade,
  following_id uuid not null references public.users (id) on delete cascade,
  created_at timestamptz not null default now(),
  unique (follower_id, following_id)
);
create index follows_following_id_idx on public.follows (following_id);
alter table public.follows enable row level security;
revoke all on public.follows from anon, authenticated;
grant select, insert, delete on public.follows to authenticated;
create policy "members see who follows whom" on public.follows for select to authenticated using (true);
create policy "members follow whoever has not blocked them" on public.follows for insert to authenticated
  with check (follower_id = (select auth.uid()) and not private.is_blocked(follower_id, following_id));
create policy "members take back their follows" on public.follows for delete to authenticated
  using (follower_id = (select auth.uid()));

/* Who sees who is online ----------------------------------------------------------------------------------- */

-- The contacts of a member: whom they follow, and to whom they have written. Anybody can write to them.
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
  end
$$;

create policy "members see the presence that is shown to them" on public.user_status for select to authenticated
  using (private.is_shown(status_visibility, user_id));

/* Restrictions --------------------------------------------------------------------------------------------- */

create table public.user_restrictions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  restricted_feature text not null
    check (restricted_feature in ('posts', 'comments', 'messages', 'reels', 'reel_comments', 'all')),
  reason text,
  restricted_by uuid default auth.uid() references public.users (id) on delete set null,
  is_active boolean not null default true,
  expires_at timestamptz,
  restricted_at timestamptz not null default now()
);
create index user_restrictions_user_id_idx on public.user_restrictions (user_id, is_active);
create index user_restrictions_restricted_by_idx on public.user_restrictions (restricted_by);
create index user_restrictions_restricted_at_idx on public.user_restrictions (restricted_at desc);
alter table public.user_restrictions enable row level security;
revoke all on public.user_restrictions from anon, authenticated;
grant select on public.user_restrictions to authenticated;
grant insert (user_id, restricted_feature, reason, restricted_by, is_active, expires_at) on public.user_restrictions
  to authenticated;
-- Not whom it restricts: staff could move one from themselves to somebody else.
grant update (reason, is_active, expires_at) on public.user_restrictions to authenticated;
create policy "members read their own restrictions, staff all" on public.user_restrictions
  for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));
create policy "staff restrict members of a lower role" on public.user_restrictions for insert to authenticated
  with check (restricted_by = (select auth.uid()) and private.outranks(user_id));
create policy "staff change restrictions of members of a lower role" on public.user_restrictions
  for update to authenticated
  using ((select private.is_staff())) with check (private.outranks(user_id));

-- True for a banned member, and while a restriction on the feature or on everything is in force.
create function private.is_restricted(member uuid, feature text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.users where id = member and banned_at is not null)
    or exists (
      select from public.user_restrictions
      where user_id = member and is_active and restricted_feature in (feature, 'all')
        and (expires_at is null or expires_at > now())
    )
$$;

create table public.ban_appeals (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  -- Empty for a ban, which is no restriction row.
  restriction_id uuid references public.user_restrictions (id) on delete set null,
  appeal_type text not null check (appeal_type in ('full_ban', 'feature_restriction')),
  restricted_feature text
    check (restricted_feature in ('posts', 'comments', 'messages', 'reels', 'reel_comments', 'all')),
  reason text not null check (trim(reason) <> '' and length(reason) <= 5000),
  status text not null default 'pending' check (status in ('pending', 'under_review', 'approved', 'rejected')),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  admin_response text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index ban_appeals_user_id_idx on public.ban_appeals (user_id);
create index ban_appeals_restriction_id_idx on public.ban_appeals (restriction_id);
create index ban_appeals_reviewed_by_idx on public.ban_appeals (reviewed_by);
create index ban_appeals_created_at_idx on public.ban_appeals (created_at desc);
create trigger touch before update on public.ban_appeals
  for each row execute function private.touch_updated_at();
alter table public.ban_appeals enable row level security;
revoke all on public.ban_appeals from anon, authenticated;
grant select on public.ban_appeals to authenticated;
grant insert (user_id, restriction_id, appeal_type, restricted_feature, reason, status) on public.ban_appeals
  to authenticated;
grant update (status, reviewed_by, reviewed_at, admin_response) on public.ban_appeals to authenticated;
create policy "members read their own appeals, staff all" on public.ban_appeals for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));
create policy "members appeal for themselves, banned or not" on public.ban_appeals for insert to authenticated
  with check (
    user_id = (select auth.uid()) and status = 'pending'
    and (restriction_id is null or restriction_id in (select id from public.user_restrictions r
      where r.user_id = (select auth.uid())))
  );
create policy "staff decide appeals of members of a lower role" on public.ban_appeals for update to authenticated
  using ((select private.is_staff())) with check (private.outranks(user_id));
