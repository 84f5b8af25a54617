-- Who finds whom, and who sees with whom somebody is together.
--
-- Nobody is named before they agreed, and a couple only as both partners chose: `private.shows_couple` is the one rule
-- for everybody who isn't part of it. The search by a photo of a face follows the same choices and has a file of its
-- own.

/* What members chose --------------------------------------------------------------------------------------- */

-- On their privacy screen. A missing choice counts as that screen's default.
create view private.choices as
  select user_id as member,
    coalesce(lower(privacy_settings ->> 'searchVisibility'), '') <> 'false' as found_by_search,
    coalesce(lower(privacy_settings ->> 'allowSearchByPhone'), '') <> 'false' as shows_phone,
    coalesce(privacy_settings ->> 'profileVisibility', 'public') as relationship_shown_to
  from public.user_settings;

-- Whoever isn't found by their number can still be registered with it. They are asked, and the registrant learns who
-- they are once they agree.
create function private.is_found_by_number(member uuid) returns boolean
language sql stable set search_path = '' as $$
  select coalesce((select c.found_by_search and c.shows_phone from private.choices c
    where c.member = is_found_by_number.member), false)
$$;
revoke execute on function private.is_found_by_number from public, anon, authenticated;

/* Who may see a couple ------------------------------------------------------------------------------------- */

-- Whether the one who looks may see a relationship, by its owner's choice.
create function private.may_see(shown_to text, has_proven_phone boolean) returns boolean
language sql immutable as $$
  select shown_to <> 'private' and (shown_to <> 'verified-only' or has_proven_phone)
$$;
comment on function private.may_see is
  'function_search_path_mutable: merged into queries; calls built-in functions only.';

-- Whether `member` shows their relationship to `viewer`. Whoever looks has to have proven a number themselves where it
-- is shown to "verified" members only.
create function private.shows_relationship(member uuid, viewer uuid) returns boolean
language sql stable set search_path = '' as $$
  select coalesce((
    select private.may_see(c.relationship_shown_to, private.has_proven_number(viewer))
    from private.choices c where c.member = shows_relationship.member
  ), false) and not private.is_block_between(member, viewer)
$$;

-- Both partners have to show it.
create function private.shows_couple(one public.relationships, viewer uuid) returns boolean
language sql stable set search_path = '' as $$
  select private.shows_relationship(one.user_id, viewer)
    and (one.partner_user_id is null or private.shows_relationship(one.partner_user_id, viewer))
$$;

-- What `viewer` learns of a member's relationship, of several the confirmed one. Of one that waits for the partner, no
-- more than that. Status "private" says neither whether there is one nor who hides it. Whoever was registered reads
-- their own name in it, not what the other typed.
create function private.relationship_as_seen(member uuid, viewer uuid)
returns table (
  id uuid, user_id uuid, partner_user_id uuid, partner_name text, type text, status text,
  start_date timestamptz, verified_date timestamptz
)
language plpgsql stable set search_path = '' as $$
#variable_conflict use_column
declare
  shown public.relationships;
  confirmed boolean;
  partners_name text;
begin
  select r.* into shown from public.relationships r
  where r.user_id = relationship_as_seen.member and r.status <> 'ended'
  order by private.is_confirmed(r) desc, r.status desc, r.created_at limit 1;
  confirmed := coalesce(private.is_confirmed(shown), false);

  if viewer = member or viewer = shown.partner_user_id then
    if shown.id is null then return; end if;
  elsif not private.shows_relationship(member, viewer)
    or confirmed and not private.shows_couple(shown, viewer) then
    return query select null::uuid, member, null::uuid, null::text, null::text, 'private',
      null::timestamptz, null::timestamptz;
    return;
  elsif shown.id is null then
    return;
  elsif not confirmed then
    return query select null::uuid, member, null::uuid, null::text, null::text, 'pending',
      null::timestamptz, null::timestamptz;
    return;
  end if;

  select full_name into partners_name from public.users where id = shown.partner_user_id
    and (confirmed or id = viewer);
  return query select shown.id, shown.user_id, shown.partner_user_id, coalesce(partners_name, shown.partner_name),
    shown.type, case when confirmed then 'verified' else 'pending' end, shown.start_date,
    case when confirmed then shown.verified_date end;
end $$;

