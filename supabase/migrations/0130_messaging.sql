set check_function_bodies = off; -- Functions here name tables of later files.

-- Chats: conversations of two members and their messages, with backgrounds and warnings; and who is here.
--
-- Members write messages into the table, whose policies say to whom, and read their chats from `member_conversations`.
-- A message is deleted for oneself or for both: its two flags say who still has it. In live help a professional reads
-- and writes in a conversation that stays the member's and the assistant's.

/* The assistant and professionals -------------------------------------------------------------------------- */

-- The built-in assistant is a member like others, known by its address. That has to be confirmed, since anybody can
-- sign up with it. Asked with every message, so it has to find the address by its index.
create function private.assistant_id() returns uuid
language sql stable security definer set search_path = '' as $$
  select id from public.users join public.profiles using (id)
  where is_verified and email <> ''
    and lower(email) = lower(coalesce(private.setting('assistant_email'), 'assistant@tethervow.app'))
$$;

create function private.is_with_assistant(conversation uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.conversations
    where id = conversation and private.assistant_id() in (lower_id, higher_id))
$$;

-- The conversations that the caller has joined as a professional.
create function private.joined_conversations() returns uuid[]
language sql stable security definer set search_path = '' as $$
  select coalesce(array_agg(conversation_id), '{}') from public.professional_sessions
  where professional_id = private.my_professional_id() and session_type = 'live_chat' and status = 'active'
$$;

revoke execute on function private.is_with_assistant, private.joined_conversations from public, anon;
grant execute on function private.is_with_assistant, private.joined_conversations to authenticated, service_role;

/* Conversations -------------------------------------------------------------------------------------------- */

-- Has no trigger that runs before an update: with the two computed columns it would lock the key, and everybody who
-- writes a message holds that already.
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
alter publication supabase_realtime add table public.conversations;
alter table public.conversations enable row level security;
revoke all on public.conversations from anon, authenticated;
grant select on public.conversations to authenticated;

create policy "participants read their conversations" on public.conversations for select to authenticated
  using ((select auth.uid()) in (lower_id, higher_id)
    or id = any ((select private.joined_conversations())::uuid[]));

create policy "ended sessions hear nothing" on public.conversations as restrictive to authenticated
  using ((select private.is_session_open()));

create index conversations_higher_id_idx on public.conversations (higher_id);

-- The conversation with another member. A new one stands in both lists, so making it takes the right to reach the
-- other.
create function public.open_conversation(other_id uuid) returns uuid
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
    -- Nobody has so many first words by hand.
    if private.count_request(me, 'conversation') > 60 then
      perform private.invalid('You have written to very many people. Please try again in an hour.');
    end if;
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

-- For both sides. Across a block the other side keeps it, or a threat could be taken from whoever got it.
create function public.delete_conversation(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  other uuid;
begin
  select case me when lower_id then higher_id else lower_id end into other from public.conversations
  where id = p_id and me in (lower_id, higher_id) for update;
  if not found then perform private.refuse('This conversation is not yours.'); end if;
  if private.is_block_between(me, other) then
    update public.messages
    set deleted_for_sender = deleted_for_sender or sender_id = me,
      deleted_for_receiver = deleted_for_receiver or receiver_id = me
    where conversation_id = p_id
      and (sender_id = me and not deleted_for_sender or receiver_id = me and not deleted_for_receiver);
  else
    delete from public.conversations where id = p_id;
  end if;
end $$;

revoke execute on function public.open_conversation, public.delete_conversation from public, anon;
grant execute on function public.open_conversation, public.delete_conversation to authenticated;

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
  -- The story that this answers, which may be gone by now.
  status_id uuid,
  status_preview_url text check (length(status_preview_url) <= 2000),
  deleted_for_sender boolean not null default false,
  deleted_for_receiver boolean not null default false,
  read boolean not null default false,
  created_at timestamptz not null default now()
);
alter publication supabase_realtime add table public.messages;
alter table public.messages enable row level security;
revoke all on public.messages from anon, authenticated;
grant select, delete on public.messages to authenticated;
-- The app makes the ids, so that a message whose answer got lost can be sent again.
grant insert (id, conversation_id, sender_id, receiver_id, content, message_type, media_url, document_url,
  document_name, sticker_id, status_id, status_preview_url)
on public.messages to authenticated;
grant update (content, deleted_for_sender, deleted_for_receiver, read) on public.messages to authenticated;

-- Nobody is kept from the assistant: somebody in danger may be banned, too. A ban is about reaching other people.
create function private.may_write_to(receiver uuid, conversation uuid) returns boolean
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

create function private.is_reported_message(message uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.reported_content where content_id = message and content_type = 'message')
$$;

