-- What every member has beside the row in `users`: proof of the mailed address, onboarding, settings, presence,
-- sign-ins. And the legal documents that members accept.

/* A new account -------------------------------------------------------------------------------------------- */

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
  onboarding_version text,
  ai_explanation_viewed boolean not null default false,
  consent_given boolean not null default false,
  consent_given_at timestamptz,
  location_provided text,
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
  notification_settings jsonb,
  privacy_settings jsonb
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
  custom_status_text text,
  last_active_at timestamptz default now(),
  status_visibility text not null default 'everyone' check (status_visibility in ('everyone', 'contacts', 'nobody')),
  last_seen_visibility text not null default 'everyone'
    check (last_seen_visibility in ('everyone', 'contacts', 'nobody')),
  updated_at timestamptz not null default now()
);
alter table public.user_status enable row level security;
revoke all on public.user_status from anon, authenticated;
grant select, insert, update on public.user_status to authenticated;
create policy "members store their own presence" on public.user_status for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "members change their own presence" on public.user_status for update to authenticated
  using (user_id = (select auth.uid()));
alter publication supabase_realtime add table public.user_status;

create function private.add_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.users (id, full_name, email, phone_number) values (
    new.id,
    coalesce(new.raw_user_meta_data ->> 'full_name', ''),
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
