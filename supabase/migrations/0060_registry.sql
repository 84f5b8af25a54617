-- The registry: who is together with whom, how partners confirm it, how it ends, and what a couple keeps.
--
-- Each partner with an account owns one row that names the other. Rows come, change and end through procedures; a
-- member edits only details of the own row. Every procedure that touches a couple first locks its members, so that two
-- people acting at once come one after the other and nothing is left half done.
--
-- A relationship counts once the partner agreed to it, for the couple itself as for everybody else: ask
-- `private.is_confirmed`, not the status. What others see of it, and how they find it, stands in the next file.

/* Relationships -------------------------------------------------------------------------------------------- */

create table public.relationships (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  -- Of a partner who was registered by number, empty until somebody proves it. Also until that member agrees, if they
  -- aren't found by their number: the registrant must not learn from their own registration whose it is.
  partner_user_id uuid references public.users (id) on delete set null,
  partner_name text check (length(partner_name) <= 200),
  -- The number that the registrant typed. Empty for a partner whom they chose from the search: registering somebody
  -- doesn't tell their number. Once they agreed, it is there.
  partner_phone text,
  partner_face_photo text check (length(partner_face_photo) <= 2000),
  partner_date_of_birth_month int check (partner_date_of_birth_month between 1 and 12),
  partner_date_of_birth_year int check (partner_date_of_birth_year >= 1900),
  partner_city text check (length(partner_city) <= 200),
  type text not null check (type in ('married', 'engaged', 'serious', 'dating')),
  status text not null default 'pending' check (status in ('pending', 'verified', 'ended')),
  privacy_level text default 'public',
  start_date timestamptz default now(),
  verified_date timestamptz,
  end_date timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  check (partner_user_id <> user_id)
);
alter publication supabase_realtime add table public.relationships;
alter table public.relationships enable row level security;
revoke all on public.relationships from anon, authenticated;
grant select on public.relationships to authenticated;
grant update (partner_name, partner_face_photo, partner_city, partner_date_of_birth_month, partner_date_of_birth_year)
on public.relationships to authenticated;

create function private.is_case(relationship uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.disputes where relationship_id = relationship)
    or exists (select from public.false_relationship_reports where relationship_id = relationship)
$$;
revoke execute on function private.is_case from public, anon;
grant execute on function private.is_case to authenticated, service_role;

-- Everybody else sees a relationship as the couple chose, through `search_users` and `get_member_relationship`.
-- Moderators read those that they are to decide about: rows hold the partner's number, birthday and city.
create policy "partners read their relationship, staff as they need" on public.relationships
  for select to authenticated using (
    user_id = (select auth.uid()) or partner_user_id = (select auth.uid()) or (select private.is_admin())
    or (select private.is_staff()) and private.is_case(id)
  );

create policy "members change details of their own row" on public.relationships for update to authenticated
  using (user_id = (select auth.uid()));

create policy "only active members describe their partner" on public.relationships as restrictive
  for update to authenticated using (true) with check ((select private.is_active()));

create policy "ended sessions hear nothing" on public.relationships as restrictive to authenticated
  using ((select private.is_session_open()));

create unique index relationships_couple_key on public.relationships (user_id, partner_user_id) where status <> 'ended';
create index relationships_user_id_idx on public.relationships (user_id);
create index relationships_partner_user_id_idx on public.relationships (partner_user_id);
create index relationships_partner_phone_idx on public.relationships (partner_phone) where status <> 'ended';
create index relationships_created_at_idx on public.relationships (created_at desc, id desc);
create index relationships_status_idx on public.relationships (status, created_at desc);
create index relationships_partner_name_idx on public.relationships
  using gin (private.searchable_name(partner_name) extensions.gin_trgm_ops);
create index relationships_partner_phone_trgm_idx on public.relationships
  using gin (partner_phone extensions.gin_trgm_ops);

create trigger touch_updated_at before update on public.relationships
  for each row execute function private.touch_updated_at();

-- Partners without an account appear in the search under the name that was typed for them.
create function private.refuse_odd_name_of_partner(name text) returns void
language plpgsql set search_path = '' as $$
begin
  if btrim(name) <> '' and private.problem_with_name(name) is not null then
    perform private.invalid('Please enter your partner''s own name.');
  end if;
end $$;

create function private.guard_relationship_update() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not private.is_client_write() then return new; end if;
  if old.status <> 'pending' and (new.partner_name, new.partner_face_photo)
    is distinct from (old.partner_name, old.partner_face_photo) then
    perform private.refuse('Your partner''s name and photo can''t be changed once the relationship is confirmed.');
  end if;
  if new.partner_name is distinct from old.partner_name then
    perform private.refuse_odd_name_of_partner(new.partner_name);
  end if;
  -- The partner reads the row too. Whoever was blocked has no more to tell them.
  perform private.refuse_if_blocked(old.partner_user_id);
  return new;
end $$;

create trigger guard_update before update on public.relationships
  for each row execute function private.guard_relationship_update();

/* The two of a couple -------------------------------------------------------------------------------------- */

create function private.lock_members(variadic members uuid[]) returns void
language plpgsql set search_path = '' as $$
declare
  key bigint;
begin
  if (select auth.uid()) is not null then
    -- A call holds its locks until its answer is complete, and whoever asks can make that slow, by a regular expression
    -- or by embedded rows. That would keep others from ending their relationship or deleting their account.
    if current_query() ~ ' ~\*? | JOIN LATERAL \(' then
      raise exception 'This answer takes no filters and no embedded rows.' using errcode = '22023';
    end if;
    -- Many calls at once wait for one another first, not all for somebody else.
    perform pg_advisory_xact_lock(hashtextextended('turn of ' || (select auth.uid()), 0));
  end if;
  -- Always in the same order, so nobody waits in a circle. Call once a transaction, with everybody concerned.
  for key in select distinct hashtextextended(member::text, 0) from unnest(members) member where member is not null order by 1
  loop
    perform pg_advisory_xact_lock(key);
  end loop;
end $$;

-- The relationship as it stands once both partners are locked. Strangers, whom the caller refuses, lock nobody.
create function private.locked_relationship(relationship uuid) returns public.relationships
language plpgsql set search_path = '' as $$
declare
  one public.relationships;
begin
  select * into one from public.relationships where id = relationship;
  if (select auth.uid()) is null or private.is_side(one, (select auth.uid())) or private.is_staff() then
    perform private.lock_members(one.user_id, one.partner_user_id);
  end if;
  select * into one from public.relationships where id = relationship;
  return one;
