-- Date requests: accepted as they were read, cancelled with the match, and sent seldom enough to leave others in peace.

-- When what the request says was last changed.
alter table public.dating_date_requests add updated_at timestamptz not null default now();

create or replace function public.create_date_request(recipient uuid, details jsonb, new_id uuid default gen_random_uuid())
returns public.dating_date_requests
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  match uuid;
  request public.dating_date_requests;
begin
  perform private.refuse_unless_active();
  perform private.lock_members(me, recipient);
  select * into request from public.dating_date_requests where id = new_id and from_user_id = me;
  if found then return request; end if;
  select id into match from public.dating_matches
  where user1_id = least(me, recipient) and user2_id = greatest(me, recipient) and not is_unmatched
    and not private.is_block_between(me, recipient) and not private.is_banned(recipient);
  if match is null then
    raise exception 'Match not found. You can only send date requests to your matches.' using errcode = '22023';
  end if;

  request.date_duration_hours := 2;
  request.expense_handling := 'split';
  request.number_of_people := 2;
  request.gender_preference := 'everyone';
  request := private.with_date_details(request, jsonb_strip_nulls(details));
  request.id := new_id;
  request.match_id := match;
  request.from_user_id := me;
  request.to_user_id := recipient;
  request.status := 'pending';
  request.created_at := now();
  request.updated_at := now();
  insert into public.dating_date_requests select request.*;
  -- Only one can wait at a time, but it can be cancelled and sent anew.
  perform private.refuse_if_too_often(recipient, 'date request', 5, '1 day',
    'You have asked this member several times today. Please try again tomorrow.');
  perform private.notify(recipient, 'dating_date_request', 'New Date Request',
    private.name_for(recipient, me) || ' sent you a date request!',
    jsonb_build_object('date_request_id', request.id, 'from_user_id', me));
  return request;
end $$;

-- A request of the caller, as sender or recipient, locked; refused with these words when it is no longer open.
create or replace function private.open_date_request(request uuid, as_sender boolean, too_late text)
returns public.dating_date_requests
language plpgsql set search_path = '' as $$
declare
  one public.dating_date_requests;
begin
  select * into one from public.dating_date_requests
  where id = request and (select auth.uid()) = case when as_sender then from_user_id else to_user_id end for update;
  if one.id is null then
    perform private.refuse('Date request not found or unauthorized');
  elsif one.status = 'cancelled' and not as_sender then
    raise exception 'This date request has been cancelled.' using errcode = '22023';
  elsif one.status <> 'pending' then
    raise exception '%', too_late using errcode = '22023';
  end if;
  return one;
end $$;

-- `seen`: the `updated_at` of the request as the recipient read it. The sender may have changed the date meanwhile.
drop function public.respond_to_date_request(uuid, text);
create function public.respond_to_date_request(request uuid, answer text, seen timestamptz default null)
returns public.dating_date_requests
language plpgsql security definer set search_path = '' as $$
declare
  one public.dating_date_requests :=
    private.open_date_request(request, false, 'Date request has already been responded to');
begin
  if answer = 'accepted' then
    perform private.refuse_unless_active();
    perform private.refuse_if_blocked(one.from_user_id);
    perform private.refuse_unless(not private.is_banned(one.from_user_id), 'This member isn''t available.');
    if one.updated_at <> seen then
      raise exception 'This date request has changed. Please look at it again.' using errcode = '22023';
    end if;
  elsif answer is distinct from 'declined' then
    raise exception 'A date request is accepted or declined.' using errcode = '22023';
  end if;
  update public.dating_date_requests set status = answer, responded_at = now() where id = request returning * into one;
  perform private.notify(one.from_user_id, 'dating_date_' || answer,
    case answer when 'accepted' then 'Date Request Accepted!' else 'Date Request Declined' end,
    private.name_for(one.from_user_id, one.to_user_id) || ' ' || answer || ' your date request.',
    jsonb_build_object('date_request_id', one.id));
  return one;
end $$;
revoke execute on function public.respond_to_date_request from public, anon;
grant execute on function public.respond_to_date_request to authenticated, service_role;

-- Columns with null are emptied, absent ones stay.
create or replace function public.update_date_request(request uuid, details jsonb) returns public.dating_date_requests
language plpgsql security definer set search_path = '' as $$
declare
  one public.dating_date_requests :=
    private.open_date_request(request, true, 'Can only update pending date requests');
begin
  perform private.refuse_unless_active();
  perform private.refuse_if_blocked(one.to_user_id);
  one := private.with_date_details(one, details);
  update public.dating_date_requests set
    date_title = one.date_title, date_description = one.date_description, date_location = one.date_location,
    date_location_latitude = one.date_location_latitude, date_location_longitude = one.date_location_longitude,
    date_time = one.date_time, date_duration_hours = one.date_duration_hours,
    suggested_activities = one.suggested_activities, dress_code = one.dress_code, budget_range = one.budget_range,
    expense_handling = one.expense_handling, number_of_people = one.number_of_people,
    gender_preference = one.gender_preference, special_requests = one.special_requests, updated_at = now()
  where id = request returning * into one;
  return one;
end $$;

/* Dates that won't take place ------------------------------------------------------------------------------ */

-- Those that were agreed upon too, unless they are over.
create function private.is_ahead(request public.dating_date_requests) returns boolean
language sql stable set search_path = '' as $$
  select request.status = 'pending' or request.status = 'accepted' and request.date_time > now()
$$;
revoke execute on function private.is_ahead from public, anon, authenticated;

create or replace function private.end_match(match uuid) returns void
language sql set search_path = '' as $$
  update public.dating_date_requests r set status = 'cancelled' where match_id = match and private.is_ahead(r);
  update public.dating_matches set is_unmatched = true where id = match;
$$;

create or replace function private.leave_dating() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.dating_date_requests r set status = 'cancelled'
  where old.user_id in (from_user_id, to_user_id) and private.is_ahead(r);
  delete from public.dating_matches where old.user_id in (user1_id, user2_id) and not is_unmatched;
  delete from public.dating_likes where old.user_id in (liker_id, liked_id);
  delete from public.dating_passes where old.user_id in (passer_id, passed_id);
  delete from public.dating_compatibility_scores where old.user_id in (user1_id, user2_id);
  return null;
end $$;
