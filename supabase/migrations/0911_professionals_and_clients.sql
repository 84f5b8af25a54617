-- Professionals and their clients: what the one reads of the other, how they are named in notices, how often one can
-- alarm the other, and when a professional counts as busy.

/* What professionals read ---------------------------------------------------------------------------------- */

-- Whether the professional still has something to do with this session. A booking is over an hour after its end: who
-- comes late still finds the way.
create function private.is_to_attend(session public.professional_sessions) returns boolean
language sql stable security definer set search_path = '' as $$
  select case
      when session.status in ('pending_acceptance', 'active') then true
      when session.status in ('scheduled', 'confirmed') then coalesce(session.scheduled_date
        + make_interval(mins => coalesce(session.scheduled_duration_minutes, 0)) + interval '1 hour' > now(), false)
      else false
    end
    and exists (
      select from public.professional_profiles p join public.users client on client.id = session.user_id
      where p.id = session.professional_id and p.approval_status <> 'suspended' and p.is_active
        and not private.is_restricted(p.user_id, 'all')
        and client.banned_at is null
        and not private.is_block_between(p.user_id, client.id)
    )
$$;

-- What clients told their professional, where they live and why they need help, isn't read from the table, and doesn't
-- come with its live changes either.
revoke select on public.professional_sessions from authenticated;
grant select (id, request_id, conversation_id, user_id, professional_id, role_id, session_type, status, user_consent_given,
  consent_given_at, professional_joined_at, professional_ended_at, escalation_level, escalation_reason, ai_observer_mode,
  ended_by, ended_reason, scheduled_date, scheduled_duration_minutes, location_type, booking_fee_amount,
  booking_fee_currency, payment_status, reschedule_requested_by, reschedule_requested_at, cancellation_reason,
  cancellation_requested_by, cancellation_requested_at, rescheduled_from_session_id, address_requested_at, created_at,
  updated_at)
on public.professional_sessions to authenticated;

-- The sessions that the table shows, with what the client told. To the professional that is empty once there is nothing
-- left to attend.
create view public.session_details with (security_barrier) as
select s.id, s.conversation_id, s.user_id, s.professional_id, s.role_id, s.session_type, s.status, s.professional_joined_at,
  s.professional_ended_at, s.escalation_level, s.ended_by, s.ended_reason, s.scheduled_date, s.scheduled_duration_minutes,
  s.location_type, s.booking_fee_amount, s.booking_fee_currency, s.created_at,
  told.ai_summary, told.location_address, told.location_notes, told.booking_notes, told.reschedule_reason
from public.professional_sessions s
cross join lateral (
  select s.user_id = (select auth.uid()) as is_client,
    s.professional_id = (select private.my_professional_id()) as is_professional
) reader
left join lateral (
  select s.ai_summary, s.location_address, s.location_notes, s.booking_notes, s.reschedule_reason
  where reader.is_client
    or case when reader.is_professional then private.is_to_attend(s) else (select private.is_staff()) end
) told on true
where reader.is_client
  or (reader.is_professional and not (s.session_type = 'live_chat' and s.status in ('declined', 'cancelled')))
  or (select private.is_staff());
comment on view public.session_details is
  'security_definer_view: its condition shows members their own sessions, professionals theirs, staff all.';
revoke all on public.session_details from public, anon, authenticated;
grant select on public.session_details to authenticated, service_role;

/* Names in notices ----------------------------------------------------------------------------------------- */

-- How a notice to the other side names the client ('user') or the professional of a session; nobody across a block.
create function private.name_in_session(session public.professional_sessions, side text) returns text
language sql stable security definer set search_path = '' as $$
  select case
      when side = 'user' then private.name_for(p.user_id, session.user_id, 'A member')
      when private.is_block_between(p.user_id, session.user_id) then 'Your professional'
      else p.full_name
    end
  from public.professional_profiles p where p.id = session.professional_id
$$;

