-- Who finds whom: by name, username, number or face.

/* How often ------------------------------------------------------------------------------------------------ */

-- How often a member asked for something in their present hour.
drop table private.face_requests;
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
revoke execute on function private.count_request from public, anon, authenticated;

-- Counts a request to look at a face, and tells whether the member may make it. Admins may describe all faces anew.
create or replace function public.count_face_request(member uuid) returns boolean
language sql security definer set search_path = '' as $$
  select private.has_confirmed_email(member) and (private.count_request(member, 'face') <= 60 or private.rank_of(member) >= 3)
$$;

/* Who sees a couple ---------------------------------------------------------------------------------------- */

-- Whether `member` shows their relationship to `viewer`. Whoever looks has to have proven a number themselves where it
-- is shown to "verified" members only.
create or replace function private.shows_relationship(member uuid, viewer uuid) returns boolean
language sql stable set search_path = '' as $$
  select coalesce((
    select private.may_see(c.relationship_shown_to, private.has_proven_number(viewer))
    from private.choices c where c.member = shows_relationship.member
  ), false) and not private.is_block_between(member, viewer)
$$;

-- Confirmed partners whom `searcher` may find by their face: those who let themselves be found, of couples that
-- `private.shows_couple` shows. The rule is written out here, as it is asked of every couple at once: a test holds the
-- two together. The face is missing until it was described by the present kind of provider from the present photo.
create or replace function private.findable_faces(searcher uuid)
returns table (
  relationship_id uuid, partner_name text, partner_phone text, partner_user_id uuid, relationship_type text,
  relationship_status text, user_id uuid, user_name text, user_phone text, face_photo_url text, face_service_id text
)
language sql stable as $$
  select r.id, coalesce(partner.full_name, r.partner_name), null::text, r.partner_user_id, r.type, r.status,
    r.user_id, owner.full_name, null::text, r.partner_face_photo, face.face_service_id
  from public.relationships r
    cross join (select private.has_proven_number(searcher) as has_number) me
    join public.users owner on owner.id = r.user_id
    join private.choices registrant_choice on registrant_choice.member = r.user_id
    left join public.users partner on partner.id = r.partner_user_id
    left join private.choices partner_choice on partner_choice.member = r.partner_user_id
    left join public.face_embeddings face on face.relationship_id = r.id and face.face_photo_url = r.partner_face_photo
      and face.face_service_type = (select provider_type from public.face_matching_providers where is_active)
  where r.status = 'verified' and r.partner_face_photo <> '' and private.is_confirmed(r) and (
    searcher in (r.user_id, r.partner_user_id)
    or private.may_see(registrant_choice.relationship_shown_to, me.has_number)
      and (partner.id is null or private.may_see(partner_choice.relationship_shown_to, me.has_number))
      and coalesce(partner_choice.found_by_search, registrant_choice.found_by_search)
      and not exists (select from public.blocked_users
        where blocked_id = searcher and blocker_id in (r.user_id, r.partner_user_id)
          or blocker_id = searcher and blocked_id in (r.user_id, r.partner_user_id))
  )
$$;

-- Whether `member` may have these faces compared: those that they had looked at themselves or registered. What the
-- provider calls the face of somebody else's partner can be short enough to be guessed.
create function public.may_compare_faces(member uuid, faces text[]) returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (
    select from public.face_embeddings face join public.relationships r on r.id = face.relationship_id
    where face.face_service_id = any (faces) and r.user_id <> member
  )
$$;
create index face_embeddings_face_service_id_idx on public.face_embeddings using hash (face_service_id);
revoke execute on function public.may_compare_faces from public, anon, authenticated;
grant execute on function public.may_compare_faces to service_role;

/* By name, username or number ------------------------------------------------------------------------------ */

-- Takes a canonical phone number, or part of a name or username, with or without the "@" before it. Answers members
-- first, each with the relationship to show, then confirmed partners without an account (no id), each with who named
-- them. A number is answered only to whoever typed all of it: parts would let it be guessed digit by digit. And nobody
-- types 120 numbers in an hour: whoever asks for more is trying them out. E-mail addresses are their owner's alone.
create or replace function public.search_users(search_query text)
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
  query text := ltrim(lower(btrim(left(search_query, 200))), '@');
  number text := case when query ~ '^\+[0-9]{10,15}$' then query end;
  -- Anybody can type a number into their profile. Once it is proven, it finds its owner alone.
  owner uuid := (select member from private.proven_numbers where phone_number = number);
  literal text := regexp_replace(query, '([\\%_])', '\\\1', 'g');
  at_start text := literal || '%';
  -- One or two letters match only where a word begins: anywhere else they match nearly everybody.
  plain text := private.plain_name(literal);
  inside text := case when length(query) < 3 then '% ' else '%' end || literal || '%';
  plain_inside text := private.plain_name(inside);
begin
  if query = '' then return; end if;
  if not private.has_confirmed_email(me) then
    perform private.refuse('Please confirm your email address first.');
  elsif number is not null and private.count_request(me, 'number') > 120 then
    raise exception 'You have searched for very many numbers. Please try again in an hour.' using errcode = '22023';
  end if;

  return query with
  beginning as materialized (
    (select u.id, 1 as place from public.users u
      where u.phone_number = number and u.id <> all (blocked) and u.id = coalesce(owner, u.id)
        and (select found_by_search and shows_phone from private.choices where member = u.id)
      order by u.created_at limit at_most)
    union all
    (select u.id, 2 from public.users u
      where private.plain_name(u.full_name) like plain || '%' and u.id <> all (blocked)
        and (select found_by_search from private.choices where member = u.id)
      order by private.plain_name(u.full_name) using operator(pg_catalog.~<~) limit at_most)
    union all
    (select u.id, 3 from public.users u
      where lower(u.username) like at_start and u.id <> all (blocked)
        and (select found_by_search from private.choices where member = u.id)
      order by lower(u.username) using operator(pg_catalog.~<~) limit at_most)
  ),
  anywhere as (
    select u.id, 4 as place from public.users u
    where (private.plain_name(u.full_name) like plain_inside or u.username ilike inside) and u.id <> all (blocked)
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
    select distinct on (hit.partner_phone) hit.partner_name, hit.partner_face_photo, hit.type, hit.status, hit.user_id,
      case when hit.partner_phone = number then number end as partner_phone
    from (
      select r.* from public.relationships r
      where r.partner_user_id is null and r.status = 'verified'
        and (private.plain_name(' ' || r.partner_name) like plain_inside or r.partner_phone = number)
        and private.is_confirmed(r)
        and (r.user_id = me or private.shows_couple(r, me)
          and (select found_by_search from private.choices where member = r.user_id))
      limit at_most * 2
    ) hit
    order by hit.partner_phone, hit.verified_date
    limit at_most
  ) listed join public.users registrant on registrant.id = listed.user_id;
end $$;
