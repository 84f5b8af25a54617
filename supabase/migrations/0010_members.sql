-- What every member has beside the row in `users`: proof of the mailed address, onboarding, settings, presence and
-- sign-ins. And how an account begins and ends.

/* One row a member ----------------------------------------------------------------------------------------- */

create table public.profiles (
  id uuid primary key references public.users (id) on delete cascade,
  -- The mailed link was opened. The web server sets it; members can't.
  is_verified boolean not null default false
);
alter table public.profiles enable row level security;
revoke all on public.profiles from anon, authenticated;
grant select on public.profiles to authenticated;
create policy "members read their own profile" on public.profiles for select to authenticated
  using (id = (select auth.uid()));

create table public.user_onboarding_data (
  -- The account, not `users`: a member may finish onboarding before that row is there.
  user_id uuid primary key references auth.users (id) on delete cascade,
  has_completed_onboarding boolean not null default false,
  onboarding_version text check (length(onboarding_version) <= 50),
  ai_explanation_viewed boolean not null default false,
  consent_given boolean not null default false,
  consent_given_at timestamptz,
  location_provided text check (length(location_provided) <= 1000),
  completed_at timestamptz
);
alter table public.user_onboarding_data enable row level security;
revoke all on public.user_onboarding_data from anon, authenticated;
grant select, insert, update on public.user_onboarding_data to authenticated;
create policy "members read their own onboarding" on public.user_onboarding_data for select to authenticated
  using (user_id = (select auth.uid()));
create policy "members record their own onboarding" on public.user_onboarding_data for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "members change their own onboarding" on public.user_onboarding_data for update to authenticated
  using (user_id = (select auth.uid()));

create table public.user_settings (
  user_id uuid primary key references public.users (id) on delete cascade,
  theme_preference text check (theme_preference in ('light', 'dark', 'system')),
  visual_theme text check (visual_theme in ('default', 'colorful', 'minimal')),
  language text check (language in ('en', 'es', 'fr')),
  notification_settings jsonb check (length(notification_settings::text) <= 10000),
  privacy_settings jsonb check (length(privacy_settings::text) <= 10000)
);
alter table public.user_settings enable row level security;
revoke all on public.user_settings from anon, authenticated;
grant select, insert, update on public.user_settings to authenticated;
create policy "members read their own settings" on public.user_settings for select to authenticated
  using (user_id = (select auth.uid()));
create policy "members store their own settings" on public.user_settings for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "members change their own settings" on public.user_settings for update to authenticated
  using (user_id = (select auth.uid()));

create table public.user_status (
  user_id uuid primary key references public.users (id) on delete cascade,
  status_type text not null default 'offline' check (status_type in ('online', 'away', 'busy', 'offline')),
  custom_status_text text check (length(custom_status_text) <= 500),
  last_active_at timestamptz default now(),
  status_visibility text not null default 'everyone' check (status_visibility in ('everyone', 'contacts', 'nobody')),
  last_seen_visibility text not null default 'everyone'
    check (last_seen_visibility in ('everyone', 'contacts', 'nobody')),
  updated_at timestamptz not null default now()
);
alter table public.user_status enable row level security;
revoke all on public.user_status from anon, authenticated;
-- When somebody was last here is told by `presence_of`, to whom they show it.
grant select (user_id, status_type, custom_status_text, status_visibility, last_seen_visibility)
  on public.user_status to authenticated;
grant insert, update on public.user_status to authenticated;
create policy "members store their own presence" on public.user_status for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "members change their own presence" on public.user_status for update to authenticated
  using (user_id = (select auth.uid()));
alter publication supabase_realtime add table public.user_status;

-- Rows that show who is online are read through a policy in 0020_ties.sql: it asks who knows whom.

/* Sign-ins ------------------------------------------------------------------------------------------------- */

create table public.user_sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users (id) on delete cascade,
  -- The sign-in this row speaks of. A device writes its row again when its access token changes.
  auth_session_id uuid unique default (auth.jwt() ->> 'session_id')::uuid,
  -- SHA-256 of the access token, never the token.
  session_token text not null check (session_token ~ '^[0-9a-f]{64}$'),
  device_info text check (length(device_info) <= 2000),
  last_active timestamptz not null default now(),
  created_at timestamptz not null default now(),
  is_active boolean not null default true
);
create index user_sessions_user_id_idx on public.user_sessions (user_id, last_active desc);
alter table public.user_sessions enable row level security;
revoke all on public.user_sessions from anon, authenticated;
grant select, insert, update on public.user_sessions to authenticated;
create policy "members read their own sign-ins" on public.user_sessions for select to authenticated
  using (user_id = (select auth.uid()));
