-- What professionals, their clients and staff do: applying, deciding, setting hours and prices, booking, moderating.

create function private.invalid(reason text) returns void
language plpgsql set search_path = '' as $$
begin
  raise exception '%', reason using errcode = '22023';
end $$;

create function private.name_of(member uuid, otherwise text) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce((select nullif(btrim(full_name), '') from public.users where id = member), otherwise)
$$;

/* Applying ------------------------------------------------------------------------------------------------- */

-- What a member says of themselves, in the form in which it is stored. Documents are named by their place in the
-- member's own folder; those of `kept` stay.
create function private.professional_details(given jsonb, kept jsonb default '[]') returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  folder text := 'professional-credentials/' || (select auth.uid()) || '/';
  entry jsonb;
  file text;
  documents jsonb := '[]';
begin
  if length(given::text) > 50000 then perform private.invalid('This is too long. Please shorten it.'); end if;
  if length(given ->> 'bio') > 500 then perform private.invalid('Please keep your bio within 500 characters.'); end if;

  for entry in
    select value from jsonb_array_elements(kept)
    union all
    select value from jsonb_array_elements(coalesce(nullif(given -> 'credentialDocuments', 'null'), '[]'))
  loop
    file := substring(entry ->> 'url' from folder || '[^/]+$');
    if file is null then
      perform private.invalid('Please upload your documents here.');
    end if;
    if not documents @> jsonb_build_array(jsonb_build_object('url', file)) then
      documents := documents || jsonb_build_object('type', coalesce(entry ->> 'type', 'pdf'), 'url', file, 'verified', false);
    end if;
  end loop;

  return jsonb_build_object(
    'bio', nullif(btrim(given ->> 'bio'), ''),
    'location', nullif(btrim(given ->> 'location'), ''),
    'credentials', coalesce((
      select jsonb_agg(btrim(credential)) from jsonb_array_elements_text(
        coalesce(nullif(given -> 'credentials', 'null'), '[]')) credential
      where btrim(credential) <> ''
    ), '[]'),
    'credentialDocuments', documents
  );
end $$;

create function private.refuse_without_credentials(role uuid, details jsonb) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if details -> 'credentials' = '[]' and details -> 'credentialDocuments' = '[]'
    and (select requires_credentials from public.professional_roles where id = role) then
    perform private.invalid('This role requires credentials. Please add at least one credential or upload a document.');
  end if;
end $$;

-- Takes the place of an application that nobody has decided yet, with its documents.
create function public.apply_as_professional(p_role_id uuid, p_details jsonb) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  replaced public.professional_applications;
  details jsonb;
  made uuid;
begin
  perform private.refuse_unless_active();
  perform from public.users where id = me for no key update;
  if private.my_professional_id() is not null then
    perform private.invalid('You already have a professional profile.');
  end if;
  delete from public.professional_applications where user_id = me and status in ('pending', 'under_review')
  returning * into replaced;
  if not exists (select from public.professional_roles
      where id = p_role_id and (is_active or id = replaced.role_id)) then
    perform private.invalid('This role is not open for applications.');
  end if;

  details := private.professional_details(p_details, coalesce(replaced.application_data -> 'credentialDocuments', '[]'));
  perform private.refuse_without_credentials(p_role_id, details);
  insert into public.professional_applications (user_id, role_id, application_data) values (me, p_role_id, details)
  returning id into made;
  return made;
end $$;