-- What the member deleted is gone for the professional too.
create policy "both sides read their messages, staff reported ones" on public.messages for select to authenticated
  using (
    (select auth.uid()) in (sender_id, receiver_id)
    or ((select private.is_staff()) and private.is_reported_message(id))
    or (conversation_id = any ((select private.joined_conversations())::uuid[])
      and not deleted_for_sender and not deleted_for_receiver)
  );

create policy "members write to whoever has not blocked them, unless restricted" on public.messages
  for insert to authenticated
  with check (sender_id = (select auth.uid()) and private.may_write_to(receiver_id, conversation_id));

create policy "both sides delete for themselves, as the guard allows" on public.messages for update to authenticated
  using ((select auth.uid()) in (sender_id, receiver_id));

create policy "staff remove reported messages" on public.messages for delete to authenticated
  using ((select private.is_staff()) and private.is_reported_message(id));

-- Or a moderator could report a message to themselves, and take it from the other side.
create policy "nobody removes messages of their own conversations as staff" on public.messages as restrictive
  for delete to authenticated using ((select auth.uid()) not in (sender_id, receiver_id));

create policy "ended sessions hear nothing" on public.messages as restrictive to authenticated
  using ((select private.is_session_open()));

create index messages_conversation_id_idx on public.messages (conversation_id, created_at desc);
create index messages_sender_id_idx on public.messages (sender_id);
create index messages_receiver_id_idx on public.messages (receiver_id);
create index messages_sticker_id_idx on public.messages (sticker_id) where sticker_id is not null;
create index messages_status_id_idx on public.messages (status_id) where status_id is not null;

create trigger refuse_flood before insert on public.messages
  for each row when (private.is_client_write()) execute function private.refuse_flood('1000');

-- Whoever never answers is left alone after 50 messages a day, also when the conversation was deleted and begun anew.
create function private.refuse_pestering() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from public.messages
      where conversation_id = new.conversation_id and sender_id = new.receiver_id) then
    perform private.refuse_if_too_often(new.receiver_id, 'unanswered message', 50, interval '1 day',
      'You have written a lot today. Please wait for an answer.');
  end if;
  return new;
end $$;
revoke execute on function private.refuse_pestering from public, anon, authenticated;

create trigger refuse_pestering before insert on public.messages
  for each row when (private.is_client_write() and new.receiver_id <> private.assistant_id())
  execute function private.refuse_pestering();

-- Who may change what of a message. Across a block, deleting for everyone deletes for oneself: the other side keeps what
-- was said to them.
create function private.guard_message_update() returns trigger
language plpgsql set search_path = '' as $$
declare
  is_sender boolean := old.sender_id = (select auth.uid());
begin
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

  if is_sender and new.deleted_for_receiver and not old.deleted_for_receiver
    and private.is_block_between(old.sender_id, old.receiver_id) then
    new.deleted_for_receiver := false;
    new.content := old.content;
  end if;
  if new.content <> old.content and not (is_sender and new.deleted_for_sender and new.deleted_for_receiver) then
    perform private.refuse('A sent message can''t be changed.');
  end if;
  return new;
end $$;

create trigger guard_update before update on public.messages
  for each row when (private.is_client_write()) execute function private.guard_message_update();

-- Of what nobody sees any more, nothing is kept.
create function private.empty_deleted_message() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.content := 'This message was deleted';
  new.media_url := null;
  new.document_url := null;
  new.document_name := null;
  new.sticker_id := null;
  new.status_id := null;
  new.status_preview_url := null;
  return new;
end $$;
revoke execute on function private.empty_deleted_message from public, anon, authenticated;

-- Triggers run in the order of their names: after the guard.
create trigger to_nothing before update on public.messages
  for each row when (new.deleted_for_sender and new.deleted_for_receiver)
  execute function private.empty_deleted_message();

-- Notices that hold words of a message name it as `messageId`, and lose them with it: that of the receiver when it is
-- deleted for them, that of a professional who reads along when either side deletes it.
create index notifications_message_id_idx on public.notifications ((data ->> 'messageId'))
  where data ->> 'messageId' is not null;

create function private.empty_notices_of_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.notifications set title = 'Message', message = 'This message was deleted'
  where data ->> 'messageId' = old.id::text
    and (tg_op = 'DELETE' or new.deleted_for_receiver or user_id <> old.receiver_id);
  if tg_op = 'UPDATE' and new.deleted_for_sender and new.deleted_for_receiver then
    delete from public.message_warnings where message_id = old.id;
  end if;
  return null;
end $$;
revoke execute on function private.empty_notices_of_message from public, anon, authenticated;

create trigger empty_notices after update of deleted_for_sender, deleted_for_receiver on public.messages
  for each row when ((old.deleted_for_sender, old.deleted_for_receiver)
    <> (new.deleted_for_sender, new.deleted_for_receiver))
  execute function private.empty_notices_of_message();

