-- The built-in assistant: its account, what it writes, what it remembers of members, what they think of it, and what it
-- is told.
--
-- It is a member whom nobody can sign in as. The app has its replies made, by a language model or by rules, and stores
-- them for the member who asked. `private.assistant_id`, by which everybody knows it, stands with the chats.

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
revoke execute on function private.make_assistant from public, anon, authenticated;

select private.make_assistant();

-- Whom members write to when they ask the assistant. Makes the account where it is missing.
create function public.create_ai_user() returns uuid
language sql security definer set search_path = '' as $$
  select coalesce(private.assistant_id(), private.make_assistant())
$$;
revoke execute on function public.create_ai_user from public, anon;
grant execute on function public.create_ai_user to authenticated;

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
revoke execute on function private.write_as_assistant from public, anon, authenticated;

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
revoke execute on function public.send_ai_message from public, anon;
grant execute on function public.send_ai_message to authenticated;

/* How often it is asked ------------------------------------------------------------------------------------ */

-- Each answer, picture and document of the provider costs money. Counted by the hour.
create table private.ai_requests (
  member uuid not null references public.users (id) on delete cascade,
  kind text not null,
  since timestamptz not null default now(),
  requests int not null default 1,
  primary key (member, kind)
);

-- Counts a request, and tells the member why they may not make it; null when they may. Whoever never confirmed an address
-- could be anybody, many times over. Banned members get its replies, as they may be in danger, and nothing else.
create function public.count_ai_request(member uuid, kind text, most int) returns text
language sql security definer set search_path = '' as $$
  insert into private.ai_requests as counted (member, kind) values (count_ai_request.member, count_ai_request.kind)
  on conflict on constraint ai_requests_pkey do update set
    requests = case when counted.since > now() - interval '1 hour' then counted.requests + 1 else 1 end,
    since = case when counted.since > now() - interval '1 hour' then counted.since else now() end
  returning case
    when kind <> 'reply' and private.is_restricted(count_ai_request.member, 'all') then 'You are restricted from this.'
    when requests > most or not private.has_confirmed_email(count_ai_request.member)
      then 'You have asked very often. Please try again in an hour.'
  end
$$;
revoke execute on function public.count_ai_request from public, anon, authenticated;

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
alter table public.ai_user_learnings enable row level security;
revoke all on public.ai_user_learnings from anon, authenticated;
grant select on public.ai_user_learnings to authenticated;

create policy "members see what the assistant remembers of them" on public.ai_user_learnings for select to authenticated
  using (user_id = (select auth.uid()));

create trigger touch before update on public.ai_user_learnings
  for each row execute function private.touch_updated_at();

-- The newest first, each once, and no more than a prompt can use.
create function private.remembered(newer text[], older text[]) returns text[]
language sql immutable set search_path = '' as $$
  select coalesce(array_agg(trait order by place), '{}') from (
    select left(trait, 100) as trait, min(place) as place
    from unnest(newer || older) with ordinality given (trait, place)
    where btrim(trait) <> '' group by 1 order by 2 limit 20
  ) kept
$$;
revoke execute on function private.remembered from public, anon, authenticated;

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
revoke execute on function public.update_ai_learnings from public, anon;
grant execute on function public.update_ai_learnings to authenticated;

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
alter table public.ai_message_feedback enable row level security;
revoke all on public.ai_message_feedback from anon, authenticated;
grant select, insert (user_id, conversation_id, message_id, rating),
  update (user_id, conversation_id, message_id, rating)
on public.ai_message_feedback to authenticated;

create policy "members see their own ratings" on public.ai_message_feedback for select to authenticated
  using (user_id = (select auth.uid()));

create policy "members rate in their own conversations" on public.ai_message_feedback for insert to authenticated
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));

create policy "members change their own ratings" on public.ai_message_feedback for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));

create index ai_message_feedback_conversation_id_idx on public.ai_message_feedback (conversation_id);

/* What it is told ------------------------------------------------------------------------------------------ */

-- Super admins write the prompt, in versions that each hold for a share of the members. The language model suggests
-- others, made from the ratings, which wait for a super admin's decision.

