-- Conversations of two members, their messages, and what the chat adds: backgrounds and warnings.

/* Conversations -------------------------------------------------------------------------------------------- */

create table public.conversations (
  id uuid primary key default gen_random_uuid(),
  -- Whoever opened it stands first.
  participant_ids uuid[] not null check (cardinality(participant_ids) = 2),
  -- The same two in a fixed order: they have one conversation, and it goes with either of them.
  lower_id uuid not null generated always as (least(participant_ids[1], participant_ids[2])) stored
    references public.users (id) on delete cascade,
  higher_id uuid not null generated always as (greatest(participant_ids[1], participant_ids[2])) stored
    references public.users (id) on delete cascade,
  -- The newest message that at least one side still sees.
  last_message text,
  last_message_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (lower_id, higher_id)
);
create index conversations_higher_id_idx on public.conversations (higher_id);
-- No trigger runs before an update: with the two computed columns it would lock the key, and everybody who writes a
-- message holds that already.
alter publication supabase_realtime add table public.conversations;

alter table public.conversations enable row level security;
revoke all on public.conversations from anon, authenticated;
grant select, delete on public.conversations to authenticated;
create policy "participants read their conversations" on public.conversations for select to authenticated
  using ((select auth.uid()) in (lower_id, higher_id));
create policy "participants delete their conversations, for both sides" on public.conversations
  for delete to authenticated
  using ((select auth.uid()) in (lower_id, higher_id));

-- The conversation with another member, made when there is none. Both may ask at the same moment.
create function public.open_conversation(other_id uuid) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  found_id uuid;
begin
  insert into public.conversations (participant_ids) values (array[me, other_id])
  on conflict (lower_id, higher_id) do nothing
  returning id into found_id;
  return coalesce(found_id, (
    select id from public.conversations
    where lower_id = least(me, other_id) and higher_id = greatest(me, other_id)
  ));
end $$;
revoke execute on function public.open_conversation from public, anon;

/* Messages ------------------------------------------------------------------------------------------------- */

create table public.messages (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations (id) on delete cascade,
  sender_id uuid not null references public.users (id) on delete cascade,
  receiver_id uuid not null references public.users (id) on delete cascade,
  content text not null default '' check (length(content) <= 20000),
  message_type text not null default 'text' check (message_type in ('text', 'image', 'document', 'sticker')),
  -- Opened by the other side, so nothing but a web address.
  media_url text check (media_url ~* '^https?://' and length(media_url) <= 2000),
  document_url text check (document_url ~* '^https?://' and length(document_url) <= 2000),
  document_name text check (length(document_name) <= 500),
  sticker_id uuid references public.stickers (id) on delete set null,
  status_id uuid,
  status_preview_url text check (length(status_preview_url) <= 2000),
  deleted_for_sender boolean not null default false,
  deleted_for_receiver boolean not null default false,
  read boolean not null default false,
  created_at timestamptz not null default now()
);
create index messages_conversation_id_idx on public.messages (conversation_id, created_at desc);
create index messages_sender_id_idx on public.messages (sender_id);
create index messages_receiver_id_idx on public.messages (receiver_id);
create index messages_sticker_id_idx on public.messages (sticker_id) where sticker_id is not null;
create index messages_status_id_idx on public.messages (status_id) where status_id is not null;
alter publication supabase_realtime add table public.messages;

