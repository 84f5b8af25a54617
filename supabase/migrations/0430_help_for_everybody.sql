-- Nobody is kept from the assistant: somebody in danger may be banned, too. A ban is about reaching other people.

create or replace function private.may_write_to(receiver uuid, conversation uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select case when receiver = private.assistant_id() then
    exists (
      select from public.conversations
      where id = conversation and lower_id = least((select auth.uid()), receiver)
        and higher_id = greatest((select auth.uid()), receiver)
    )
    -- While a professional reads along, it isn't the assistant alone.
    and (
      not private.is_restricted((select auth.uid()), 'messages')
      or not exists (select from public.professional_sessions
        where conversation_id = conversation and session_type = 'live_chat' and status = 'active')
    )
  else
    not private.is_block_between((select auth.uid()), receiver)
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
  end
$$;

-- The conversation with another member. A new one stands in both lists, so making it takes the right to reach the other.
create or replace function public.open_conversation(other_id uuid) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  found_id uuid;
begin
  select id into found_id from public.conversations
  where lower_id = least(me, other_id) and higher_id = greatest(me, other_id);
  if found then return found_id; end if;

  if other_id is distinct from private.assistant_id() then
    perform private.refuse_unless_active();
    perform private.refuse_if_blocked(other_id);
  end if;
  insert into public.conversations (participant_ids) values (array[me, other_id])
  on conflict (lower_id, higher_id) do nothing
  returning id into found_id;
  -- Both may ask at the same moment.
  return coalesce(found_id, (
    select id from public.conversations
    where lower_id = least(me, other_id) and higher_id = greatest(me, other_id)
  ));
end $$;

-- Whoever never confirmed an address could be anybody, many times over, and the provider costs money.
create or replace function public.count_ai_request(member uuid, kind text, most int) returns boolean
language sql security definer set search_path = '' as $$
  insert into private.ai_requests as counted (member, kind) values (count_ai_request.member, count_ai_request.kind)
  on conflict on constraint ai_requests_pkey do update set
    requests = case when counted.since > now() - interval '1 hour' then counted.requests + 1 else 1 end,
    since = case when counted.since > now() - interval '1 hour' then counted.since else now() end
  returning requests <= most and private.has_confirmed_email(count_ai_request.member)
$$;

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
revoke all on function private.end_help_of_restricted from public, anon, authenticated;
create trigger end_help after insert on public.user_restrictions
  for each row when (new.is_active and new.restricted_feature in ('messages', 'all'))
  execute function private.end_help_of_restricted();
