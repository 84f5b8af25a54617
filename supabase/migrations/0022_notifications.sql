-- Notifications: who may tell whom what, and which of them a member wants.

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
create index notifications_user_id_created_at_idx on public.notifications (user_id, created_at desc);
alter table public.notifications enable row level security;
revoke all on public.notifications from anon, authenticated;
grant select, delete on public.notifications to authenticated;
grant insert (user_id, type, title, message, data) on public.notifications to authenticated;
grant update (read) on public.notifications to authenticated;
create policy "members read their own notifications" on public.notifications for select to authenticated
  using (user_id = (select auth.uid()));
create policy "members mark their own notifications" on public.notifications for update to authenticated
  using (user_id = (select auth.uid()));
create policy "members delete their own notifications" on public.notifications for delete to authenticated
  using (user_id = (select auth.uid()));
alter publication supabase_realtime add table public.notifications;

/* What a member wants -------------------------------------------------------------------------------------- */

-- A switch of the notification settings, which older versions stored as text.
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

/* What members tell one another ---------------------------------------------------------------------------- */

-- Something the sender did must tie the two: the ids in `data` name it, and it has to be there. Notices about
-- relationships come from the procedures that change them.
create function private.may_notify(sender uuid, recipient uuid, notification_type text, data jsonb) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  case notification_type
    when 'follow' then
      return exists (select from public.follows where follower_id = sender and following_id = recipient);

    when 'message' then
      return exists (select from public.messages where conversation_id = (data ->> 'conversationId')::uuid
        and sender_id = sender and receiver_id = recipient);

    when 'post_like' then
      if data ? 'reelId' then
        return exists (select from public.reel_likes l join public.reels r on r.id = l.reel_id
          where r.id = (data ->> 'reelId')::uuid and l.user_id = sender and r.user_id = recipient);
      end if;
      return exists (select from public.post_likes l join public.posts p on p.id = l.post_id
        where p.id = (data ->> 'postId')::uuid and l.user_id = sender and p.user_id = recipient);

    when 'post_comment' then
      if data ? 'reelId' then
        return exists (select from public.reel_comments c join public.reels r on r.id = c.reel_id
          left join public.reel_comments parent on parent.id = c.parent_comment_id
          where c.id = (data ->> 'commentId')::uuid and c.user_id = sender
            and recipient in (r.user_id, parent.user_id));
      end if;
      return exists (select from public.comments c join public.posts p on p.id = c.post_id
        left join public.comments parent on parent.id = c.parent_comment_id
        where c.id = (data ->> 'commentId')::uuid and c.user_id = sender
          and recipient in (p.user_id, parent.user_id));

    when 'status_reaction' then
      return exists (select from public.status_reactions r join public.statuses s on s.id = r.status_id
        where s.id = (data ->> 'statusId')::uuid and r.user_id = sender and s.user_id = recipient);

    when 'payment_submission' then
      return private.rank_of(recipient) >= 2 and exists (select from public.payment_submissions
        where id = (data ->> 'submissionId')::uuid and user_id = sender);

    else
      return false;
  end case;
end $$;

-- A member's notice carries the title of its type, begins with the sender's name and links to the sender, whatever
-- the sender writes: nobody speaks in the name of the application or of somebody else.
create function private.notice_title(notification_type text, data jsonb) returns text
language sql immutable set search_path = '' as $$
  select case notification_type
    when 'follow' then 'New Follower'
    when 'message' then 'New Message'
    when 'post_like' then 'New Like'
    when 'post_comment' then case when data ? 'parentCommentId' then 'New Reply' else 'New Comment' end
    when 'status_reaction' then 'Status Reaction'
    when 'payment_submission' then 'Ad Payment Submitted'
  end
$$;