-- A changed profile waits for staff like a new one.
create function public.resubmit_professional_profile(p_role_id uuid, p_details jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  own public.professional_profiles;
  details jsonb;
begin
  perform private.refuse_unless_active();
  select * into own from public.professional_profiles where user_id = (select auth.uid()) for update;
  if own.id is null then perform private.invalid('You have no professional profile yet.'); end if;
  if not exists (select from public.professional_roles where id = p_role_id and (is_active or id = own.role_id)) then
    perform private.invalid('This role is not open for applications.');
  end if;
  details := private.professional_details(p_details);
  perform private.refuse_without_credentials(p_role_id, details);
  update public.professional_profiles
  set role_id = p_role_id,
    bio = details ->> 'bio',
    location = details ->> 'location',
    credentials = array(select jsonb_array_elements_text(details -> 'credentials')),
    credential_documents = details -> 'credentialDocuments',
    approval_status = 'pending',
    updated_at = clock_timestamp()
  where id = own.id;
end $$;

/* Deciding ------------------------------------------------------------------------------------------------- */

-- An application that waits for the caller's decision, locked.
create function private.application_to_decide(application uuid) returns public.professional_applications
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_applications;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about applications.');
  select * into found from public.professional_applications where id = application for update;
  if found.id is null then
    perform private.invalid('This application is no longer there. The member may have sent a new one.');
  end if;
  perform private.refuse_unless(found.user_id <> (select auth.uid()), 'You can''t decide about your own application.');
  return found;
end $$;

create function public.approve_professional_application(p_id uuid, p_notes text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  application public.professional_applications := private.application_to_decide(p_id);
  details jsonb := application.application_data;
begin
  if application.status = 'approved' then return; end if;
  if application.status = 'rejected' then perform private.invalid('This application has already been rejected.'); end if;
  if exists (select from public.professional_profiles where user_id = application.user_id) then
    perform private.invalid('This member already has a professional profile.');
  end if;

  insert into public.professional_profiles
    (user_id, role_id, full_name, bio, location, credentials, credential_documents, approval_status, approved_by, approved_at)
  values (application.user_id, application.role_id, private.name_of(application.user_id, 'Professional'),
    details ->> 'bio', details ->> 'location',
    array(select jsonb_array_elements_text(coalesce(details -> 'credentials', '[]'))),
    coalesce(details -> 'credentialDocuments', '[]'), 'approved', (select auth.uid()), now());
  update public.professional_applications
  set status = 'approved', reviewed_by = (select auth.uid()), reviewed_at = now(), review_notes = nullif(btrim(p_notes), '')
  where id = application.id;
  perform private.notify(application.user_id, 'professional_approved', 'Application Approved',
    'You are now a professional on Tethervow. Set your availability so that members can find you.');
end $$;

create function public.reject_professional_application(p_id uuid, p_reason text default null, p_notes text default null)
returns void
language plpgsql security definer set search_path = '' as $$
declare
  application public.professional_applications := private.application_to_decide(p_id);
  reason text := left(coalesce(nullif(btrim(p_reason), ''), 'Application rejected'), 2000);
begin
  if application.status not in ('pending', 'under_review') then
    perform private.invalid('This application has already been ' || application.status || '.');
  end if;
  update public.professional_applications
  set status = 'rejected', rejection_reason = reason, reviewed_by = (select auth.uid()), reviewed_at = now(),
    review_notes = nullif(btrim(p_notes), '')
  where id = application.id;
  perform private.notify(application.user_id, 'professional_rejected', 'Application Rejected',
    'Your application to become a professional was rejected: ' || reason);
end $$;

create function private.profile_to_decide(profile uuid) returns public.professional_profiles
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_profiles;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about professionals.');
  select * into found from public.professional_profiles where id = profile for update;
  if found.id is null then perform private.invalid('This professional profile is no longer there.'); end if;
  perform private.refuse_unless(found.user_id <> (select auth.uid()), 'You can''t decide about your own profile.');
  return found;
end $$;

-- `p_seen_at`: the `updated_at` of what the decision is about. Nobody approves what was changed behind their back.
create function public.approve_professional(p_id uuid, p_seen_at timestamptz) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  if profile.approval_status = 'approved' then return; end if;
  if profile.updated_at is distinct from p_seen_at then
    perform private.invalid('This profile has changed since you opened it. Please look at it again.');
  end if;
  update public.professional_profiles
  set approval_status = 'approved', approved_by = (select auth.uid()), approved_at = now(), updated_at = clock_timestamp()
  where id = profile.id;
  perform private.notify(profile.user_id, 'professional_approved', 'Professional Profile Approved',
    'Your professional profile is approved. Members can find you again.');
end $$;

create function public.suspend_professional(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  if profile.approval_status = 'suspended' then return; end if;
  update public.professional_profiles
  set approval_status = 'suspended', approved_by = (select auth.uid()), updated_at = clock_timestamp()
  where id = profile.id;
  perform private.notify(profile.user_id, 'professional_rejected', 'Professional Profile Suspended',
    'Your professional profile was suspended. Members can''t find you until it is approved again.');
end $$;

create function public.set_professional_service(p_id uuid, p_is_active boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  update public.professional_profiles set is_active = p_is_active, updated_at = clock_timestamp() where id = profile.id;
end $$;

create function public.delete_professional_profile(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  delete from public.professional_profiles where id = profile.id;
end $$;

/* Availability --------------------------------------------------------------------------------------------- */

-- What a preference of the caller's comes to right now.
create function public.effective_professional_status(p_preference text)
returns table (status text, is_automatic boolean, source text)
language sql stable security definer set search_path = '' as $$
  select e.* from (select (select auth.uid()) as id) me
  left join public.professional_status s on s.professional_id = private.my_professional_id()
  cross join lateral private.effective_status(me.id, p_preference, coalesce(s.status_override, false)) e
$$;

create function private.clock_time(typed text) returns text
language plpgsql immutable set search_path = '' as $$
begin
  if btrim(typed) !~ '^(([01]?\d|2[0-3]):[0-5]\d)?$' then
    perform private.invalid('Please write times like 22:00.');
  end if;
  return btrim(typed);
end $$;

-- No quiet hours: both times null. No rate: no fee.
create function public.save_professional_availability(
  p_status text, p_online boolean, p_in_person boolean, p_max_sessions int,
  p_quiet_start text default null, p_quiet_end text default null, p_timezone text default null,
  p_rate numeric default null, p_currency text default null, p_unit text default null
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile uuid;
  zone text := coalesce(nullif(btrim(p_timezone), ''), 'UTC');
begin
  if not exists (select from pg_catalog.pg_timezone_names where lower(name) = lower(zone)) then
    perform private.invalid('There is no time zone "' || left(zone, 100) || '". Please write one like Europe/London.');
  end if;
  if p_max_sessions is null or p_max_sessions not between 1 and 10 then
    perform private.invalid('Please choose between 1 and 10 sessions.');
  end if;
  if p_rate < 0 or p_rate >= 1e9 or p_rate = 'NaN' then perform private.invalid('Please enter a valid rate.'); end if;
  if length(btrim(p_currency)) > 10 then perform private.invalid('Please enter a currency like USD.'); end if;
  if p_unit not in ('session', 'hour', 'minute') then perform private.invalid('Please choose a pricing unit.'); end if;

  update public.professional_profiles
  set online_availability = p_online,
    in_person_availability = p_in_person,
    max_concurrent_sessions = p_max_sessions,
    quiet_hours_start = private.clock_time(p_quiet_start),
    quiet_hours_end = private.clock_time(p_quiet_end),
    quiet_hours_timezone = zone,
    pricing_info = case when p_rate is not null then jsonb_build_object(
      'currency', coalesce(nullif(btrim(p_currency), ''), 'USD'), 'rate', p_rate, 'unit', coalesce(p_unit, 'session')) end,
    updated_at = clock_timestamp()
  where user_id = (select auth.uid())
  returning id into profile;
  if profile is null then perform private.refuse('You have no professional profile.'); end if;

  -- What staff set holds until they let go of it.
  insert into public.professional_status as s (professional_id, status, last_seen_at) values (profile, p_status, now())
  on conflict (professional_id) do update
  set status = case when s.status_override then s.status else excluded.status end, last_seen_at = now(), updated_at = now();
end $$;

/* Bookings ------------------------------------------------------------------------------------------------- */

-- A professional whom the caller asked for by name, also while they have no session free. No row: not to be booked.
create function public.get_bookable_professional(p_id uuid) returns table (profile jsonb, role jsonb)
language sql stable security definer set search_path = '' as $$
  select private.public_profile(p), to_jsonb(r)
  from public.professional_profiles p join public.professional_roles r on r.id = p.role_id
  where p.id = p_id and private.is_in_service(p, (select auth.uid()))
$$;

-- The app makes the id, so that a booking whose answer got lost can be sent again.
create function public.book_professional(
  p_id uuid, p_professional_id uuid, p_role_id uuid, p_start timestamptz, p_minutes int, p_location_type text,
  p_address text default null, p_location_notes text default null, p_notes text default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  professional public.professional_profiles;
  fee numeric;
begin
  if exists (select from public.professional_sessions where id = p_id and user_id = me) then return p_id; end if;
  perform private.refuse_unless_active('messages');
  -- Locked, so that nobody is booked while they are suspended or leave.
  select * into professional from public.professional_profiles where id = p_professional_id for share;
  if professional.user_id = me then perform private.refuse('You can''t book yourself.'); end if;
  if professional.id is null or not private.is_in_service(professional, me) then
    perform private.invalid('This professional can''t be booked right now.');
  end if;
  if not exists (select from public.professional_roles where id = p_role_id and is_active) then
    perform private.invalid('Please select a professional role');
  end if;
  if p_minutes is null or p_minutes not between 1 and 10080 then perform private.invalid('Please enter a valid duration'); end if;
  if p_location_type = 'in_person' and coalesce(btrim(p_address), '') = '' then
    perform private.invalid('Please enter an address for in-person sessions');
  end if;
  if p_start is null or p_start < now() or p_start > now() + interval '10 years' then
    perform private.invalid('Please select a future date and time');
  end if;
  if greatest(length(p_address), length(p_location_notes), length(p_notes)) > 5000 then
    perform private.invalid('This is too long. Please shorten it.');
  end if;

  fee := nullif((professional.pricing_info ->> 'rate')::numeric, 0);
  insert into public.professional_sessions (id, conversation_id, user_id, professional_id, role_id, session_type, status,
    scheduled_date, scheduled_duration_minutes, location_type, location_address, location_notes, booking_notes,
    booking_fee_amount, booking_fee_currency, payment_status)
  values (p_id, public.open_conversation(professional.user_id), me, professional.id, p_role_id, 'offline_booking', 'scheduled',
    p_start, p_minutes, p_location_type, case p_location_type when 'in_person' then p_address end,
    nullif(btrim(p_location_notes), ''), nullif(btrim(p_notes), ''),
    fee, case when fee is not null then coalesce(nullif(professional.pricing_info ->> 'currency', ''), 'USD') end,
    case when fee is not null then 'pending' end)
  on conflict (id) do nothing;
  if not found then
    -- The same request, sent twice at once.
    if exists (select from public.professional_sessions where id = p_id and user_id = me) then return p_id; end if;
    perform private.invalid('Failed to create booking');
  end if;
  perform private.notify(professional.user_id, 'booking', 'New Booking',
    private.name_of(me, 'A member') || ' has booked a session with you. Please confirm it.',
    jsonb_build_object('bookingId', p_id, 'isProfessional', true));
  return p_id;
end $$;

-- Which side of it the caller is on.
create function private.booking_side(booking public.professional_sessions) returns text
language sql stable security definer set search_path = '' as $$
  select case
    when booking.user_id = (select auth.uid()) then 'user'
    when booking.professional_id = private.my_professional_id() then 'professional'
  end
$$;

-- A booking of the caller's that can still change, locked.
create function private.open_booking(booking uuid) returns public.professional_sessions
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_sessions;
begin
  select * into found from public.professional_sessions
  where id = booking and session_type in ('offline_booking', 'scheduled') for update;
  if found.id is null or private.booking_side(found) is null then perform private.refuse('This booking is not yours.'); end if;
  if found.status in ('cancelled', 'completed') then
    perform private.invalid('This booking has already been ' || found.status || '.');
  end if;
  if found.scheduled_date is null or found.scheduled_date < now() then
    perform private.invalid('The time of this booking has passed.');
  end if;
  return found;
end $$;

-- Tells whoever didn't do it. `what` follows the name of the one who did.
create function private.tell_other_side(booking public.professional_sessions, title text, what text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  professional public.professional_profiles;
begin
  select * into professional from public.professional_profiles where id = booking.professional_id;
  if private.booking_side(booking) = 'user' then
    perform private.notify(professional.user_id, 'booking', title, private.name_of(booking.user_id, 'A member') || what,
      jsonb_build_object('bookingId', booking.id, 'isProfessional', true));
  else
    perform private.notify(booking.user_id, 'booking', title, professional.full_name || what,
      jsonb_build_object('bookingId', booking.id));
  end if;
end $$;

create function public.confirm_booking(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
begin
  perform private.refuse_unless(private.booking_side(booking) = 'professional', 'Only the professional can confirm a booking.');
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(booking.user_id);
  if booking.status = 'confirmed' then return; end if;
  update public.professional_sessions set status = 'confirmed', updated_at = now() where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Confirmed', ' has confirmed your booking.');
end $$;

create function public.complete_booking(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
begin
  perform private.refuse_unless(private.booking_side(booking) = 'professional', 'Only the professional can complete a booking.');
  if booking.status <> 'confirmed' then perform private.invalid('Please confirm this booking first.'); end if;
  update public.professional_sessions set status = 'completed', professional_ended_at = now(), updated_at = now()
  where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Completed', ' has marked your booking as completed.');
end $$;

create function public.cancel_booking(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
  side text := private.booking_side(booking);
begin
  update public.professional_sessions
  set status = 'cancelled', cancellation_reason = 'Cancelled by ' || side, cancellation_requested_by = side,
    cancellation_requested_at = now(), updated_at = now()
  where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Cancelled',
    case side when 'user' then ' has cancelled their booking with you.' else ' has cancelled your booking.' end);
end $$;

create function public.reschedule_booking(p_id uuid, p_start timestamptz, p_reason text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
  reason text := nullif(btrim(p_reason), '');
begin
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(coalesce(
    nullif(booking.user_id, (select auth.uid())),
    (select user_id from public.professional_profiles where id = booking.professional_id)));
  if p_start is null or p_start <= now() or p_start > now() + interval '10 years' then
    perform private.invalid('Please select a future date and time');
  end if;
  if length(reason) > 5000 then perform private.invalid('This is too long. Please shorten it.'); end if;
  update public.professional_sessions
  set scheduled_date = p_start, reschedule_reason = reason, reschedule_requested_by = private.booking_side(booking),
    reschedule_requested_at = now(), updated_at = now()
  where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Moved',
    ' has moved your booking to another time' || coalesce(': ' || left(reason, 500), '.'));
end $$;

/* Who leaves ----------------------------------------------------------------------------------------------- */

-- Bookings ahead are off when one side goes, and live sessions end. The other side is told and keeps the entry.
create function private.close_sessions(side text, who uuid, name text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions;
begin
  for booking in
    update public.professional_sessions
    set status = 'cancelled', cancellation_reason = 'Cancelled by ' || side, cancellation_requested_by = side,
      cancellation_requested_at = now(), updated_at = now()
    where case side when 'user' then user_id else professional_id end = who
      and status in ('scheduled', 'confirmed') and scheduled_date >= now()
    returning *
  loop
    if side = 'user' then
      perform private.notify((select user_id from public.professional_profiles where id = booking.professional_id),
        'booking', 'Booking Cancelled', name || ' has left Tethervow. Their booking with you is cancelled.',
        jsonb_build_object('bookingId', booking.id, 'isProfessional', true));
    else
      perform private.notify(booking.user_id, 'booking', 'Booking Cancelled',
        name || ' no longer works on Tethervow. Your booking is cancelled.', jsonb_build_object('bookingId', booking.id));
    end if;
  end loop;

  update public.professional_sessions
  set status = case status when 'active' then 'ended' else 'cancelled' end, ended_by = 'system',
    ended_reason = 'One side has left', professional_ended_at = case status when 'active' then now() end, updated_at = now()
  where case side when 'user' then user_id else professional_id end = who and status in ('pending_acceptance', 'active');
end $$;

create function private.close_practice() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.close_sessions('professional', old.id, old.full_name);
  return old;
end $$;
create trigger close_practice before delete on public.professional_profiles
  for each row execute function private.close_practice();

-- What a member wrote into their sessions goes with them, and so do reviews in their name. Anonymous ones stay: they
-- would give their author away by leaving at the same moment.
create function private.leave_sessions() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.close_sessions('user', old.id, coalesce(nullif(btrim(old.full_name), ''), 'A member'));
  update public.professional_sessions
  set ai_summary = null, location_address = null, location_notes = null, booking_notes = null,
    reschedule_reason = case reschedule_requested_by when 'professional' then reschedule_reason end
  where user_id = old.id;
  delete from public.professional_reviews where user_id = old.id and not is_anonymous;
  return old;
end $$;
create trigger leave_sessions before delete on public.users
  for each row execute function private.leave_sessions();

/* Reviews and figures -------------------------------------------------------------------------------------- */

create function public.moderate_professional_review(p_id uuid, p_status text, p_reason text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  review public.professional_reviews;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can moderate reviews.');
  if p_status is null or p_status not in ('approved', 'rejected', 'flagged') then
    perform private.invalid('A review is approved, rejected or flagged.');
  end if;
  select * into review from public.professional_reviews where id = p_id for update;
  perform private.refuse_unless(review.professional_id is distinct from private.my_professional_id()
    and review.user_id is distinct from (select auth.uid()), 'You can''t moderate reviews of yourself or by yourself.');
  if review.id is null then perform private.invalid('This review is no longer there.'); end if;
  if review.moderation_status <> 'pending' then
    perform private.invalid('This review has already been ' || review.moderation_status || '.');
  end if;
  update public.professional_reviews
  set moderation_status = p_status, moderated_by = (select auth.uid()), moderated_at = now(),
    moderation_reason = coalesce(nullif(btrim(p_reason), ''), moderation_reason), updated_at = now()
  where id = review.id;
end $$;

-- Only sessions and escalations follow `p_since`; null for all time.
create function public.professional_figures(p_since timestamptz default null)
returns table (
  total_sessions bigint, active_sessions bigint, completed_sessions bigint, average_minutes numeric,
  total_professionals bigint, active_professionals bigint, total_escalations bigint,
  average_rating numeric, total_reviews bigint
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can see these figures.');
  return query
  select s.total, s.active, s.ended, s.minutes, p.approved, st.active, e.total, r.average, r.total
  from (
    select count(*) filter (where p_since is null or created_at >= p_since) as total,
      count(*) filter (where status = 'active') as active,
      count(*) filter (where status = 'ended') as ended,
      coalesce(round(avg(extract(epoch from professional_ended_at - professional_joined_at) / 60)
        filter (where status = 'ended' and professional_ended_at > professional_joined_at)), 0) as minutes
    from public.professional_sessions
  ) s,
  (select count(*) as approved from public.professional_profiles where approval_status = 'approved') p,
  (select count(*) as active from public.professional_status where status in ('online', 'busy')) st,
  (select count(*) as total from public.escalation_events where p_since is null or created_at >= p_since) e,
  (select coalesce(round(avg(rating), 1), 0) as average, count(*) as total
    from public.professional_reviews where moderation_status = 'approved') r;
end $$;

revoke execute on function
  public.apply_as_professional, public.resubmit_professional_profile,
  public.approve_professional_application, public.reject_professional_application,
  public.approve_professional, public.suspend_professional, public.set_professional_service,
  public.delete_professional_profile, public.effective_professional_status, public.save_professional_availability,
  public.get_bookable_professional, public.book_professional, public.confirm_booking, public.complete_booking,
  public.cancel_booking, public.reschedule_booking, public.moderate_professional_review, public.professional_figures
from public, anon;
