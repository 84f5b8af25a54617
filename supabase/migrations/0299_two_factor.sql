-- A second factor at sign-in: a code from an authenticator app, or one of ten backup codes. Where it is on, a session
-- reaches nothing until it has given one.

create extension if not exists pgcrypto with schema extensions;

create table public.user_2fa (
  user_id uuid primary key references public.users (id) on delete cascade,
  -- Base32, as authenticator apps take it.
  secret text check (secret ~ '^[A-Z2-7]{16}$'),
  enabled boolean not null default false,
  -- Each is taken out when it is used.
  backup_codes text[] check (
    cardinality(backup_codes) <= 10 and array_to_string(backup_codes, ' ', '') ~ '^([0-9A-Z]{8}( |$))*$'),
  -- When it was last switched on.
  last_used_at timestamptz
);

alter table public.user_2fa enable row level security;
revoke all on public.user_2fa from public, anon, authenticated;
grant all on public.user_2fa to service_role;
-- Nobody reads a secret back. Writing goes through the procedures below.
grant select (user_id, enabled, last_used_at) on public.user_2fa to authenticated;
create policy "members see whether theirs is on" on public.user_2fa for select to authenticated
  using (user_id = (select auth.uid()));

-- The app makes the secret and the codes. They count from the first right code on.
create function public.set_up_two_factor(secret text, backup_codes text[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if cardinality(backup_codes) is distinct from 10 or secret is null then
    perform private.refuse('A setup has a secret and ten backup codes.');
  end if;
  insert into public.user_2fa as factor (user_id, secret, backup_codes)
  values ((select auth.uid()), set_up_two_factor.secret, set_up_two_factor.backup_codes)
  on conflict (user_id) do update set secret = excluded.secret, backup_codes = excluded.backup_codes
  where not factor.enabled;
  -- Begun before it was switched on from another device.
  if not found then
    perform private.refuse('Two-factor authentication is on. Please switch it off first.');
  end if;
end $$;

-- Only sessions that have given a code get here.
create function public.switch_off_two_factor() returns void
language sql security definer set search_path = '' as $$
  update public.user_2fa set enabled = false, secret = null, backup_codes = null where user_id = (select auth.uid())
$$;

-- The backup codes of a setup that was not finished; none once it is on.
create function public.get_unfinished_backup_codes() returns text[]
language sql stable security definer set search_path = '' as $$
  select backup_codes from public.user_2fa where user_id = (select auth.uid()) and not enabled
$$;

/* Codes ---------------------------------------------------------------------------------------------------- */

-- The code of a time step, as in RFC 6238: HMAC-SHA-1, six digits.
create function private.one_time_code(secret text, step bigint) returns text
language plpgsql immutable set search_path = '' as $$
declare
  bits text := '';
  key bytea := '';
  hash bytea;
  place int;
begin
  for i in 1 .. length(secret) loop
    bits := bits || (strpos('ABCDEFGHIJKLMNOPQRSTUVWXYZ234567', substr(secret, i, 1)) - 1)::bit(5)::text;
  end loop;
  for i in 0 .. length(bits) / 8 - 1 loop
    key := key || set_byte('\x00', 0, substr(bits, i * 8 + 1, 8)::bit(8)::int);
  end loop;
  hash := extensions.hmac(int8send(step), key, 'sha1');
  place := get_byte(hash, 19) & 15;
  return lpad(((
    ((get_byte(hash, place) & 127)::bigint << 24) | (get_byte(hash, place + 1) << 16)
    | (get_byte(hash, place + 2) << 8) | get_byte(hash, place + 3)
  ) % 1000000)::text, 6, '0');
end $$;

create table private.two_factor_tries (
  user_id uuid primary key references public.users (id) on delete cascade,
  -- Of the last code that was used: neither it nor an older one works again.
  last_step bigint not null default 0,
  wrong int not null default 0,
  wrong_since timestamptz not null default now()
);

-- Sessions that have given a code.
create table private.proven_sessions (
  session_id uuid primary key references auth.sessions (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade
);
create index proven_sessions_user_id_idx on private.proven_sessions (user_id);

-- Takes the caller's code. The first right one after a setup switches two-factor on; from then on it is how a session
-- proves itself. Wrong codes are counted for the member, since anybody with the password can open many sessions.
create function public.verify_two_factor(code text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  session uuid := (auth.jwt() ->> 'session_id')::uuid;
  typed text := upper(regexp_replace(left(code, 50), '[\s-]', '', 'g'));
  present bigint := floor(extract(epoch from clock_timestamp()) / 30);
  factor public.user_2fa;
  tries private.two_factor_tries;
  used_step bigint;
begin
  -- One at a time, so that neither a code nor a try counts for two.
  select * into factor from public.user_2fa where user_id = me for update;
  if factor.secret is null or session is null then
    perform private.refuse('Two-factor authentication is not set up.');
  end if;
  insert into private.two_factor_tries (user_id) values (me) on conflict do nothing;
  update private.two_factor_tries set wrong = 0, wrong_since = now()
  where user_id = me and wrong_since < now() - interval '15 minutes';
  select * into tries from private.two_factor_tries where user_id = me;
  if tries.wrong >= 5 then
    perform private.refuse('Too many wrong codes. Please try again in 15 minutes.');
  end if;

  select step into used_step from unnest(array[present, present - 1]) step
  where step > tries.last_step and private.one_time_code(factor.secret, step) = typed limit 1;
  if used_step is null and not (factor.enabled and typed = any (factor.backup_codes)) then
    update private.two_factor_tries set wrong = wrong + 1 where user_id = me;
    return false;
  end if;

  update private.two_factor_tries set wrong = 0, last_step = coalesce(used_step, last_step) where user_id = me;
  if not factor.enabled then
    update public.user_2fa set enabled = true, last_used_at = now() where user_id = me;
    -- Those of an earlier time.
    delete from private.proven_sessions where user_id = me;
  elsif used_step is null then
    update public.user_2fa set backup_codes = array_remove(backup_codes, typed) where user_id = me;
  end if;
  insert into private.proven_sessions values (session, me) on conflict do nothing;
  return true;
end $$;

/* What a session without a code reaches -------------------------------------------------------------------- */

create function private.needs_code() returns boolean
language sql stable security definer set search_path = '' as $$
  select auth.jwt() ->> 'role' is not distinct from 'authenticated'
    and exists (select from public.user_2fa where user_id = auth.uid() and enabled and secret is not null)
    and not exists (select from private.proven_sessions where session_id = (auth.jwt() ->> 'session_id')::uuid)
$$;

create or replace function private.is_session_open() returns boolean
language sql stable security definer set search_path = '' as $$
  select auth.jwt() ->> 'role' is distinct from 'authenticated'
    or exists (select from auth.sessions where id = (auth.jwt() ->> 'session_id')::uuid) and not private.needs_code()
$$;

-- The app knows by the code whether it has to sign in again or to ask for a code.
create or replace function private.check_request() returns void
language plpgsql stable set search_path = '' as $$
begin
  if private.is_session_open() then return; end if;
  if not private.needs_code() then
    raise exception 'This session has ended. Please sign in again.' using errcode = 'PT401';
  end if;
  if current_setting('request.path', true) is distinct from '/rpc/verify_two_factor' then
    raise exception 'Please enter your two-factor code first.' using errcode = 'PT428';
  end if;
end $$;

-- For server functions: who calls, if their session is open.
create function public.signed_in_member() returns uuid
language sql stable set search_path = '' as $$
  select auth.uid()
$$;

revoke all on function private.one_time_code, private.needs_code, public.verify_two_factor,
  public.set_up_two_factor, public.switch_off_two_factor, public.get_unfinished_backup_codes, public.signed_in_member
  from public, anon, authenticated;
grant execute on function private.needs_code to anon, authenticated, service_role;
grant execute on function public.verify_two_factor, public.set_up_two_factor, public.switch_off_two_factor,
  public.get_unfinished_backup_codes, public.signed_in_member to authenticated, service_role;