create function private.may_write_to(receiver uuid, conversation uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.is_blocked((select auth.uid()), receiver)
    and not private.is_restricted((select auth.uid()), 'messages')
    and exists (
      select from public.conversations
      where id = conversation and lower_id = least((select auth.uid()), receiver)
        and higher_id = greatest((select auth.uid()), receiver)
    )
$$;

-- Staff see a message once somebody has reported it.
create index reported_content_content_id_idx on public.reported_content (content_id);
create function private.is_reported_message(message uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.reported_content where content_id = message and content_type = 'message')
$$;

alter table public.messages enable row level security;
revoke all on public.messages from anon, authenticated;
grant select, delete on public.messages to authenticated;
-- The app makes the ids, so that a message whose answer got lost can be sent again.
grant insert (id, conversation_id, sender_id, receiver_id, content, message_type, media_url, document_url, document_name,
  sticker_id, status_id, status_preview_url) on public.messages to authenticated;
grant update (content, deleted_for_sender, deleted_for_receiver, read) on public.messages to authenticated;
create policy "both sides read their messages, staff reported ones" on public.messages for select to authenticated
  using (
    (select auth.uid()) in (sender_id, receiver_id)
    or ((select private.is_staff()) and private.is_reported_message(id))
  );
create policy "members write to whoever has not blocked them, unless restricted" on public.messages
  for insert to authenticated
  with check (sender_id = (select auth.uid()) and private.may_write_to(receiver_id, conversation_id));
create policy "both sides delete for themselves, as the guard allows" on public.messages for update to authenticated
  using ((select auth.uid()) in (sender_id, receiver_id));
create policy "staff remove reported messages" on public.messages for delete to authenticated
  using ((select private.is_staff()) and private.is_reported_message(id));

create function private.guard_message_update() returns trigger
language plpgsql set search_path = '' as $$
declare
  is_sender boolean := old.sender_id = (select auth.uid());
begin
  if not private.is_client_write() then return new; end if;

  if old.deleted_for_sender and not new.deleted_for_sender
    or old.deleted_for_receiver and not new.deleted_for_receiver then
    perform private.refuse('A deleted message does not come back.');
  end if;
  if not is_sender and new.deleted_for_sender <> old.deleted_for_sender then
    perform private.refuse('Only the sender can delete a message for everyone.');
  end if;
  if is_sender and old.receiver_id <> old.sender_id and new.deleted_for_receiver <> old.deleted_for_receiver
    and not new.deleted_for_sender then
    perform private.refuse('A message is deleted for oneself or for everyone.');
  end if;
  if new.read <> old.read and old.receiver_id <> (select auth.uid()) then
    perform private.refuse('Only the receiver reads a message.');
  end if;

  if is_sender and new.deleted_for_sender and new.deleted_for_receiver then
    new.content := 'This message was deleted';
    new.media_url := null;
    new.document_url := null;
  elsif new.content <> old.content then
    perform private.refuse('A sent message can''t be changed.');
  end if;
  return new;
end $$;

create trigger guard_update before update on public.messages
  for each row execute function private.guard_message_update();

-- What a conversation shows of its newest message. Deleting for oneself leaves it, since it is there for both.
create function private.keep_preview() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.conversations c
  set (last_message, last_message_at) = (
    select
      case message_type
        when 'image' then '📷 Image'
        when 'document' then '📄 ' || coalesce(nullif(document_name, ''), 'Document')
        else content
      end,
      created_at
    from public.messages
    where conversation_id = c.id and not (deleted_for_sender and deleted_for_receiver)
    order by created_at desc limit 1
  ), updated_at = now()
  where id = coalesce(new.conversation_id, old.conversation_id);
  return null;
end $$;

create trigger keep_preview after insert or delete or update of deleted_for_sender, deleted_for_receiver
  on public.messages for each row execute function private.keep_preview();

-- A picture or document that was sent in a chat goes with its message.
create function private.discard_attachment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.discarded_files (bucket_id, name)
  select bucket_id, name from storage.objects
  where bucket_id = 'media' and owner_id = old.sender_id::text
    and name = split_part(coalesce(old.media_url, old.document_url), '/media/', 2)
    and name ~ '^(messages|documents)/'
  on conflict do nothing;
  return null;
end $$;

create trigger discard_attachment after delete on public.messages
  for each row when (old.media_url is not null or old.document_url is not null)
  execute function private.discard_attachment();
create trigger discard_taken_back after update on public.messages
  for each row when ((old.media_url, old.document_url) is distinct from (new.media_url, new.document_url))
  execute function private.discard_attachment();

-- Conversations as a member sees them: with both people and the newest messages, without those deleted for the member.
-- `newest_at` is the time of the last of these, and empty when there is none.
create view public.member_conversations with (security_invoker) as
select c.id, c.participant_ids, c.created_at, newest.created_at as newest_at,
  (
    select jsonb_agg(jsonb_build_object(
      'id', u.id, 'full_name', u.full_name, 'profile_picture', u.profile_picture
    ))
    from public.users u where u.id in (c.lower_id, c.higher_id)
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
  ) as messages
from public.conversations c
left join lateral (
  select m.created_at from public.messages m
  where m.conversation_id = c.id
    and not (m.deleted_for_sender and m.sender_id = (select auth.uid()))
    and not (m.deleted_for_receiver and m.receiver_id = (select auth.uid()))
  order by m.created_at desc limit 1
) newest on true;
revoke all on public.member_conversations from anon, authenticated;
grant select on public.member_conversations to authenticated;

/* Backgrounds ---------------------------------------------------------------------------------------------- */

create table public.chat_backgrounds (
  user_id uuid not null references public.users (id) on delete cascade,
  conversation_id uuid not null references public.conversations (id) on delete cascade,
  background_type text not null check (background_type in ('color', 'image')),
  background_value text not null check (length(background_value) <= 2000),
  opacity numeric,
  overlay_color text check (length(overlay_color) <= 50),
  updated_at timestamptz not null default now(),
  primary key (user_id, conversation_id)
);
create index chat_backgrounds_conversation_id_idx on public.chat_backgrounds (conversation_id);
create trigger touch before update on public.chat_backgrounds
  for each row execute function private.touch_updated_at();
alter publication supabase_realtime add table public.chat_backgrounds;

alter table public.chat_backgrounds enable row level security;
revoke all on public.chat_backgrounds from anon, authenticated;
grant select, insert, update on public.chat_backgrounds to authenticated;
create policy "members see their own backgrounds" on public.chat_backgrounds for select to authenticated
  using (user_id = (select auth.uid()));
create policy "members decorate their own conversations" on public.chat_backgrounds for insert to authenticated
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));
create policy "members change their own backgrounds" on public.chat_backgrounds for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));

