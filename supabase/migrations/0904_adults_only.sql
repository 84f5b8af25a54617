-- Who may date whom, said once, and lists that go by it. Minors, also those whose date of birth was entered after their
-- dating profile, neither meet anybody in dating nor are met there, and an unmatch parts the two for good.

create function private.may_open_dating_profile(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.dating_profiles p join public.users u on u.id = p.user_id
    where p.user_id = member and u.banned_at is null and not p.admin_suspended
      and private.is_open_to(p, (select auth.uid())))
    and not private.is_minor(member) and not private.is_minor((select auth.uid()))
    and not private.is_block_between((select auth.uid()), member)
    and not exists (select from public.dating_matches where is_unmatched
      and user1_id = least(member, (select auth.uid())) and user2_id = greatest(member, (select auth.uid())))
$$;
revoke execute on function private.may_open_dating_profile from public, anon;
grant execute on function private.may_open_dating_profile to authenticated, service_role;

create or replace function public.get_dating_profile(member uuid default auth.uid()) returns jsonb
language sql stable security definer set search_path = '' as $$
  select private.shown_dating_profile(p)
    || case when p.user_id = (select auth.uid()) then to_jsonb(p) else '{}' end
  from public.dating_profiles p
  where p.user_id = member
    and (p.user_id = (select auth.uid()) or (select private.is_admin()) or private.may_open_dating_profile(member))
$$;

create or replace function private.refuse_unless_dating(other uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  perform private.refuse_unless_active();
  if me = other then
    raise exception 'This is you.' using errcode = '22023';
  elsif exists (select from public.dating_profiles where user_id = me and admin_suspended) then
    perform private.refuse('Your dating profile is suspended.');
  elsif private.is_minor(me) or not exists (select from public.dating_profiles where user_id = me and age >= 18) then
    perform private.refuse('Please complete your dating profile with your age first.');
  elsif not private.may_open_dating_profile(other) then
    perform private.refuse('This member isn''t available.');
  end if;
end $$;

create or replace view public.received_dating_likes with (security_invoker) as
select id, is_super_like, created_at, private.dating_identity(liker_id) as liker
from public.dating_likes
where liked_id = (select auth.uid()) and private.may_open_dating_profile(liker_id);

create or replace function private.guard_dating_profile() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    select (jsonb_populate_record(new, decisions)).* into new
    from (select coalesce((select decisions from private.dating_sanctions where user_id = new.user_id), '{}') as decisions) kept;
  end if;
  -- Staff can still decide about the profile of somebody who turned out to be a minor.
  if new.age < 18 or (tg_op = 'INSERT' or new.user_id = (select auth.uid())) and private.is_minor(new.user_id) then
    raise exception 'You must be at least 18 years old to use dating.' using errcode = '22023';
  end if;
  if new.admin_suspended and new.is_active then
    if tg_op = 'UPDATE' and not old.is_active then
      perform private.refuse('Your dating profile is suspended.');
    end if;
    new.is_active := false;
  end if;
  -- The point belongs to the city that was stored with it.
  if tg_op = 'UPDATE' and new.location_city is distinct from old.location_city
    and (new.location_latitude, new.location_longitude) is not distinct from (old.location_latitude, old.location_longitude) then
    new.location_latitude := null;
    new.location_longitude := null;
  end if;
  return new;
end $$;

create or replace function private.refuse_suspended_dater() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.dating_profiles where user_id = (select auth.uid()) and admin_suspended) then
    perform private.refuse('Your dating profile is suspended.');
  elsif private.is_minor(new.from_user_id) or private.is_minor(new.to_user_id) then
    perform private.refuse('Dating is for adults.');
  end if;
  return new;
end $$;

/* Where members live --------------------------------------------------------------------------------------- */

-- Admins look after profiles without learning it. Members read their own through `get_dating_profile`.
do $$
begin
  revoke select on public.dating_profiles from authenticated;
  execute (
    select format('grant select (%s) on public.dating_profiles to authenticated', string_agg(quote_ident(attname), ', '))
    from pg_attribute
    where attrelid = 'public.dating_profiles'::regclass and attnum > 0 and not attisdropped
      and attname !~ '_(latitude|longitude)$');
end $$;

create or replace function public.moderate_dating_profile(profile uuid, decision text, reason text default null)
returns public.dating_profiles
language plpgsql security definer set search_path = '' as $$
declare
  one public.dating_profiles;
  why text := coalesce(nullif(btrim(reason), ''), 'No reason provided');
  me uuid := (select auth.uid());
begin
  select * into one from public.dating_profiles where id = profile for update;
  if not private.is_admin() or one.id is not null and not private.outranks(one.user_id) then
    perform private.refuse('You can only do this to members of a lower role.');
  elsif one.id is null then
    raise exception 'This dating profile no longer exists.' using errcode = '22023';
  end if;
  case decision
    when 'suspend' then
      update public.dating_profiles set is_active = false, admin_suspended = true, admin_suspended_at = now(),
        admin_suspended_by = me, admin_suspended_reason = why where id = profile returning * into one;
    when 'unsuspend' then
      update public.dating_profiles set is_active = true, admin_suspended = false, admin_suspended_at = null,
        admin_suspended_by = null, admin_suspended_reason = null where id = profile returning * into one;
    when 'limit' then
      update public.dating_profiles set admin_limited = true, admin_limited_at = now(),
        admin_limited_by = me, admin_limited_reason = why where id = profile returning * into one;
    when 'unlimit' then
      update public.dating_profiles set admin_limited = false, admin_limited_at = null,
        admin_limited_by = null, admin_limited_reason = null where id = profile returning * into one;
    else
      raise exception 'There is no such decision: %', decision using errcode = '22023';
  end case;

  delete from private.dating_sanctions where user_id = one.user_id;
  if one.admin_suspended or one.admin_limited then
    insert into private.dating_sanctions (user_id, decisions)
    select one.user_id, jsonb_object_agg(key, value) from jsonb_each(to_jsonb(one)) where key like 'admin\_%';
  end if;
  one.location_latitude := null;
  one.location_longitude := null;
  one.near_latitude := null;
  one.near_longitude := null;
  return one;
end $$;

/* Staff's lists -------------------------------------------------------------------------------------------- */

-- The newest matches or likes of members whose name contains the text.
create function public.find_dating_pairs(kind text, search text, at_most int default 100) returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  inside text := '%' || regexp_replace(private.plain_name(btrim(left(search, 200))), '([\\%_])', '\\\1', 'g') || '%';
  side constant text := $query$
    (select p.id, p.%2$I as moment from public.%1$I p join public.users u on u.id = p.%3$I
    where (private.plain_name(u.full_name) like $1 or u.full_name = '' and 'unknown' like $1) and %4$s
    order by p.%2$I desc limit $2)
  $query$;
  sides text;
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can list matches and likes.');
  sides := case kind
    when 'matches' then format(side, 'dating_matches', 'matched_at', 'user1_id', 'not p.is_unmatched')
      || 'union' || format(side, 'dating_matches', 'matched_at', 'user2_id', 'not p.is_unmatched')
    when 'likes' then format(side, 'dating_likes', 'created_at', 'liker_id', 'true')
      || 'union' || format(side, 'dating_likes', 'created_at', 'liked_id', 'true')
  end;
  return query execute 'select id from (' || sides || ') found order by moment desc limit $2'
    using inside, least(at_most, 100);
end $$;
revoke execute on function public.find_dating_pairs from public, anon;
grant execute on function public.find_dating_pairs to authenticated, service_role;
