-- A block keeps two members from one another, whichever of them made it; and what members tell one another is worded
-- here.

/* Blocks --------------------------------------------------------------------------------------------------- */

create or replace function private.is_shown(visibility text, owner uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select owner = (select auth.uid()) or case visibility
    when 'everyone' then true
    when 'contacts' then private.is_contact(owner, (select auth.uid()))
    else false
  end and not private.is_block_between(owner, (select auth.uid()))
$$;

alter policy "members follow whoever has not blocked them" on public.follows
  with check (follower_id = (select auth.uid()) and not private.is_block_between(follower_id, following_id));
alter policy "members follow whoever has not blocked them" on public.follows rename to "members follow unless blocked";

create or replace function private.may_write_to(receiver uuid, conversation uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.is_block_between((select auth.uid()), receiver)
    and not private.is_restricted((select auth.uid()), 'messages')
    and exists (
      select from public.conversations
      where id = conversation and lower_id = least((select auth.uid()), receiver)
        and higher_id = greatest((select auth.uid()), receiver)
    )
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

  perform private.refuse_unless_active();
  perform private.refuse_if_blocked(other_id);
  insert into public.conversations (participant_ids) values (array[me, other_id])
  on conflict (lower_id, higher_id) do nothing
  returning id into found_id;
  -- Both may ask at the same moment.
  return coalesce(found_id, (
    select id from public.conversations
    where lower_id = least(me, other_id) and higher_id = greatest(me, other_id)
  ));
end $$;

create or replace function private.may_reply(parent uuid, on_post uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.comments
    where id = parent and post_id = on_post and not private.is_block_between((select auth.uid()), user_id)
  )
$$;

create or replace function private.may_reply_on_reel(parent uuid, on_reel uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.reel_comments
    where id = parent and reel_id = on_reel and not private.is_block_between((select auth.uid()), user_id)
  )
$$;

alter policy "members like what they may read unless its author blocked them" on public.post_likes
  with check (user_id = (select auth.uid()) and exists (select from public.posts p
    where p.id = post_id and not private.is_block_between((select auth.uid()), p.user_id)));
alter policy "members like what they may read unless its author blocked them" on public.reel_likes
  with check (user_id = (select auth.uid()) and exists (select from public.reels r
    where r.id = reel_id and not private.is_block_between((select auth.uid()), r.user_id)));
alter policy "members like what they may read unless its author blocked them" on public.comment_likes
  with check (user_id = (select auth.uid()) and exists (select from public.comments c
    where c.id = comment_id and not private.is_block_between((select auth.uid()), c.user_id)));
alter policy "members like what they may read unless its author blocked them" on public.reel_comment_likes
  with check (user_id = (select auth.uid()) and exists (select from public.reel_comments c
    where c.id = comment_id and not private.is_block_between((select auth.uid()), c.user_id)));

alter policy "members like what they may read unless its author blocked them" on public.post_likes
  rename to "members like what they may read unless blocked";
alter policy "members like what they may read unless its author blocked them" on public.reel_likes
  rename to "members like what they may read unless blocked";
alter policy "members like what they may read unless its author blocked them" on public.comment_likes
  rename to "members like what they may read unless blocked";
alter policy "members like what they may read unless its author blocked them" on public.reel_comment_likes
  rename to "members like what they may read unless blocked";

alter policy "members comment unless restricted or blocked" on public.comments with check (
  user_id = (select auth.uid())
  and not private.is_restricted(user_id, 'comments')
  and exists (select from public.posts p
    where p.id = post_id and not private.is_block_between((select auth.uid()), p.user_id))
  and (parent_comment_id is null or private.may_reply(parent_comment_id, post_id)));
alter policy "members comment unless restricted or blocked" on public.reel_comments with check (
  user_id = (select auth.uid())
  and not private.is_restricted(user_id, 'reel_comments')
  and exists (select from public.reels r
    where r.id = reel_id and not private.is_block_between((select auth.uid()), r.user_id))
  and (parent_comment_id is null or private.may_reply_on_reel(parent_comment_id, reel_id)));

/* Live events ---------------------------------------------------------------------------------------------- */

-- Followed instead of `user_status`, where every heartbeat would tell that somebody is here who hides their last visit.
-- Says only that the presence is another now; what it is, `presence_of` answers.
create table public.presence_changes (
  user_id uuid primary key references public.users (id) on delete cascade,
  changes bigint not null default 1
);
alter table public.presence_changes enable row level security;
revoke all on public.presence_changes from public, anon, authenticated;
grant select on public.presence_changes to authenticated;
grant all on public.presence_changes to service_role;

create function private.shows_presence(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.user_status
    where user_id = member and private.is_shown(status_visibility, user_id))
$$;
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
revoke execute on function private.shows_presence, private.tell_presence from public, anon;
grant execute on function private.shows_presence to authenticated, service_role;
create trigger tell_presence after update on public.user_status for each row
  when ((old.status_type, old.custom_status_text, old.status_visibility, old.last_seen_visibility)
    is distinct from (new.status_type, new.custom_status_text, new.status_visibility, new.last_seen_visibility))
  execute function private.tell_presence();
alter publication supabase_realtime drop table public.user_status;
alter publication supabase_realtime add table public.presence_changes;

-- Everybody hears the key of a deleted row: it must name neither member nor conversation.
alter table public.chat_backgrounds drop constraint chat_backgrounds_pkey;
alter table public.chat_backgrounds add column id uuid primary key default gen_random_uuid();
alter table public.chat_backgrounds add unique (user_id, conversation_id);

/* Names ---------------------------------------------------------------------------------------------------- */

-- Notices begin with the name of whoever did something, so a name is no place for an advertisement.
create function private.holds_web_address(text text) returns boolean
language sql immutable set search_path = '' as $$
  select text ~* '://|\mwww\.|[[:alnum:]]\.(com|net|org|info|biz|app|dev|xyz|shop|site|online|link|live|club|top)\M|[[:alnum:]]{3}\.[a-z]{2}\M|\m(t|wa|fb)\.(me|co)\M'
$$;

create function private.guard_name() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    -- Refused here, the whole sign-up would fail without a word.
    new.full_name := case when private.holds_web_address(new.full_name)
      then regexp_replace(new.full_name, '[.:/]+', ' ', 'g') else new.full_name end;
  elsif private.is_client_write() and new.full_name is distinct from old.full_name then
    if btrim(new.full_name) = '' then
      perform private.refuse('Please enter your name.');
    elsif private.holds_web_address(new.full_name) then
      perform private.refuse('A name can''t hold a web address.');
    end if;
  end if;
  return new;
end $$;
revoke execute on function private.holds_web_address, private.guard_name from public, anon;
grant execute on function private.holds_web_address to authenticated, service_role;
create trigger guard_name before insert or update of full_name on public.users
  for each row execute function private.guard_name();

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
          jsonb_build_object('conversationId', m.conversation_id, 'senderId', sender), m.id::text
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

-- What was told already. Taking a like back and giving it again is no news.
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

-- Null when the recipient doesn't get it: switched off, told before, or there is a block, which nobody is told. The
-- words that a member gives are not used; staff write their own.
create or replace function public.create_notification(
  p_user_id uuid, p_type text, p_title text, p_message text, p_data jsonb default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  notice record;
begin
  if p_user_id = me and not private.is_staff() then return null; end if;

  select * into notice from private.member_notice(me, p_user_id, p_type, coalesce(p_data, '{}')) limit 1;
  if found and p_user_id <> me then
    if private.is_restricted(me, 'all') or private.is_block_between(me, p_user_id) then
      return null;
    end if;
    insert into private.told_acts (sender, recipient, type, about) values (me, p_user_id, p_type, notice.about)
    on conflict do nothing;
    if not found then return null; end if;
    return private.store_notification(p_user_id, p_type, notice.title, notice.message, notice.data);
  end if;

  if not private.is_staff() then
    perform private.refuse('You can''t send this notification.');
  end if;
  return private.store_notification(p_user_id, p_type, p_title, p_message, p_data);
end $$;

drop function private.may_notify(uuid, uuid, text, jsonb);
drop function private.notice_title(text, jsonb);
revoke execute on function private.shortened, private.member_notice from public, anon, authenticated;

/* Notices that are no longer new --------------------------------------------------------------------------- */

create index notifications_unread_idx on public.notifications (user_id) where not read;

-- Whoever answered a request, on whichever device, knows of it.
create function private.read_notices_of_answered() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'relationship_requests' then
    update public.notifications set read = true
    where user_id = new.to_user_id and not read and type = 'relationship_request'
      and data ->> 'fromUserId' = new.from_user_id::text;
  else
    update public.notifications set read = true
    where user_id in (select unnest(array[r.user_id, r.partner_user_id]) from public.relationships r
        where r.id = new.relationship_id)
      and not read and type = 'relationship_end_request' and data ->> 'disputeId' = new.id::text;
  end if;
  return null;
end $$;
revoke execute on function private.read_notices_of_answered from public, anon, authenticated;
create trigger read_notices after update of status on public.relationship_requests for each row
  when (old.status = 'pending' and new.status <> 'pending') execute function private.read_notices_of_answered();
create trigger read_notices after update of status on public.disputes for each row
  when (old.status = 'pending' and new.status <> 'pending') execute function private.read_notices_of_answered();
