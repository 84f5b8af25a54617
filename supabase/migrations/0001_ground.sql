-- Members, their roles, and the small functions that every right in this schema is built from.
--
-- Schema `private` is not reachable through the API. What lives there is for policies, triggers and procedures.

create extension if not exists pg_trgm with schema extensions;

-- The hosted service offers its scheduler and its outgoing requests as extensions.
do $$
declare
  extension text;
begin
  for extension in select name from pg_available_extensions where name in ('pg_cron', 'pg_net') loop
    execute format('create extension if not exists %I', extension);
  end loop;
end $$;

create schema private;
grant usage on schema private to anon, authenticated, service_role;

/* Settings of the installation ---------------------------------------------------------------------------- */

-- Set by whoever runs the installation, for example:
--   insert into private.settings values ('first_admin_email', 'you@example.com');
create table private.settings (
  name text primary key,
  value text not null
);

create function private.setting(setting_name text) returns text
language sql stable security definer set search_path = '' as $$
  select value from private.settings where name = setting_name
$$;

/* Refusals ------------------------------------------------------------------------------------------------- */

-- Row-level security hides rows; where a member must learn why something was refused, this raises it.
create function private.refuse(reason text) returns void
language plpgsql set search_path = '' as $$
begin
  raise exception '%', reason using errcode = '42501';
end $$;

-- True while a client writes a table directly. Procedures, jobs and server functions run as somebody else,
-- so a guard trigger that asks this first binds clients only. Must stay `security invoker`.
create function private.is_client_write() returns boolean
language sql stable set search_path = '' as $$
  select current_user in ('anon', 'authenticated')
$$;

create function private.touch_updated_at() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.updated_at := now();
  return new;
end $$;

/* Phone numbers -------------------------------------------------------------------------------------------- */

-- "+" and 10 to 15 digits, or null. The same rule as normalizePhoneNumber in the app.
create function private.canonical_phone(typed text, default_country text default '1') returns text
language sql immutable parallel safe set search_path = '' as $$
  with kept as (select regexp_replace(coalesce(typed, ''), '[^0-9+]', '', 'g') as text),
  full_number as (
    select regexp_replace(
      case when text like '+%' or length(text) > 10 then text else default_country || text end, '\D', '', 'g'
    ) as digits
    from kept where text <> ''
  )
  select '+' || digits from full_number where length(digits) between 10 and 15
$$;

/* Members -------------------------------------------------------------------------------------------------- */

-- A name as people type it who have no key for its letters: "Zoë Ångström" becomes "zoe angstrom".
create function private.plain_name(name text) returns text
language sql immutable parallel safe as $$
  select translate(regexp_replace(lower(normalize(name, nfd)), '[\u0300-\u036f]', '', 'g'), 'øđłı’', 'odli''')
$$;

create table public.users (
  id uuid primary key references auth.users (id) on delete cascade,
  full_name text not null default '' check (length(full_name) <= 200),
  username text check (length(username) <= 100),
  email text not null default '',
  phone_number text not null default '' check (length(phone_number) <= 50),
  profile_picture text check (length(profile_picture) <= 2000),
  role text not null default 'user' check (role in ('user', 'moderator', 'admin', 'super_admin')),
  phone_verified boolean not null default false,
  email_verified boolean not null default false,
  id_verified boolean not null default false,
  banned_at timestamptz,
  banned_by uuid references public.users (id) on delete set null,
  ban_reason text check (length(ban_reason) <= 2000),
  referred_by_code text check (length(referred_by_code) <= 100),
  is_sample_user boolean not null default false,
  gender text check (length(gender) <= 50),
  date_of_birth date,
  created_at timestamptz not null default now()
);

create unique index users_email_key on public.users (lower(email)) where email <> '';
create unique index users_username_key on public.users (lower(username));
create index users_phone_number_idx on public.users (phone_number) where phone_number <> '';
create index users_full_name_trgm_idx on public.users using gin (private.plain_name(full_name) extensions.gin_trgm_ops);
create index users_username_trgm_idx on public.users using gin (username extensions.gin_trgm_ops);
create index users_created_at_idx on public.users (created_at desc);
create index users_staff_idx on public.users (role) where role <> 'user';
create index users_banned_by_idx on public.users (banned_by) where banned_by is not null;

/* Roles ---------------------------------------------------------------------------------------------------- */

create function private.role_rank(role_name text) returns int
language sql immutable parallel safe set search_path = '' as $$
  select coalesce(array_position(array['user', 'moderator', 'admin', 'super_admin'], role_name), 0)
$$;

create function private.rank_of(member uuid) returns int
language sql stable security definer set search_path = '' as $$
  select coalesce((select private.role_rank(role) from public.users where id = member), 0)
$$;

