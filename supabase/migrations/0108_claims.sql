-- Who is named in the registry, and to whom: nobody before they agreed, and a couple only as both partners chose.

/* A number belongs to whoever proved it last --------------------------------------------------------------- */

-- Numbers are given to somebody else after a while, and nobody tells us. The latest account is the likeliest owner.
update public.users u set phone_verified = false
where phone_verified and phone_number <> '' and exists (
  select from public.users later
  where later.phone_number = u.phone_number and later.phone_verified and (later.created_at, later.id) > (u.created_at, u.id)
);
create unique index users_proven_phone_key on public.users (phone_number) where phone_verified and phone_number <> '';

create function private.take_over_number() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' and old.phone_verified and old.phone_number = new.phone_number then return new; end if;
  perform pg_advisory_xact_lock(hashtextextended('owner of ' || new.phone_number, 0));
  update public.users set phone_verified = false
  where phone_number = new.phone_number and phone_verified and id <> new.id;
  return new;
end $$;
create trigger take_over_number before insert or update of phone_number, phone_verified on public.users
  for each row when (new.phone_verified and new.phone_number <> '') execute function private.take_over_number();

/* Who may see a couple ------------------------------------------------------------------------------------- */

-- Confirmed by the partner, who then has a row of their own, or by staff for somebody without an account.
create function private.is_confirmed(one public.relationships) returns boolean
language sql stable set search_path = '' as $$
  select one.status = 'verified' and case when one.partner_user_id is null
    then not exists (select from public.users where phone_number = one.partner_phone and phone_verified)
    else exists (select from public.relationships mirror
      where mirror.user_id = one.partner_user_id and mirror.partner_user_id = one.user_id and mirror.status = 'verified')
  end
$$;

create function private.shows_relationship(member uuid, viewer uuid) returns boolean
language sql stable set search_path = '' as $$
  select coalesce((
    select private.may_see(c.relationship_shown_to, (select phone_verified from public.users where id = viewer))
    from private.choices c where c.member = shows_relationship.member
  ), false) and not private.is_block_between(member, viewer)
$$;

-- The one rule for everybody who isn't part of the couple: both partners have to show it.
create function private.shows_couple(one public.relationships, viewer uuid) returns boolean
language sql stable set search_path = '' as $$
  select private.shows_relationship(one.user_id, viewer)
    and (one.partner_user_id is null or private.shows_relationship(one.partner_user_id, viewer))
$$;

-- What `viewer` learns of a member's relationship. Of one that waits for the partner, no more than that. Status
-- "private" says neither whether there is one nor who hides it.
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

  select full_name into partners_name from public.users where id = shown.partner_user_id and confirmed;
  return query select shown.id, shown.user_id, shown.partner_user_id, coalesce(partners_name, shown.partner_name),
    shown.type, shown.status, shown.start_date, shown.verified_date;
end $$;

create or replace function public.get_member_relationship(member uuid)
returns table (
  id uuid, user_id uuid, partner_user_id uuid, partner_name text, type text, status text,
  start_date timestamptz, verified_date timestamptz
)
language sql stable security definer set search_path = '' as $$
  select seen.* from private.relationship_as_seen(get_member_relationship.member, (select auth.uid())) seen
  where exists (select from public.users where id = get_member_relationship.member)
    and not private.is_blocked((select auth.uid()), get_member_relationship.member)
$$;

-- Whoever blocked somebody still finds the profile, to take the block back. Staff see whom they decide about.
create or replace function public.get_profile(member uuid)
returns table (
  id uuid, full_name text, profile_picture text, phone_verified boolean, email_verified boolean, id_verified boolean,
  post_count int, follower_count int, following_count int
)
language sql stable set search_path = '' as $$
  select u.id, u.full_name, u.profile_picture, u.phone_verified, u.email_verified, u.id_verified,
    -- Staff read more of them, but nobody's profile shows what waits for review except to its owner.
    (select count(*) from public.posts p
      where p.user_id = u.id and (p.moderation_status = 'approved' or p.user_id = (select auth.uid())))::int,
    (select count(*) from public.follows f where f.following_id = u.id)::int,
    (select count(*) from public.follows f where f.follower_id = u.id)::int
  from public.users u
  where u.id = get_profile.member
    and (not private.is_blocked((select auth.uid()), u.id) or (select private.is_staff()))
