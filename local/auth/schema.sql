-- Accounts, their sessions and their one-time links, in the shape that migrations of a hosted project expect.

create table if not exists auth.users (
  id uuid primary key default gen_random_uuid(),
  aud text not null default 'authenticated',
  role text not null default 'authenticated',
  email text,
  phone text,
  encrypted_password text,
  email_confirmed_at timestamptz,
  last_sign_in_at timestamptz,
  raw_app_meta_data jsonb not null default '{}',
  raw_user_meta_data jsonb not null default '{}',
  banned_until timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create unique index if not exists users_email_key on auth.users (lower(email));
create index if not exists users_created_at_idx on auth.users (created_at, id);

-- A refresh token names its session and its place in the row of that session's tokens, and is signed. So no
-- token is stored, and `refreshes` alone tells the newest from an old one.
create table if not exists auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  refreshes int not null default 0,
  refreshed_at timestamptz,
  method text not null default 'password',
  user_agent text,
  ip text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index if not exists sessions_user_id_idx on auth.sessions (user_id);

-- Second factors. This service verifies none, but heeds those that a project's migrations write.
do $$
begin
  if to_regtype('auth.aal_level') is null then
    create type auth.aal_level as enum ('aal1', 'aal2', 'aal3');
    create type auth.factor_type as enum ('totp', 'webauthn', 'phone');
    create type auth.factor_status as enum ('unverified', 'verified');
  end if;
end $$;
alter table auth.sessions add column if not exists aal auth.aal_level default 'aal1';
create table if not exists auth.mfa_factors (
  id uuid primary key,
  user_id uuid not null references auth.users (id) on delete cascade,
  friendly_name text,
  factor_type auth.factor_type not null,
  status auth.factor_status not null,
  secret text,
  created_at timestamptz not null,
  updated_at timestamptz not null
);
create index if not exists mfa_factors_user_id_idx on auth.mfa_factors (user_id);

-- Links that were mailed, and the codes that followed links hand to the app. Only hashes are kept.
create table if not exists auth.one_time_tokens (
  token_hash text primary key,
  user_id uuid not null references auth.users (id) on delete cascade,
  purpose text not null,
  -- What the device that asked for the link can prove; without it, the link itself opens the session.
  code_challenge text,
  code_challenge_method text,
  expires_at timestamptz not null
);
create index if not exists one_time_tokens_user_id_idx on auth.one_time_tokens (user_id);

-- The hosted service writes accounts as this role, with only its own schema on the path. Triggers of a project
-- that would fail there fail here too.
do $$
begin
  if not exists (select from pg_roles where rolname = 'supabase_auth_admin') then
    create role supabase_auth_admin nologin noinherit;
  end if;
end $$;
grant usage on schema auth to supabase_auth_admin;
grant all on auth.users, auth.sessions, auth.one_time_tokens, auth.mfa_factors to supabase_auth_admin;
