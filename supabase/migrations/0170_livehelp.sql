-- Live help: a member who talks with the assistant asks for a person, who joins their conversation.
--
-- A request is a row of `professional_sessions` and asks one professional. Who declines it, or can't go on, is followed
-- by the next (`private.hand_over`); who stays silent, by the rules of staff (`private.move_unanswered_request`).
-- Conversations are locked before their sessions, here as everywhere, or two changes could wait for one another.

/* The professional's place in the conversation ------------------------------------------------------------- */

-- The professional reads the conversation by `private.joined_conversations`, which stands with the chats.

create function private.tell_professional_of_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(p.user_id, 'message', 'New Message',
    private.name_of(new.sender_id, 'A member') || ': '
      || private.shortened(coalesce(nullif(new.content, ''), '📷 Image'), 50),
    jsonb_build_object('conversationId', new.conversation_id, 'senderId', new.sender_id, 'messageId', new.id))
  from public.professional_sessions s join public.professional_profiles p on p.id = s.professional_id
  where s.conversation_id = new.conversation_id and s.user_id = new.sender_id and s.session_type = 'live_chat'
    and s.status = 'active';
  return null;
end $$;

-- What is addressed to the professional has a notice of its own.
create trigger tell_professional after insert on public.messages
  for each row when (new.receiver_id = private.assistant_id()) execute function private.tell_professional_of_message();

-- A summary without the lines that stand in a message, as far as they were not cut short.
create function private.summary_without(summary text, said text) returns text
language sql immutable set search_path = '' as $$
  select string_agg(line, E'\n' order by place)
  from string_to_table(summary, E'\n') with ordinality lines (line, place)
  where strpos(said, regexp_replace(line, '\.\.\.$', '')) = 0
$$;

-- Live changes don't tell the professional of what they may not read any more. Their app reads the conversation anew
-- when the session changes. The summary of a request is made of the member's messages, and loses them as well.
create function private.tell_professional_of_deletion() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.professional_sessions
  set updated_at = clock_timestamp(), ai_summary = private.summary_without(ai_summary, old.content)
  where conversation_id = new.conversation_id and session_type = 'live_chat' and (status = 'active' or ai_summary <> '');
  return null;
end $$;

create trigger tell_professional_of_deletion after update of deleted_for_sender, deleted_for_receiver on public.messages
  for each row when ((old.deleted_for_sender, old.deleted_for_receiver)
    <> (new.deleted_for_sender, new.deleted_for_receiver))
  execute function private.tell_professional_of_deletion();

revoke execute on function
  private.tell_professional_of_message, private.tell_professional_of_deletion, private.summary_without
from public, anon, authenticated;

/* Changing a session --------------------------------------------------------------------------------------- */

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

revoke execute on function private.lock_live_session, private.live_session_in, private.close_live_session
from public, anon, authenticated;

/* What the two sides are told ------------------------------------------------------------------------------ */

-- What the assistant tells the member. `advice`: whom to call, for whoever is left without anybody.
create function private.write_note(
  conversation uuid, kind text, professional text default null, role text default null, advice text default null
) returns void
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
    when 'nobody answered' then 'I''m sorry, but nobody has answered your request for live help, so I''ve taken it back. You can request help again, or I can help you in the meantime.'
  end || coalesce(E'\n\n' || advice, ''))
  where private.is_with_assistant(conversation)
$$;

create function private.tell_of_request(session public.professional_sessions) returns void
language sql security definer set search_path = '' as $$
  select private.notify(user_id, 'session_request', 'New Session Request',
    'A member asks for live help. Please accept or decline their request.', jsonb_build_object('sessionId', session.id))
  from public.professional_profiles where id = session.professional_id
$$;

create function private.tell_professional_of_end(session public.professional_sessions) returns void
language sql security definer set search_path = '' as $$
  select private.notify(user_id, 'session_request', 'Session Ended',
    'Your session with ' || private.name_for(user_id, session.user_id, 'a member') || ' has ended.',
    jsonb_build_object('sessionId', session.id))
  from public.professional_profiles where id = session.professional_id
$$;

