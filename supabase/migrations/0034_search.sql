-- Searching the registry, and the relationship on a member's profile: both as the people shown have chosen.

-- For names that begin with the text. The trigram indexes of `users` find it anywhere else.
create index users_full_name_start_idx on public.users (private.plain_name(full_name) text_pattern_ops);
create index users_username_start_idx on public.users (lower(username) text_pattern_ops);

-- Whether the one who looks may see a relationship, by its owner's choice.
create function private.may_see(shown_to text, has_proven_phone boolean) returns boolean
language sql immutable as $$
  select shown_to <> 'private' and (shown_to <> 'verified-only' or has_proven_phone)
$$;

-- The relationship that search and profile show of a member: a verified one before a pending one.
create function public.get_member_relationship(member uuid)
returns table (
  id uuid, user_id uuid, partner_user_id uuid, partner_name text, type text, status text,
  start_date timestamptz, verified_date timestamptz
)
language sql stable security definer set search_path = '' as $$
  select r.id, r.user_id, r.partner_user_id, r.partner_name, r.type, r.status, r.start_date, r.verified_date
  from public.relationships r
    join private.choices c on c.member = r.user_id
    join public.users me on me.id = (select auth.uid())
  where r.user_id = get_member_relationship.member and r.status <> 'ended' and (r.user_id = me.id
    or private.may_see(c.relationship_shown_to, me.phone_verified) and not private.is_blocked(me.id, r.user_id))
  order by r.status desc, r.created_at limit 1
$$;

-- Takes a canonical phone number, or part of a name, username or phone number. Answers members first, each with the
-- relationship to show, then people who were named as partners and have no account (no id), each with who named them.
-- E-mail addresses are shown to nobody but their owner.
create function public.search_users(search_query text)
returns table (
  id uuid, full_name text, username text, email text, phone_number text, profile_picture text, role text,
  phone_verified boolean, email_verified boolean, id_verified boolean,
  relationship_type text, relationship_status text, partner_name text, partner_phone text, partner_user_id uuid
)
language plpgsql stable security definer set search_path = ''
-- The plan depends on the text: a rare name wants another index than a common one.
set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
declare
  at_most constant int := 20;
  me uuid := (select auth.uid());
  has_proven_phone boolean := (select phone_verified from public.users where id = me);
  blocked_by uuid[] := array(select blocker_id from public.blocked_users where blocked_id = me);
  query text := lower(btrim(left(search_query, 200)));
  literal text := regexp_replace(query, '([\\%_])', '\\\1', 'g');
  at_start text := literal || '%';
  -- One or two letters match only where a word begins: anywhere else they match nearly everybody.
  plain text := private.plain_name(literal);
  inside text := case when length(query) < 3 then '% ' else '%' end || literal || '%';
  plain_inside text := private.plain_name(inside);
begin
  if query = '' then return; end if;

  return query with
  beginning as materialized (
    (select u.id, 1 as place from public.users u
      where u.phone_number = query and u.id <> all (blocked_by)
        and (select found_by_search and shows_phone from private.choices where member = u.id)
      order by u.phone_verified desc limit at_most)
    union all
    (select u.id, 2 from public.users u
      where private.plain_name(u.full_name) like plain || '%' and u.id <> all (blocked_by)
        and (select found_by_search from private.choices where member = u.id)
      order by private.plain_name(u.full_name) using operator(pg_catalog.~<~) limit at_most)
    union all
    (select u.id, 3 from public.users u
      where lower(u.username) like at_start and u.id <> all (blocked_by)
        and (select found_by_search from private.choices where member = u.id)
      order by lower(u.username) using operator(pg_catalog.~<~) limit at_most)
  ),
  anywhere as (
    select u.id, 4 as place from public.users u
    where (private.plain_name(u.full_name) like plain_inside or u.username ilike inside) and u.id <> all (blocked_by)
      and (select found_by_search from private.choices where member = u.id)
    limit case when (select count(distinct id) from beginning) < at_most then at_most * 2 else 0 end
  ),
  found as (
    select u.*, c.shows_phone, c.relationship_shown_to, hit.place
    from (
      select id, min(place) as place from (table beginning union all table anywhere) hits group by id
    ) hit join public.users u on u.id = hit.id join private.choices c on c.member = u.id
    order by hit.place, lower(u.full_name), u.id limit at_most
  )
  select u.id, u.full_name, u.username, case when u.id = me then u.email end,
    case when u.shows_phone then u.phone_number end,
    u.profile_picture, u.role, u.phone_verified, u.email_verified, u.id_verified,
    r.type, r.status, r.partner_name,
    case when r.partner_user_id is null or partner.shows_phone then r.partner_phone end, r.partner_user_id
  from found u
    left join lateral (
      select * from public.relationships
      where user_id = u.id and status <> 'ended'
        and (u.id = me or private.may_see(u.relationship_shown_to, has_proven_phone))
      order by status desc, created_at limit 1
    ) r on true
    left join private.choices partner on partner.member = r.partner_user_id
  order by u.place, lower(u.full_name), u.id;

  return query
  select null::uuid, r.partner_name, null::text, null::text, r.partner_phone, r.partner_face_photo, null::text,
    false, false, false,
    r.type, r.status, owner.full_name, case when c.shows_phone then owner.phone_number end, owner.id
  from public.relationships r
    join public.users owner on owner.id = r.user_id
    join private.choices c on c.member = r.user_id
  where r.partner_user_id is null and r.status <> 'ended'
    and (private.plain_name(' ' || r.partner_name) like plain_inside or r.partner_phone like inside)
    and (owner.id = me or c.found_by_search and private.may_see(c.relationship_shown_to, has_proven_phone)
      and owner.id <> all (blocked_by))
  limit at_most;
end $$;

revoke execute on function public.get_member_relationship, public.search_users from public, anon;
