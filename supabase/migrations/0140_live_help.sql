-- Live help: a member who talks with the assistant asks for a person, who joins their conversation.

-- Shared by a member's request and everything it was handed on to: together they ask each professional once.
alter table public.professional_sessions add column request_id uuid not null default gen_random_uuid();
create index professional_sessions_request_id_idx on public.professional_sessions (request_id);

/* The professional's place in the conversation ------------------------------------------------------------- */

-- The conversations that the caller has joined as a professional. They stay the member's and the assistant's.
create function private.joined_conversations() returns uuid[]
language sql stable security definer set search_path = '' as $$
  select coalesce(array_agg(conversation_id), '{}') from public.professional_sessions
  where professional_id = private.my_professional_id() and session_type = 'live_chat' and status = 'active'
$$;

alter policy "participants read their conversations" on public.conversations
  using ((select auth.uid()) in (lower_id, higher_id)
    or id = any ((select private.joined_conversations())::uuid[]));

-- What the member deleted is gone for the professional too.
alter policy "both sides read their messages, staff reported ones" on public.messages
  using (
    (select auth.uid()) in (sender_id, receiver_id)
    or ((select private.is_staff()) and private.is_reported_message(id))
    or (conversation_id = any ((select private.joined_conversations())::uuid[])
      and not deleted_for_sender and not deleted_for_receiver)
  );

