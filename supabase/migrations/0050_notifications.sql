-- Notifications: what members are told, which of it they want, and how it reaches their phones.
--
-- Nobody writes the table but the backend. It tells with `private.notify`; members tell one another with
-- `create_notification`, which finds what they did and words it. Every row is also pushed to the devices that its
-- recipient is signed in on.

/* Notifications -------------------------------------------------------------------------------------------- */

create table public.notifications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  type text not null check (length(type) <= 100),
  title text not null check (length(title) <= 500),
  message text check (length(message) <= 5000),
  data jsonb check (length(data::text) <= 10000),
  read boolean not null default false,
  created_at timestamptz not null default now()
);
alter publication supabase_realtime add table public.notifications;
alter table public.notifications enable row level security;
revoke all on public.notifications from anon, authenticated;
grant select, update (read), delete on public.notifications to authenticated;

create policy "members read their own notifications" on public.notifications for select to authenticated
  using (user_id = (select auth.uid()));

create policy "members mark their own notifications" on public.notifications for update to authenticated
  using (user_id = (select auth.uid()));

create policy "members delete their own notifications" on public.notifications for delete to authenticated
  using (user_id = (select auth.uid()));

create policy "ended sessions hear nothing" on public.notifications as restrictive to authenticated
  using ((select private.is_session_open()));

create index notifications_user_id_created_at_idx on public.notifications (user_id, created_at desc);
create index notifications_unread_idx on public.notifications (user_id) where not read;

/* What a member wants -------------------------------------------------------------------------------------- */

