-- The registry: who is together with whom.
--
-- Each partner with an account owns one row that names the other. Rows come and change through the procedures of this
-- file and the next; a member edits only details of the own row. Every procedure that touches a couple first locks
-- its members, so that two people acting at once come one after the other and nothing is left half done.

create function private.lock_members(variadic members uuid[]) returns void
language plpgsql set search_path = '' as $$
declare
  key bigint;
begin
  -- Always in the same order, so nobody waits in a circle. Call once a transaction, with everybody concerned.
  for key in select distinct hashtextextended(member::text, 0) from unnest(members) member where member is not null order by 1
  loop
    perform pg_advisory_xact_lock(key);
  end loop;
end $$;

/* Relationships -------------------------------------------------------------------------------------------- */

create table public.relationships (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  -- Empty while the partner has no account.
  partner_user_id uuid references public.users (id) on delete set null,
  partner_name text check (length(partner_name) <= 200),
  partner_phone text,
  type text not null check (type in ('married', 'engaged', 'serious', 'dating')),
  status text not null default 'pending' check (status in ('pending', 'verified', 'ended')),
  privacy_level text default 'public',
  partner_face_photo text check (length(partner_face_photo) <= 2000),
  partner_date_of_birth_month int check (partner_date_of_birth_month between 1 and 12),
  partner_date_of_birth_year int check (partner_date_of_birth_year >= 1900),
  partner_city text check (length(partner_city) <= 200),
  start_date timestamptz default now(),
  verified_date timestamptz,
  end_date timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  check (partner_user_id <> user_id)
);
create unique index relationships_couple_key on public.relationships (user_id, partner_user_id) where status <> 'ended';
create index relationships_user_id_idx on public.relationships (user_id);
create index relationships_partner_user_id_idx on public.relationships (partner_user_id);
create index relationships_created_at_idx on public.relationships (created_at desc);
create index relationships_status_idx on public.relationships (status, created_at desc);
-- People who are named by somebody and have no account: found by search, and linked when they arrive. The space makes
-- the first word begin like every other.
create index relationships_waiting_phone_idx on public.relationships using hash (partner_phone)
  where partner_user_id is null and status <> 'ended';
create index relationships_waiting_search_idx on public.relationships
  using gin (private.plain_name(' ' || partner_name) extensions.gin_trgm_ops, partner_phone extensions.gin_trgm_ops)
  where partner_user_id is null and status <> 'ended';

create trigger touch_updated_at before update on public.relationships
  for each row execute function private.touch_updated_at();

alter table public.relationships enable row level security;
revoke all on public.relationships from anon, authenticated;
grant select on public.relationships to authenticated;
grant update (partner_name, partner_face_photo, partner_city, partner_date_of_birth_month, partner_date_of_birth_year)
  on public.relationships to authenticated;

-- Everybody else sees a relationship through `search_users` and `get_member_relationship`, as its owner chose.
create policy "partners read their relationship, staff all" on public.relationships for select to authenticated
  using (user_id = (select auth.uid()) or partner_user_id = (select auth.uid()) or (select private.is_staff()));
create policy "members change details of their own row" on public.relationships for update to authenticated
  using (user_id = (select auth.uid()));

create function private.guard_relationship_update() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not private.is_client_write() then return new; end if;
  if old.status <> 'pending' and (new.partner_name, new.partner_face_photo)
    is distinct from (old.partner_name, old.partner_face_photo) then
    perform private.refuse('Your partner''s name and photo can''t be changed once the relationship is confirmed.');
  end if;
  return new;
end $$;
create trigger guard_update before update on public.relationships
  for each row execute function private.guard_relationship_update();

alter publication supabase_realtime add table public.relationships;

/* Requests to the partner ---------------------------------------------------------------------------------- */