-- Tells whoever didn't do it. `what` follows the name of the one who did.
create or replace function private.tell_other_side(booking public.professional_sessions, title text, what text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  side text := private.booking_side(booking);
  message text := private.name_in_session(booking, side) || what;
begin
  if side = 'user' then
    perform private.notify((select user_id from public.professional_profiles where id = booking.professional_id),
      'booking', title, message, jsonb_build_object('bookingId', booking.id, 'isProfessional', true));
  else
    perform private.notify(booking.user_id, 'booking', title, message, jsonb_build_object('bookingId', booking.id));
  end if;
end $$;

create or replace function private.tell_of_end(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(session.user_id, 'message', 'Session Ended',
    'Your live help session has ended. You can rate it in the conversation.',
    jsonb_build_object('conversationId', session.conversation_id));
  perform private.notify(user_id, 'session_request', 'Session Ended',
    'Your session with ' || private.name_for(user_id, session.user_id, 'a member') || ' has ended.',
    jsonb_build_object('sessionId', session.id))
  from public.professional_profiles where id = session.professional_id;
end $$;

-- Bookings ahead are off when one side goes, and live sessions end. The other side is told and keeps the entry.
drop function private.close_sessions(text, uuid, text);
create function private.close_sessions(side text, who uuid) returns void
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
        'booking', 'Booking Cancelled',
        private.name_in_session(booking, side) || ' has left Tethervow. Their booking with you is cancelled.',
        jsonb_build_object('bookingId', booking.id, 'isProfessional', true));
    else
      perform private.notify(booking.user_id, 'booking', 'Booking Cancelled',
        private.name_in_session(booking, side) || ' no longer works on Tethervow. Your booking is cancelled.',
        jsonb_build_object('bookingId', booking.id));
    end if;
  end loop;

  update public.professional_sessions
  set status = case status when 'active' then 'ended' else 'cancelled' end, ended_by = 'system',
    ended_reason = 'One side has left', professional_ended_at = case status when 'active' then now() end, updated_at = now()
  where case side when 'user' then user_id else professional_id end = who and status in ('pending_acceptance', 'active');
end $$;

create or replace function private.close_practice() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.close_sessions('professional', old.id);
  return old;
end $$;

-- What a member wrote into their sessions goes with them, and so do reviews in their name. Anonymous ones stay: they
-- would give their author away by leaving at the same moment.
create or replace function private.leave_sessions() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Now, while it is still known who blocked whom.
  delete from public.professional_profiles where user_id = old.id;
  perform private.close_sessions('user', old.id);
  update public.professional_sessions
  set ai_summary = null, location_address = null, location_notes = null, booking_notes = null,
    reschedule_reason = case reschedule_requested_by when 'professional' then reschedule_reason end
  where user_id = old.id;
  delete from public.professional_reviews where user_id = old.id and not is_anonymous;
  return old;
end $$;

/* Bookings ------------------------------------------------------------------------------------------------- */

-- One client's open bookings with one professional don't overlap. `booking`: the one that is to stand at that time.
create function private.refuse_overlap(booking uuid, client uuid, professional uuid, starts timestamptz, minutes int)
returns void
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.professional_sessions
    where user_id = client and professional_id = professional and status in ('scheduled', 'confirmed') and id <> booking
      and (scheduled_date, make_interval(mins => coalesce(scheduled_duration_minutes, 0)))
        overlaps (starts, make_interval(mins => coalesce(minutes, 0)))
  ) then
    perform private.invalid('There is already a booking between the two of you at that time.');
  end if;
end $$;

-- Making and moving bookings alarms the other side. Cancelling does too, and can't happen more often than these.
create function private.refuse_restless_booking(other uuid) returns void
language sql security definer set search_path = '' as $$
  select private.refuse_if_too_often(other, 'booking', 10, interval '1 day',
    'You have made or moved many bookings with this person today. Please write to them, or try again tomorrow.')
$$;