revoke execute on function private.shows_relationship, private.shows_couple, private.relationship_as_seen
from public, anon, authenticated;

-- For a member's profile. Whoever was blocked finds nothing there.
create function public.get_member_relationship(member uuid)
returns table (
  id uuid, user_id uuid, partner_user_id uuid, partner_name text, type text, status text,
  start_date timestamptz, verified_date timestamptz
)
language sql stable security definer set search_path = '' as $$
  select seen.* from private.relationship_as_seen(get_member_relationship.member, (select auth.uid())) seen
  where exists (select from public.users where id = get_member_relationship.member)
    and not private.is_blocked((select auth.uid()), get_member_relationship.member)
$$;
revoke execute on function public.get_member_relationship from public, anon;
grant execute on function public.get_member_relationship to authenticated;

/* By name, username or number ------------------------------------------------------------------------------ */

-- How often a member asked for something in their present hour.
create table private.hourly_requests (
  member uuid not null references public.users (id) on delete cascade,
  kind text not null,
  since timestamptz not null default now(),
  requests int not null default 1,
  primary key (member, kind)
);

-- Counts a request and answers the present hour's number of them.
create function private.count_request(member uuid, kind text) returns int
language sql security definer set search_path = '' as $$
  insert into private.hourly_requests as counted (member, kind) values (count_request.member, count_request.kind)
  on conflict on constraint hourly_requests_pkey do update set
    requests = case when counted.since > now() - interval '1 hour' then counted.requests + 1 else 1 end,
    since = case when counted.since > now() - interval '1 hour' then counted.since else now() end
  returning requests
$$;