-- A switch of the notification settings, which clients may store as text too.
create function private.is_on(switch jsonb, if_absent boolean) returns boolean
language sql immutable set search_path = '' as $$
  select case coalesce(jsonb_typeof(switch), 'null')
    when 'null' then if_absent
    when 'boolean' then switch::boolean
    when 'string' then lower(switch #>> '{}') = 'true'
    else true
  end
$$;

-- Types without a switch, and members who never set it, get everything.
create function private.wants_notification(recipient uuid, notification_type text) returns boolean
language sql stable security definer set search_path = '' as $$
  select private.is_on((
    select notification_settings -> case
      when notification_type in ('relationship_request', 'relationship_verified', 'relationship_ended',
        'relationship_end_request', 'relationship_end_rejected') then 'relationshipUpdates'
      when notification_type = 'cheating_alert' then 'cheatingAlerts'
      when notification_type = 'verification_attempt' then 'verificationAttempts'
      when notification_type = 'anniversary_reminder' then 'anniversaryReminders'
      when notification_type in ('post_like', 'post_comment', 'follow') then 'marketingPromotions'
    end
    from public.user_settings where user_id = recipient
  ), true)
$$;

/* Telling a member ----------------------------------------------------------------------------------------- */

-- Null when the recipient is gone or has switched this type off.
create function private.store_notification(
  recipient uuid, notification_type text, title text, message text, data jsonb
) returns uuid
language sql security definer set search_path = '' as $$
  insert into public.notifications (user_id, type, title, message, data)
  select id, notification_type, title, message, data
  from public.users
  where id = recipient and private.wants_notification(recipient, notification_type)
  returning id
$$;

-- The backend's own notice. Nobody is notified of what they did themselves.
create function private.notify(
  recipient uuid, notification_type text, title text, message text, data jsonb default null
) returns void
language sql security definer set search_path = '' as $$
  select private.store_notification(recipient, notification_type, title, message, data)
  where recipient is distinct from (select auth.uid())
$$;

-- The name of `member` as a notice to `recipient` may hold it, beside what the member did: "Anna has cancelled ...".
-- Somebody who was blocked could write a threat into their name and send it by any act that stays open to them, so
-- across a block, whoever blocked whom, it is `otherwise`: a neutral word such as 'Someone' or 'Your partner'.
create function private.name_for(recipient uuid, member uuid, otherwise text default 'Someone') returns text
language sql stable security definer set search_path = '' as $$
  select case when private.is_block_between(recipient, member) then otherwise
    else coalesce((select nullif(btrim(full_name), '') from public.users where id = member), otherwise) end
$$;
revoke execute on function private.name_for from public, anon, authenticated;

/* How often somebody is told ------------------------------------------------------------------------------- */

-- What one member told another, or did to them.
create table private.told_acts (
  sender uuid not null references public.users (id) on delete cascade,
  recipient uuid not null references public.users (id) on delete cascade,
  type text not null,
  about text not null,
  told_at timestamptz not null default now(),
  primary key (sender, recipient, type, about)
);

create index told_acts_recipient_idx on private.told_acts (recipient);
create index told_acts_told_at_idx on private.told_acts (told_at);

select cron.schedule('forget-told-acts', '17 3 * * *',
  $$delete from private.told_acts where told_at < now() - interval '90 days'$$);

-- Whether the caller tells this for the first time. An act that is taken back and done again is no news, or somebody
-- could be called without end.
create function private.is_news(recipient uuid, type text, about text) returns boolean
language sql security definer set search_path = '' as $$
  with told as (
    insert into private.told_acts (sender, recipient, type, about)
    values ((select auth.uid()), is_news.recipient, is_news.type, is_news.about)
    on conflict do nothing returning 1
  )
  select exists (table told)
$$;

-- Heads an act of the caller that alarms `recipient`, and refuses it when the caller did it `most` times within `per`.
-- `act` names what is counted together; acts that share a name share the limit. Limit what begins something (asking,
-- booking, moving), never what takes it back or answers: that must stay possible, and can't happen more often.
-- An act that fails later isn't counted. Simultaneous calls wait for one another.
create function private.refuse_if_too_often(
  recipient uuid, act text, most int, per interval,
  reason text default 'You have done this several times already. Please try again later.'
) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- There are `most` places. Each is free again when `per` has passed.
  for place in 1 .. most loop
    insert into private.told_acts (sender, recipient, type, about)
    values ((select auth.uid()), refuse_if_too_often.recipient, act, 'place ' || place)
    on conflict on constraint told_acts_pkey do update set told_at = now()
      where told_acts.told_at <= now() - per;
    if found then return; end if;
  end loop;
  raise exception '%', reason using errcode = '22023';
end $$;

revoke execute on function private.is_news, private.refuse_if_too_often from public, anon, authenticated;

/* What members tell one another ---------------------------------------------------------------------------- */

-- The first characters of a text, with "..." when there are more.
create function private.shortened(text text, count int) returns text
language sql immutable set search_path = '' as $$
  select left(text, count) || case when length(text) > count then '...' else '' end
$$;

-- The notice about something that `sender` did and that concerns `recipient`: no row when there is no such thing. The
-- ids in `given` name it, and nothing else is taken from the sender. `about` is the same for the same act.
create function private.member_notice(sender uuid, recipient uuid, notification_type text, given jsonb)
returns table (title text, message text, data jsonb, about text)
language plpgsql stable security definer set search_path = '' as $$
#variable_conflict use_column
declare
  name text := (select coalesce(nullif(btrim(full_name), ''), 'Someone') from public.users where id = sender);
begin
  case notification_type
    when 'follow' then
      return query select 'New Follower', name || ' started following you', jsonb_build_object('followerId', sender), ''
        from public.follows where follower_id = sender and following_id = recipient;

    when 'message' then
      return query select 'New Message',
          name || ': ' || private.shortened(case m.message_type
            when 'image' then '📷 Image'
            when 'document' then '📄 ' || coalesce(nullif(m.document_name, ''), 'Document')
            when 'sticker' then coalesce(nullif(m.content, ''), 'Sticker')
            else m.content end, 50),
          jsonb_build_object('conversationId', m.conversation_id, 'senderId', sender, 'messageId', m.id), m.id::text
        from public.messages m
        where m.conversation_id = (given ->> 'conversationId')::uuid and m.sender_id = sender
          and m.receiver_id = recipient and not m.deleted_for_receiver
          and (given ->> 'messageId' is null or m.id = (given ->> 'messageId')::uuid)
        order by m.created_at desc limit 1;

    when 'post_like' then
      return query select 'New Like', name || ' liked your reel',
          jsonb_build_object('reelId', r.id, 'userId', sender), r.id::text
        from public.reel_likes l join public.reels r on r.id = l.reel_id
        where r.id = (given ->> 'reelId')::uuid and l.user_id = sender and r.user_id = recipient;
      return query select 'New Like', name || ' liked your post',
          jsonb_build_object('postId', p.id, 'userId', sender), p.id::text
        from public.post_likes l join public.posts p on p.id = l.post_id
        where not given ? 'reelId' and p.id = (given ->> 'postId')::uuid and l.user_id = sender and p.user_id = recipient;

    when 'post_comment' then
      return query
        with comment as (
          select c.id, c.content, c.message_type, c.parent_comment_id, parent.user_id as answered, r.user_id as author,
            'reel' as noun, 'reelId' as key, r.id as item
          from public.reel_comments c join public.reels r on r.id = c.reel_id
            left join public.reel_comments parent on parent.id = c.parent_comment_id
          where c.id = (given ->> 'commentId')::uuid and c.user_id = sender
          union all
          select c.id, c.content, c.message_type, c.parent_comment_id, parent.user_id, p.user_id, 'post', 'postId', p.id
          from public.comments c join public.posts p on p.id = c.post_id
            left join public.comments parent on parent.id = c.parent_comment_id
          where c.id = (given ->> 'commentId')::uuid and c.user_id = sender
        )
        select case when answered = recipient then 'New Reply' else 'New Comment' end,
          name || case when answered = recipient then ' replied to your comment: ' else ' commented on your ' || noun || ': ' end
            || '"' || case message_type when 'sticker' then 'Sticker' else private.shortened(content, 50) end || '"',
          jsonb_strip_nulls(jsonb_build_object(key, item, 'commentId', id, 'userId', sender,
            'parentCommentId', parent_comment_id)),
          id::text
        from comment where recipient in (author, answered);

    else null;
  end case;
end $$;

revoke execute on function private.shortened, private.member_notice from public, anon, authenticated;

-- Null when the recipient doesn't get it: told before or very often just now, switched off, the sender may reach nobody,
-- or a block is between the two, which nobody is told. Title and message are the backend's, whatever is given.
create function public.create_notification(
  p_user_id uuid, p_type text, p_title text, p_message text, p_data jsonb default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  notice record;
begin
  if p_user_id = me then return null; end if;

  select * into notice from private.member_notice(me, p_user_id, p_type, coalesce(p_data, '{}')) limit 1;
  if not found then
    perform private.refuse('You can''t send this notification.');
  end if;
  if private.is_restricted(me, 'all') or private.is_block_between(me, p_user_id) then
    return null;
  end if;
  -- By then the recipient knows. What was done is there all the same.
  if (select count(*) from private.told_acts
      where sender = me and recipient = p_user_id and type <> 'unanswered message'
        and told_at > now() - interval '10 minutes') >= 40 then
    return null;
  end if;
  insert into private.told_acts (sender, recipient, type, about) values (me, p_user_id, p_type, notice.about)
  on conflict do nothing;
  if not found then return null; end if;
  return private.store_notification(p_user_id, p_type, notice.title, notice.message, notice.data);
end $$;
revoke execute on function public.create_notification from public, anon;
grant execute on function public.create_notification to authenticated;

/* Whom a notice names -------------------------------------------------------------------------------------- */

-- Notices that name somebody besides the one who gets them, and whom: they go when that member's account does. Not a
-- column of `notifications`: the recipient of an anonymous one must not learn the sender.
create table private.notice_senders (
  notification_id uuid not null references public.notifications (id) on delete cascade,
  sender_id uuid not null references public.users (id) on delete cascade,
  primary key (notification_id, sender_id)
);
grant select, insert, update, delete on private.notice_senders to service_role;

create index notice_senders_sender_id_idx on private.notice_senders (sender_id);

create function private.people_named_in(data jsonb) returns uuid[]
language sql immutable set search_path = '' as $$
  select coalesce(array_agg(distinct value::uuid), '{}') from jsonb_each_text(
    case jsonb_typeof(data) when 'object' then data else '{}' end)
  where value ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$'
$$;

create function private.note_senders() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.notice_senders (notification_id, sender_id)
  select new.id, id from public.users
  where id <> new.user_id and (id = any (private.people_named_in(new.data))
    or id = (select auth.uid()) and full_name <> '' and strpos(concat_ws(' ', new.title, new.message), full_name) > 0)
  on conflict do nothing;
  return null;
end $$;

create trigger note_senders after insert on public.notifications
  for each row execute function private.note_senders();

revoke execute on function private.people_named_in, private.note_senders from public, anon, authenticated;

/* Devices -------------------------------------------------------------------------------------------------- */

create table public.push_notification_tokens (
  user_id uuid not null references public.users (id) on delete cascade,
  token text not null check (token <> '' and length(token) <= 500),
  platform text not null default 'android' check (length(platform) <= 50),
  active boolean not null default true,
  -- A device whose session was ended can't unregister itself any more, and must not go on showing notifications.
  auth_session_id uuid,
  updated_at timestamptz not null default now(),
  primary key (user_id, token)
);
alter table public.push_notification_tokens enable row level security;
revoke all on public.push_notification_tokens from anon, authenticated;
grant select, insert (user_id, token, platform, active), update (user_id, token, platform, active)
on public.push_notification_tokens to authenticated;

create policy "members see their own devices" on public.push_notification_tokens for select to authenticated
  using (user_id = (select auth.uid()));

create policy "members register their own devices" on public.push_notification_tokens for insert to authenticated
  with check (user_id = (select auth.uid()));

create policy "members switch their own devices on and off" on public.push_notification_tokens
  for update to authenticated
  using (user_id = (select auth.uid()));

create index push_notification_tokens_token_idx on public.push_notification_tokens (token);
create index push_notification_tokens_auth_session_id_idx on public.push_notification_tokens (auth_session_id);

create function private.note_session_of_device() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    new.auth_session_id := (auth.jwt() ->> 'session_id')::uuid;
    new.updated_at := now();
  end if;
  return new;
end $$;

create trigger note_session before insert or update on public.push_notification_tokens
  for each row execute function private.note_session_of_device();

-- A device belongs to whoever registered it last.
create function private.take_over_device() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.push_notification_tokens set active = false
  where token = new.token and user_id <> new.user_id and active;
  return null;
end $$;

create trigger take_over_device after insert or update on public.push_notification_tokens
  for each row when (new.active) execute function private.take_over_device();

-- Each notice is sent to every device. Of more than 20, those that registered longest ago are forgotten.
create function private.forget_oldest_devices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('devices of ' || new.user_id, 0));
  delete from public.push_notification_tokens where user_id = new.user_id and token in (
    select token from public.push_notification_tokens where user_id = new.user_id and token <> new.token
    order by active desc, updated_at desc offset 19);
  return null;
end $$;

create trigger forget_oldest_devices after insert on public.push_notification_tokens
  for each row execute function private.forget_oldest_devices();

revoke execute on function private.note_session_of_device, private.forget_oldest_devices
from public, anon, authenticated;

/* Pushing -------------------------------------------------------------------------------------------------- */

-- The server function `push` speaks with the push service. Where the settings for calling server functions are missing,
-- nothing is pushed.

create function private.push_notifications() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  messages jsonb;
begin
  select jsonb_agg(jsonb_build_object(
    'to', device.token,
    'title', added.title,
    'body', coalesce(added.message, ''),
    -- With the id, a device that already shows the notification can leave this one out.
    'data', case jsonb_typeof(added.data) when 'object' then added.data else '{}' end
      || jsonb_build_object('notificationId', added.id, 'type', added.type),
    'priority', 'high',
    'sound', case when sound.is_on then 'default' end,
    'channelId', case when sound.is_on then 'default' else 'default-silent' end
  )) into messages
  from added
  join public.push_notification_tokens device on device.user_id = added.user_id and device.active
  left join public.user_settings settings on settings.user_id = added.user_id
  -- As the app reads it: settings that say nothing of sound mean silence, no settings mean sound.
  cross join lateral (
    select private.is_on(settings.notification_settings -> 'soundEnabled',
      coalesce(jsonb_typeof(settings.notification_settings), 'null') = 'null') as is_on
  ) sound;

  if messages is not null then
    perform private.call_function('push', jsonb_build_object('messages', messages));
  end if;
  return null;
end $$;

create trigger push after insert on public.notifications
  referencing new table as added for each statement execute function private.push_notifications();

-- The push service takes a message first and tells later whether the device still exists.
create table private.push_tickets (
  id text primary key,
  token text not null,
  created_at timestamptz not null default now()
);

create index push_tickets_created_at_idx on private.push_tickets (created_at);

-- For the function `push`: tickets to ask about later, and devices that are gone.
create function public.settle_pushes(p_tickets jsonb, p_gone text[]) returns void
language sql security definer set search_path = '' as $$
  insert into private.push_tickets (id, token)
  select ticket ->> 'id', ticket ->> 'token' from jsonb_array_elements(p_tickets) ticket
  on conflict do nothing;

  update public.push_notification_tokens set active = false where token = any (p_gone);
$$;
revoke execute on function public.settle_pushes from public, anon, authenticated;

create function private.ask_for_push_receipts() returns void
language plpgsql security definer set search_path = '' as $$
declare
  tickets jsonb;
begin
  with due as (
    delete from private.push_tickets where id in (
      select id from private.push_tickets where created_at < now() - interval '15 minutes'
      order by created_at limit 1000 for update skip locked
    ) returning id, token
  )
  select jsonb_agg(to_jsonb(due)) into tickets from due;
  if tickets is not null then
    perform private.call_function('push', jsonb_build_object('tickets', tickets));
  end if;
end $$;

select cron.schedule('ask-for-push-receipts', '*/5 * * * *', 'select private.ask_for_push_receipts()');