-- The app makes the id, so that a booking whose answer got lost can be sent again.
create or replace function public.book_professional(
  p_id uuid, p_professional_id uuid, p_role_id uuid, p_start timestamptz, p_minutes int, p_location_type text,
  p_address text default null, p_location_notes text default null, p_notes text default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  professional public.professional_profiles;
  fee numeric;
begin
  -- One booking of a member after the other, or two could take the same time.
  perform private.lock_members(me);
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

  perform private.refuse_overlap(p_id, me, professional.id, p_start, p_minutes);
  perform private.refuse_restless_booking(professional.user_id);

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
  if not found then perform private.invalid('Failed to create booking'); end if;
  perform private.notify(professional.user_id, 'booking', 'New Booking',
    private.name_of(me, 'A member') || ' has booked a session with you. Please confirm it.',
    jsonb_build_object('bookingId', p_id, 'isProfessional', true));
  return p_id;
end $$;

create or replace function public.reschedule_booking(p_id uuid, p_start timestamptz, p_reason text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions;
  other uuid;
  reason text := nullif(btrim(p_reason), '');
begin
  perform private.lock_members((select user_id from public.professional_sessions where id = p_id));
  booking := private.open_booking(p_id);
  other := coalesce(nullif(booking.user_id, (select auth.uid())),
    (select user_id from public.professional_profiles where id = booking.professional_id));
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(other);
  if p_start is null or p_start <= now() or p_start > now() + interval '10 years' then
    perform private.invalid('Please select a future date and time');
  end if;
  if length(reason) > 5000 then perform private.invalid('This is too long. Please shorten it.'); end if;
  perform private.refuse_overlap(booking.id, booking.user_id, booking.professional_id, p_start,
    booking.scheduled_duration_minutes);
  perform private.refuse_restless_booking(other);
  update public.professional_sessions
  set scheduled_date = p_start, reschedule_reason = reason, reschedule_requested_by = private.booking_side(booking),
    reschedule_requested_at = now(), updated_at = now()
  where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Moved',
    ' has moved your booking to another time' || coalesce(': ' || left(reason, 500), '.'));
end $$;

/* Live help ------------------------------------------------------------------------------------------------ */

-- Asks the next professional after a session was closed, and tells the member either way.
create or replace function private.hand_over(closed public.professional_sessions, circumstance text default '') returns void
language plpgsql security definer set search_path = '' as $$
declare
  next record;
  made public.professional_sessions;
begin
  select * into next from private.next_professional(closed);
  if next.id is null then
    perform private.write_note(closed.conversation_id, 'nobody free' || circumstance);
    return;
  end if;
  insert into public.professional_sessions (request_id, conversation_id, user_id, professional_id, role_id, session_type,
    status, ai_summary, user_consent_given, consent_given_at)
  values (closed.request_id, closed.conversation_id, closed.user_id, next.id, closed.role_id, 'live_chat',
    'pending_acceptance', closed.ai_summary, true, closed.consent_given_at)
  returning * into made;
  perform private.tell_of_request(made);
  perform private.write_note(closed.conversation_id, 'next asked' || circumstance, next.full_name, next.role_name);
end $$;

-- The app makes the id, so that a request whose answer got lost can be sent again.
create or replace function public.request_live_help(
  p_id uuid, p_conversation_id uuid, p_professional_id uuid, p_role_id uuid, p_summary text, p_consent boolean
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  professional public.professional_profiles;
  made public.professional_sessions;
begin
  perform private.refuse_unless_active('messages');
  perform from public.conversations
  where id = p_conversation_id and me in (lower_id, higher_id) and private.assistant_id() in (lower_id, higher_id)
  for no key update;
  if not found then perform private.refuse('Live help joins your own conversation with the assistant.'); end if;
  if exists (select from public.professional_sessions where id = p_id and user_id = me) then return; end if;
  if p_consent is not true then
    perform private.invalid('Please agree that a professional joins and may read this conversation.');
  end if;
  if exists (select from public.professional_sessions
      where conversation_id = p_conversation_id and status in ('pending_acceptance', 'active')) then
    perform private.invalid('You have already asked for live help in this conversation.');
  end if;
  select p.* into professional from public.professional_profiles p join public.professional_roles r on r.id = p.role_id
  where p.id = p_professional_id and r.id = p_role_id and r.is_active and r.eligible_for_live_chat
  for share of p;
  if professional.id is null or not private.is_in_service(professional, me) then
    perform private.invalid('This professional is not available any more.');
  end if;
  perform private.refuse_if_too_often(professional.user_id, 'live help', 5, interval '1 hour',
    'You have asked this professional several times already. Please choose another kind of professional, or try again in an hour. If you are in danger right now, please call your local emergency services.');

  insert into public.professional_sessions (id, conversation_id, user_id, professional_id, role_id, session_type, status,
    ai_summary, user_consent_given, consent_given_at)
  values (p_id, p_conversation_id, me, professional.id, p_role_id, 'live_chat', 'pending_acceptance',
    nullif(left(p_summary, 10000), ''), true, now())
  returning * into made;
  perform private.tell_of_request(made);
end $$;

/* Availability --------------------------------------------------------------------------------------------- */

-- How a professional stands at this moment: to members, to live help and on their own screen. In their quiet hours,
-- those who would be there count as busy, unless staff set their status.
create function private.present_status(professional public.professional_profiles, preference text, is_overridden boolean)
returns table (status text, is_automatic boolean, source text)
language sql stable security definer set search_path = '' rows 1 as $$
  select case when is_quiet then 'busy' else e.status end, e.is_automatic,
    case when is_quiet then 'quiet_hours' else e.source end
  from private.effective_status(professional.user_id, preference, is_overridden) e
  cross join lateral (
    select not is_overridden and e.status in ('online', 'away') and private.is_quiet_hour(
      professional.quiet_hours_start, professional.quiet_hours_end, professional.quiet_hours_timezone) as is_quiet
  ) rule
$$;

-- What a preference of the caller's comes to right now.
create or replace function public.effective_professional_status(p_preference text)
returns table (status text, is_automatic boolean, source text)
language sql stable security definer set search_path = '' as $$
  select now_is.*
  from public.professional_profiles p
  left join public.professional_status s on s.professional_id = p.id
  cross join lateral private.present_status(p, p_preference, coalesce(s.status_override, false)) now_is
  where p.user_id = (select auth.uid())
$$;

-- The professionals for a member, best first. `online_only`: who could take a live session at this moment.
create or replace function private.match_professionals(
  client uuid, wanted_role uuid default null, online_only boolean default false, excluded uuid default null,
  min_rating numeric default null, near text default null, max_count int default 5
) returns table (profile jsonb, role jsonb, status text, session_count int, match_score numeric, match_reasons text[])
language sql stable security definer set search_path = '' as $$
  with active as (
    select professional_id, count(*)::int as number from public.professional_sessions
    where status = 'active' and session_type not in ('offline_booking', 'scheduled')
    group by professional_id
  ),
  candidates as (
    select p, r, now_is.status, coalesce(active.number, 0) as session_count,
      private.session_limit(p) - coalesce(active.number, 0) as free,
      coalesce(near <> '' and position(lower(near) in lower(p.location)) > 0, false) as is_near
    from public.professional_profiles p
    join public.professional_roles r on r.id = p.role_id
    left join public.professional_status s on s.professional_id = p.id
    left join active on active.professional_id = p.id
    cross join lateral private.present_status(
      p, coalesce(s.status, 'offline'), coalesce(s.status_override, false)) now_is
    where p.approval_status = 'approved' and p.is_active
      and (wanted_role is null or p.role_id = wanted_role)
      and p.id is distinct from excluded
      and (coalesce(min_rating, 0) = 0 or p.rating_average >= min_rating)
      and (not online_only or (p.online_availability and now_is.status = 'online'
        and not private.is_quiet_hour(p.quiet_hours_start, p.quiet_hours_end, p.quiet_hours_timezone)))
  ),
  ranked as (
    select c.*, (c.p).created_at, (c.p).id,
      case c.status when 'online' then 50 when 'busy' then 20 else 0 end
        + 6 * (c.p).rating_average
        + case when (c.p).online_availability then 10 else 0 end
        + 5 * c.free
        + case when c.is_near then 15 else 0 end
        + least((c.p).review_count, 50) / 5.0 as match_score
    from candidates c
    where c.free > 0
    order by match_score desc, created_at, id
    -- Keeps the planner from asking the question below about everybody first.
    offset 0
  )
  select private.public_profile(c.p), to_jsonb(c.r), c.status, c.session_count, c.match_score,
    array_remove(array[
      case when c.status <> 'offline' then 'Currently ' || c.status end,
      case when (c.p).rating_average >= 4.5 then 'Highly rated' end,
      case when c.status in ('online', 'away') then 'Available now' end,
      case when (c.p).review_count > 20 then 'Experienced professional' end,
      case when c.is_near then 'Local availability' end
    ], null)
  from ranked c
  where private.is_in_service(c.p, client)
  order by c.match_score desc, c.created_at, c.id
  limit least(greatest(max_count, 0), 50)
$$;

-- Why a professional can't take one more live session from the caller now; null when they can.
create function public.why_professional_cannot_accept(p_id uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case when exists (select from public.professional_profiles p
      where p.id = p_id and (p.user_id = (select auth.uid()) or private.is_in_service(p, (select auth.uid()))))
    then private.why_not_accepting(p_id) else 'Professional not found or inactive' end
$$;

-- Sets the preference of every professional in their quiet hours to "busy", and nothing sets it back: for staff who want
-- that to stand. Members see them as busy without it.
create function public.enforce_quiet_hours() returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can set the status of professionals.');
  update public.professional_status s set status = 'busy', updated_at = now()
  from public.professional_profiles p
  where p.id = s.professional_id and p.is_active and not s.status_override and s.status not in ('busy', 'offline')
    and private.is_quiet_hour(p.quiet_hours_start, p.quiet_hours_end, p.quiet_hours_timezone);
end $$;

revoke all on function private.is_to_attend, private.name_in_session, private.close_sessions, private.refuse_overlap,
  private.refuse_restless_booking, private.present_status, public.why_professional_cannot_accept, public.enforce_quiet_hours
from public, anon, authenticated;
grant execute on function public.why_professional_cannot_accept, public.enforce_quiet_hours to authenticated, service_role;
grant execute on function private.is_to_attend to authenticated, service_role;
