-- Two questions that every area asks before one member reaches another: is there a block between the two, and may the
-- member act at all?

-- True when either of the two blocked the other.
create function private.is_block_between(one uuid, other uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.blocked_users
    where (blocker_id, blocked_id) in ((one, other), (other, one)))
$$;

-- A mailed link was opened. Who never did could be anybody, many times over.
create function private.has_confirmed_email(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.profiles where id = member and is_verified)
$$;

-- True for a banned member, for one whose address isn't confirmed, and while a restriction on the feature or on
-- everything is in force. `all` asks for the last alone.
create or replace function private.is_restricted(member uuid, feature text) returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.has_confirmed_email(member)
    or exists (select from public.users where id = member and banned_at is not null)
    or exists (
      select from public.user_restrictions
      where user_id = member and is_active and restricted_feature in (feature, 'all')
        and (expires_at is null or expires_at > now())
    )
$$;

-- For procedures through which the caller reaches others: raises the reason why they may not.
create function private.refuse_unless_active(feature text default 'all') returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if not exists (select from public.users where id = me) then
    perform private.refuse('Please sign in first.');
  elsif exists (select from public.users where id = me and banned_at is not null) then
    perform private.refuse('Your account is banned.');
  elsif not private.has_confirmed_email(me) then
    perform private.refuse('Please confirm your email address first.');
  elsif private.is_restricted(me, feature) then
    perform private.refuse('You are restricted from this.');
  end if;
end $$;

-- For procedures that reach one member. Doesn't tell which of the two blocked the other.
create function private.refuse_if_blocked(other uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if private.is_block_between((select auth.uid()), other) then
    perform private.refuse('You can''t reach this member.');
  end if;
end $$;
