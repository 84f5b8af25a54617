-- Settings that super admins change while the product runs: the accounts with outside services. What whoever runs the
-- installation sets once is in `private.settings`.
--
-- Clients read which settings there are, and never a secret: those are moved to a table of their own.

create table public.app_settings (
  key text primary key,
  -- Always empty for a secret.
  value text,
  -- Whether anything is set; for a secret all that clients learn.
  has_value boolean not null default false,
  updated_by uuid references public.users (id) on delete set null,
  updated_at timestamptz default now()
);
alter table public.app_settings enable row level security;
revoke all on public.app_settings from anon, authenticated;
grant select, insert, update on public.app_settings to authenticated;

create policy "super admins read settings" on public.app_settings for select to authenticated
  using ((select private.is_super_admin()));

create policy "super admins add settings" on public.app_settings for insert to authenticated
  with check ((select private.is_super_admin()));

create policy "super admins change settings" on public.app_settings for update to authenticated
  using ((select private.is_super_admin()));

create index app_settings_updated_by_idx on public.app_settings (updated_by);

create table private.app_secrets (
  key text primary key,
  value text not null
);

-- Moves secrets out of what clients read. An empty one keeps what is stored: an upsert passes here twice, the second
-- time with the value that the first has emptied.
create function private.set_secret_aside() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.key not in ('openai_api_key', 'twilio_auth_token', 'resend_api_key') then
    new.has_value := coalesce(new.value, '') <> '';
    return new;
  end if;
  if new.value <> '' then
    insert into private.app_secrets values (new.key, new.value)
    on conflict (key) do update set value = excluded.value;
  end if;
  new.value := null;
  new.has_value := exists (select from private.app_secrets where key = new.key);
  return new;
end $$;

create trigger set_secret_aside before insert or update on public.app_settings
  for each row execute function private.set_secret_aside();

-- Every setting by its key, secrets included, for the server functions.
create function public.get_app_settings() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_object_agg(key, coalesce(secret.value, setting.value)), '{}')
  from public.app_settings setting left join private.app_secrets secret using (key)
  where has_value
$$;
revoke execute on function public.get_app_settings from public, anon, authenticated;

-- The settings without which nothing is pushed to phones, for those who look after the installation.
create function public.missing_push_settings() returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can see this.');
  return array(select needed from unnest(array['functions_url', 'functions_secret']) needed
    where not exists (select from private.settings where name = needed and value <> ''));
end $$;
revoke execute on function public.missing_push_settings from public, anon;
grant execute on function public.missing_push_settings to authenticated;
