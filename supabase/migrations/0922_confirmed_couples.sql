-- When a relationship counts, for the couple itself as for everybody else; and how it ends where one of the two has
-- blocked the other.

/* Confirmed, or not yet ------------------------------------------------------------------------------------ */

-- Confirmed by the partner, who then has a row of their own, or by staff for somebody without an account. Staff can
-- mark any registration as verified. Where the partner is a member, it still waits for that partner.
create or replace function private.is_confirmed(one public.relationships) returns boolean
language sql stable security definer set search_path = '' as $$
  select one.status = 'verified' and case when one.partner_user_id is null
    then not exists (select from private.proven_numbers where phone_number = one.partner_phone)
    else exists (select from public.relationships mirror
      where mirror.user_id = one.partner_user_id and mirror.partner_user_id = one.user_id and mirror.status = 'verified')
  end
$$;
grant execute on function private.is_confirmed to authenticated, service_role;

-- The relationships of which the caller is either side, as home, certificate and settings show them: "verified" only
-- when confirmed.
create view public.own_relationships with (security_invoker = true) as
  select r.id, r.user_id, r.partner_user_id, r.partner_name, r.partner_phone, r.type,
    case when r.status = 'verified' and not confirmed then 'pending' else r.status end as status,
    r.privacy_level, r.partner_face_photo, r.partner_date_of_birth_month, r.partner_date_of_birth_year, r.partner_city,
    r.start_date, case when confirmed or r.status = 'ended' then r.verified_date end as verified_date,
    r.end_date, r.created_at, r.updated_at
  from public.relationships r cross join lateral (select private.is_confirmed(r) as confirmed) c
  where r.user_id = (select auth.uid()) or r.partner_user_id = (select auth.uid());
revoke all on public.own_relationships from anon, authenticated;
grant select on public.own_relationships to authenticated, service_role;

drop policy "partners certify their verified relationship" on public.couple_certificates;
create policy "partners certify their confirmed relationship" on public.couple_certificates for insert to authenticated
  with check (relationship_id in (select id from public.own_relationships where status = 'verified'));

-- What `viewer` learns of a member's relationship. Of one that waits for the partner, no more than that. Status
-- "private" says neither whether there is one nor who hides it.
create or replace function private.relationship_as_seen(member uuid, viewer uuid)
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

create or replace function private.verify_couple(relationship uuid, partner uuid, agreed_type text) returns void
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

/* Registering and accepting -------------------------------------------------------------------------------- */

-- Who registers somebody again and again alarms that member's partner once a day.
create or replace function private.alert_present_partner(member uuid, new_partner uuid, culprit_did text, notice text)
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
  is_couple := coalesce(private.is_confirmed(stored), false);

  if is_couple and (stored.type = relationship_type or chosen.id is null) then
    raise exception 'You are already in a verified relationship with this person.' using errcode = '22023';
  elsif is_couple then
    -- A couple takes the next step: the row changes when the partner agrees.
    perform private.refuse_more_registrations(me.id);
  elsif stored.type = relationship_type then
    update public.relationships set partner_name = nullif(btrim(name), ''), partner_phone = canonical,
      partner_user_id = named, partner_face_photo = face_photo, partner_date_of_birth_month = birth_month,
      partner_date_of_birth_year = birth_year, partner_city = city,
      -- What staff had verified read differently.
      status = 'pending', verified_date = null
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

/* Ending --------------------------------------------------------------------------------------------------- */

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own request.
create or replace function public.request_relationship_end(relationship uuid, reason text default null, new_id uuid default null)
returns public.disputes
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  one public.relationships := private.locked_relationship(relationship);
  request public.disputes;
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

  if (select count(*) from public.disputes where initiated_by = me and resolution = 'withdrawn'
      and relationship_id in (select private.couple_rows(one)) and created_at > now() - interval '1 day') >= 3 then
    raise exception 'You have asked and taken it back several times today. Please try again tomorrow.'
      using errcode = '22023';
  end if;
  insert into public.disputes (id, relationship_id, initiated_by, dispute_type, description)
  values (coalesce(new_id, gen_random_uuid()), one.id, me, 'end_relationship',
    -- The partner reads the reason. Whoever was blocked has no more to tell them.
    case when private.is_block_between(one.user_id, one.partner_user_id) or btrim(reason) = '' or reason is null
      then 'Request to end relationship' else btrim(reason) end)
  returning * into request;

  if not private.is_confirmed(one) then
    -- Nobody has confirmed it, so there is nobody to ask.
    perform private.end_couple(one, 'resolved', 'withdrawn');
    select * into request from public.disputes where id = request.id;
  else
    perform private.notify(private.other_side(one, me), 'relationship_end_request', 'End Relationship Request',
      private.name_for(private.other_side(one, me), me, 'Your partner')
        || ' has requested to end your relationship. Please confirm or it will auto-resolve in 7 days.',
      jsonb_build_object('relationshipId', one.id, 'disputeId', request.id));
  end if;
  return request;
end $$;

create or replace function public.reject_relationship_end(dispute uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships :=
    private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  request public.disputes;
begin
  select * into request from public.disputes where id = dispute;
  perform private.refuse_unless_answerer(request, one);
  -- Nobody stays registered with somebody they blocked, or who blocked them, because the other wants it so.
  if request.status = 'pending' and private.is_block_between(one.user_id, one.partner_user_id) then
    raise exception 'This request can''t be declined. The relationship ends by itself on %.',
      to_char(request.auto_resolve_at at time zone 'UTC', 'FMMonth FMDD, YYYY') using errcode = '22023';
  end if;
  perform private.close_request(dispute, 'rejected');
  -- Staff who asked both partners see the answer in their list.
  if request.status = 'pending' and request.initiated_by = private.other_side(one, (select auth.uid())) then
    perform private.notify(request.initiated_by, 'relationship_end_rejected', 'Your Relationship Continues',
      (select full_name from public.users where id = (select auth.uid()))
        || ' has declined your request to end your relationship.',
      jsonb_build_object('relationshipId', one.id, 'disputeId', dispute));
  end if;
end $$;

create or replace function public.staff_request_relationship_end(relationship uuid) returns public.disputes
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
  request public.disputes;
begin
  if one.status <> 'verified' then
    raise exception 'Only a verified relationship can be ended this way.' using errcode = '22023';
  end if;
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