$$;

/* Searching ------------------------------------------------------------------------------------------------ */

-- Partners without an account are found by name or whole number, where staff confirmed the relationship.
drop index public.relationships_waiting_search_idx;
create index relationships_listed_name_idx on public.relationships
  using gin (private.plain_name(' ' || partner_name) extensions.gin_trgm_ops)
  where partner_user_id is null and status = 'verified';

-- Takes a canonical phone number, or part of a name or username. Answers members first, each with the relationship to
-- show, then confirmed partners without an account (no id), each with who named them. A number is answered only to
-- whoever typed all of it: parts would let it be guessed digit by digit. E-mail addresses are their owner's alone.
create or replace function public.search_users(search_query text)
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
  blocked uuid[] := array(select case blocker_id when me then blocked_id else blocker_id end
    from public.blocked_users where me in (blocker_id, blocked_id));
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
      where u.phone_number = query and u.id <> all (blocked)
        and (select found_by_search and shows_phone from private.choices where member = u.id)
        -- Anybody can type a number into their profile. Once it is proven, it finds its owner alone.
        and (u.phone_verified or not exists (
          select from public.users owner where owner.phone_number = query and owner.phone_verified))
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
  select null::uuid, listed.partner_name, null::text, null::text,
    case when listed.partner_phone = query then query end, listed.partner_face_photo, null::text,
    false, false, false,
    listed.type, listed.status, owner.full_name, null::text, owner.id
  from (
    -- Several members may have named the same person.
    select distinct on (r.partner_phone) r.* from public.relationships r
    where r.partner_user_id is null and r.status = 'verified'
      and (private.plain_name(' ' || r.partner_name) like plain_inside or r.partner_phone = query)
      and private.is_confirmed(r)
      and (r.user_id = me or private.shows_couple(r, me)
        and (select found_by_search from private.choices where member = r.user_id))
    order by r.partner_phone, r.verified_date
    limit at_most
  ) listed join public.users owner on owner.id = listed.user_id;
end $$;

-- Confirmed partners whom `searcher` may find by their face: those who let themselves be found, of couples that
-- `private.shows_couple` shows. The rule is written out here, as it is asked of every couple at once. The face is missing
-- until it was described by the present kind of provider from the present photo.
create or replace function private.findable_faces(searcher uuid)
returns table (
  relationship_id uuid, partner_name text, partner_phone text, partner_user_id uuid, relationship_type text,
  relationship_status text, user_id uuid, user_name text, user_phone text, face_photo_url text, face_service_id text
)
language sql stable as $$
  select r.id, coalesce(partner.full_name, r.partner_name), null::text, r.partner_user_id, r.type, r.status,
    r.user_id, owner.full_name, null::text, r.partner_face_photo, face.face_service_id
  from public.relationships r
    join public.users me on me.id = searcher
    join public.users owner on owner.id = r.user_id
    join private.choices registrant_choice on registrant_choice.member = r.user_id
    left join public.users partner on partner.id = r.partner_user_id
    left join private.choices partner_choice on partner_choice.member = r.partner_user_id
    left join public.face_embeddings face on face.relationship_id = r.id and face.face_photo_url = r.partner_face_photo
      and face.face_service_type = (select provider_type from public.face_matching_providers where is_active)
  where r.status = 'verified' and r.partner_face_photo <> '' and private.is_confirmed(r) and (
    me.id in (r.user_id, r.partner_user_id)
    or private.may_see(registrant_choice.relationship_shown_to, me.phone_verified)
      and (partner.id is null or private.may_see(partner_choice.relationship_shown_to, me.phone_verified))
      and coalesce(partner_choice.found_by_search, registrant_choice.found_by_search)
      and not exists (select from public.blocked_users
        where blocked_id = searcher and blocker_id in (r.user_id, r.partner_user_id)
          or blocker_id = searcher and blocked_id in (r.user_id, r.partner_user_id))
  )