create policy "a device records its own sign-in" on public.user_sessions for insert to authenticated
  with check (user_id = (select auth.uid()) and auth_session_id = ((select auth.jwt()) ->> 'session_id')::uuid);
create policy "members change their own sign-ins" on public.user_sessions for update to authenticated
  using (user_id = (select auth.uid()));

create function private.end_session() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from auth.sessions where id = old.auth_session_id and user_id = old.user_id;
  return null;
end $$;

create trigger end_session after update of is_active on public.user_sessions
  for each row when (old.is_active and not new.is_active) execute function private.end_session();

-- The other way round: after a sign-out, and on the other devices after a new password.
create function private.close_sign_in() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.user_sessions set is_active = false where auth_session_id = old.id and is_active;
  return null;
end $$;

create trigger close_sign_in after delete on auth.sessions
  for each row execute function private.close_sign_in();

/* What was done -------------------------------------------------------------------------------------------- */

create table public.activity_logs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid references public.users (id) on delete set null,
  action text not null check (length(action) <= 100),
  resource_type text check (length(resource_type) <= 100),
  -- Often deleted by then, so no foreign key.
  resource_id text check (length(resource_id) <= 200),
  details jsonb check (length(details::text) <= 10000),
  created_at timestamptz not null default now()
);
create index activity_logs_user_id_idx on public.activity_logs (user_id);
create index activity_logs_created_at_idx on public.activity_logs (created_at desc);
alter table public.activity_logs enable row level security;
revoke all on public.activity_logs from anon, authenticated;
grant select on public.activity_logs to authenticated;
grant insert (user_id, action, resource_type, resource_id, details) on public.activity_logs to authenticated;
create policy "super admins read what was done" on public.activity_logs for select to authenticated
  using ((select private.is_super_admin()));
create policy "members log what they did" on public.activity_logs for insert to authenticated
  with check (user_id = (select auth.uid()));

/* The life of an account ----------------------------------------------------------------------------------- */

create function private.add_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.users (id, full_name, email, phone_number) values (
    new.id,
    left(coalesce(new.raw_user_meta_data ->> 'full_name', ''), 200),
    coalesce(new.email, ''),
    coalesce(new.raw_user_meta_data ->> 'phone_number', '')
  );
  return new;
end $$;

create trigger add_member after insert on auth.users
  for each row execute function private.add_member();

create function private.add_member_records() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.profiles (id) values (new.id);
  insert into public.user_settings (user_id) values (new.id);
  insert into public.user_status (user_id) values (new.id);
  insert into public.user_onboarding_data (user_id) values (new.id) on conflict do nothing;
  return new;
end $$;

create trigger add_records after insert on public.users
  for each row execute function private.add_member_records();

-- An address that changes has to be proven again.
create function private.follow_address() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.users set email = lower(coalesce(new.email, '')), email_verified = false where id = new.id;
  update public.profiles set is_verified = false where id = new.id;
  return null;
end $$;

create trigger follow_address after update of email on auth.users
  for each row when (lower(old.email) is distinct from lower(new.email)) execute function private.follow_address();

-- Whoever runs the installation names their address in the setting `first_admin_email` and proves it like any
-- member: by opening the mailed link.
create function private.promote_first_admin() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.users u set role = 'super_admin'
  from public.profiles p
  where p.id = u.id and p.is_verified and u.email <> '' and u.email = lower(private.setting('first_admin_email'))
    and not exists (select from public.users where role = 'super_admin');
  return null;
end $$;

create trigger promote_first_admin after update of is_verified on public.profiles
  for each row when (new.is_verified and not old.is_verified) execute function private.promote_first_admin();
create trigger promote_first_admin after insert or update on private.settings
  for each row when (new.name = 'first_admin_email') execute function private.promote_first_admin();

create function public.delete_user_account() returns void
language plpgsql security definer set search_path = '' as $$
begin
  delete from auth.users where id = (select auth.uid());
  if not found then
    perform private.refuse('There is no account to delete.');
  end if;
end $$;
revoke execute on function public.delete_user_account from public, anon;