create table public.ai_prompt_versions (
  id uuid primary key default gen_random_uuid(),
  name text not null default 'default' check (length(name) <= 100),
  prompt text not null check (btrim(prompt) <> '' and length(prompt) <= 20000),
  rollout_percent int not null default 100 check (rollout_percent between 0 and 100),
  is_active boolean not null default true,
  created_by uuid default auth.uid() references public.users (id) on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
alter table public.ai_prompt_versions enable row level security;
revoke all on public.ai_prompt_versions from anon, authenticated;
grant select on public.ai_prompt_versions to authenticated;
grant insert (id, name, prompt, rollout_percent, is_active, created_by) on public.ai_prompt_versions to authenticated;

create policy "super admins read prompts" on public.ai_prompt_versions for select to authenticated
  using ((select private.is_super_admin()));

create policy "super admins add prompts" on public.ai_prompt_versions for insert to authenticated
  with check ((select private.is_super_admin()) and created_by = (select auth.uid()));

create index ai_prompt_versions_created_by_idx on public.ai_prompt_versions (created_by);
create index ai_prompt_versions_active_idx on public.ai_prompt_versions (created_at desc) where is_active;

create table public.ai_prompt_suggestions (
  id uuid primary key default gen_random_uuid(),
  suggested_prompt text not null check (length(suggested_prompt) <= 20000),
  rationale text check (length(rationale) <= 5000),
  -- What it was made from: the numbers of good and bad ratings.
  stats jsonb check (length(stats::text) <= 5000),
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  created_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now(),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz
);
alter table public.ai_prompt_suggestions enable row level security;
revoke all on public.ai_prompt_suggestions from anon, authenticated;
grant select on public.ai_prompt_suggestions to authenticated;

create policy "super admins read suggestions" on public.ai_prompt_suggestions for select to authenticated
  using ((select private.is_super_admin()));

create index ai_prompt_suggestions_created_by_idx on public.ai_prompt_suggestions (created_by);
create index ai_prompt_suggestions_reviewed_by_idx on public.ai_prompt_suggestions (reviewed_by);
create index ai_prompt_suggestions_status_idx on public.ai_prompt_suggestions (status, created_at desc);

-- Approved, a suggestion becomes the newest version for the given share of members. Decisions are final.
create function public.review_prompt_suggestion(suggestion uuid, approve boolean, rollout int default 100) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.ai_prompt_suggestions;
begin
  if not private.is_super_admin() then
    perform private.refuse('Only Super Admins can change settings');
  end if;
  select * into one from public.ai_prompt_suggestions where id = suggestion for update;
  if one.status is distinct from 'pending' then
    raise exception 'This suggestion has already been decided.' using errcode = '22023';
  end if;
  if approve then
    insert into public.ai_prompt_versions (prompt, rollout_percent) values (btrim(one.suggested_prompt, E' \n\r\t'), rollout);
  end if;
  update public.ai_prompt_suggestions
  set status = case when approve then 'approved' else 'rejected' end, reviewed_at = now(), reviewed_by = (select auth.uid())
  where id = suggestion;
end $$;
revoke execute on function public.review_prompt_suggestion from public, anon;
grant execute on function public.review_prompt_suggestion to authenticated;

-- The newest version whose share includes the member, or an empty text. Who is in it follows from the two ids, so each
-- member keeps theirs.
create function public.get_assistant_prompt(member uuid) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce((
    select prompt from public.ai_prompt_versions
    where is_active and ('x' || left(md5(id::text || member::text), 7))::bit(28)::int % 100 < rollout_percent
    order by created_at desc limit 1
  ), '')
$$;

-- What a suggestion is made from. Nothing in it was written by a member.
create function public.get_prompt_record() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'prompt', (select prompt from public.ai_prompt_versions where is_active order by created_at desc limit 1),
    'good', count(*) filter (where rating = 1),
    'bad', count(*) filter (where rating = -1))
  from public.ai_message_feedback
$$;

-- For the server functions alone.
revoke execute on function public.get_assistant_prompt, public.get_prompt_record from public, anon, authenticated;