-- What the caller may do. A banned staff member may do no more than any member.
create function private.my_rank() returns int
language sql stable security definer set search_path = '' as $$
  select coalesce((
    select case when banned_at is null then private.role_rank(role) else 1 end
    from public.users where id = (select auth.uid())
  ), 0)
$$;

-- In policies write `(select private.is_staff())`: asked once a statement, not once a row.
create function private.is_staff() returns boolean
language sql stable security definer set search_path = '' as $$
  select private.my_rank() >= 2
$$;

create function private.is_admin() returns boolean
language sql stable security definer set search_path = '' as $$
  select private.my_rank() >= 3
$$;

create function private.is_super_admin() returns boolean
language sql stable security definer set search_path = '' as $$
  select private.my_rank() >= 4
$$;

-- Staff act on members of a lower role only, so never on themselves.
create function private.outranks(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select private.my_rank() >= 2 and private.my_rank() > private.rank_of(member)
$$;

-- For tables that only admins write. A policy alone would let a refused update or delete look like success.
create function private.refuse_unless_admin() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() and not private.is_admin() then
    perform private.refuse('Only admins can change this.');
  end if;
  return null;
end $$;

/* Who sees and changes members ----------------------------------------------------------------------------- */

alter table public.users enable row level security;

-- Names, pictures and flags are public among members. Contact details, birthday and ban are not: their owner
-- and staff read them through the view `accounts`.
revoke all on public.users from anon, authenticated;
grant select (id, full_name, username, profile_picture, role, phone_verified, email_verified, id_verified,
  is_sample_user, created_at) on public.users to authenticated;
grant insert, update on public.users to authenticated;

create policy "members see one another" on public.users for select to authenticated using (true);

create policy "members create their own row" on public.users for insert to authenticated
  with check (id = (select auth.uid()));

-- Wide on purpose: the guard below refuses with a reason where a policy would silently change nothing.
create policy "updates are checked by their guard" on public.users for update to authenticated
  using (id = (select auth.uid()) or (select private.is_staff()));

create view public.accounts with (security_barrier) as
  select * from public.users
  where id = (select auth.uid()) or (select private.is_staff());
revoke all on public.accounts from anon, authenticated;
grant select on public.accounts to authenticated;

create function private.guard_user_insert() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    new.role := 'user';
    new.phone_verified := false;
    new.email_verified := false;
    new.id_verified := false;
    new.is_sample_user := false;
    new.banned_at := null;
    new.banned_by := null;
    new.ban_reason := null;
    new.created_at := now();
    new.email := coalesce((select auth.email()), '');
  end if;
  new.email := lower(new.email);
  new.phone_number := coalesce(private.canonical_phone(new.phone_number), '');
  return new;
end $$;

create trigger guard_insert before insert on public.users
  for each row execute function private.guard_user_insert();

create function private.guard_user_update() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  my_rank int;
begin
  new.phone_number := coalesce(private.canonical_phone(new.phone_number), new.phone_number, '');
  if not private.is_client_write() then
    return new;
  end if;

  if new.id <> old.id or new.email <> old.email or new.created_at <> old.created_at
    or new.is_sample_user <> old.is_sample_user then
    perform private.refuse('This field can''t be changed.');
  end if;

  my_rank := private.my_rank();
  if old.id <> me and private.role_rank(old.role) >= my_rank then
    perform private.refuse('You can only change members of a lower role.');
  end if;

  if new.role <> old.role
    and (old.id = me or my_rank < 4 or private.role_rank(new.role) > my_rank) then
    perform private.refuse('Only a super admin can change roles.');
  end if;

  if (new.banned_at, new.banned_by, new.ban_reason) is distinct from (old.banned_at, old.banned_by, old.ban_reason)
    and (old.id = me or my_rank < 2) then
    perform private.refuse('Only staff can ban members.');
  end if;
  if new.banned_at is distinct from old.banned_at and new.banned_at is not null then
    new.banned_by := me;
  end if;

  -- Admins may set flags, their own included: they are the ones who check the proof.
  if (new.phone_verified, new.email_verified, new.id_verified)
    is distinct from (old.phone_verified, old.email_verified, old.id_verified) and my_rank < 3 then
    perform private.refuse('Verification is earned, not set.');
  end if;

  if old.id <> me and (new.full_name, new.username, new.phone_number, new.profile_picture, new.gender,
      new.date_of_birth, new.referred_by_code)
    is distinct from (old.full_name, old.username, old.phone_number, old.profile_picture, old.gender,
      old.date_of_birth, old.referred_by_code) then
    perform private.refuse('Only the member can change this.');
  end if;

  if old.referred_by_code is not null and new.referred_by_code is distinct from old.referred_by_code then
    perform private.refuse('The referral code is already set.');
  end if;

  -- A proof speaks of one number.
  if new.phone_number <> old.phone_number then
    new.phone_verified := false;
  end if;
  return new;
end $$;

create trigger guard_update before update on public.users
  for each row execute function private.guard_user_update();