create or replace function private.may_write_to(receiver uuid, conversation uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.is_block_between((select auth.uid()), receiver)
    and not private.is_restricted((select auth.uid()), 'messages')
    and (
      exists (
        select from public.conversations
        where id = conversation and lower_id = least((select auth.uid()), receiver)
          and higher_id = greatest((select auth.uid()), receiver)
      )
      -- A professional writes to the member.
      or exists (
        select from public.professional_sessions
        where conversation_id = conversation and user_id = receiver and session_type = 'live_chat' and status = 'active'
          and professional_id = private.my_professional_id()
      )
    )
$$;

-- To a professional, a conversation that they joined is one with the member.
create or replace view public.member_conversations with (security_invoker) as
select c.id, shown.participant_ids, c.created_at, newest.created_at as newest_at,
  (
    select jsonb_agg(jsonb_build_object(
      'id', u.id, 'full_name', u.full_name, 'profile_picture', u.profile_picture
    ))
    from public.users u where u.id = any (shown.participant_ids)
  ) as people,
  (
    select jsonb_agg(jsonb_strip_nulls(to_jsonb(seen)) order by seen.created_at)
    from (
      select * from public.messages m
      where m.conversation_id = c.id
        and not (m.deleted_for_sender and m.sender_id = (select auth.uid()))
        and not (m.deleted_for_receiver and m.receiver_id = (select auth.uid()))
      order by m.created_at desc limit 20
    ) seen
  ) as messages,
  shown.as_professional, shown.with_assistant
from public.conversations c
cross join lateral (
  select (select auth.uid()) not in (c.lower_id, c.higher_id) as as_professional,
    coalesce((select private.assistant_id()) in (c.lower_id, c.higher_id), false) as with_assistant
) told
cross join lateral (
  select told.*,
    case when told.as_professional then array[
      (select auth.uid()), case (select private.assistant_id()) when c.lower_id then c.higher_id else c.lower_id end
    ] else c.participant_ids end as participant_ids
) shown
left join lateral (
  select m.created_at from public.messages m
  where m.conversation_id = c.id
    and not (m.deleted_for_sender and m.sender_id = (select auth.uid()))
    and not (m.deleted_for_receiver and m.receiver_id = (select auth.uid()))
  order by m.created_at desc limit 1
) newest on true;

-- Nobody is warned of what is said in a conversation with the assistant, by whomever.
drop trigger screen on public.messages;
create function private.is_with_assistant(conversation uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.conversations
    where id = conversation and private.assistant_id() in (lower_id, higher_id))
$$;
create trigger screen after insert on public.messages
  for each row when (new.content <> '' and not private.is_with_assistant(new.conversation_id))
  execute function private.screen_message();

create function private.tell_professional_of_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(p.user_id, 'message', 'New Message',
    private.name_of(new.sender_id, 'A member') || ': '
      || private.shortened(coalesce(nullif(new.content, ''), '📷 Image'), 50),
    jsonb_build_object('conversationId', new.conversation_id, 'senderId', new.sender_id))
  from public.professional_sessions s join public.professional_profiles p on p.id = s.professional_id
  where s.conversation_id = new.conversation_id and s.user_id = new.sender_id and s.session_type = 'live_chat'
    and s.status = 'active';
  return null;
end $$;
-- What is addressed to the professional has a notice of its own.
create trigger tell_professional after insert on public.messages
  for each row when (new.receiver_id = private.assistant_id()) execute function private.tell_professional_of_message();

-- Live changes don't tell the professional of what they may not read any more. Their app reads the conversation anew
-- when the session changes.
create function private.tell_professional_of_deletion() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.professional_sessions set updated_at = clock_timestamp()
  where conversation_id = new.conversation_id and session_type = 'live_chat' and status = 'active';
  return null;
end $$;
create trigger tell_professional_of_deletion after update of deleted_for_sender, deleted_for_receiver on public.messages
  for each row when ((old.deleted_for_sender, old.deleted_for_receiver) <> (new.deleted_for_sender, new.deleted_for_receiver))
  execute function private.tell_professional_of_deletion();

/* Changing a session --------------------------------------------------------------------------------------- */

-- What the assistant tells the member.
create function private.write_note(conversation uuid, kind text, professional text default null, role text default null)
returns void
language sql security definer set search_path = '' as $$
  select private.write_as_assistant(conversation, case kind
    when 'joined' then 'Great news! ' || coalesce(nullif(professional, ''), 'a professional') || ', a verified '
      || coalesce(role, 'professional') || ', has joined our conversation to help you. I''ll be observing in the background, and they''ll be leading the conversation from here. Feel free to continue chatting, and I''m here if you need anything else!'
    when 'rate' then 'Your session with ' || coalesce(nullif(professional, ''), 'the professional') || ' has ended. We''d love to hear about your experience! Please take a moment to rate your session and share any feedback you have.'
    when 'next asked' then 'The previous professional wasn''t available, but I''ve automatically requested help from '
      || professional || ', another verified ' || role || '. They''ll join shortly if available.'
    when 'nobody free' then 'I''m sorry, but no other professionals are currently available. Please try again later, or I can help you in the meantime.'
    when 'next asked after idling' then 'The previous session ended due to inactivity. I''ve automatically connected you with '
      || professional || ', another verified ' || role || '. They''ll join shortly if available.'
    when 'nobody free after idling' then 'The session has ended due to inactivity. No other professionals are currently available. I can help you in the meantime, or you can try requesting help again later.'
  end)
  where private.is_with_assistant(conversation)
$$;

-- One change at a time. The conversation is locked first, as by whoever writes a message.
create function private.lock_live_session(session uuid) returns public.professional_sessions
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_sessions;
begin
  perform from public.conversations
  where id = (select conversation_id from public.professional_sessions where id = session) for no key update;
  select * into found from public.professional_sessions where id = session and session_type = 'live_chat' for update;
  return found;
end $$;

-- The caller's own request or session in the state that the change needs, locked.
create function private.live_session_in(session uuid, side text, needed text) returns public.professional_sessions
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_sessions := private.lock_live_session(session);
begin
  if found.id is null or private.booking_side(found) is distinct from side then
    perform private.refuse('This session is not yours.');
  end if;
  if found.status <> needed then
    perform private.invalid(case needed
      when 'active' then 'This session has already ended.' else 'This request is no longer open.' end);
  end if;
  return found;
end $$;

create function private.tell_of_request(session public.professional_sessions) returns void
language sql security definer set search_path = '' as $$
  select private.notify(user_id, 'session_request', 'New Session Request',
    'A member asks for live help. Please accept or decline their request.', jsonb_build_object('sessionId', session.id))
  from public.professional_profiles where id = session.professional_id
$$;

-- The best professional who is online and wasn't asked yet.
create function private.next_professional(session public.professional_sessions)
returns table (id uuid, full_name text, role_name text)
language sql stable security definer set search_path = '' as $$
  select (m.profile ->> 'id')::uuid, m.profile ->> 'full_name', m.role ->> 'name'
  from private.match_professionals(session.user_id, session.role_id, online_only => true, max_count => 50) m
  -- Who may not write can't be helped.
  where not private.is_restricted(session.user_id, 'messages') and (m.profile ->> 'id')::uuid not in (
    select asked.id from public.professional_sessions s
    left join public.escalation_events e on e.session_id = s.id
    cross join lateral (values (s.professional_id), (e.from_professional_id)) asked (id)
    where s.request_id = session.request_id and asked.id is not null
  )
  limit 1
$$;

-- Asks the next professional after a session was closed, and tells the member either way.
create function private.hand_over(closed public.professional_sessions, circumstance text default '') returns void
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
    status, user_consent_given, consent_given_at)
  values (closed.request_id, closed.conversation_id, closed.user_id, next.id, closed.role_id, 'live_chat',
    'pending_acceptance', true, closed.consent_given_at)
  returning * into made;
  perform private.tell_of_request(made);
  perform private.write_note(closed.conversation_id, 'next asked' || circumstance, next.full_name, next.role_name);
