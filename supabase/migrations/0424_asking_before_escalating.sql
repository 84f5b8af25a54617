-- Escalation rules that ask the member first, and what else members and professionals could do too much of in live help.

/* Moving a request that nobody takes ----------------------------------------------------------------------- */

-- The app asks the member about those that wait for an answer.
drop policy "admins read escalations" on public.escalation_events;
create policy "members read those of their sessions, admins all" on public.escalation_events for select to authenticated
  using (
    (select private.is_admin())
    or exists (select from public.professional_sessions s where s.id = session_id and s.user_id = (select auth.uid()))
  );

-- Hands a request to the best professional of this moment, who can be another than when the member was asked. Without
-- anybody it is taken back.
create function private.carry_out_escalation(event uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
  next record;
begin
  select s.* into session from public.escalation_events e join public.professional_sessions s on s.id = e.session_id
  where e.id = event;
  select * into next from private.next_professional(session);
  update public.escalation_events
  set to_professional_id = next.id, user_notified = true, user_confirmed = true, result = 'accepted', updated_at = now()
  where id = event;
  if next.id is null then
    perform private.close_live_session(session.id, 'system', 'No professional answered');
    perform private.write_note(session.conversation_id, 'nobody free');
    return;
  end if;
  update public.professional_sessions
  set professional_id = next.id, escalation_level = escalation_level + 1, escalation_reason = 'Session escalated',
    professional_joined_at = now(), address_requested_at = null, updated_at = now()
  where id = session.id
  returning * into session;
  perform private.tell_of_request(session);
  perform private.write_note(session.conversation_id, 'next asked', next.full_name, next.role_name);
  perform private.notify(session.user_id, 'message', 'Live Help',
    'Another professional, ' || next.full_name || ', has been asked to help you.',
    jsonb_build_object('conversationId', session.conversation_id));
end $$;

-- A request that nobody took moves on by the first of staff's rules whose time has come. Without such rules it is handed
-- over like a declined one. Where the rule has the member asked, it stays as it is until they agree, and is taken back
-- when another five minutes bring neither that nor the professional.
create or replace function private.move_unanswered_request(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
declare
  waited interval := now() - coalesce(session.professional_joined_at, session.created_at);
  rule record;
  next record;
  event public.escalation_events;
begin
  select * into event from public.escalation_events
  where session_id = session.id and result is distinct from 'accepted';
  if event.id is not null then
    if coalesce(event.updated_at, event.created_at) > now() - interval '5 minutes' then return; end if;
    perform private.close_live_session(session.id, 'system', 'No professional answered');
    perform private.write_as_assistant(session.conversation_id,
      'I''m sorry, but nobody has answered your request for live help, so I''ve taken it back. You can request help again, or I can help you in the meantime.');
    return;
  end if;

  select r.id, r.timeout_seconds <= extract(epoch from waited) as is_due,
    session.escalation_level < coalesce(nullif(r.max_escalation_attempts, 0), nullif(r.max_attempts, 0), 3) as is_left,
    coalesce(r.require_user_confirmation, true) as asks_member
  into rule
  from public.escalation_rules r
  where coalesce(r.is_active, r.enabled, true) and coalesce(r.trigger_type, r.rule_type) = 'timeout'
    and r.timeout_seconds <> 0 and (r.role_id is null or r.role_id = session.role_id)
  order by is_left desc, is_due desc, coalesce(r.priority, 0), r.created_at limit 1;

  if rule.is_left and not rule.is_due then return; end if;
  if rule.id is null then
    perform private.close_live_session(session.id, 'system', 'No professional answered');
    perform private.hand_over(session);
    return;
  end if;
  select * into next from private.next_professional(session) where rule.is_left;
  if next.id is null then
    perform private.close_live_session(session.id, 'system', 'No professional answered');
    perform private.write_note(session.conversation_id, 'nobody free');
    return;
  end if;

  insert into public.escalation_events (session_id, rule_id, from_professional_id, to_professional_id, escalation_level,
    reason, user_notified)
  values (session.id, rule.id, session.professional_id, next.id, session.escalation_level + 1,
    'Professional did not respond within timeout period', true)
  returning * into event;
  if not rule.asks_member then
    perform private.carry_out_escalation(event.id);
    return;
  end if;
  -- The member's app reads the question when the session changes.
  update public.professional_sessions set updated_at = now() where id = session.id;
  perform private.notify(session.user_id, 'message', 'Live Help',
    'Your professional hasn''t answered yet. Would you like to ask another one?',
    jsonb_build_object('conversationId', session.conversation_id));
end $$;

-- The member's answer to whether another professional shall be asked.
create function public.answer_escalation(p_id uuid, p_accept boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions := private.live_session_in(
    (select session_id from public.escalation_events where id = p_id), 'user', 'pending_acceptance');
begin
  if not exists (select from public.escalation_events where id = p_id and result is null) then
    perform private.invalid('You have already answered this.');
  end if;
  if p_accept then
    perform private.refuse_unless_active('messages');
    perform private.carry_out_escalation(p_id);
  else
    update public.escalation_events
    set user_confirmed = false, result = 'declined', reason = 'User declined escalation', updated_at = now()
    where id = p_id;
    update public.professional_sessions set updated_at = now() where id = session.id;
  end if;
end $$;

revoke all on function private.carry_out_escalation, public.answer_escalation from public, anon, authenticated;
grant execute on function public.answer_escalation to authenticated, service_role;

/* What professionals read ---------------------------------------------------------------------------------- */

-- Whoever didn't take a request has no business with what the member said in it.
alter policy "both sides read their sessions, staff all" on public.professional_sessions using (
  user_id = (select auth.uid())
  or (professional_id = (select private.my_professional_id())
    and not (session_type = 'live_chat' and status in ('declined', 'cancelled')))
  or (select private.is_staff())
);

/* What members ask of professionals ------------------------------------------------------------------------ */

alter table public.professional_sessions add column address_requested_at timestamptz;

create or replace function public.cancel_live_help(p_id uuid, p_reschedule text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions := private.live_session_in(p_id, 'user', 'pending_acceptance');
begin
  perform private.close_live_session(session.id, 'user', 'Cancelled by user');
  if coalesce(btrim(p_reschedule), '') <> '' then
    if exists (select from public.professional_sessions
        where user_id = session.user_id and professional_id = session.professional_id and session_type = 'live_chat'
          and reschedule_requested_at > now() - interval '10 minutes') then
      perform private.invalid('You have just asked this professional for another time. You can still cancel the session.');
    end if;
    update public.professional_sessions set reschedule_requested_at = now(), reschedule_requested_by = 'user'
    where id = session.id;
    perform private.say_to_professional(session, 'Another Time Requested',
      'I would like to reschedule our session. ' || p_reschedule);
  else
    perform private.notify(user_id, 'session_request', 'Session Request Cancelled',
      'A member has taken back their request for live help.', jsonb_build_object('sessionId', session.id))
    from public.professional_profiles where id = session.professional_id;
  end if;
end $$;

create or replace function public.request_session_address(p_id uuid, p_note text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions := private.lock_live_session(p_id);
begin
  if session.user_id is distinct from (select auth.uid()) then perform private.refuse('This session is not yours.'); end if;
  if session.status not in ('pending_acceptance', 'active') then
    perform private.invalid('This session has already ended.');
  end if;
  if exists (select from public.professional_sessions
      where user_id = session.user_id and professional_id = session.professional_id
        and address_requested_at > now() - interval '10 minutes') then
    perform private.invalid('You have just asked this professional for the address. Please give them a moment.');
  end if;
  update public.professional_sessions set address_requested_at = now() where id = session.id;
  perform private.say_to_professional(session, 'Address Requested',
    'I need the address for our in-person session.' || case when btrim(p_note) <> '' then ' ' || p_note else '' end);
end $$;

/* Quiet hours ---------------------------------------------------------------------------------------------- */

-- In their quiet hours, professionals who would be there count as busy.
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
    cross join lateral (
      select case when e.status in ('online', 'away') and s.status_override is not true
          and private.is_quiet_hour(p.quiet_hours_start, p.quiet_hours_end, p.quiet_hours_timezone)
        then 'busy' else e.status end as status
      from private.effective_status(p.user_id, coalesce(s.status, 'offline'), coalesce(s.status_override, false)) e
    ) now_is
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