create table public.relationship_requests (
  id uuid primary key default gen_random_uuid(),
  from_user_id uuid not null references public.users (id) on delete cascade,
  from_user_name text not null,
  to_user_id uuid not null references public.users (id) on delete cascade,
  relationship_type text not null check (relationship_type in ('married', 'engaged', 'serious', 'dating')),
  status text not null default 'pending' check (status in ('pending', 'accepted', 'rejected')),
  created_at timestamptz not null default now()
);
create unique index relationship_requests_pending_key on public.relationship_requests (from_user_id, to_user_id)
  where status = 'pending';
create index relationship_requests_from_user_id_idx on public.relationship_requests (from_user_id);
create index relationship_requests_to_user_id_idx on public.relationship_requests (to_user_id, created_at desc);

alter table public.relationship_requests enable row level security;
revoke all on public.relationship_requests from anon, authenticated;
grant select on public.relationship_requests to authenticated;
create policy "members read requests that they sent or received" on public.relationship_requests
  for select to authenticated using ((select auth.uid()) in (from_user_id, to_user_id));

alter publication supabase_realtime add table public.relationship_requests;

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
create index cheating_alerts_user_id_idx on public.cheating_alerts (user_id, created_at desc);
create index cheating_alerts_partner_user_id_idx on public.cheating_alerts (partner_user_id);

alter table public.cheating_alerts enable row level security;
revoke all on public.cheating_alerts from anon, authenticated;
grant select, delete, update (read) on public.cheating_alerts to authenticated;
create policy "members read alerts to them" on public.cheating_alerts for select to authenticated
  using (user_id = (select auth.uid()));
create policy "members mark alerts to them" on public.cheating_alerts for update to authenticated
  using (user_id = (select auth.uid()));
create policy "members delete alerts to them" on public.cheating_alerts for delete to authenticated
  using (user_id = (select auth.uid()));

-- Tells the partner of `member`'s present relationship, if it is with somebody else than `new_partner`.
create function private.alert_present_partner(member uuid, new_partner uuid, culprit_did text, notice text) returns void
language plpgsql set search_path = '' as $$
declare
  present public.relationships;
begin
  select * into present from public.relationships
  where user_id = member and status <> 'ended' and partner_user_id is distinct from new_partner
    and partner_user_id <> (select auth.uid())
  order by status desc, created_at limit 1;
  if present.id is null then return; end if;

  insert into public.cheating_alerts (user_id, partner_user_id, alert_type, description)
  values (present.partner_user_id, member, 'duplicate_registration',
    culprit_did || ' while already in a ' || present.status || ' relationship.');
  perform private.notify(present.partner_user_id, 'cheating_alert', 'Suspicious Activity Detected', notice,
    jsonb_build_object('relationshipId', present.id));
end $$;

/* Registering ---------------------------------------------------------------------------------------------- */

-- What members chose on their privacy screen. A missing choice counts as that screen's default.
create view private.choices as
  select user_id as member,
    coalesce(lower(privacy_settings ->> 'searchVisibility'), '') <> 'false' as found_by_search,
    coalesce(lower(privacy_settings ->> 'allowSearchByPhone'), '') <> 'false' as shows_phone,
    coalesce(privacy_settings ->> 'profileVisibility', 'public') as relationship_shown_to
  from public.user_settings;

-- A member's number as others may see it.
create function private.shown_phone(member uuid) returns text
language sql stable set search_path = '' as $$
  select phone_number from public.users u join private.choices c on c.member = u.id and c.shows_phone
  where u.id = shown_phone.member
$$;

-- The member whom somebody means with a phone number and a name, or nobody.
create function private.find_partner(canonical text, typed_phone text, typed_name text) returns uuid
language plpgsql stable set search_path = '' as $$
declare
  candidates uuid[];
  namesakes uuid[];