end $$;

create function private.is_side(one public.relationships, member uuid) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(member in (one.user_id, one.partner_user_id), false)
$$;

-- Whether the caller is one of the two.
create function private.is_own_relationship(relationship uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.relationships one
    where id = relationship and private.is_side(one, (select auth.uid())))
$$;
revoke execute on function private.is_own_relationship from public, anon;
grant execute on function private.is_own_relationship to authenticated, service_role;

-- For policies about what belongs to a relationship.
create function private.my_relationships() returns uuid[]
language sql stable security definer set search_path = '' as $$
  select array(select id from public.relationships where (select auth.uid()) in (user_id, partner_user_id))
$$;
revoke execute on function private.my_relationships from public, anon;
grant execute on function private.my_relationships to authenticated, service_role;

-- Null for whoever is no side of it.
create function private.other_side(one public.relationships, member uuid) returns uuid
language sql immutable set search_path = '' as $$
  select case member when one.user_id then one.partner_user_id when one.partner_user_id then one.user_id end
$$;

-- The rows of a couple: the given one and the partner's own, which ends in the same moment.
create function private.couple_rows(one public.relationships) returns setof uuid
language sql stable set search_path = '' as $$
  select one.id
  union
  select id from public.relationships
  where user_id = one.partner_user_id and partner_user_id = one.user_id
    and (status <> 'ended' or end_date = one.end_date)
$$;

-- Confirmed by the partner, who then has a row of their own, or by staff for somebody without an account. Staff can
-- mark any registration as verified. Where the partner is a member, it still waits for that partner.
create function private.is_confirmed(one public.relationships) returns boolean
language sql stable security definer set search_path = '' as $$
  select one.status = 'verified' and case when one.partner_user_id is null
    then not exists (select from private.proven_numbers where phone_number = one.partner_phone)
    else exists (select from public.relationships mirror
      where mirror.user_id = one.partner_user_id and mirror.partner_user_id = one.user_id and mirror.status = 'verified')
  end
$$;
revoke execute on function private.is_confirmed from public, anon;
-- The view below asks on behalf of whoever reads.
grant execute on function private.is_confirmed to authenticated, service_role;

-- The relationships of which the caller is either side, as home, certificate and settings show them: "verified" only
-- when confirmed. What the other side typed and uploaded about the caller is left out: it could say and show anything.
create view public.own_relationships with (security_invoker = true) as
  select r.id, r.user_id, r.partner_user_id,
    case when is_own then r.partner_name else private.name_of((select auth.uid()), null) end as partner_name, r.partner_phone, r.type,
    case when r.status = 'verified' and not confirmed then 'pending' else r.status end as status,
    r.privacy_level, case when is_own then r.partner_face_photo end as partner_face_photo,
    case when is_own then r.partner_date_of_birth_month end as partner_date_of_birth_month,
    case when is_own then r.partner_date_of_birth_year end as partner_date_of_birth_year,
    case when is_own then r.partner_city end as partner_city,
    r.start_date, case when confirmed or r.status = 'ended' then r.verified_date end as verified_date,
    r.end_date, r.created_at, r.updated_at
  from public.relationships r
  cross join lateral (select private.is_confirmed(r) as confirmed, r.user_id = (select auth.uid()) as is_own) c
  where r.user_id = (select auth.uid()) or r.partner_user_id = (select auth.uid());
revoke all on public.own_relationships from anon, authenticated;
grant select on public.own_relationships to authenticated;

/* Requests to the partner ---------------------------------------------------------------------------------- */

create table public.relationship_requests (
  id uuid primary key default gen_random_uuid(),
  -- The registration that it is about, which need not name the partner before they agree.
  relationship_id uuid references public.relationships (id) on delete cascade,
  from_user_id uuid not null references public.users (id) on delete cascade,
  from_user_name text not null,
  to_user_id uuid not null references public.users (id) on delete cascade,
  relationship_type text not null check (relationship_type in ('married', 'engaged', 'serious', 'dating')),
  status text not null default 'pending' check (status in ('pending', 'accepted', 'rejected')),
  created_at timestamptz not null default now()
);
alter publication supabase_realtime add table public.relationship_requests;
alter table public.relationship_requests enable row level security;
revoke all on public.relationship_requests from anon, authenticated;
grant select on public.relationship_requests to authenticated;

-- Whoever sent one doesn't read it: it says whose number they registered.
create policy "members read requests to them" on public.relationship_requests for select to authenticated
  using (to_user_id = (select auth.uid()));

create policy "ended sessions hear nothing" on public.relationship_requests as restrictive to authenticated
  using ((select private.is_session_open()));

create unique index relationship_requests_pending_key on public.relationship_requests (from_user_id, to_user_id)
  where status = 'pending';
create index relationship_requests_relationship_id_idx on public.relationship_requests (relationship_id);
create index relationship_requests_from_user_id_idx on public.relationship_requests (from_user_id);
create index relationship_requests_to_user_id_idx on public.relationship_requests (to_user_id, created_at desc);

-- A request says the same from beginning to end: for another type there is a new one. The types begin with different
-- sounds: "a serious relationship", "an engaged one".
create function private.ask_partner(one public.relationships, partner uuid, relationship_type text)
returns void language plpgsql set search_path = '' as $$
declare
  registrant text := (select full_name from public.users where id = one.user_id);
begin
  if exists (select from public.relationship_requests r where relationship_id = one.id and to_user_id = partner
    and status = 'pending' and r.relationship_type = ask_partner.relationship_type) then
    return;
  end if;
  update public.relationship_requests set status = 'rejected'
  where from_user_id = one.user_id and to_user_id = partner and status = 'pending';
  insert into public.relationship_requests (from_user_id, from_user_name, to_user_id, relationship_type, relationship_id)
  values (one.user_id, registrant, partner, ask_partner.relationship_type, one.id);
  perform private.notify(partner, 'relationship_request', 'New Relationship Request',
    registrant || ' sent you ' || case when ask_partner.relationship_type ~* '^[aeiou]' then 'an ' else 'a ' end
      || ask_partner.relationship_type || ' relationship request',
    jsonb_build_object('relationshipId', one.id, 'fromUserId', one.user_id));
end $$;

