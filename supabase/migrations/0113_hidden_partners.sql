-- A member who isn't found by their number is asked all the same when somebody registers it. But the registrant must
-- not learn from their own registration whose number that is: it names the partner only once they accepted. So a
-- request says itself which registration it is about.

alter table public.relationship_requests
  add column relationship_id uuid references public.relationships (id) on delete cascade;
create index relationship_requests_relationship_id_idx on public.relationship_requests (relationship_id);
update public.relationship_requests q set relationship_id = r.id
from public.relationships r
where q.status = 'pending' and r.user_id = q.from_user_id and r.partner_user_id = q.to_user_id and r.status <> 'ended';

drop policy "members read requests that they sent or received" on public.relationship_requests;
create policy "members read requests to them" on public.relationship_requests for select to authenticated
  using (to_user_id = (select auth.uid()));

create function private.is_found_by_number(member uuid) returns boolean
language sql stable set search_path = '' as $$
  select coalesce((select c.found_by_search and c.shows_phone from private.choices c
    where c.member = is_found_by_number.member), false)
$$;

-- A claim that ends takes its request along.
create function private.close_request_of_claim() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.relationship_requests set status = 'rejected' where relationship_id = new.id and status = 'pending';
  return null;
end $$;
create trigger close_request after update on public.relationships
  for each row when (new.status = 'ended' and old.status <> 'ended') execute function private.close_request_of_claim();

-- A request says the same from beginning to end: for another type there is a new one.
drop function private.ask_partner(public.relationships, text);
create function private.ask_partner(one public.relationships, partner uuid, relationship_type text) returns void
language plpgsql set search_path = '' as $$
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
    registrant || ' sent you a ' || ask_partner.relationship_type || ' relationship request',
    jsonb_build_object('relationshipId', one.id, 'fromUserId', one.user_id));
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
  -- The chosen one, unless that would tell whose number it is.
  named uuid;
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

  named := case when partner = chosen.id or private.is_found_by_number(chosen.id) then chosen.id end;

  perform private.lock_members(me.id, chosen.id);
  select * into stored from public.relationships where id = new_id and user_id = me.id;
  if found then return stored; end if;

  select * into stored from public.relationships r
  where user_id = me.id and status <> 'ended' and (partner_user_id = named
    or partner_user_id = chosen.id and private.is_confirmed(r) or partner_user_id is null and partner_phone = canonical)
  order by partner_user_id nulls last, status desc limit 1;
  is_new := stored.id is null;

  if stored.status = 'verified' and (stored.type = relationship_type or chosen.id is null) then
    raise exception 'You are already in a verified relationship with this person.' using errcode = '22023';
  elsif stored.status = 'verified' then
    -- A couple takes the next step: the row changes when the partner agrees.
    perform private.refuse_more_registrations(me.id);
  elsif stored.type = relationship_type then
    update public.relationships set partner_name = nullif(btrim(name), ''), partner_phone = canonical,
      partner_user_id = named, partner_face_photo = face_photo, partner_date_of_birth_month = birth_month,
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
    values (coalesce(new_id, gen_random_uuid()), me.id, named, nullif(btrim(name), ''), canonical,
      relationship_type, face_photo, birth_month, birth_year, city)
    returning * into stored;
  end if;

  if chosen.id is not null then perform private.ask_partner(stored, chosen.id, relationship_type); end if;
  return stored;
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
  select id into registration from public.relationships where id = asked.relationship_id and status <> 'ended';
  if asked.status = 'rejected' or registration is null then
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
  where id = asked.relationship_id and status <> 'ended' and not private.is_confirmed(r)
  returning id into claim;
  update public.disputes set status = 'resolved', resolution = 'declined', resolved_at = now(),
    resolved_by = asked.to_user_id
  where relationship_id = claim and status = 'pending';
end $$;

-- Asks whoever proved a number about the relationships that were registered with it. Also those that had asked its
-- former owner and got no answer.
create or replace function private.link_relationships(newcomer uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  number text := (select phone_number from public.users
    where id = newcomer and phone_verified and phone_number like '+%');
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

-- Claims that name somebody who is hidden: the request stays, the name goes.
update public.relationships r set partner_user_id = null
where status <> 'ended' and partner_user_id is not null and partner_phone <> '' and not private.is_confirmed(r)
  and not private.is_found_by_number(partner_user_id)
  and exists (select from public.relationship_requests where relationship_id = r.id and status = 'pending');

revoke execute on function private.is_found_by_number, private.close_request_of_claim, private.ask_partner
  from public, anon, authenticated;

-- Staff hear of a reported relationship by its partner's own name: the registrant's words could say anything.
create or replace function public.report_false_relationship(relationship uuid, reason text default null, evidence text[] default null)
returns public.false_relationship_reports
language plpgsql security definer set search_path = '' as $$
declare
  me public.users;
  one public.relationships;
  report public.false_relationship_reports;
begin
  select * into me from public.users where id = (select auth.uid());
  select * into one from public.relationships where id = relationship;
  if one.id is null then raise exception 'This relationship no longer exists.' using errcode = '22023'; end if;

  insert into public.false_relationship_reports (relationship_id, reported_by, reason, evidence_urls)
  values (one.id, me.id, nullif(btrim(reason), ''), evidence)
  on conflict (relationship_id, reported_by) do nothing returning * into report;
  if report.id is null then
    raise exception 'You have already reported this relationship' using errcode = '23505';
  end if;
  perform private.notify(staff.id, 'false_relationship_report', 'False Relationship Reported',
    me.full_name || ' reported relationship with '
      || coalesce((select full_name from public.users where id = one.partner_user_id), 'Unknown') || ' as false',
    jsonb_build_object('relationshipId', one.id, 'reportId', report.id))
  from public.users staff where staff.role <> 'user';
  return report;
end $$;