begin
  select array_agg(id order by phone_verified desc, created_at),
    array_agg(id order by phone_verified desc, created_at) filter (where lower(btrim(full_name)) = lower(btrim(typed_name)))
  into candidates, namesakes
  from public.users where phone_number = canonical and id <> (select auth.uid());

  if namesakes is null and cardinality(candidates) > 1 then
    raise exception 'Multiple users found with phone number % but none match the name "%". Please verify the phone number and name are correct.',
      typed_phone, typed_name using errcode = '22023';
  end if;
  return (coalesce(namesakes, candidates))[1];
end $$;

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own row.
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
  canonical text;
  stored public.relationships;
  request uuid;
  told_phone text;
begin
  select * into me from public.users where id = (select auth.uid());
  if me.id is null then perform private.refuse('Your profile is not ready yet.'); end if;
  select * into chosen from public.users where id = partner;

  -- A member who hides the number can still be chosen from the search.
  canonical := private.canonical_phone(coalesce(nullif(btrim(phone), ''), chosen.phone_number));
  if canonical is null then
    raise exception 'Invalid phone number format. Please enter a valid phone number.' using errcode = '22023';
  elsif me.id = partner or canonical = me.phone_number and chosen.id is null then
    raise exception 'This is you. Please choose your partner.' using errcode = '22023';
  elsif chosen.id is not null and private.canonical_phone(chosen.phone_number) is distinct from canonical then
    raise exception 'Phone number mismatch: The selected user''s phone number (%) does not match the provided phone number (%). Please verify you selected the correct person.',
      coalesce(private.shown_phone(chosen.id), 'private'), phone using errcode = '22023';
  end if;
  if chosen.id is null then
    select * into chosen from public.users where id = private.find_partner(canonical, phone, name);
  end if;

  name := coalesce(nullif(btrim(name), ''), chosen.full_name);
  -- A number that its member hides is not learned by registering them.
  told_phone := case when btrim(phone) <> '' then canonical else private.shown_phone(chosen.id) end;

  perform private.lock_members(me.id, chosen.id);
  select * into stored from public.relationships where id = new_id and user_id = me.id;
  if found then return stored; end if;

  select * into stored from public.relationships
  where user_id = me.id and status <> 'ended'
    and (partner_user_id = chosen.id or partner_user_id is null and partner_phone = canonical)
  order by partner_user_id nulls last, status desc limit 1;

  if stored.status = 'verified' and (stored.type = relationship_type or chosen.id is null) then
    raise exception 'You are already in a verified relationship with this person.' using errcode = '22023';
  elsif stored.status = 'verified' then
    null; -- A couple takes the next step: the row changes when the partner agrees.
  elsif stored.status = 'pending' then
    update public.relationships set partner_name = name, partner_user_id = chosen.id, type = relationship_type,
      partner_face_photo = face_photo, partner_date_of_birth_month = birth_month,
      partner_date_of_birth_year = birth_year, partner_city = city
    where id = stored.id returning * into stored;
  else
    -- Each registration may tell several people, who can't block it.
    if (select count(*) >= 10 from public.relationships
        where user_id = me.id and created_at > now() - interval '1 day') then
      raise exception 'You have registered many relationships today. Please try again tomorrow.' using errcode = '22023';
    end if;
    perform private.alert_present_partner(me.id, chosen.id,
      me.full_name || ' attempted to register a new relationship',
      me.full_name || ' attempted to register another relationship. Please review.');
    perform private.alert_present_partner(chosen.id, me.id,
      name || ' was registered in a new relationship by ' || me.full_name,
      'Someone attempted to register ' || name || ' in a new relationship. Please review.');
    insert into public.relationships (id, user_id, partner_user_id, partner_name, partner_phone, type,
      partner_face_photo, partner_date_of_birth_month, partner_date_of_birth_year, partner_city)
    values (coalesce(new_id, gen_random_uuid()), me.id, chosen.id, name, told_phone, relationship_type,
      face_photo, birth_month, birth_year, city)
    returning * into stored;
  end if;

  if chosen.id is null then return stored; end if;
  update public.relationship_requests r set relationship_type = register_relationship.relationship_type
  where from_user_id = me.id and to_user_id = chosen.id and status = 'pending';
  if not found then
    insert into public.relationship_requests (from_user_id, from_user_name, to_user_id, relationship_type)
    values (me.id, me.full_name, chosen.id, relationship_type);
    perform private.notify(chosen.id, 'relationship_request', 'New Relationship Request',
      me.full_name || ' sent you a ' || relationship_type || ' relationship request',
      jsonb_build_object('relationshipId', stored.id, 'fromUserId', me.id));
  end if;
  return stored;