-- Nobody types 120 numbers in an hour: whoever asks about more is trying them out.
create function private.refuse_more_numbers(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if private.count_request(member, 'number') > 120 then
    raise exception 'You have searched for very many numbers. Please try again in an hour.' using errcode = '22023';
  end if;
end $$;

revoke execute on function private.count_request, private.refuse_more_numbers from public, anon, authenticated;

-- Takes a canonical phone number, words of a name, or part of a username, with or without the "@" before it. Answers members
-- first, each with the relationship to show, then confirmed partners without an account (no id), each with who named
-- them. A number is answered only to whoever typed all of it: parts would let it be guessed digit by digit.
-- E-mail addresses are their owner's alone.
create function public.search_users(search_query text)
returns table (
  id uuid, full_name text, username text, email text, phone_number text, profile_picture text, role text,
  phone_verified boolean, email_verified boolean, id_verified boolean,
  relationship_type text, relationship_status text, partner_name text, partner_phone text, partner_user_id uuid
)
language plpgsql volatile security definer set search_path = ''
-- The plan depends on the text: a rare name wants another index than a common one.
set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
declare
  at_most constant int := 20;
  me uuid := (select auth.uid());
  blocked uuid[] := array(select case blocker_id when me then blocked_id else blocker_id end
    from public.blocked_users where me in (blocker_id, blocked_id));
  query text := ltrim(regexp_replace(lower(btrim(left(search_query, 200))), '\s+', ' ', 'g'), '@');
  number text := case when query ~ '^\+[0-9]{10,15}$' then query end;
  -- Anybody can type a number into their profile. Once it is proven, it finds its owner alone.
  owner uuid := (select member from private.proven_numbers where phone_number = number);
  literal text := regexp_replace(query, '([\\%_])', '\\\1', 'g');
  at_start text := literal || '%';
  plain text := private.plain_name(literal);
  -- One or two letters match nearly every username somewhere.
  inside text := case when length(query) > 2 then '%' || literal || '%' end;
  words text[] := private.words_to_find(query);
  -- "Li Na" asked for as "na li" must not be lost among the many whose names begin with these letters.
  whole_words text[] := case when cardinality(words) > 1
    then array(select regexp_replace(word, '^% ?(.*)%$', '% \1 %') from unnest(words) word) end;
begin
  if query = '' then return; end if;
  if not private.has_confirmed_email(me) then
    perform private.refuse('Please confirm your email address first.');
  end if;
  if number is not null then perform private.refuse_more_numbers(me); end if;

  return query with
  beginning as materialized (
    (select u.id, 1 as place from public.users u
      where u.phone_number = number and u.id <> all (blocked) and u.id = coalesce(owner, u.id)
        and (select found_by_search and shows_phone from private.choices where member = u.id)
      order by u.created_at limit at_most)
    union all
    (select u.id, 2 from public.users u
      where private.is_named(u.full_name, whole_words) and u.id <> all (blocked)
        and (select found_by_search from private.choices where member = u.id)
      limit at_most)
    union all
    (select u.id, 3 from public.users u
      where private.plain_name(u.full_name) like plain || '%' and u.id <> all (blocked)
        and (select found_by_search from private.choices where member = u.id)
      order by private.plain_name(u.full_name) using operator(pg_catalog.~<~) limit at_most)
    union all
    (select u.id, 4 from public.users u
      where lower(u.username) like at_start and u.id <> all (blocked)
        and (select found_by_search from private.choices where member = u.id)
      order by lower(u.username) using operator(pg_catalog.~<~) limit at_most)
  ),
  anywhere as (
    select u.id, 5 as place from public.users u
    where (private.is_named(u.full_name, words) or u.username ilike inside) and u.id <> all (blocked)
      and (select found_by_search from private.choices where member = u.id)
    limit case when (select count(distinct id) from beginning) < at_most then at_most * 2 else 0 end
  ),
  found as (
    select u.*, hit.place
    from (
      select id, min(place) as place from (table beginning union all table anywhere) hits group by id
    ) hit join public.users u on u.id = hit.id
    order by hit.place, lower(u.full_name), u.id limit at_most
  )
  select u.id, u.full_name, u.username, case when u.id = me then u.email end,
    case when u.id = me or u.place = 1 then u.phone_number end,
    u.profile_picture, u.role, u.phone_verified, u.email_verified, u.id_verified,
    r.type, r.status, r.partner_name, null::text, r.partner_user_id
  from found u left join lateral private.relationship_as_seen(u.id, me) r on true
  order by u.place, lower(u.full_name), u.id;

  return query
  select null::uuid, listed.partner_name, null::text, null::text, listed.partner_phone, listed.partner_face_photo,
    null::text, false, false, false,
    listed.type, listed.status, registrant.full_name, null::text, registrant.id
  from (
    -- Several members may have named the same person. One or two letters match thousands, so the first that are found
    -- do.
    select distinct on (coalesce(hit.partner_phone, hit.id::text)) hit.partner_name, hit.partner_face_photo, hit.type, hit.status, hit.user_id,
      case when hit.partner_phone = number then number end as partner_phone
    from (
      select r.* from public.relationships r
      where r.partner_user_id is null and r.status = 'verified'
        and (private.is_named(r.partner_name, words) or r.partner_phone = number)
        and private.is_confirmed(r)
        and (r.user_id = me or private.shows_couple(r, me)
          and (select found_by_search from private.choices where member = r.user_id))
      limit at_most * 2
    ) hit
    order by coalesce(hit.partner_phone, hit.id::text), hit.verified_date
    limit at_most
  ) listed join public.users registrant on registrant.id = listed.user_id;
end $$;
revoke execute on function public.search_users from public, anon;
grant execute on function public.search_users to authenticated;

-- For staff: relationships whose partner has this name, or a number that contains the text, newest first, behind the
-- last one that was read.
create function public.find_relationships(search text, at_most int, only_status text default null,
  last_created_at timestamptz default null, last_id uuid default null) returns setof public.relationships
language plpgsql stable security definer set search_path = ''
-- The plan depends on the text: a rare one is looked up, a common one found on the way through the newest.
set plan_cache_mode = force_custom_plan as $$
declare
  typed text := left(search, 200);
  words text[] := private.words_to_find(typed);
  number_inside text := case when typed ~ '^\s*\+?[\d\s().-]*\d[\d\s().-]*$'
    then '%' || regexp_replace(typed, '[\s().-]', '', 'g') || '%' end;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can list relationships.');
  return query
  select r.* from public.relationships r
  where (last_created_at is null or (r.created_at, r.id) < (last_created_at, last_id))
    and (only_status is null or r.status = only_status)
    and (private.is_named(r.partner_name, words) or r.partner_phone like number_inside)
  order by r.created_at desc, r.id desc limit least(at_most, 100);
end $$;
revoke execute on function public.find_relationships from public, anon;
grant execute on function public.find_relationships to authenticated;