-- A claim that ends takes its request along.
create function private.close_request_of_claim() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.relationship_requests set status = 'rejected' where relationship_id = new.id and status = 'pending';
  return null;
end $$;

create trigger close_request after update on public.relationships
  for each row when (new.status = 'ended' and old.status <> 'ended') execute function private.close_request_of_claim();

revoke execute on function private.ask_partner, private.close_request_of_claim from public, anon, authenticated;

/* Alerts about a second relationship ----------------------------------------------------------------------- */

create table public.cheating_alerts (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  -- Who caused it.
  partner_user_id uuid references public.users (id) on delete cascade,
  alert_type text not null check (alert_type = 'duplicate_registration'),
  description text not null,
  read boolean not null default false,
  created_at timestamptz not null default now()
);
alter table public.cheating_alerts enable row level security;
revoke all on public.cheating_alerts from anon, authenticated;
grant select, delete, update (read) on public.cheating_alerts to authenticated;

create policy "members read alerts to them" on public.cheating_alerts for select to authenticated
  using (user_id = (select auth.uid()));

create policy "members mark alerts to them" on public.cheating_alerts for update to authenticated
  using (user_id = (select auth.uid()));

create policy "members delete alerts to them" on public.cheating_alerts for delete to authenticated
  using (user_id = (select auth.uid()));

create index cheating_alerts_user_id_idx on public.cheating_alerts (user_id, created_at desc);
create index cheating_alerts_partner_user_id_idx on public.cheating_alerts (partner_user_id);

-- Tells the partner of `member`'s present relationship, if it is with somebody else than `new_partner`. Whoever
-- registers somebody again and again alarms that member's partner once a day.
create function private.alert_present_partner(member uuid, new_partner uuid, culprit_did text, notice text)
returns void language plpgsql set search_path = '' as $$
declare
  present public.relationships;
begin
  select * into present from public.relationships
  where user_id = member and status <> 'ended' and partner_user_id is distinct from new_partner
    and partner_user_id <> (select auth.uid())
  order by status desc, created_at limit 1;
  -- The notice names both, and names nobody to whom there is a block.
  if present.id is null or private.is_block_between(present.partner_user_id, (select auth.uid()))
    or private.is_block_between(present.partner_user_id, member)
    or not private.is_news(present.partner_user_id, 'cheating_alert', concat_ws(' ', member, new_partner, current_date)) then
    return;
  end if;

  insert into public.cheating_alerts (user_id, partner_user_id, alert_type, description)
  values (present.partner_user_id, member, 'duplicate_registration',
    culprit_did || ' while already in a ' || present.status || ' relationship.');
  perform private.notify(present.partner_user_id, 'cheating_alert', 'Suspicious Activity Detected', notice,
    jsonb_build_object('relationshipId', present.id));
end $$;

/* Registering ---------------------------------------------------------------------------------------------- */

-- The member whom somebody means with a phone number: the one who proved it.
create function private.find_partner(canonical text) returns uuid
language sql stable set search_path = '' as $$
  select member from private.proven_numbers
  where phone_number = canonical and member <> (select auth.uid())
    and not private.is_block_between(member, (select auth.uid()))
$$;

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