create trigger empty_notices_of_removed after delete on public.messages
  for each row execute function private.empty_notices_of_message();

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

create trigger log_removal after delete on public.messages for each row when (pg_trigger_depth() = 0)
  execute function private.log_removal('message', 'sender_id');

/* What messages show --------------------------------------------------------------------------------------- */

create trigger own_files before insert on public.messages
  for each row execute function private.refuse_foreign_files('document_url');

create trigger own_picture before insert on public.messages
  for each row when (new.sticker_id is null) execute function private.refuse_foreign_files('media_url');

-- Stickers are the staff's, and may lie elsewhere: a message shows the picture of the sticker that it names.
create function private.show_named_sticker() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.media_url := (select image_url from public.stickers where id = new.sticker_id);
  return new;
end $$;
revoke execute on function private.show_named_sticker from public, anon;

create trigger show_sticker before insert on public.messages
  for each row when (new.sticker_id is not null) execute function private.show_named_sticker();

-- A picture or document that was sent in a chat goes with its message, also one that the assistant made, which belongs
-- to the member who asked for it.
create function private.discard_attachment() returns trigger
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

create trigger discard_attachment after delete on public.messages
  for each row when (old.media_url is not null or old.document_url is not null)
  execute function private.discard_attachment();

create trigger discard_taken_back after update on public.messages
  for each row when ((old.media_url, old.document_url) is distinct from (new.media_url, new.document_url))
  execute function private.discard_attachment();

/* The list of chats ---------------------------------------------------------------------------------------- */

-- Conversations as a member sees them: with both people and the newest messages, without those deleted for the member.
-- `newest_at` is the time of the last of these, and empty when there is none. To a professional, a conversation that
-- they joined is one with the member.
create view public.member_conversations with (security_invoker) as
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
revoke all on public.member_conversations from anon, authenticated;
grant select on public.member_conversations to authenticated;

/* Backgrounds ---------------------------------------------------------------------------------------------- */

create table public.chat_backgrounds (
  -- Everybody hears the key of a deleted row: it must name neither member nor conversation.
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  conversation_id uuid not null references public.conversations (id) on delete cascade,
  background_type text not null check (background_type in ('color', 'image')),
  background_value text not null check (length(background_value) <= 2000),
  opacity numeric,
  overlay_color text check (length(overlay_color) <= 50),
  updated_at timestamptz not null default now(),
  unique (user_id, conversation_id)
);
alter publication supabase_realtime add table public.chat_backgrounds;
alter table public.chat_backgrounds enable row level security;
revoke all on public.chat_backgrounds from anon, authenticated;
grant select,
  insert (user_id, conversation_id, background_type, background_value, opacity, overlay_color),
  update (user_id, conversation_id, background_type, background_value, opacity, overlay_color)
on public.chat_backgrounds to authenticated;

create policy "members see their own backgrounds" on public.chat_backgrounds for select to authenticated
  using (user_id = (select auth.uid()));

create policy "members decorate their own conversations" on public.chat_backgrounds for insert to authenticated
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));

create policy "members change their own backgrounds" on public.chat_backgrounds for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and conversation_id in (select id from public.conversations));

create policy "ended sessions hear nothing" on public.chat_backgrounds as restrictive to authenticated
  using ((select private.is_session_open()));

create index chat_backgrounds_conversation_id_idx on public.chat_backgrounds (conversation_id);

create trigger touch before update on public.chat_backgrounds
  for each row execute function private.touch_updated_at();

create trigger own_files before insert or update of background_type, background_value on public.chat_backgrounds
  for each row when (new.background_type = 'image') execute function private.refuse_foreign_files('background_value');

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
alter publication supabase_realtime add table public.message_warnings;
alter table public.message_warnings enable row level security;
revoke all on public.message_warnings from anon, authenticated;
grant select on public.message_warnings to authenticated;
grant update (acknowledged) on public.message_warnings to authenticated;

create policy "both sides see warnings about their messages" on public.message_warnings for select to authenticated
  using ((select auth.uid()) in (user_id, partner_user_id));

create policy "both sides acknowledge warnings" on public.message_warnings for update to authenticated
  using ((select auth.uid()) in (user_id, partner_user_id));

create policy "ended sessions hear nothing" on public.message_warnings as restrictive to authenticated
  using ((select private.is_session_open()));

create index message_warnings_conversation_id_idx on public.message_warnings (conversation_id, created_at desc);
create index message_warnings_message_id_idx on public.message_warnings (message_id);
create index message_warnings_user_id_idx on public.message_warnings (user_id);
create index message_warnings_partner_user_id_idx on public.message_warnings (partner_user_id);

create function private.stamp_acknowledgement() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.acknowledged_at := case when new.acknowledged then now() end;
  return new;