create function private.tell_of_end(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(session.user_id, 'message', 'Session Ended',
    'Your live help session has ended. You can rate it in the conversation.',
    jsonb_build_object('conversationId', session.conversation_id));
  perform private.tell_professional_of_end(session);
end $$;

-- What the member says to the professional they asked for stands in the conversation, and reaches the professional by a
-- notice: they may never get to see the conversation.
create function private.say_to_professional(session public.professional_sessions, title text, words text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  professional uuid := (select user_id from public.professional_profiles where id = session.professional_id);
  message uuid;
begin
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(professional);
  if length(words) > 2000 then perform private.invalid('This is too long. Please shorten it.'); end if;
  insert into public.messages (conversation_id, sender_id, receiver_id, content)
  values (session.conversation_id, session.user_id, professional, words)
  returning id into message;
  perform private.notify(professional, 'session_request', title,
    private.name_of(session.user_id, 'A member') || ': ' || words,
    jsonb_build_object('sessionId', session.id, 'messageId', message));
end $$;

revoke execute on function
  private.write_note, private.tell_of_request, private.tell_of_end, private.say_to_professional
from public, anon, authenticated;

/* The next professional ------------------------------------------------------------------------------------ */

-- The best professional who is online and wasn't asked yet. Nor often in this hour: whoever asks one professional and
-- blocks them at once is handed to the next, and could alarm that one without end.
-- `once_more`: also whoever stayed silent before and is online now, but not who declined or is being asked.
create function private.next_professional(session public.professional_sessions, once_more boolean default false)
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
      and (not once_more or s.status = 'declined' or asked.id = session.professional_id)
  ) and (
    select count(*) from public.professional_sessions
    where user_id = session.user_id and professional_id = (m.profile ->> 'id')::uuid and session_type = 'live_chat'
      and created_at > now() - interval '1 hour'
  ) < 5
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
    perform private.write_note(closed.conversation_id, 'nobody free' || circumstance, advice => closed.emergency_advice);
    return;
  end if;
  insert into public.professional_sessions (request_id, conversation_id, user_id, professional_id, role_id, session_type,
    status, ai_summary, emergency_advice, user_consent_given, consent_given_at)
  values (closed.request_id, closed.conversation_id, closed.user_id, next.id, closed.role_id, 'live_chat',
    'pending_acceptance', closed.ai_summary, closed.emergency_advice, true, closed.consent_given_at)
  returning * into made;
  perform private.tell_of_request(made);
  perform private.write_note(closed.conversation_id, 'next asked' || circumstance, next.full_name, next.role_name);
end $$;

revoke execute on function private.next_professional, private.hand_over from public, anon, authenticated;

/* What the two sides do ------------------------------------------------------------------------------------ */

-- The app makes the id, so that a request whose answer got lost can be sent again. `p_emergency_advice`: whom to call, in
-- the language that the member writes. They read it if nobody comes.
create function public.request_live_help(
  p_id uuid, p_conversation_id uuid, p_professional_id uuid, p_role_id uuid, p_summary text, p_consent boolean,
  p_emergency_advice text default null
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
    ai_summary, emergency_advice, user_consent_given, consent_given_at)
  values (p_id, p_conversation_id, me, professional.id, p_role_id, 'live_chat', 'pending_acceptance',
    nullif(left(p_summary, 10000), ''), coalesce(nullif(btrim(left(p_emergency_advice, 500)), ''),
      'If you are in danger right now, please call your local emergency services.'), true, now())
  returning * into made;
  perform private.tell_of_request(made);
end $$;

-- Locks the profile first, as suspending does, or the two wait for one another.
create function public.accept_live_help(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  professional public.professional_profiles;
  session public.professional_sessions;
begin
  select * into professional from public.professional_profiles where user_id = (select auth.uid()) for share;
  session := private.live_session_in(p_id, 'professional', 'pending_acceptance');
  perform private.refuse_unless_active('messages');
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

-- `p_reschedule`: why the member asks for another time instead.
create function public.cancel_live_help(p_id uuid, p_reschedule text default null) returns void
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

create function public.request_session_address(p_id uuid, p_note text default null) returns void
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

revoke execute on function
  public.request_live_help, public.accept_live_help, public.decline_live_help, public.cancel_live_help,
  public.request_session_address, public.end_live_help, public.increment_professional_session_count,
  public.decrement_professional_session_count
from public, anon;
grant execute on function
  public.request_live_help, public.accept_live_help, public.decline_live_help, public.cancel_live_help,
  public.request_session_address, public.end_live_help, public.increment_professional_session_count,
  public.decrement_professional_session_count
to authenticated;

/* Requests that nobody takes ------------------------------------------------------------------------------- */

-- Hands a request to the best professional of this moment, who can be another than when the member was asked. Without
-- anybody it is taken back.
create function private.carry_out_escalation(event uuid, once_more boolean default false) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
  next record;
begin
  select s.* into session from public.escalation_events e join public.professional_sessions s on s.id = e.session_id
  where e.id = event;
  select * into next from private.next_professional(session, once_more);
  update public.escalation_events
  set to_professional_id = next.id, user_notified = true, user_confirmed = true, result = 'accepted', updated_at = now()
  where id = event;
  if next.id is null then
    perform private.close_live_session(session.id, 'system', 'No professional answered');
    perform private.write_note(session.conversation_id, 'nobody free', advice => session.emergency_advice);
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

-- A request that nobody took moves on by the first of staff's rules whose time has come. Without such rules it is
-- handed over like a declined one. Where the rule has the member asked, it stays as it is until they agree, and is
-- taken back when another five minutes bring neither that nor the professional.
--
-- Where nobody new is left, the rule's fallback "local_to_online" asks those once more who are online now. The member has
-- no other choice then, and isn't asked.
create function private.move_unanswered_request(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
declare
  waited interval := now() - coalesce(session.professional_joined_at, session.created_at);
  rule record;
  next record;
  is_fallback boolean;
  event public.escalation_events;
begin
  select * into event from public.escalation_events
  where session_id = session.id and result is distinct from 'accepted';
  if event.id is not null then
    if coalesce(event.updated_at, event.created_at) > now() - interval '5 minutes' then return; end if;
    perform private.close_live_session(session.id, 'system', 'No professional answered');
    perform private.write_note(session.conversation_id, 'nobody answered', advice => session.emergency_advice);
    return;
  end if;

  select r.id, r.timeout_seconds <= extract(epoch from waited) as is_due,
    session.escalation_level < coalesce(nullif(r.max_escalation_attempts, 0), nullif(r.max_attempts, 0), 3) as is_left,
    coalesce(r.require_user_confirmation, true) as asks_member,
    coalesce(r.fallback_rules ->> 'local_to_online' = 'true', false) as asks_once_more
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
  is_fallback := next.id is null and rule.asks_once_more;
  if is_fallback then
    select * into next from private.next_professional(session, once_more => true) where rule.is_left;
  end if;
  if next.id is null then
    perform private.close_live_session(session.id, 'system', 'No professional answered');
    perform private.write_note(session.conversation_id, 'nobody free', advice => session.emergency_advice);
    return;
  end if;

  insert into public.escalation_events (session_id, rule_id, from_professional_id, to_professional_id, escalation_level,
    reason, user_notified)
  values (session.id, rule.id, session.professional_id, next.id, session.escalation_level + 1,
    case when is_fallback then 'Fallback: Local to online escalation'
      else 'Professional did not respond within timeout period' end, true)
  returning * into event;
  if is_fallback or not rule.asks_member then
    perform private.carry_out_escalation(event.id, is_fallback);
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

revoke execute on function private.carry_out_escalation, private.move_unanswered_request
from public, anon, authenticated;
revoke execute on function public.answer_escalation from public, anon;
grant execute on function public.answer_escalation to authenticated;

/* What happens by itself ----------------------------------------------------------------------------------- */

create function private.end_idle_session(session public.professional_sessions) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.close_live_session(session.id, 'system', 'Session inactive for 5+ minutes');
  perform private.tell_of_end(session);
  perform private.hand_over(session, ' after idling');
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

revoke execute on function private.end_idle_session, private.watch_live_sessions from public, anon, authenticated;
revoke execute on function public.check_my_live_help from public, anon;
grant execute on function public.check_my_live_help to authenticated;

/* Who can't go on ------------------------------------------------------------------------------------------ */

-- A professional who is suspended, banned or leaves is out of every conversation at once. Locks every conversation
-- before it changes the first session, as whoever looks after one session does.
create function private.withdraw_professional(professional uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  perform from public.conversations where id in (
    select conversation_id from public.professional_sessions
    where professional_id = professional and session_type = 'live_chat' and status in ('pending_acceptance', 'active')
  ) order by id for no key update;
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

create function private.hand_over_before_leaving() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.withdraw_professional(old.id);
  return old;
end $$;

-- Triggers run in the order of their names: this one before `close_practice`, which closes the rest.
create trigger a_hand_over before delete on public.professional_profiles
  for each row execute function private.hand_over_before_leaving();

-- Who may not write to others can't go on talking with a professional. The assistant is theirs again at once.
create function private.end_help_of_restricted() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  for session in select * from public.professional_sessions
    where user_id = new.user_id and session_type = 'live_chat' and status in ('pending_acceptance', 'active')
  loop
    perform private.lock_live_session(session.id);
    session := private.close_live_session(session.id, 'system', 'The member was restricted');
    if session.status = 'ended' then perform private.tell_of_end(session); end if;
  end loop;
  return null;
end $$;

create trigger end_help after insert on public.user_restrictions
  for each row when (new.is_active and new.restricted_feature in ('messages', 'all'))
  execute function private.end_help_of_restricted();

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

-- With its conversation, a session is over. The member deleted it and needs no notice.
create function private.end_with_conversation() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  for session in select * from public.professional_sessions
    where conversation_id = old.id and session_type = 'live_chat' and status in ('pending_acceptance', 'active')
  loop
    perform private.close_live_session(session.id, 'user', 'Conversation deleted');
    if session.status = 'active' then perform private.tell_professional_of_end(session); end if;
  end loop;
  update public.professional_sessions set ai_summary = null
  where conversation_id = old.id and session_type = 'live_chat' and ai_summary is not null;
  return old;
end $$;

create trigger end_live_help before delete on public.conversations
  for each row execute function private.end_with_conversation();

revoke execute on function
  private.withdraw_professional, private.withdraw_suspended, private.withdraw_banned, private.hand_over_before_leaving,
  private.end_help_of_restricted, private.part_blocked, private.end_with_conversation
from public, anon, authenticated;