$$;

/* The photo of a partner's face ---------------------------------------------------------------------------- */

-- It served to confirm the relationship, and to find the partner while it lasts.
create function private.let_go_of_face() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.partner_face_photo := null;
  return new;
end $$;
create trigger let_go_of_face before insert or update on public.relationships
  for each row when (new.status = 'ended' and new.partner_face_photo is not null)
  execute function private.let_go_of_face();

create function private.remove_face() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.face_embeddings where relationship_id = old.id;
  -- The address is the registrant's to write, so it removes only what they uploaded for this.
  insert into private.discarded_files (bucket_id, name)
  select bucket_id, name from storage.objects
  where bucket_id = 'avatars' and name = split_part(split_part(old.partner_face_photo, '/avatars/', 2), '?', 1)
    and starts_with(name, 'partner-photos/') and owner_id = old.user_id::text
    and not exists (select from public.relationships
      where user_id = old.user_id and partner_face_photo = old.partner_face_photo)
  on conflict do nothing;
  return null;
end $$;
-- Both wait for the end of the transaction: it may register the same photo again.
create constraint trigger remove_replaced_face after update on public.relationships
  deferrable initially deferred for each row
  when (old.partner_face_photo is not null and new.partner_face_photo is distinct from old.partner_face_photo)
  execute function private.remove_face();
create constraint trigger remove_face after delete on public.relationships
  deferrable initially deferred for each row
  when (old.partner_face_photo is not null) execute function private.remove_face();

/* Registering ---------------------------------------------------------------------------------------------- */

-- A number typed for a partner stays on the row. A partner chosen from the search leaves it empty: the registrant
-- doesn't learn the number by registering them.
drop function private.find_partner(text, text, text);
create function private.find_partner(canonical text) returns uuid
language sql stable set search_path = '' as $$
  select id from public.users
  where phone_number = canonical and phone_verified and id <> (select auth.uid())
    and not private.is_block_between(id, (select auth.uid()))
$$;

-- Tells the partner of `member`'s present relationship, if it is with somebody else than `new_partner`.
create or replace function private.alert_present_partner(member uuid, new_partner uuid, culprit_did text, notice text)
returns void
language plpgsql set search_path = '' as $$
declare
  present public.relationships;
begin
  select * into present from public.relationships
  where user_id = member and status <> 'ended' and partner_user_id is distinct from new_partner
    and partner_user_id <> (select auth.uid())
  order by status desc, created_at limit 1;
  if present.id is null or private.is_block_between(present.partner_user_id, (select auth.uid())) then return; end if;

  insert into public.cheating_alerts (user_id, partner_user_id, alert_type, description)
  values (present.partner_user_id, member, 'duplicate_registration',
    culprit_did || ' while already in a ' || present.status || ' relationship.');
  perform private.notify(present.partner_user_id, 'cheating_alert', 'Suspicious Activity Detected', notice,
    jsonb_build_object('relationshipId', present.id));
end $$;

-- Asks the partner. A request says the same from beginning to end: for another type there is a new one.
create function private.ask_partner(one public.relationships, relationship_type text) returns void
language plpgsql set search_path = '' as $$
declare
  registrant text := (select full_name from public.users where id = one.user_id);
begin
  if exists (select from public.relationship_requests r where from_user_id = one.user_id
    and to_user_id = one.partner_user_id and status = 'pending' and r.relationship_type = ask_partner.relationship_type) then
    return;
  end if;
  update public.relationship_requests set status = 'rejected'
  where from_user_id = one.user_id and to_user_id = one.partner_user_id and status = 'pending';
  insert into public.relationship_requests (from_user_id, from_user_name, to_user_id, relationship_type)
  values (one.user_id, registrant, one.partner_user_id, ask_partner.relationship_type);
  perform private.notify(one.partner_user_id, 'relationship_request', 'New Relationship Request',
    registrant || ' sent you a ' || ask_partner.relationship_type || ' relationship request',
    jsonb_build_object('relationshipId', one.id, 'fromUserId', one.user_id));
end $$;