end $$;
revoke execute on function private.stamp_acknowledgement from public, anon, authenticated;

create trigger stamp before update of acknowledged on public.message_warnings
  for each row when (new.acknowledged <> old.acknowledged) execute function private.stamp_acknowledgement();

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
    select from public.relationships one
    where status = 'verified' and (user_id, partner_user_id) in (
      (new.sender_id, new.receiver_id), (new.receiver_id, new.sender_id)
    ) and private.is_confirmed(one)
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
      jsonb_build_object('conversationId', new.conversation_id, 'senderId', new.sender_id, 'messageId', new.id))
    from (values (1)) always
    left join public.warning_templates template on template.severity = worst and template.active;
  end if;
  return null;
end $$;

-- Nobody is warned of what is said in a conversation with the assistant, by whomever.
create trigger screen after insert on public.messages
  for each row when (new.content <> '' and not private.is_with_assistant(new.conversation_id))
  execute function private.screen_message();

/* Who is here ---------------------------------------------------------------------------------------------- */

-- A member's app writes into `user_status` that it is there every half minute; whoever stops writing fades away.

-- The clocks of devices are not to be trusted with this.
create function private.stamp_presence() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    new.last_active_at := now();
    new.updated_at := now();
  end if;
  return new;
end $$;

create trigger stamp before insert or update on public.user_status
  for each row execute function private.stamp_presence();

-- Called every half minute. Whoever is busy stays busy.
create function public.stay_online() returns text
language sql set search_path = '' as $$
  insert into public.user_status (user_id, status_type) values ((select auth.uid()), 'online')
  on conflict (user_id) do update
  set status_type = case user_status.status_type when 'busy' then 'busy' else 'online' end
  returning status_type
$$;

-- The presence of members as it is shown to the caller; those who show nothing are left out. The last visit is empty
-- where it is not shown.
create function public.presence_of(member_ids uuid[])
returns table (
  user_id uuid, status_type text, custom_status_text text, last_active_at timestamptz,
  status_visibility text, last_seen_visibility text, updated_at timestamptz
)
language sql stable security definer set search_path = '' as $$
  select s.user_id,
    case
      when s.user_id = private.assistant_id() then 'online'
      when s.status_type = 'online' and quiet.minutes >= 15 then 'offline'
      when s.status_type = 'online' and quiet.minutes >= 6 then 'away'
      when s.status_type = 'away' and quiet.minutes >= 21 then 'offline'
      else s.status_type
    end,
    s.custom_status_text,
    case when seen.is_shown then s.last_active_at end,
    s.status_visibility,
    s.last_seen_visibility,
    case when seen.is_shown then s.updated_at end
  from public.user_status s
  cross join lateral (select coalesce(
    floor(extract(epoch from now() - s.last_active_at) / 60), 'infinity'
  ) as minutes) quiet
  cross join lateral (select private.is_shown(s.last_seen_visibility, s.user_id) as is_shown) seen
  where s.user_id = any (member_ids) and private.is_shown(s.status_visibility, s.user_id)
$$;

revoke execute on function public.stay_online, public.presence_of from public, anon;
grant execute on function public.stay_online, public.presence_of to authenticated;

-- Followed instead of `user_status`, where every heartbeat would tell that somebody is here who hides their last visit.
-- Says only that the presence is another now; what it is, `presence_of` answers.
create table public.presence_changes (
  -- Everybody hears the key of a deleted row, also in a session that was ended: it must name no member.
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null unique references public.users (id) on delete cascade,
  changes bigint not null default 1
);
alter publication supabase_realtime add table public.presence_changes;
alter table public.presence_changes enable row level security;
revoke all on public.presence_changes from anon, authenticated;
grant select on public.presence_changes to authenticated;

create function private.shows_presence(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.user_status
    where user_id = member and private.is_shown(status_visibility, user_id))
$$;
revoke execute on function private.shows_presence from public, anon;
grant execute on function private.shows_presence to authenticated, service_role;

create policy "members hear of the presence that is shown to them" on public.presence_changes
  for select to authenticated using (private.shows_presence(user_id));

create policy "ended sessions hear nothing" on public.presence_changes as restrictive to authenticated
  using ((select private.is_session_open()));

create function private.tell_presence() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.presence_changes (user_id) values (new.user_id)
  on conflict (user_id) do update set changes = presence_changes.changes + 1;
  return null;
end $$;
revoke execute on function private.tell_presence from public, anon;

create trigger tell_presence after update on public.user_status for each row
  when ((old.status_type, old.custom_status_text, old.status_visibility, old.last_seen_visibility)
    is distinct from (new.status_type, new.custom_status_text, new.status_visibility, new.last_seen_visibility))
  execute function private.tell_presence();