end $$;

-- Ends an active session and takes back one that waits. Null where neither is the case any more.
create function private.close_live_session(session uuid, who text, reason text) returns public.professional_sessions
language plpgsql security definer set search_path = '' as $$
declare
  closed public.professional_sessions;
begin
  update public.professional_sessions
  set status = case status when 'active' then 'ended' else 'cancelled' end, ended_by = who, ended_reason = reason,
    professional_ended_at = case status when 'active' then now() end, updated_at = now()
  where id = session and status in ('pending_acceptance', 'active')
  returning * into closed;
  return closed;
end $$;

/* What the two sides do ------------------------------------------------------------------------------------ */

-- The app makes the id, so that a request whose answer got lost can be sent again.
create function public.request_live_help(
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

  insert into public.professional_sessions (id, conversation_id, user_id, professional_id, role_id, session_type, status,
    ai_summary, user_consent_given, consent_given_at)
  values (p_id, p_conversation_id, me, professional.id, p_role_id, 'live_chat', 'pending_acceptance',
    nullif(left(p_summary, 10000), ''), true, now())
  returning * into made;
  perform private.tell_of_request(made);
end $$;

create function public.accept_live_help(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions := private.live_session_in(p_id, 'professional', 'pending_acceptance');
  professional public.professional_profiles;
begin
  perform private.refuse_unless_active('messages');
  select * into professional from public.professional_profiles where id = session.professional_id for share;
  if not private.is_in_service(professional, session.user_id) then
    perform private.refuse('You can''t take sessions at the moment.');
  end if;
  update public.professional_sessions
  set status = 'active', professional_joined_at = now(), ai_observer_mode = true, updated_at = now()
  where id = session.id;
  perform private.write_note(session.conversation_id, 'joined', professional.full_name,
    (select name from public.professional_roles where id = session.role_id));
  perform private.notify(session.user_id, 'message', 'Live Help', professional.full_name || ' has joined your conversation.',
    jsonb_build_object('conversationId', session.conversation_id));
end $$;

create function public.decline_live_help(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions := private.live_session_in(p_id, 'professional', 'pending_acceptance');
begin
  update public.professional_sessions set status = 'declined', updated_at = now() where id = session.id;
  perform private.hand_over(session);
end $$;

-- What the member says to the professional they asked for stands in the conversation, and reaches the professional by a
-- notice: they may never get to see the conversation.
create function private.say_to_professional(session public.professional_sessions, title text, words text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  professional uuid := (select user_id from public.professional_profiles where id = session.professional_id);
begin
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(professional);
  if length(words) > 2000 then perform private.invalid('This is too long. Please shorten it.'); end if;
  insert into public.messages (conversation_id, sender_id, receiver_id, content)
  values (session.conversation_id, session.user_id, professional, words);
  perform private.notify(professional, 'session_request', title,
    private.name_of(session.user_id, 'A member') || ': ' || words, jsonb_build_object('sessionId', session.id));
end $$;

-- `p_reschedule`: why the member asks for another time instead.
create function public.cancel_live_help(p_id uuid, p_reschedule text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions := private.live_session_in(p_id, 'user', 'pending_acceptance');
begin
  perform private.close_live_session(session.id, 'user', 'Cancelled by user');
  if coalesce(btrim(p_reschedule), '') <> '' then
    perform private.say_to_professional(session, 'Another Time Requested',
      'I would like to reschedule our session. ' || p_reschedule);
  else
    perform private.notify(user_id, 'session_request', 'Session Request Cancelled',
      'A member has taken back their request for live help.', jsonb_build_object('sessionId', session.id))
    from public.professional_profiles where id = session.professional_id;
  end if;
end $$;

create function public.request_session_address(p_id uuid, p_note text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions := private.lock_live_session(p_id);
begin
  if session.user_id is distinct from (select auth.uid()) then perform private.refuse('This session is not yours.'); end if;
  if session.status not in ('pending_acceptance', 'active') then
    perform private.invalid('This session has already ended.');
  end if;
  perform private.say_to_professional(session, 'Address Requested',
    'I need the address for our in-person session.' || case when btrim(p_note) <> '' then ' ' || p_note else '' end);
end $$;

create function private.tell_of_end(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(session.user_id, 'message', 'Session Ended',
    'Your live help session has ended. You can rate it in the conversation.',
    jsonb_build_object('conversationId', session.conversation_id));
  perform private.notify(user_id, 'session_request', 'Session Ended',
    'Your session with ' || private.name_of(session.user_id, 'a member') || ' has ended.',
    jsonb_build_object('sessionId', session.id))
  from public.professional_profiles where id = session.professional_id;
end $$;

create function public.end_live_help(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  side text := (select private.booking_side(s) from public.professional_sessions s where id = p_id);
  session public.professional_sessions;
begin
  if side is null then perform private.refuse('This session is not yours.'); end if;
  session := private.live_session_in(p_id, side, 'active');
  perform private.close_live_session(session.id, side, 'Ended by ' || side);
  perform private.tell_of_end(session);
  if side = 'user' then
    perform private.write_note(session.conversation_id, 'rate',
      (select full_name from public.professional_profiles where id = session.professional_id));
  end if;
end $$;

-- Triggers keep the count of a professional's live sessions. Both of these count anew as well, and never add up.
create function public.increment_professional_session_count(prof_id uuid) returns void
language sql security definer set search_path = '' as $$
  update public.professional_status set current_session_count = private.live_session_count(prof_id)
  where professional_id = prof_id and (prof_id = private.my_professional_id() or private.has_session_with(prof_id))
$$;
create function public.decrement_professional_session_count(prof_id uuid) returns void
language sql security definer set search_path = '' as $$
  select public.increment_professional_session_count(prof_id)
$$;

/* What happens by itself ----------------------------------------------------------------------------------- */

create function private.end_idle_session(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.close_live_session(session.id, 'system', 'Session inactive for 5+ minutes');
  perform private.tell_of_end(session);
  perform private.hand_over(session, ' after idling');
end $$;

-- A request that nobody took moves on by the first of staff's rules whose time has come. Without such rules it is handed
-- over like a declined one.
create function private.move_unanswered_request(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
declare
  waited interval := now() - coalesce(session.professional_joined_at, session.created_at);
  rule record;
  next record;
begin
  select r.id, r.timeout_seconds <= extract(epoch from waited) as is_due,
    session.escalation_level < coalesce(nullif(r.max_escalation_attempts, 0), nullif(r.max_attempts, 0), 3) as is_left
  into rule
  from public.escalation_rules r
  where coalesce(r.is_active, r.enabled, true) and coalesce(r.trigger_type, r.rule_type) = 'timeout'
    and r.timeout_seconds > 0 and (r.role_id is null or r.role_id = session.role_id)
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
    reason, user_notified, user_confirmed, result)
  values (session.id, rule.id, session.professional_id, next.id, session.escalation_level + 1,
    'Professional did not respond within timeout period', true, true, 'accepted');
  update public.professional_sessions
  set professional_id = next.id, escalation_level = escalation_level + 1, escalation_reason = 'Session escalated',
    professional_joined_at = now(), updated_at = now()
  where id = session.id
  returning * into session;
  perform private.tell_of_request(session);
  perform private.write_note(session.conversation_id, 'next asked', next.full_name, next.role_name);
end $$;

-- Looks after sessions in which nothing was said for five minutes, and requests that nobody took in that time. Whatever
-- somebody else is changing at this moment waits for the next time.
create function private.watch_live_sessions(only_of uuid default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  for session in
    select s.* from public.professional_sessions s join public.conversations c on c.id = s.conversation_id
    where s.session_type = 'live_chat' and s.status in ('pending_acceptance', 'active')
      and (only_of is null or s.user_id = only_of)
      and greatest(s.professional_joined_at, s.created_at, case s.status when 'active' then c.last_message_at end)
        <= now() - interval '5 minutes'
    order by s.created_at
    for no key update of c, s skip locked
  loop
    begin
      if session.status = 'active' then
        perform private.end_idle_session(session);
      else
        perform private.move_unanswered_request(session);
      end if;
    exception when others then
      raise warning 'Session % could not be looked after: %', session.id, sqlerrm;
    end;
  end loop;
end $$;
select cron.schedule('watch-live-sessions', '* * * * *', 'select private.watch_live_sessions()');

-- A member's app needn't wait for the schedule.
create function public.check_my_live_help() returns void
language sql security definer set search_path = '' as $$
  select private.watch_live_sessions((select auth.uid())) where (select auth.uid()) is not null
$$;

-- A suspended or banned professional is out of every conversation at once.
create function private.withdraw_professional(professional uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  for session in select * from public.professional_sessions
    where professional_id = professional and session_type = 'live_chat' and status in ('pending_acceptance', 'active')
  loop
    session := private.lock_live_session(session.id);
    continue when session.status not in ('pending_acceptance', 'active') or session.professional_id <> professional;
    perform private.close_live_session(session.id, 'system', 'The professional had to leave');
    perform private.hand_over(session);
  end loop;
end $$;

create function private.withdraw_suspended() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.withdraw_professional(new.id);
  return null;
end $$;
create trigger withdraw_suspended after update of approval_status on public.professional_profiles
  for each row when (new.approval_status = 'suspended') execute function private.withdraw_suspended();

create function private.withdraw_banned() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.withdraw_professional(id) from public.professional_profiles where user_id = new.id;
  return null;
end $$;
create trigger withdraw_banned after update of banned_at on public.users
  for each row when (old.banned_at is null and new.banned_at is not null) execute function private.withdraw_banned();

-- A block parts the two. Who still waits for somebody is not left waiting.
create function private.part_blocked() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  for session in
    select s.* from public.professional_sessions s join public.professional_profiles p on p.id = s.professional_id
    where s.session_type = 'live_chat' and s.status in ('pending_acceptance', 'active')
      and (s.user_id, p.user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id))
  loop
    session := private.lock_live_session(session.id);
    perform private.close_live_session(session.id, 'system', 'The two can''t reach one another');
    if session.status = 'active' then perform private.tell_of_end(session); end if;
    if session.status = 'pending_acceptance' then perform private.hand_over(session); end if;
  end loop;
  return null;
end $$;
create trigger part_blocked after insert on public.blocked_users
  for each row execute function private.part_blocked();

-- With its conversation, a session is over.
create function private.end_with_conversation() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  for session in select * from public.professional_sessions
    where conversation_id = old.id and session_type = 'live_chat' and status in ('pending_acceptance', 'active')
  loop
    perform private.close_live_session(session.id, 'user', 'Conversation deleted');
    perform private.tell_of_end(session);
  end loop;
  return old;
end $$;
create trigger end_live_help before delete on public.conversations
  for each row execute function private.end_with_conversation();

/* Rights --------------------------------------------------------------------------------------------------- */

revoke all on function
  private.joined_conversations, private.is_with_assistant, private.tell_professional_of_message,
  private.tell_professional_of_deletion, private.write_note,
  private.lock_live_session, private.live_session_in, private.tell_of_request, private.next_professional, private.hand_over,
  private.close_live_session, private.say_to_professional, private.tell_of_end, private.end_idle_session,
  private.move_unanswered_request, private.watch_live_sessions, private.withdraw_professional, private.withdraw_suspended,
  private.withdraw_banned, private.part_blocked, private.end_with_conversation,
  public.request_live_help, public.accept_live_help, public.decline_live_help, public.cancel_live_help,
  public.request_session_address, public.end_live_help, public.check_my_live_help,
  public.increment_professional_session_count, public.decrement_professional_session_count
from public, anon, authenticated;
grant execute on function private.joined_conversations, private.is_with_assistant to authenticated, service_role;
grant execute on function
  public.request_live_help, public.accept_live_help, public.decline_live_help, public.cancel_live_help,
  public.request_session_address, public.end_live_help, public.check_my_live_help,
  public.increment_professional_session_count, public.decrement_professional_session_count
to authenticated, service_role;