revoke execute on function private.find_partner, private.refuse_more_registrations from public, anon, authenticated;

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own row. Answers an empty
-- row when the number isn't that of the chosen partner.
create function public.register_relationship(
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
  -- The chosen one, unless that would tell whose number it is.
  named uuid;
  canonical text := private.canonical_phone(phone);
  stored public.relationships;
  is_new boolean;
  is_couple boolean;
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
      -- No error, which would undo the count: one number after the other could be tried until it is theirs.
      perform private.refuse_more_numbers(me.id);
      return null;
    end if;
    canonical := null;
    name := chosen.full_name;
  else
    perform private.refuse_odd_name_of_partner(name);
    select * into chosen from public.users where id = private.find_partner(canonical);
  end if;

  named := case when partner = chosen.id or private.is_found_by_number(chosen.id) then chosen.id end;

  perform private.lock_members(me.id, chosen.id);
  select * into stored from public.relationships where id = new_id and user_id = me.id;
  if found then return stored; end if;

  select * into stored from public.relationships r
  where user_id = me.id and status <> 'ended' and (partner_user_id = named
    or partner_user_id = chosen.id and private.is_confirmed(r) or partner_user_id is null and partner_phone = canonical)
  order by partner_user_id nulls last, status desc limit 1;
  is_new := stored.id is null;
  is_couple := coalesce(private.is_confirmed(stored), false);

  if is_couple and (stored.type = relationship_type or chosen.id is null) then
    raise exception 'You are already in a verified relationship with this person.' using errcode = '22023';
  end if;
  -- Whatever follows, the partner may be asked anew.
  perform private.refuse_more_registrations(me.id);

  -- The row of a couple that takes the next step changes when the partner agrees.
  if not is_couple and stored.type = relationship_type then
    update public.relationships set partner_name = nullif(btrim(name), ''), partner_phone = canonical,
      partner_user_id = named, partner_face_photo = face_photo, partner_date_of_birth_month = birth_month,
      partner_date_of_birth_year = birth_year, partner_city = city,
      -- What staff had verified read differently.
      status = 'pending', verified_date = null
    where id = stored.id returning * into stored;
  elsif not is_couple then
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
    values (coalesce(new_id, gen_random_uuid()), me.id, named, nullif(btrim(name), ''), canonical,
      relationship_type, face_photo, birth_month, birth_year, city)
    returning * into stored;
  end if;

  if chosen.id is not null then perform private.ask_partner(stored, chosen.id, relationship_type); end if;
  return stored;
end $$;
revoke execute on function public.register_relationship from public, anon;
grant execute on function public.register_relationship to authenticated;

/* The partner answers -------------------------------------------------------------------------------------- */

-- A request to the caller, as it stands once both members are locked.
create function private.open_request(request uuid) returns public.relationship_requests
language plpgsql set search_path = '' as $$
declare
  asked public.relationship_requests;
begin
  select * into asked from public.relationship_requests where id = request and to_user_id = (select auth.uid());
  if asked.id is null then perform private.refuse('This request is not addressed to you.'); end if;
  perform private.lock_members(asked.from_user_id, asked.to_user_id);
  select * into asked from public.relationship_requests where id = request;
  return asked;
end $$;

-- Verifies a row and gives the partner whom it names a row that mirrors it. The partner's own registration of the
-- same couple becomes that row; their other relationships are not touched. Each row carries the other's own name, not
-- one that somebody typed. Photo, birthday and city describe the partner of the row that holds them, so they are not
-- copied.
create function private.verify_couple(relationship uuid, partner uuid, agreed_type text) returns void
language plpgsql set search_path = '' as $$
declare
  verified public.relationships;
  owner public.users;
  accepter public.users;
  was_couple boolean := (select private.is_confirmed(r) from public.relationships r where id = relationship);
begin
  select * into accepter from public.users where id = partner;
  update public.relationships set status = 'verified', type = agreed_type, partner_user_id = partner,
    partner_name = accepter.full_name, partner_phone = accepter.phone_number,
    verified_date = case when was_couple then verified_date else now() end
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

create function public.accept_relationship_request(request uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  asked public.relationship_requests := private.open_request(request);
  registration uuid;
begin
  if asked.status = 'accepted' then return; end if;
  perform private.refuse_unless_active();
  perform private.refuse_if_blocked(asked.from_user_id);
  select id into registration from public.relationships where id = asked.relationship_id and status <> 'ended';
  -- Whoever was banned since is registered with nobody.
  if asked.status = 'rejected' or registration is null or private.is_restricted(asked.from_user_id, 'all') then
    raise exception 'This request is no longer open.' using errcode = '22023';
  end if;

  -- The same two may have registered one another more than once: by number, and chosen from the search.
  update public.relationships set status = 'ended', end_date = now()
  where user_id = asked.from_user_id and partner_user_id = asked.to_user_id and status <> 'ended' and id <> registration;
  perform private.verify_couple(registration, asked.to_user_id, asked.relationship_type);
  update public.relationships r set status = 'ended', end_date = now()
  from public.users other
  where r.status = 'pending' and r.partner_user_id is null and r.partner_phone = other.phone_number
    and (r.user_id, other.id) in ((asked.from_user_id, asked.to_user_id), (asked.to_user_id, asked.from_user_id));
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
create function public.reject_relationship_request(request uuid) returns void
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
  where id = asked.relationship_id and status <> 'ended' and not private.is_confirmed(r)
  returning id into claim;
  update public.disputes set status = 'resolved', resolution = 'declined', resolved_at = now(),
    resolved_by = asked.to_user_id
  where relationship_id = claim and status = 'pending';
end $$;

revoke execute on function public.accept_relationship_request, public.reject_relationship_request from public, anon;
grant execute on function public.accept_relationship_request, public.reject_relationship_request to authenticated;

/* Somebody named by phone number proves it ----------------------------------------------------------------- */

-- Asks whoever proved a number about the relationships that were registered with it. Also those that had asked its
-- former owner and got no answer.
create function private.link_relationships(newcomer uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  number text := (select phone_number from private.proven_numbers where member = newcomer);
  shown_newcomer uuid := case when private.is_found_by_number(newcomer) then newcomer end;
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
    where relationship_id = named.id and to_user_id <> newcomer and status = 'pending';
    update public.relationships set partner_user_id = null where id = named.id and partner_user_id is not null;

    continue when private.is_block_between(named.user_id, newcomer) or private.is_restricted(named.user_id, 'all')
      or exists (select from public.relationships
        where user_id = named.user_id and partner_user_id = newcomer and status <> 'ended')
      or exists (select from public.relationship_requests
        where from_user_id = named.user_id and to_user_id = newcomer and status = 'pending');
    update public.relationships set partner_user_id = shown_newcomer where id = named.id returning * into named;
    perform private.ask_partner(named, newcomer, named.type);
    perform private.notify(named.user_id, 'partner_registered', 'Partner Registered',
      'Your partner has registered and the relationship has been linked',
      jsonb_strip_nulls(jsonb_build_object('relationshipId', named.id, 'partnerUserId', shown_newcomer)));
  end loop;
end $$;

create function public.link_relationships_by_phone() returns void
language sql security definer set search_path = '' as $$
  select private.link_relationships((select auth.uid()))
$$;
revoke execute on function public.link_relationships_by_phone from public, anon;
grant execute on function public.link_relationships_by_phone to authenticated;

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

revoke execute on function private.let_go_of_face, private.remove_face from public, anon, authenticated;

/* Requests to end a relationship --------------------------------------------------------------------------- */

-- A couple ends when one partner asks for it and the other agrees, by itself when a week brought no answer, or by
-- staff. Each of these ways leads through `private.end_couple`.

create table public.disputes (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  -- A partner, or the admin who asks both. Empty once that admin has left; what a partner asked goes with their account.
  initiated_by uuid references public.users (id) on delete set null,
  dispute_type text not null check (dispute_type = 'end_relationship'),
  description text check (length(description) <= 2000),
  status text not null default 'pending' check (status in ('pending', 'resolved', 'auto_resolved')),
  resolution text,
  -- Not once the same member's earlier request was declined: nobody keeps somebody in a relationship by always saying no.
  -- Nor across a block, whoever made it: nobody stays registered because somebody else wants it so.
  can_be_declined boolean not null default true,
  auto_resolve_at timestamptz default now() + interval '7 days',
  resolved_at timestamptz,
  resolved_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now()
);
alter table public.disputes enable row level security;
revoke all on public.disputes from anon, authenticated;
grant select on public.disputes to authenticated;

create policy "partners read the requests to end their relationship, staff all" on public.disputes
  for select to authenticated using (
    (select private.is_staff())
    or relationship_id in (select id from public.relationships
      where user_id = (select auth.uid()) or partner_user_id = (select auth.uid()))
  );

create index disputes_relationship_id_idx on public.disputes (relationship_id);
create index disputes_initiated_by_idx on public.disputes (initiated_by, created_at desc);
create index disputes_resolved_by_idx on public.disputes (resolved_by);
create index disputes_created_at_idx on public.disputes (created_at desc);
create index disputes_status_idx on public.disputes (status, created_at desc);
create index disputes_due_idx on public.disputes (auto_resolve_at) where status = 'pending';

-- Both partners follow changes of their relationship, and read again what is asked of them.
create function private.touch_relationship() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.relationships set updated_at = now() where id = new.relationship_id;
  return null;
end $$;

create trigger touch_relationship after insert or update of status, can_be_declined on public.disputes
  for each row execute function private.touch_relationship();

create function private.let_go_of_blocked() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.disputes d set can_be_declined = false
  from public.relationships r
  where r.id = d.relationship_id and d.status = 'pending' and can_be_declined
    and (r.user_id, r.partner_user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  return null;
end $$;
revoke execute on function private.let_go_of_blocked from public, anon, authenticated;

create trigger let_go_of_blocked after insert on public.blocked_users
  for each row execute function private.let_go_of_blocked();

-- Ends a relationship for both partners and closes whatever was open between them. Both are locked already.
create function private.end_couple(one public.relationships, closed_as text, resolution text) returns void
language plpgsql set search_path = '' as $$
declare
  rows_of_couple uuid[] := array(select private.couple_rows(one));
begin
  update public.disputes d set status = closed_as, resolution = end_couple.resolution,
    resolved_at = now(), resolved_by = (select auth.uid())
  where relationship_id = any (rows_of_couple) and status = 'pending';
  update public.relationship_requests set status = 'rejected'
  where status = 'pending' and ((from_user_id, to_user_id) = (one.user_id, one.partner_user_id)
    or (from_user_id, to_user_id) = (one.partner_user_id, one.user_id));
  update public.relationships set status = 'ended', end_date = now()
  where id = any (rows_of_couple) and status <> 'ended';
end $$;

-- The same, told to both partners except who does it.
create function private.end_couple_and_tell(one public.relationships, closed_as text, resolution text) returns void
language plpgsql set search_path = '' as $$
begin
  perform private.end_couple(one, closed_as, resolution);
  perform private.notify(member, 'relationship_ended', 'Relationship Ended', 'Your relationship has been ended',
    jsonb_build_object('relationshipId', one.id))
  from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
end $$;

/* A registration is taken back ----------------------------------------------------------------------------- */

-- By who made it, as long as the partner hasn't accepted. Of the two at the same moment, the first to be locked counts.
create function public.withdraw_registration(relationship uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.locked_relationship(relationship);
begin
  if one.user_id is distinct from (select auth.uid()) then perform private.refuse('This is not your registration.'); end if;
  if private.is_confirmed(one) then
    raise exception 'Your partner has accepted in the meantime. You can ask to end the relationship in your settings.'
      using errcode = '22023';
  end if;
  if one.status <> 'ended' then perform private.end_couple(one, 'resolved', 'withdrawn'); end if;
end $$;
revoke execute on function public.withdraw_registration from public, anon;
grant execute on function public.withdraw_registration to authenticated;

/* A partner asks for the end ------------------------------------------------------------------------------- */

create function private.day_of_end(request public.disputes) returns text
language sql immutable set search_path = '' as $$
  select to_char(request.auto_resolve_at at time zone 'UTC', 'FMMonth FMDD, YYYY')
$$;

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own request. Ending
-- always stays possible, however often somebody took it back, maybe under pressure. Since it does across a block too, the
-- partner is told of it three times a day at most: asking and taking it back could go on for ever.
create function public.request_relationship_end(relationship uuid, reason text default null, new_id uuid default null)
returns public.disputes
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  one public.relationships := private.locked_relationship(relationship);
  request public.disputes;
  was_declined boolean;
  is_blocked boolean := private.is_block_between(one.user_id, one.partner_user_id);
begin
  if not private.is_side(one, me) then perform private.refuse('This is not your relationship.'); end if;
  select * into request from public.disputes d
  where d.initiated_by = me and (d.id = new_id
    or d.status = 'pending' and d.relationship_id in (select private.couple_rows(one)))
  order by d.id = new_id desc nulls last limit 1;
  if found then return request; end if;

  if one.status = 'ended' then
    raise exception 'This relationship has already ended.' using errcode = '22023';
  elsif not private.is_confirmed(one) and one.user_id <> me then
    raise exception 'You haven''t confirmed this relationship. Decline the request instead.' using errcode = '22023';
  end if;

  -- However long ago, and by the partner or by staff.
  was_declined := exists (select from public.disputes where initiated_by = me
    and relationship_id in (select private.couple_rows(one)) and resolution in ('rejected', 'Rejected by admin'));
  insert into public.disputes (id, relationship_id, initiated_by, dispute_type, can_be_declined, description)
  values (coalesce(new_id, gen_random_uuid()), one.id, me, 'end_relationship', not was_declined and not is_blocked,
    -- The partner reads the reason. Whoever was blocked has no more to tell them.
    case when is_blocked or btrim(reason) = '' or reason is null
      then 'Request to end relationship' else btrim(reason) end)
  returning * into request;

  if not private.is_confirmed(one) then
    -- Nobody has confirmed it, so there is nobody to ask.
    perform private.end_couple(one, 'resolved', 'withdrawn');
    select * into request from public.disputes where id = request.id;
  elsif (select count(*) from public.disputes where initiated_by = me and resolution = 'withdrawn'
      and relationship_id in (select private.couple_rows(one)) and created_at > now() - interval '1 day') < 3 then
    perform private.notify(private.other_side(one, me), 'relationship_end_request', 'End Relationship Request',
      private.name_for(private.other_side(one, me), me, 'Your partner')
        || case when was_declined
          then ' has requested again to end your relationship. It ends by itself on ' || private.day_of_end(request)
            || ', or as soon as you confirm.'
          else ' has requested to end your relationship. Please confirm or it will auto-resolve in 7 days.' end,
      jsonb_build_object('relationshipId', one.id, 'disputeId', request.id));
  end if;
  return request;
end $$;

create function private.close_request(dispute uuid, outcome text) returns void
language plpgsql set search_path = '' as $$
begin
  update public.disputes set status = 'resolved', resolution = outcome, resolved_at = now(),
    resolved_by = (select auth.uid())
  where id = dispute and status = 'pending';
  if not found and not exists (select from public.disputes where id = dispute and resolution = outcome) then
    raise exception 'This request is no longer open.' using errcode = '22023';
  end if;
end $$;

create function public.withdraw_relationship_end(dispute uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  if not exists (select from public.disputes where id = dispute and initiated_by = (select auth.uid())) then
    perform private.refuse('Only the member who asked can withdraw this request.');
  end if;
  perform private.close_request(dispute, 'withdrawn');
end $$;

revoke execute on function public.request_relationship_end, public.withdraw_relationship_end from public, anon;
grant execute on function public.request_relationship_end, public.withdraw_relationship_end to authenticated;

/* The other side answers ----------------------------------------------------------------------------------- */

create function private.refuse_unless_answerer(request public.disputes, one public.relationships) returns void
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if not private.is_side(one, me) then perform private.refuse('This is not your relationship.'); end if;
  if request.initiated_by = me and private.other_side(one, me) is not null then
    perform private.refuse('Your partner answers this request. You can withdraw it.');
  end if;
end $$;

create function private.refuse_to_hold_fast(request public.disputes) returns void
language plpgsql set search_path = '' as $$
begin
  if request.status = 'pending' and not request.can_be_declined then
    raise exception 'This request can''t be declined. The relationship ends by itself on %.', private.day_of_end(request)
      using errcode = '22023';
  end if;
end $$;

-- Answers the relationship's id.
create function public.confirm_relationship_end(dispute uuid) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships :=
    private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  request public.disputes;
begin
  select * into request from public.disputes where id = dispute;
  perform private.refuse_unless_answerer(request, one);
  if one.status = 'ended' then return one.id; end if;
  if request.status <> 'pending' then
    raise exception 'This request is no longer open.' using errcode = '22023';
  end if;
  perform private.end_couple_and_tell(one, 'resolved', 'confirmed');
  return one.id;
end $$;

create function public.reject_relationship_end(dispute uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships :=
    private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  request public.disputes;
begin
  select * into request from public.disputes where id = dispute;
  perform private.refuse_unless_answerer(request, one);
  perform private.refuse_to_hold_fast(request);
  perform private.close_request(dispute, 'rejected');
  -- Staff who asked both partners see the answer in their list.
  if request.status = 'pending' and request.initiated_by = private.other_side(one, (select auth.uid())) then
    perform private.notify(request.initiated_by, 'relationship_end_rejected', 'Your Relationship Continues',
      (select full_name from public.users where id = (select auth.uid()))
        || ' has declined your request to end your relationship. If you ask again, it can''t be declined.',
      jsonb_build_object('relationshipId', one.id, 'disputeId', dispute));
  end if;
end $$;

revoke execute on function public.confirm_relationship_end, public.reject_relationship_end from public, anon;
grant execute on function public.confirm_relationship_end, public.reject_relationship_end to authenticated;

/* Staff answer --------------------------------------------------------------------------------------------- */

-- In the place of the partner. Approving ends the relationship; rejecting counts as the one time that a request can be
-- declined.
create function public.decide_relationship_end(dispute uuid, approved boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships;
  request public.disputes;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about disputes.');
  one := private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  select * into request from public.disputes where id = dispute;
  perform private.refuse_unless(not private.is_side(one, (select auth.uid())), 'You can''t decide about your own relationship.');
  if request.id is null or request.status <> 'pending' then
    raise exception 'This request has already been answered.' using errcode = '22023';
  end if;
  -- An admin may have asked for the end.
  perform private.refuse_to_overrule(request.initiated_by);
  if approved then
    perform private.end_couple_and_tell(one, 'resolved', 'Approved by admin');
    return;
  end if;

  perform private.refuse_to_hold_fast(request);
  perform private.close_request(dispute, 'Rejected by admin');
  perform private.notify(member, 'relationship_end_rejected', 'Your Relationship Continues',
    'Our team has rejected the request to end your relationship.'
      || case when member = request.initiated_by then ' If you ask again, it can''t be declined.' else '' end,
    jsonb_build_object('relationshipId', one.id, 'disputeId', dispute))
  from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
end $$;
revoke execute on function public.decide_relationship_end from public, anon;
grant execute on function public.decide_relationship_end to authenticated;

/* Nobody answers ------------------------------------------------------------------------------------------- */

create function private.resolve_due_requests() returns void
language plpgsql security definer set search_path = '' as $$
declare
  due uuid[] := array(select id from public.disputes where status = 'pending' and auto_resolve_at <= now()
    order by auto_resolve_at limit 500);
  one public.relationships;
begin
  perform private.lock_members(variadic array(
    select unnest(array[r.user_id, r.partner_user_id])
    from public.disputes d join public.relationships r on r.id = d.relationship_id where d.id = any (due)
  ));
  for one in
    select distinct r.* from public.disputes d join public.relationships r on r.id = d.relationship_id
    where d.id = any (due) and d.status = 'pending'
  loop
    -- Both partners may have asked; the first ending closes the other's request.
    continue when not exists (select from public.disputes where relationship_id = one.id and status = 'pending');
    perform private.end_couple_and_tell(one, 'auto_resolved', null);
  end loop;
end $$;

select cron.schedule('resolve-due-end-requests', '*/5 * * * *', 'select private.resolve_due_requests()');

/* Notices of answered requests ----------------------------------------------------------------------------- */

-- Whoever answered a request, on whichever device, knows of it.
create function private.read_notices_of_answered() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'relationship_requests' then
    update public.notifications set read = true
    where user_id = new.to_user_id and not read and type = 'relationship_request'
      and data ->> 'fromUserId' = new.from_user_id::text;
  else
    update public.notifications set read = true
    where user_id in (select unnest(array[r.user_id, r.partner_user_id]) from public.relationships r
        where r.id = new.relationship_id)
      and not read and type = 'relationship_end_request' and data ->> 'disputeId' = new.id::text;
  end if;
  return null;
end $$;
revoke execute on function private.read_notices_of_answered from public, anon, authenticated;

create trigger read_notices after update of status on public.relationship_requests for each row
  when (old.status = 'pending' and new.status <> 'pending') execute function private.read_notices_of_answered();

create trigger read_notices after update of status on public.disputes for each row
  when (old.status = 'pending' and new.status <> 'pending') execute function private.read_notices_of_answered();

/* Reports of false relationships --------------------------------------------------------------------------- */

create table public.false_relationship_reports (
  id uuid primary key default gen_random_uuid(),
  -- A report outlives the relationship and the reporter.
  relationship_id uuid references public.relationships (id) on delete set null,
  reported_by uuid references public.users (id) on delete set null,
  reason text check (length(reason) <= 5000),
  evidence_urls text[] check (cardinality(evidence_urls) <= 20 and length(evidence_urls::text) <= 50000)
    constraint false_relationship_reports_evidence_are_texts check (private.is_list_of_texts(evidence_urls)),
  status text not null default 'pending' check (status in ('pending', 'reviewing', 'resolved', 'dismissed')),
  resolution text check (length(resolution) <= 5000),
  resolved_by uuid references public.users (id) on delete set null,
  resolved_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (relationship_id, reported_by)
);
alter table public.false_relationship_reports enable row level security;
revoke all on public.false_relationship_reports from anon, authenticated;
grant select on public.false_relationship_reports to authenticated;

-- Staff don't learn who reported a relationship of theirs.
create policy "members read their own reports, staff all about others" on public.false_relationship_reports
  for select to authenticated using (
    reported_by = (select auth.uid())
    or (select private.is_staff()) and (relationship_id = any ((select private.my_relationships())::uuid[])) is not true
  );

create index false_relationship_reports_reported_by_idx on public.false_relationship_reports (reported_by);
create index false_relationship_reports_resolved_by_idx on public.false_relationship_reports (resolved_by);
create index false_relationship_reports_created_at_idx on public.false_relationship_reports (created_at desc);
create index false_relationship_reports_status_idx on public.false_relationship_reports (status, created_at desc);

create trigger touch_updated_at before update on public.false_relationship_reports
  for each row execute function private.touch_updated_at();

-- Staff hear of a reported relationship by its partner's own name: the registrant's words could say anything. Banned
-- staff aren't told who reports whom. Whoever never confirmed an address can't report: the trigger for this stands with
-- the reports of content.
create function public.report_false_relationship(
  relationship uuid, reason text default null, evidence text[] default null
) returns public.false_relationship_reports
language plpgsql security definer set search_path = '' as $$
declare
  me public.users;
  one public.relationships;
  report public.false_relationship_reports;
begin
  select * into me from public.users where id = (select auth.uid());
  select * into one from public.relationships where id = relationship;
  if one.id is null then raise exception 'This relationship no longer exists.' using errcode = '22023'; end if;
  -- Each report alarms all staff.
  if (select count(*) from public.false_relationship_reports
      where reported_by = me.id and created_at > now() - interval '1 day') >= 20 then
    raise exception 'You have reported a lot today. Please try again tomorrow.' using errcode = '22023';
  end if;

  insert into public.false_relationship_reports (relationship_id, reported_by, reason, evidence_urls)
  values (one.id, me.id, nullif(btrim(reason), ''), evidence)
  on conflict (relationship_id, reported_by) do nothing returning * into report;
  if report.id is null then
    raise exception 'You have already reported this relationship' using errcode = '23505';
  end if;
  perform private.notify(staff.id, 'false_relationship_report', 'False Relationship Reported',
    private.name_for(staff.id, me.id, 'A member') || ' reported relationship with '
      || coalesce((select full_name from public.users where id = one.partner_user_id), 'Unknown') || ' as false',
    jsonb_build_object('relationshipId', one.id, 'reportId', report.id))
  from private.staff_members() staff (id) where not private.is_side(one, staff.id);
  return report;
end $$;
revoke execute on function public.report_false_relationship from public, anon;
grant execute on function public.report_false_relationship to authenticated;

/* Staff decide about reports ------------------------------------------------------------------------------- */

create function private.refuse_own_report(report uuid) returns void
language plpgsql stable set search_path = '' as $$
declare
  about public.false_relationship_reports;
begin
  select * into about from public.false_relationship_reports where id = report;
  if private.is_own_relationship(about.relationship_id) then
    perform private.refuse('You can''t decide about your own relationship.');
  elsif about.reported_by = (select auth.uid()) and not private.is_admin() then
    perform private.refuse('You can''t decide about your own report.');
  end if;
end $$;
revoke execute on function private.refuse_own_report from public, anon, authenticated;

-- One decision: about the report, and with `end_relationship` about what it reports. That is the one way in which
-- moderators end a relationship without being asked by a partner.
create function public.resolve_false_relationship_report(
  report uuid, verdict text, note text default null, end_relationship boolean default false
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  settled public.false_relationship_reports;
  one public.relationships;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about reports.');
  perform private.refuse_own_report(report);
  if verdict not in ('resolved', 'dismissed') or verdict = 'resolved' and coalesce(btrim(note), '') = '' then
    raise exception 'Please provide a resolution note' using errcode = '22023';
  end if;
  if verdict = 'resolved' and end_relationship then
    one := private.locked_relationship((select relationship_id from public.false_relationship_reports where id = report));
  end if;
  update public.false_relationship_reports set status = verdict, resolution = nullif(btrim(note), ''),
    resolved_by = (select auth.uid()), resolved_at = now()
  where id = report and status in ('pending', 'reviewing') returning * into settled;
  if settled.id is null then
    raise exception 'This report has already been decided.' using errcode = '22023';
  end if;
  perform private.notify(settled.reported_by, 'false_relationship_resolved', 'Report ' || initcap(verdict),
    'Your false relationship report has been ' || verdict || '.', jsonb_build_object('reportId', settled.id));

  -- It may have ended by itself meanwhile.
  if one.status <> 'ended' then
    perform private.end_couple(one, 'resolved', 'Ended by admin');
    perform private.notify(member, 'false_relationship_resolved', 'Relationship Removed',
      'Your relationship has been removed due to a false relationship report.',
      jsonb_build_object('relationshipId', one.id))
    from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
  end if;
end $$;
revoke execute on function public.resolve_false_relationship_report from public, anon;
grant execute on function public.resolve_false_relationship_report to authenticated;

/* Admins decide about relationships ------------------------------------------------------------------------ */

-- The relationship that an admin is about to change.
create function private.relationship_for_admin(relationship uuid) returns public.relationships
language plpgsql set search_path = '' as $$
declare
  one public.relationships;
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can change relationships.');
  one := private.locked_relationship(relationship);
  if one.id is null then raise exception 'Relationship not found' using errcode = '22023'; end if;
  perform private.refuse_unless(not private.is_side(one, (select auth.uid())), 'You can''t decide about your own relationship.');
  return one;
end $$;

-- `seen`: the `updated_at` of what the admin looked at. The registrant can still change whom it names.
create function public.staff_verify_relationship(relationship uuid, seen timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
begin
  if one.status <> 'pending' then
    raise exception 'Only a pending relationship can be verified.' using errcode = '22023';
  elsif one.updated_at <> seen then
    raise exception 'This relationship has changed since you opened the list. Please look at it again.'
      using errcode = '22023';
  end if;
  update public.relationships set status = 'verified', verified_date = now() where id = one.id;
end $$;

-- At once, for a registration that staff reject.
create function public.staff_end_relationship(relationship uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
begin
  if one.status = 'ended' then
    raise exception 'This relationship has already ended.' using errcode = '22023';
  end if;
  perform private.end_couple(one, 'resolved', 'Ended by admin');
end $$;

-- Asks both partners, once: the answer of either decides. They are told whatever their notification switches say.
create function public.staff_request_relationship_end(relationship uuid) returns public.disputes
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
  request public.disputes;
begin
  if one.status <> 'verified' then
    raise exception 'Only a verified relationship can be ended this way.' using errcode = '22023';
  end if;
  select * into request from public.disputes
  where relationship_id in (select private.couple_rows(one)) and status = 'pending'
    and not private.is_side(one, initiated_by);
  if found then return request; end if;
  insert into public.disputes (relationship_id, initiated_by, dispute_type, description)
  values (one.id, (select auth.uid()), 'end_relationship', 'Admin ended relationship') returning * into request;
  if not private.is_confirmed(one) then
    -- Its partner never agreed to it, so nobody is asked whether it may end.
    perform private.end_couple(one, 'resolved', 'Ended by admin');
    perform private.notify(one.user_id, 'relationship_ended', 'Relationship Ended', 'Your relationship has been ended',
      jsonb_build_object('relationshipId', one.id));
    select * into request from public.disputes where id = request.id;
    return request;
  end if;
  insert into public.notifications (user_id, type, title, message, data)
  select member, 'relationship_end_request', 'End Relationship Request',
    'An administrator has requested to end your relationship. Please confirm or it will auto-resolve in 7 days.',
    jsonb_build_object('relationshipId', one.id, 'disputeId', request.id, 'adminInitiated', true)
  from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
  return request;
end $$;

create function public.staff_delete_relationship(relationship uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
  rows_of_couple uuid[] := array(select private.couple_rows(one));
begin
  if one.status <> 'ended' then perform private.end_couple(one, 'resolved', 'Ended by admin'); end if;
  delete from public.relationships where id = any (rows_of_couple);
end $$;

revoke execute on function public.staff_verify_relationship, public.staff_end_relationship,
  public.staff_request_relationship_end, public.staff_delete_relationship from public, anon;
grant execute on function public.staff_verify_relationship, public.staff_end_relationship,
  public.staff_request_relationship_end, public.staff_delete_relationship to authenticated;

/* What a couple keeps -------------------------------------------------------------------------------------- */

-- Certificates and dates to remember. Each partner's belong to that partner's own row.

create table public.couple_certificates (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  certificate_url text not null check (length(certificate_url) <= 2000),
  verification_selfie_url text check (length(verification_selfie_url) <= 2000),
  issued_at timestamptz not null default now()
);
alter table public.couple_certificates enable row level security;
revoke all on public.couple_certificates from anon, authenticated;
grant select on public.couple_certificates to authenticated;
grant insert (relationship_id, certificate_url, verification_selfie_url) on public.couple_certificates to authenticated;

create policy "partners read their certificates" on public.couple_certificates for select to authenticated
  using (relationship_id in (select id from public.relationships
    where user_id = (select auth.uid()) or partner_user_id = (select auth.uid())));

-- Either partner may, for both. Across a block, nobody puts a photo of their choice before the other.
create policy "partners certify their confirmed relationship" on public.couple_certificates for insert to authenticated
  with check (relationship_id in (select id from public.own_relationships where status = 'verified'
    and (user_id = (select auth.uid()) or not private.is_block_between(user_id, partner_user_id))));

create policy "only active members certify" on public.couple_certificates as restrictive for insert to authenticated
  with check ((select private.is_active()));

-- A couple may take another photo: the newest certificate is the one that counts.
create index couple_certificates_relationship_id_idx on public.couple_certificates (relationship_id, issued_at desc);

-- The photo goes with what it proves: an earlier one when the couple takes another, and the last when they part.
create function private.let_go_of_selfies() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'relationships' then
    update public.couple_certificates set verification_selfie_url = null where relationship_id = new.id;
  else
    update public.couple_certificates set verification_selfie_url = null
    where relationship_id = new.relationship_id and id <> new.id;
  end if;
  return null;
end $$;
revoke execute on function private.let_go_of_selfies from public, anon, authenticated;

create trigger let_go_of_selfies after insert on public.couple_certificates
  for each row execute function private.let_go_of_selfies();

create trigger let_go_of_selfies after update on public.relationships
  for each row when (new.status = 'ended' and old.status <> 'ended') execute function private.let_go_of_selfies();

create table public.anniversaries (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  anniversary_date date not null,
  reminder_sent boolean not null default false
);
alter table public.anniversaries enable row level security;
revoke all on public.anniversaries from anon, authenticated;
grant select, delete on public.anniversaries to authenticated;
grant insert (id, relationship_id, anniversary_date) on public.anniversaries to authenticated;

create policy "members read dates of their own row" on public.anniversaries for select to authenticated
  using (relationship_id in (select id from public.relationships where user_id = (select auth.uid())));

create policy "members add dates to their own row" on public.anniversaries for insert to authenticated
  with check (relationship_id in (select id from public.relationships where user_id = (select auth.uid())));

create policy "members delete dates of their own row" on public.anniversaries for delete to authenticated
  using (relationship_id in (select id from public.relationships where user_id = (select auth.uid())));

create index anniversaries_relationship_id_idx on public.anniversaries (relationship_id, anniversary_date);
create index anniversaries_due_idx on public.anniversaries (anniversary_date) where not reminder_sent;

-- A date is a calendar day, and the member's time zone is not known. At noon UTC it is that day nearly everywhere.
create function private.send_anniversary_reminders(moment timestamptz default now()) returns void
language sql security definer set search_path = '' as $$
  with due as (
    update public.anniversaries set reminder_sent = true
    where not reminder_sent and anniversary_date <= ((moment - interval '12 hours') at time zone 'UTC')::date
    returning relationship_id, anniversary_date
  )
  select private.notify(r.user_id, 'anniversary_reminder', 'Anniversary Reminder',
    to_char(due.anniversary_date, 'FMMonth FMDD') || ' is your special day with '
      || coalesce(r.partner_name, 'your partner') || '. Celebrate it together!',
    jsonb_build_object('relationshipId', r.id))
  from due join public.relationships r on r.id = due.relationship_id where r.status <> 'ended'
$$;

select cron.schedule('send-anniversary-reminders', '0 * * * *', 'select private.send_anniversary_reminders()');
