-- The mails with which people confirm their address and choose a new password. The web server sends them and
-- asks these procedures, with the service key, what it may do. Nobody else can.

create table public.account_mails (
  id bigint generated always as identity primary key,
  purpose text not null check (purpose in ('verify_email', 'reset_password')),
  email text not null,
  -- The network address that asked.
  origin text not null,
  -- Null when there is no such account: the request counts, and no mail leaves.
  user_id uuid references auth.users (id) on delete cascade,
  token_hash text unique,
  expires_at timestamptz not null,
  used_at timestamptz,
  created_at timestamptz not null default now()
);
create index account_mails_email_idx on public.account_mails (email, purpose, created_at);
create index account_mails_origin_idx on public.account_mails (origin, created_at);
create index account_mails_user_id_idx on public.account_mails (user_id);
create index account_mails_created_at_idx on public.account_mails (created_at);

alter table public.account_mails enable row level security;
revoke all on public.account_mails from anon, authenticated;

-- Notes a request and its token. Answers "limited", "unknown" or "send".
create function public.request_account_mail(
  p_purpose text,
  p_email text,
  p_origin text,
  p_token_hash text,
  p_valid_minutes int,
  p_most_for_email int,
  p_most_for_origin int
) returns text
language plpgsql security definer set search_path = '' as $$
declare
  address text := lower(trim(p_email));
  member uuid;
begin
  -- One request at a time for each address and each origin, or many at once would all pass the limits.
  perform pg_advisory_xact_lock(hashtextextended('account mail to ' || address, 0));
  perform pg_advisory_xact_lock(hashtextextended('account mail from ' || p_origin, 1));
  delete from public.account_mails where id in (
    select id from public.account_mails where created_at < now() - interval '2 days' limit 100 for update skip locked
  );

  if (select count(*) from public.account_mails
      where email = address and purpose = p_purpose and created_at > now() - interval '1 hour') >= p_most_for_email
    or (select count(*) from public.account_mails
      where origin = p_origin and created_at > now() - interval '1 hour') >= p_most_for_origin then
    return 'limited';
  end if;

  select id into member from auth.users where lower(email) = address;
  insert into public.account_mails (purpose, email, origin, user_id, token_hash, expires_at)
  values (p_purpose, address, p_origin, member, case when member is not null then p_token_hash end,
    now() + make_interval(mins => p_valid_minutes));
  return case when member is null then 'unknown' else 'send' end;
end $$;

-- Sets `profiles.is_verified` for the holder of a mailed token. Opening the link again is fine while the address
-- stays confirmed: mail programs and impatient people do it. It never confirms a second time.
create function public.confirm_mailed_address(p_token_hash text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  mail public.account_mails;
begin
  select m.* into mail
  from public.account_mails m join auth.users u on u.id = m.user_id and lower(u.email) = m.email
  where m.token_hash = p_token_hash and m.purpose = 'verify_email' and m.expires_at > now()
  for update of m;
  if not found then
    return false;
  end if;
  if mail.used_at is not null then
    return exists (select from public.profiles where id = mail.user_id and is_verified);
  end if;
  update public.account_mails set used_at = now() where id = mail.id;
  update public.profiles set is_verified = true where id = mail.user_id;
  return found;
end $$;

-- Takes a reset token out of use and says whose password it may change; null when it is no good (any more).
-- The web server gives it back when the password is refused.
create function public.take_reset_token(p_token_hash text) returns uuid
language sql security definer set search_path = '' as $$
  update public.account_mails m set used_at = now()
  from auth.users u
  where m.token_hash = p_token_hash and m.purpose = 'reset_password' and m.used_at is null
    and m.expires_at > now() and u.id = m.user_id and lower(u.email) = m.email
  returning m.user_id
$$;

revoke execute on function
  public.request_account_mail, public.confirm_mailed_address, public.take_reset_token
  from public, anon, authenticated;
grant execute on function
  public.request_account_mail, public.confirm_mailed_address, public.take_reset_token
  to service_role;