/* Warnings ------------------------------------------------------------------------------------------------- */

-- Made when a message contains words of `trigger_words`. One answer of either side counts for both.
create table public.message_warnings (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations (id) on delete cascade,
  message_id uuid not null references public.messages (id) on delete cascade,
  -- Who wrote the message, and to whom.
  user_id uuid not null references public.users (id) on delete cascade,
  partner_user_id uuid references public.users (id) on delete cascade,
  warning_type text,
  trigger_words text[],
  message_content text,
  severity public.severity not null,
  acknowledged boolean not null default false,
  acknowledged_at timestamptz,
  created_at timestamptz not null default now()
);
create index message_warnings_conversation_id_idx on public.message_warnings (conversation_id, created_at desc);
create index message_warnings_message_id_idx on public.message_warnings (message_id);
create index message_warnings_user_id_idx on public.message_warnings (user_id);
create index message_warnings_partner_user_id_idx on public.message_warnings (partner_user_id);
alter publication supabase_realtime add table public.message_warnings;

alter table public.message_warnings enable row level security;
revoke all on public.message_warnings from anon, authenticated;
grant select on public.message_warnings to authenticated;
grant update (acknowledged, acknowledged_at) on public.message_warnings to authenticated;
create policy "both sides see warnings about their messages" on public.message_warnings for select to authenticated
  using ((select auth.uid()) in (user_id, partner_user_id));
create policy "both sides acknowledge warnings" on public.message_warnings for update to authenticated
  using ((select auth.uid()) in (user_id, partner_user_id));

-- The built-in assistant is a member like others, known by its address. That has to be confirmed, since anybody can
-- sign up with it.
create function private.assistant_id() returns uuid
language sql stable security definer set search_path = '' as $$
  select id from public.users join public.profiles using (id)
  where is_verified and email = lower(coalesce(private.setting('assistant_email'), 'assistant@tethervow.app'))
$$;

-- Whole words in any case, with any white space between them and either kind of apostrophe.
create function private.contains_phrase(content text, phrase text) returns boolean
language sql immutable set search_path = '' as $$
  select replace(content, '’', '''') ~* (
    case when phrase ~ '^\w' then '\m' else '' end
    || regexp_replace(
      regexp_replace(replace(phrase, '’', ''''), '([][\\.^$*+?(){}|])', '\\\1', 'g'), '\s+', '\\s+', 'g')
    || case when phrase ~ '\w$' then '\M' else '' end
  )
$$;

create function private.fill_template(template text, words text[], severity public.severity) returns text
language sql immutable set search_path = '' as $$
  select regexp_replace(
    regexp_replace(template, '\{trigger_words\}', replace(array_to_string(words, ', '), '\', '\\')),
    '\{severity\}', severity::text)
$$;

create function private.screen_message() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  words text[];
  worst public.severity;
  is_first boolean;
begin
  -- Partners may say to one another what they like, and the assistant is nobody to be unfaithful with.
  if private.assistant_id() in (new.sender_id, new.receiver_id) or exists (
    select from public.relationships
    where status = 'verified' and (user_id, partner_user_id) in (
      (new.sender_id, new.receiver_id), (new.receiver_id, new.sender_id)
    )
  ) then
    return null;
  end if;

  select array_agg(word_phrase order by severity desc, word_phrase), max(severity) into words, worst
  from public.trigger_words where active and private.contains_phrase(new.content, word_phrase);
  if words is null then
    return null;
  end if;

  is_first := not exists (
    select from public.message_warnings where conversation_id = new.conversation_id and not acknowledged
  );
  insert into public.message_warnings
    (conversation_id, message_id, user_id, partner_user_id, warning_type, trigger_words, message_content, severity)
  values (new.conversation_id, new.id, new.sender_id, new.receiver_id, 'trigger_words', words, new.content, worst);

  -- The receiver is told once until somebody has looked, and only where a relationship is at stake.
  if is_first and exists (
    select from public.relationships where status = 'verified' and user_id in (new.sender_id, new.receiver_id)
  ) then
    perform private.notify(
      new.receiver_id, 'message',
      private.fill_template(coalesce(template.title_template, 'Relationship warning'), words, worst),
      private.fill_template(coalesce(template.message_template,
        'A message in one of your conversations contains: {trigger_words}'), words, worst),
      jsonb_build_object('conversationId', new.conversation_id, 'senderId', new.sender_id))
    from (values (1)) always
    left join public.warning_templates template on template.severity = worst and template.active;
  end if;
  return null;
end $$;

create trigger screen after insert on public.messages
  for each row when (new.content <> '') execute function private.screen_message();