-- Registering tells people, who can't all block it.
create function private.refuse_more_registrations(member uuid) returns void
language plpgsql set search_path = '' as $$
begin
  if greatest(
    (select count(*) from public.relationships where user_id = member and created_at > now() - interval '1 day'),
    (select count(*) from public.relationship_requests
      where from_user_id = member and created_at > now() - interval '1 day')
  ) >= 10 then
    raise exception 'You have registered many relationships today. Please try again tomorrow.' using errcode = '22023';
  end if;
end $$;

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own row.
create or replace function public.register_relationship(
  name text,
  phone text,
  relationship_type text,
  partner uuid default null,
  face_photo text default null,
  birth_month int default null,
  birth_year int default null,
  city text default null,
  new_id uuid default null
) returns public.relationships
language plpgsql security definer set search_path = '' as $$
declare
  me public.users;
  chosen public.users;
  canonical text := private.canonical_phone(phone);
  stored public.relationships;
  is_new boolean;
begin
  perform private.refuse_unless_active();
  select * into me from public.users where id = (select auth.uid());
  select * into chosen from public.users where id = partner;

  if canonical is null and (btrim(phone) <> '' or chosen.id is null) then
    raise exception 'Invalid phone number format. Please enter a valid phone number.' using errcode = '22023';
  elsif me.id = partner or canonical = me.phone_number and chosen.id is null then
    raise exception 'This is you. Please choose your partner.' using errcode = '22023';
  elsif chosen.id is not null then
    perform private.refuse_if_blocked(chosen.id);
    -- Compared only with a number by which anybody finds them, or hidden ones could be tried out here.
    if canonical <> chosen.phone_number and chosen.phone_number <> ''
      and (select found_by_search and shows_phone from private.choices where member = chosen.id) then
      raise exception 'Phone number mismatch: The selected user''s phone number does not match the provided phone number (%). Please verify you selected the correct person.',
        phone using errcode = '22023';
    end if;
    canonical := null;
    name := chosen.full_name;
  else
    select * into chosen from public.users where id = private.find_partner(canonical);
  end if;

  perform private.lock_members(me.id, chosen.id);
  select * into stored from public.relationships where id = new_id and user_id = me.id;
  if found then return stored; end if;

  select * into stored from public.relationships
  where user_id = me.id and status <> 'ended'
    and (partner_user_id = chosen.id or partner_user_id is null and partner_phone = canonical)
  order by partner_user_id nulls last, status desc limit 1;
  is_new := stored.id is null;

  if stored.status = 'verified' and (stored.type = relationship_type or chosen.id is null) then
    raise exception 'You are already in a verified relationship with this person.' using errcode = '22023';
  elsif stored.status = 'verified' then
    -- A couple takes the next step: the row changes when the partner agrees.
    perform private.refuse_more_registrations(me.id);
  elsif stored.type = relationship_type then
    update public.relationships set partner_name = nullif(btrim(name), ''), partner_phone = canonical,
      partner_user_id = chosen.id, partner_face_photo = face_photo, partner_date_of_birth_month = birth_month,
      partner_date_of_birth_year = birth_year, partner_city = city
    where id = stored.id returning * into stored;
  else
    perform private.refuse_more_registrations(me.id);
    update public.relationships set status = 'ended', end_date = now() where id = stored.id;
    if is_new then
      perform private.alert_present_partner(me.id, chosen.id,
        me.full_name || ' attempted to register a new relationship',
        me.full_name || ' attempted to register another relationship. Please review.');
      perform private.alert_present_partner(chosen.id, me.id,
        chosen.full_name || ' was registered in a new relationship by ' || me.full_name,
        'Someone attempted to register ' || chosen.full_name || ' in a new relationship. Please review.');
    end if;
    insert into public.relationships (id, user_id, partner_user_id, partner_name, partner_phone, type,
      partner_face_photo, partner_date_of_birth_month, partner_date_of_birth_year, partner_city)
    values (coalesce(new_id, gen_random_uuid()), me.id, chosen.id, nullif(btrim(name), ''), canonical,
      relationship_type, face_photo, birth_month, birth_year, city)
    returning * into stored;
  end if;

  if chosen.id is not null then perform private.ask_partner(stored, relationship_type); end if;
  return stored;