-- Null when the recipient doesn't get it: switched off, or the sender is blocked, which nobody is told. The words are
-- the sender's, so whoever may not send messages tells nobody anything.
create function public.create_notification(
  p_user_id uuid, p_type text, p_title text, p_message text, p_data jsonb default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  sender uuid := (select auth.uid());
  sender_name text;
begin
  if p_user_id <> sender and private.may_notify(sender, p_user_id, p_type, p_data) then
    if p_type <> 'payment_submission'
      and (private.is_blocked(sender, p_user_id) or private.is_restricted(sender, 'messages')) then
      return null;
    end if;
    select full_name into sender_name from public.users where id = sender;
    if not starts_with(p_message, sender_name) then
      p_message := sender_name || ': ' || p_message;
    end if;
    p_data := p_data || coalesce((select jsonb_object_agg(key, sender) from jsonb_object_keys(p_data) key
      where key in ('userId', 'followerId', 'senderId')), '{}');
    return private.store_notification(p_user_id, p_type, private.notice_title(p_type, p_data), p_message, p_data);
  end if;

  if private.is_staff() then
    return private.store_notification(p_user_id, p_type, p_title, p_message, p_data);
  end if;
  if p_user_id <> sender then
    perform private.refuse('You can''t send this notification.');
  end if;
  return null;
end $$;
revoke execute on function public.create_notification from public, anon;

/* Dating tells the other side by a row of its own ---------------------------------------------------------- */

create function private.may_tell_date(recipient uuid, notification_type text, data jsonb) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if private.is_blocked(me, recipient) then
    return false;
  end if;
  case notification_type
    when 'dating_like', 'dating_super_like' then
      return data ->> 'liker_id' = me::text and exists (select from public.dating_likes
        where liker_id = me and liked_id = recipient and is_super_like = (notification_type = 'dating_super_like'));

    -- Both sides of a new match are told by the one who completed it.
    when 'dating_match' then
      return exists (select from public.dating_matches
        where id = (data ->> 'match_id')::uuid and me in (user1_id, user2_id)
          and (recipient, (data ->> 'matched_user_id')::uuid) in ((user1_id, user2_id), (user2_id, user1_id)));

    when 'dating_date_request' then
      return exists (select from public.dating_date_requests
        where id = (data ->> 'date_request_id')::uuid and from_user_id = me and to_user_id = recipient);

    when 'dating_date_accepted', 'dating_date_declined' then
      return exists (select from public.dating_date_requests
        where id = (data ->> 'date_request_id')::uuid and from_user_id = recipient and to_user_id = me
          and notification_type = 'dating_date_' || status);

    else
      return false;
  end case;
end $$;

create policy "staff notify anybody, members the other side of a like, match or date" on public.notifications
  for insert to authenticated
  with check ((select private.is_staff()) or private.may_tell_date(user_id, type, data));

-- The words of such a row are the application's, not the sender's.
create function private.word_dating_notice() returns trigger
language plpgsql set search_path = '' as $$
declare
  other uuid := case when new.type = 'dating_match' then (new.data ->> 'matched_user_id')::uuid else auth.uid() end;
  name text;
begin
  select nullif(full_name, '') into name from public.users where id = other;
  select words.title, words.message into new.title, new.message
  from (values
    ('dating_like', 'New Like', coalesce(name, 'Someone') || ' liked you!'),
    ('dating_super_like', 'Super Like!', coalesce(name, 'Someone') || ' super liked you!'),
    ('dating_match', 'It''s a Match!', 'You and ' || coalesce(name, 'someone') || ' liked each other!'),
    ('dating_date_request', 'New Date Request', coalesce(name, 'Someone') || ' sent you a date request!'),
    ('dating_date_accepted', 'Date Request Accepted!', coalesce(name, 'Someone') || ' accepted your date request.'),
    ('dating_date_declined', 'Date Request Declined', coalesce(name, 'Someone') || ' declined your date request.')
  ) as words (type, title, message)
  where words.type = new.type;
  return new;
end $$;

create trigger word_dating_notice before insert on public.notifications
  for each row when (new.type like 'dating\_%') execute function private.word_dating_notice();
