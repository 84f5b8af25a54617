-- The built-in assistant: its account, what it writes, what it remembers of members, and what they think of it.

/* Its account ---------------------------------------------------------------------------------------------- */

-- Nobody signs in as the assistant: its account has no password, and is closed to mailed links as well. Whatever
-- account has the address becomes the assistant's.
create function private.make_assistant() returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  address text := lower(coalesce(private.setting('assistant_email'), 'assistant@tethervow.app'));
  assistant uuid;
begin
  select id into assistant from auth.users where lower(email) = address;
  if assistant is null then
    insert into auth.users (id, aud, role, email, raw_app_meta_data, raw_user_meta_data, created_at, updated_at)
    values (gen_random_uuid(), 'authenticated', 'authenticated', address, '{}', '{"full_name": "Tethervow AI"}', now(), now())
    on conflict do nothing
    returning id into assistant;
  end if;
  update auth.users set encrypted_password = null, banned_until = '9999-01-01' where id = assistant;
  delete from auth.sessions where user_id = assistant;
  update public.users set full_name = 'Tethervow AI', username = null, profile_picture = null, role = 'user'
  where id = assistant;
  update public.profiles set is_verified = true where id = assistant;
  return assistant;
end $$;
revoke all on function private.make_assistant from public, anon, authenticated;

select private.make_assistant();

-- Whom members write to when they ask the assistant. Makes the account where it is missing.
create function public.create_ai_user() returns uuid
language sql security definer set search_path = '' as $$
  select coalesce(private.assistant_id(), private.make_assistant())
$$;

/* What it writes ------------------------------------------------------------------------------------------- */

