-- Every notification is also pushed to the devices that its recipient is signed in on.
--
-- The database asks the server function `push`, which speaks with the push service. Set, in private.settings:
--   functions_url     where the server functions are reached, without a trailing slash
--   functions_secret  the same text as FUNCTIONS_SECRET in the functions' environment
-- Without both, nothing is pushed.

-- Server functions know by the secret that the database is asking.
create function private.call_function(function_name text, body jsonb) returns void
language sql security definer set search_path = '' as $$
  select net.http_post(
    url := address.value || '/' || function_name,
    body := body,
    headers := jsonb_build_object('Content-Type', 'application/json', 'X-Functions-Secret', secret.value),
    timeout_milliseconds := 30000
  )
  from private.settings address, private.settings secret
  where address.name = 'functions_url' and secret.name = 'functions_secret'
$$;

/* Devices -------------------------------------------------------------------------------------------------- */

create table public.push_notification_tokens (
  user_id uuid not null references public.users (id) on delete cascade,
  token text not null check (token <> '' and length(token) <= 500),
  platform text not null default 'android' check (length(platform) <= 50),
  active boolean not null default true,
  updated_at timestamptz not null default now(),
  primary key (user_id, token)
);
create index push_notification_tokens_token_idx on public.push_notification_tokens (token);
alter table public.push_notification_tokens enable row level security;
revoke all on public.push_notification_tokens from anon, authenticated;
grant select, insert, update on public.push_notification_tokens to authenticated;
create policy "members see their own devices" on public.push_notification_tokens for select to authenticated
  using (user_id = (select auth.uid()));
create policy "members register their own devices" on public.push_notification_tokens for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "members switch their own devices on and off" on public.push_notification_tokens
  for update to authenticated
  using (user_id = (select auth.uid()));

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

/* Sending -------------------------------------------------------------------------------------------------- */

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

/* What became of them -------------------------------------------------------------------------------------- */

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
