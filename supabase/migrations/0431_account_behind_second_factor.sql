-- Where two-factor is on, the password alone neither changes the account nor keeps its owner out.

/* The account itself --------------------------------------------------------------------------------------- */

-- The auth service changes an address or a password without asking this database. Where an account has a verified
-- factor of the service's own, it lets only sessions of the second assurance level do so. So there is such a factor
-- while two-factor is on, and a session gets that level when it has given its code to us. Nobody gets it by the factor
-- itself: no code fits its secret, which isn't Base32.
create function private.guard_account() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Also those that somebody else with the password may have added.
  delete from auth.mfa_factors where user_id = new.user_id;
  if new.enabled then
    update auth.sessions set aal = 'aal1' where user_id = new.user_id;
    insert into auth.mfa_factors (id, user_id, friendly_name, factor_type, status, secret, created_at, updated_at)
    values (gen_random_uuid(), new.user_id, 'Tethervow', 'totp', 'verified', '0', now(), now());
  end if;
  return null;
end $$;
create trigger guard_account after update of enabled on public.user_2fa
  for each row when (old.enabled <> new.enabled) execute function private.guard_account();

create function private.raise_session() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update auth.sessions set aal = 'aal2' where id = new.session_id;
  return null;
end $$;
create trigger raise_session after insert on private.proven_sessions
  for each row execute function private.raise_session();
revoke all on function private.guard_account, private.raise_session from public, anon, authenticated;

insert into auth.mfa_factors (id, user_id, friendly_name, factor_type, status, secret, created_at, updated_at)
select gen_random_uuid(), user_id, 'Tethervow', 'totp', 'verified', '0', now(), now() from public.user_2fa where enabled;
update auth.sessions set aal = 'aal2' where id in (select session_id from private.proven_sessions);

/* Wrong codes ---------------------------------------------------------------------------------------------- */

-- Anybody with the password can use up the tries. Backup codes are too long to be guessed, so the owner's always work.
create or replace function public.verify_two_factor(code text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  session uuid := (auth.jwt() ->> 'session_id')::uuid;
  typed text := upper(regexp_replace(left(code, 50), '[\s-]', '', 'g'));
  present bigint := floor(extract(epoch from clock_timestamp()) / 30);
  factor public.user_2fa;
  tries private.two_factor_tries;
  used_step bigint;
  is_backup boolean;
begin
  -- One at a time, so that neither a code nor a try counts for two.
  select * into factor from public.user_2fa where user_id = me for update;
  if factor.secret is null or session is null then
    perform private.refuse('Two-factor authentication is not set up.');
  end if;
  is_backup := coalesce(factor.enabled and typed = any (factor.backup_codes), false);
  insert into private.two_factor_tries (user_id) values (me) on conflict do nothing;
  update private.two_factor_tries set wrong = 0, wrong_since = now()
  where user_id = me and wrong_since < now() - interval '15 minutes';
  select * into tries from private.two_factor_tries where user_id = me;
  if tries.wrong >= 5 and not is_backup then
    perform private.refuse('Too many wrong codes. Please try again in 15 minutes, or use a backup code.');
  end if;

  if not is_backup then
    select step into used_step from unnest(array[present, present - 1]) step
    where step > tries.last_step and private.one_time_code(factor.secret, step) = typed limit 1;
    if used_step is null then
      update private.two_factor_tries set wrong = wrong + 1 where user_id = me;
      return false;
    end if;
  end if;

  update private.two_factor_tries set wrong = 0, last_step = coalesce(used_step, last_step) where user_id = me;
  if not factor.enabled then
    update public.user_2fa set enabled = true, last_used_at = now() where user_id = me;
    -- Those of an earlier time.
    delete from private.proven_sessions where user_id = me;
  elsif is_backup then
    update public.user_2fa set backup_codes = array_remove(backup_codes, typed) where user_id = me;
  end if;
  insert into private.proven_sessions values (session, me) on conflict do nothing;
  return true;
end $$;