end $$;

/* Answering ------------------------------------------------------------------------------------------------ */

-- Verifies a row and gives the partner whom it names a row that mirrors it. The partner's own registration of the
-- same couple becomes that row; their other relationships are not touched. Each row carries the other's own name, not
-- one that somebody typed. Photo, birthday and city describe the partner of the row that holds them, so they are not
-- copied.
create or replace function private.verify_couple(relationship uuid, partner uuid, agreed_type text) returns void
language plpgsql set search_path = '' as $$
declare
  verified public.relationships;
  owner public.users;
  accepter public.users;
begin
  select * into accepter from public.users where id = partner;
  update public.relationships set status = 'verified', type = agreed_type, partner_user_id = partner,
    partner_name = accepter.full_name, partner_phone = accepter.phone_number,
    verified_date = case when status = 'verified' then verified_date else now() end
  where id = relationship returning * into verified;
  select * into owner from public.users where id = verified.user_id;

  update public.relationships set status = 'verified', type = agreed_type, verified_date = verified.verified_date,
    partner_name = owner.full_name, partner_phone = owner.phone_number,
    start_date = verified.start_date, privacy_level = verified.privacy_level
  where user_id = partner and partner_user_id = owner.id and status <> 'ended';
  if not found then
    insert into public.relationships (user_id, partner_user_id, partner_name, partner_phone, type, status,
      verified_date, start_date, privacy_level)
    values (partner, owner.id, owner.full_name, owner.phone_number, agreed_type, 'verified',
      verified.verified_date, verified.start_date, verified.privacy_level);
  end if;
end $$;

