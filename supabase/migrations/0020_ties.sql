-- Ties between members (follows, blocks), what staff forbid a member, and notifications.

/* Blocks --------------------------------------------------------------------------------------------------- */

create table public.blocked_users (
  id uuid primary key default gen_random_uuid(),
  blocker_id uuid not null references public.users (id) on delete cascade,
  blocked_id uuid not null references public.users (id) on delete cascade,
  created_at timestamptz not null default now(),
  unique (blocker_id, blocked_id)
);
create index blocked_users_blocked_id_idx on public.blocked_users (blocked_id);
alter table public.blocked_users enable row level security;
revoke all on public.blocked_users from anon, authenticated;
grant select, insert, delete on public.blocked_users to authenticated;
create policy "members read whom they blocked" on public.blocked_users for select to authenticated
  using (blocker_id = (select auth.uid()));
create policy "members block for themselves" on public.blocked_users for insert to authenticated
  with check (blocker_id = (select auth.uid()));
create policy "members take back their blocks" on public.blocked_users for delete to authenticated
  using (blocker_id = (select auth.uid()));

-- Did `blocker` block `blocked`? Reads past row-level security, so any policy may ask without recursion.
create function private.is_blocked(blocked uuid, blocker uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.blocked_users b where b.blocker_id = blocker and b.blocked_id = blocked)
$$;

/* Restrictions --------------------------------------------------------------------------------------------- */

create table public.user_restrictions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  restricted_feature text not null
    check (restricted_feature in ('posts', 'comments', 'messages', 'reels', 'reel_comments', 'all')),
  reason text,
  restricted_by uuid references public.users (id) on delete set null,
  is_active boolean not null default true,
  expires_at timestamptz,
  restricted_at timestamptz not null default now()
);
create index user_restrictions_user_id_idx on public.user_restrictions (user_id) where is_active;
create index user_restrictions_restricted_by_idx on public.user_restrictions (restricted_by);
create index user_restrictions_restricted_at_idx on public.user_restrictions (restricted_at desc);
alter table public.user_restrictions enable row level security;
revoke all on public.user_restrictions from anon, authenticated;
grant select, insert, update on public.user_restrictions to authenticated;

-- True for a banned member, and while a restriction on the feature or on everything is in force.
create function private.is_restricted(member uuid, feature text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.users where id = member and banned_at is not null)
    or exists (
      select from public.user_restrictions
      where user_id = member and is_active and restricted_feature in (feature, 'all')
        and (expires_at is null or expires_at > now())
    )
$$;

/* Notifications -------------------------------------------------------------------------------------------- */

create table public.notifications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  type text not null,
  title text not null,
  message text,
  data jsonb,
  read boolean not null default false,
  created_at timestamptz not null default now()
);
create index notifications_user_id_created_at_idx on public.notifications (user_id, created_at desc);
alter table public.notifications enable row level security;
revoke all on public.notifications from anon, authenticated;
grant select, insert, update, delete on public.notifications to authenticated;
alter publication supabase_realtime add table public.notifications;

-- The recipient's switch for this type. Types without a switch, and members without the switch, get everything.
create function private.wants_notification(recipient uuid, notification_type text) returns boolean
language sql stable security definer set search_path = '' as $$
  with switch as (
    select s.notification_settings -> case
      when notification_type in ('relationship_request', 'relationship_verified', 'relationship_ended',
        'relationship_end_request') then 'relationshipUpdates'
      when notification_type = 'cheating_alert' then 'cheatingAlerts'
      when notification_type = 'verification_attempt' then 'verificationAttempts'
      when notification_type = 'anniversary_reminder' then 'anniversaryReminders'
      when notification_type in ('post_like', 'post_comment', 'follow') then 'marketingPromotions'
    end as value
    from public.user_settings s where s.user_id = recipient
  )
  select coalesce((
    select case jsonb_typeof(value)
      when 'boolean' then value::boolean
      when 'string' then lower(value #>> '{}') = 'true'
      else true
    end from switch
  ), true)
$$;

create function private.store_notification(
  recipient uuid, notification_type text, title text, message text, data jsonb
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  stored uuid;
begin
  if private.wants_notification(recipient, notification_type) then
    insert into public.notifications (user_id, type, title, message, data)
    select id, notification_type, store_notification.title, store_notification.message, store_notification.data
    from public.users where id = recipient
    returning id into stored;
  end if;
  return stored;
end $$;

-- The backend's own notice. Honours the recipient's switches; nobody is notified of what they did themselves.
create function private.notify(recipient uuid, notification_type text, title text, message text, data jsonb default null)
returns void
language plpgsql security definer set search_path = '' as $$
begin
  if recipient is distinct from (select auth.uid()) then
    perform private.store_notification(recipient, notification_type, title, message, data);
  end if;
end $$;

-- A member notifies another. Null when the recipient has switched this type off.
create function public.create_notification(
  p_user_id uuid, p_type text, p_title text, p_message text, p_data jsonb default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
begin
  return private.store_notification(p_user_id, p_type, p_title, p_message, p_data);
end $$;
revoke execute on function public.create_notification from public, anon;