-- For other procedures: a message of the assistant to the member whose conversation with it this is.
create function private.write_as_assistant(
  conversation uuid, content text, message_type text default 'text', media_url text default null,
  document_url text default null, document_name text default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  assistant uuid := private.assistant_id();
  member uuid;
  message uuid;
begin
  select case assistant when lower_id then higher_id else lower_id end into member
  from public.conversations where id = conversation and assistant in (lower_id, higher_id);
  if member is null then
    perform private.refuse('This is no conversation with the assistant.');
  end if;
  insert into public.messages (conversation_id, sender_id, receiver_id, content, message_type, media_url, document_url,
    document_name)
  values (conversation, assistant, member, coalesce(content, ''), message_type, media_url, document_url, document_name)
  returning id into message;
  return message;
end $$;
revoke all on function private.write_as_assistant from public, anon, authenticated;

-- The app has the assistant's reply and stores it, for the caller alone. Replies have no sticker and answer no story.
create function public.send_ai_message(
  p_conversation_id uuid, p_receiver_id uuid, p_content text, p_message_type text default 'text',
  p_media_url text default null, p_document_url text default null, p_document_name text default null,
  p_sticker_id uuid default null, p_status_id uuid default null, p_status_preview_url text default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if me is null or p_receiver_id is distinct from me or not exists (
    select from public.conversations where id = p_conversation_id and me in (lower_id, higher_id)
  ) then
    perform private.refuse('The assistant answers only whoever asked it.');
  end if;
  return private.write_as_assistant(
    p_conversation_id, p_content, p_message_type, p_media_url, p_document_url, p_document_name);
end $$;

-- A picture or document that the assistant made belongs to the member who asked for it, and goes with its message too.
create or replace function private.discard_attachment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.discarded_files (bucket_id, name)
  select bucket_id, name from storage.objects
  where bucket_id = 'media' and name = split_part(coalesce(old.media_url, old.document_url), '/media/', 2)
    and case when old.sender_id = private.assistant_id()
      then owner_id = old.receiver_id::text and name ~ '^ai-(generated|documents)/'
      else owner_id = old.sender_id::text and name ~ '^(messages|documents)/' end
  on conflict do nothing;
  return null;
end $$;

/* What it remembers ---------------------------------------------------------------------------------------- */

create table public.ai_user_learnings (
  user_id uuid primary key references public.users (id) on delete cascade,
  communication_style text,
  preferred_topics text[] default '{}',
  interests text[] default '{}',
  goals text[] default '{}',
  relationship_status text,
  concerns text[] default '{}',
  response_preferences jsonb,
  conversation_patterns jsonb,
  user_satisfaction_score numeric,
  total_interactions int not null default 0,
  ai_notes text,
  updated_at timestamptz not null default now()
);
create trigger touch before update on public.ai_user_learnings
  for each row execute function private.touch_updated_at();

alter table public.ai_user_learnings enable row level security;
revoke all on public.ai_user_learnings from public, anon, authenticated;
grant select on public.ai_user_learnings to authenticated;
grant all on public.ai_user_learnings to service_role;
create policy "members see what the assistant remembers of them" on public.ai_user_learnings for select to authenticated
  using (user_id = (select auth.uid()));

-- The newest first, each once, and no more than a prompt can use.
create function private.remembered(newer text[], older text[]) returns text[]
language sql immutable set search_path = '' as $$
  select coalesce(array_agg(trait order by place), '{}') from (
    select left(trait, 100) as trait, min(place) as place
    from unnest(newer || older) with ordinality given (trait, place)
    where btrim(trait) <> '' group by 1 order by 2 limit 20
  ) kept
$$;
revoke all on function private.remembered from public, anon, authenticated;

-- What wasn't found this time stays as it was.
create function public.update_ai_learnings(
  p_user_id uuid, p_communication_style text default null, p_preferred_topics text[] default null,
  p_interests text[] default null, p_goals text[] default null, p_relationship_status text default null,
  p_concerns text[] default null, p_response_preferences jsonb default null, p_conversation_patterns jsonb default null,
  p_satisfaction_score numeric default null, p_ai_notes text default null
) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if p_user_id is distinct from (select auth.uid()) or p_user_id is null then
    perform private.refuse('The assistant learns only about whoever talks with it.');
  end if;
  if length(concat(p_response_preferences, p_conversation_patterns)) > 5000 then
    perform private.refuse('That is too much to remember.');
  end if;
  insert into public.ai_user_learnings (user_id) values (p_user_id) on conflict do nothing;
  update public.ai_user_learnings set
    communication_style = coalesce(left(p_communication_style, 100), communication_style),
    preferred_topics = private.remembered(p_preferred_topics, preferred_topics),
    interests = private.remembered(p_interests, interests),
    goals = private.remembered(p_goals, goals),
    relationship_status = coalesce(left(p_relationship_status, 100), relationship_status),
    concerns = private.remembered(p_concerns, concerns),
    response_preferences = coalesce(p_response_preferences, response_preferences),
    conversation_patterns = coalesce(p_conversation_patterns, conversation_patterns),
    user_satisfaction_score = coalesce(p_satisfaction_score, user_satisfaction_score),
    ai_notes = coalesce(left(p_ai_notes, 2000), ai_notes),
    total_interactions = total_interactions + 1
  where user_id = p_user_id;
end $$;

/* What members think of its replies ------------------------------------------------------------------------ */

create table public.ai_message_feedback (
  user_id uuid not null references public.users (id) on delete cascade,
  conversation_id uuid not null references public.conversations (id) on delete cascade,
  message_id text not null check (length(message_id) <= 100),
  rating smallint not null check (rating in (1, -1)),
  created_at timestamptz not null default now(),
  -- The app stores a changed rating over the first.
  primary key (user_id, message_id)
);
create index ai_message_feedback_conversation_id_idx on public.ai_message_feedback (conversation_id);

alter table public.ai_message_feedback enable row level security;
revoke all on public.ai_message_feedback from public, anon, authenticated;
grant select, insert, update on public.ai_message_feedback to authenticated;
grant all on public.ai_message_feedback to service_role;
create policy "members see their own ratings" on public.ai_message_feedback for select to authenticated
  using (user_id = (select auth.uid()));
create policy "members rate in their own conversations" on public.ai_message_feedback for insert to authenticated
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));
create policy "members change their own ratings" on public.ai_message_feedback for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));

/* How often it is asked ------------------------------------------------------------------------------------ */

-- Each answer, picture and document of the provider costs money. Counted by the hour.
create table private.ai_requests (
  member uuid not null references public.users (id) on delete cascade,
  kind text not null,
  since timestamptz not null default now(),
  requests int not null default 1,
  primary key (member, kind)
);

-- Counts a request, and tells whether the member may make it.
create function public.count_ai_request(member uuid, kind text, most int) returns boolean
language sql security definer set search_path = '' as $$
  insert into private.ai_requests as counted (member, kind) values (count_ai_request.member, count_ai_request.kind)
  on conflict on constraint ai_requests_pkey do update set
    requests = case when counted.since > now() - interval '1 hour' then counted.requests + 1 else 1 end,
    since = case when counted.since > now() - interval '1 hour' then counted.since else now() end
  returning requests <= most
$$;

revoke all on function public.create_ai_user, public.send_ai_message, public.update_ai_learnings,
  public.count_ai_request from public, anon, authenticated;
grant execute on function public.create_ai_user, public.send_ai_message, public.update_ai_learnings
  to authenticated, service_role;
grant execute on function public.count_ai_request to service_role;