create or replace function public.accept_relationship_request(request uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  asked public.relationship_requests := private.open_request(request);
  registration uuid;
begin
  if asked.status = 'accepted' then return; end if;
  perform private.refuse_unless_active();
  perform private.refuse_if_blocked(asked.from_user_id);
  select id into registration from public.relationships
  where user_id = asked.from_user_id and partner_user_id = asked.to_user_id and status <> 'ended';
  if asked.status = 'rejected' or registration is null then
    raise exception 'This request is no longer open.' using errcode = '22023';
  end if;

  perform private.verify_couple(registration, asked.to_user_id, asked.relationship_type);
  -- Also the request that the accepter may have sent the other way.
  update public.relationship_requests set status = 'accepted'
  where status = 'pending' and ((from_user_id, to_user_id) = (asked.from_user_id, asked.to_user_id)
    or (from_user_id, to_user_id) = (asked.to_user_id, asked.from_user_id));
  perform private.notify(asked.from_user_id, 'relationship_verified', 'Relationship Verified',
    (select full_name from public.users where id = asked.to_user_id) || ' accepted your '
      || asked.relationship_type || ' relationship request',
    jsonb_build_object('relationshipId', registration));
end $$;

-- Declining takes the claim out of the registry, also one that staff had confirmed before the partner was here. A
-- couple that was asked to take the next step stays what it is.
create or replace function public.reject_relationship_request(request uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  asked public.relationship_requests := private.open_request(request);
  claim uuid;
begin
  if asked.status = 'rejected' then return; end if;
  if asked.status = 'accepted' then
    raise exception 'You have already accepted this request.' using errcode = '22023';
  end if;
  update public.relationship_requests set status = 'rejected' where id = asked.id;
  update public.relationships r set status = 'ended', end_date = now()
  where user_id = asked.from_user_id and partner_user_id = asked.to_user_id and status <> 'ended'
    and not private.is_confirmed(r)
  returning id into claim;
  update public.disputes set status = 'resolved', resolution = 'declined', resolved_at = now(),
    resolved_by = asked.to_user_id
  where relationship_id = claim and status = 'pending';
end $$;

/* Linking: somebody named by phone number proves it ---------------------------------------------------------- */

drop index public.relationships_waiting_phone_idx;
create index relationships_partner_phone_idx on public.relationships (partner_phone) where status <> 'ended';

-- Asks whoever proved a number about the relationships that were registered with it. Also those that had asked its
-- former owner and got no answer.
create or replace function private.link_relationships(newcomer uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  number text := (select phone_number from public.users
    where id = newcomer and phone_verified and phone_number like '+%');
  concerned uuid[];
  named public.relationships;
begin
  select array_agg(user_id) || array_agg(partner_user_id) into concerned from public.relationships r
  where partner_phone = number and status <> 'ended' and user_id <> newcomer
    and partner_user_id is distinct from newcomer and (partner_user_id is null or not private.is_confirmed(r));
  if concerned is null then return; end if;
  perform private.lock_members(variadic concerned || newcomer);

  for named in
    select * from public.relationships r
    where partner_phone = number and status <> 'ended' and user_id = any (concerned) and user_id <> newcomer
      and partner_user_id is distinct from newcomer and (partner_user_id is null or not private.is_confirmed(r))
    order by user_id, status desc, created_at
  loop
    update public.relationship_requests set status = 'rejected'
    where from_user_id = named.user_id and to_user_id = named.partner_user_id and status = 'pending';
    update public.relationships set partner_user_id = null where id = named.id and partner_user_id is not null;

    continue when private.is_block_between(named.user_id, newcomer) or private.is_restricted(named.user_id, 'all')
      or exists (select from public.relationships
        where user_id = named.user_id and partner_user_id = newcomer and status <> 'ended');
    update public.relationships set partner_user_id = newcomer where id = named.id returning * into named;
    perform private.ask_partner(named, named.type);
    perform private.notify(named.user_id, 'partner_registered', 'Partner Registered',
      'Your partner has registered and the relationship has been linked',
      jsonb_build_object('relationshipId', named.id, 'partnerUserId', newcomer));
  end loop;
end $$;

/* What is there already ------------------------------------------------------------------------------------ */

-- Whoever declined a relationship that staff had confirmed was overheard.
update public.relationships r set status = 'ended', end_date = now()
where status = 'verified' and partner_user_id is not null and not private.is_confirmed(r)
  and exists (select from public.relationship_requests
    where from_user_id = r.user_id and to_user_id = r.partner_user_id and status = 'rejected' and created_at >= r.created_at)
  and not exists (select from public.relationship_requests
    where from_user_id = r.user_id and to_user_id = r.partner_user_id and status = 'pending');

-- Open claims that reached somebody who never proved the number wait for whoever does.
update public.relationship_requests q set status = 'rejected'
from public.relationships r, public.users partner
where q.status = 'pending' and r.user_id = q.from_user_id and r.partner_user_id = q.to_user_id and r.status <> 'ended'
  and not private.is_confirmed(r) and partner.id = q.to_user_id
  and r.partner_phone <> '' and not (partner.phone_verified and partner.phone_number = r.partner_phone);
update public.relationships r set partner_user_id = null
from public.users partner
where partner.id = r.partner_user_id and r.status <> 'ended' and not private.is_confirmed(r)
  and r.partner_phone <> '' and not (partner.phone_verified and partner.phone_number = r.partner_phone);

-- The others are asked, if nobody did.
select private.ask_partner(r, r.type) from public.relationships r
where r.status <> 'ended' and r.partner_user_id is not null and not private.is_confirmed(r)
  and not private.is_block_between(r.user_id, r.partner_user_id)
  and not exists (select from public.relationship_requests
    where from_user_id = r.user_id and to_user_id = r.partner_user_id and status = 'pending');

update public.relationships r set partner_name = partner.full_name
from public.users partner
where partner.id = r.partner_user_id and private.is_confirmed(r) and partner.full_name <> ''
  and r.partner_name is distinct from partner.full_name;

update public.relationships set partner_face_photo = null where status = 'ended' and partner_face_photo is not null;

revoke execute on function private.is_confirmed, private.shows_relationship, private.shows_couple,
  private.relationship_as_seen, private.take_over_number, private.let_go_of_face, private.remove_face,
  private.find_partner, private.ask_partner, private.refuse_more_registrations from public, anon, authenticated;