end $$;

/* Confirming ----------------------------------------------------------------------------------------------- */

-- Verifies a row and gives the partner whom it names a row that mirrors it. The partner's own registration of the
-- same couple becomes that row; their other relationships are not touched. Photo, birthday and city describe the
-- partner of the row that holds them, so they are not copied.
create function private.verify_couple(relationship uuid, partner uuid, agreed_type text) returns void
language plpgsql set search_path = '' as $$
declare
  verified public.relationships;
  owner public.users;
begin
  update public.relationships set status = 'verified', type = agreed_type, partner_user_id = partner,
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

-- A pending request to the caller, with both members locked. Null when it was answered before.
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

create function public.accept_relationship_request(request uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  asked public.relationship_requests := private.open_request(request);
  registration uuid;
begin
  if asked.status = 'accepted' then return; end if;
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

-- Declining takes the claim out of the registry: it would otherwise stay there for everybody to see.
create function public.reject_relationship_request(request uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  asked public.relationship_requests := private.open_request(request);
begin
  if asked.status = 'rejected' then return; end if;
  if asked.status = 'accepted' then
    raise exception 'You have already accepted this request.' using errcode = '22023';
  end if;
  update public.relationship_requests set status = 'rejected' where id = asked.id;
  update public.relationships set status = 'ended', end_date = now()
  where user_id = asked.from_user_id and partner_user_id = asked.to_user_id and status = 'pending';
end $$;

/* Linking: somebody named by phone number gets an account -------------------------------------------------- */

-- A pending row asks the newcomer, who accepts or declines. A verified row is theirs only with a proven number.
create function private.link_relationships(newcomer uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  member public.users;
  registrants uuid[];
  named public.relationships;
begin
  select * into member from public.users where id = newcomer and phone_number like '+%';
  select array_agg(user_id) into registrants from public.relationships
  where partner_phone = member.phone_number and partner_user_id is null and status <> 'ended' and user_id <> newcomer;
  if registrants is null then return; end if;
  perform private.lock_members(variadic registrants || newcomer);

  for named in
    select distinct on (r.user_id) * from public.relationships r
    where partner_phone = member.phone_number and partner_user_id is null and user_id = any (registrants)
      and user_id <> newcomer and (status = 'pending' or status = 'verified' and member.phone_verified)
      and not exists (select from public.relationships other
        where other.user_id = r.user_id and other.partner_user_id = newcomer and other.status <> 'ended')
    order by r.user_id, status desc, created_at
  loop
    if named.status = 'verified' then
      perform private.verify_couple(named.id, newcomer, named.type);
    else
      update public.relationships set partner_user_id = newcomer where id = named.id;
      insert into public.relationship_requests (from_user_id, from_user_name, to_user_id, relationship_type)
      select id, full_name, newcomer, named.type from public.users where id = named.user_id
      on conflict (from_user_id, to_user_id) where status = 'pending' do nothing;
    end if;
    perform private.notify(named.user_id, 'partner_registered', 'Partner Registered',
      'Your partner has registered and the relationship has been linked',
      jsonb_build_object('relationshipId', named.id, 'partnerUserId', newcomer));
  end loop;
end $$;

create function public.link_relationships_by_phone() returns void
language sql security definer set search_path = '' as $$
  select private.link_relationships((select auth.uid()))
$$;

revoke execute on function public.register_relationship, public.accept_relationship_request,
  public.reject_relationship_request, public.link_relationships_by_phone from public, anon;
