set check_function_bodies = off; -- Functions here name tables of later files.

-- Accounts: who the members are, what each of them has alone, how they sign in, and how an account begins and ends.
--
-- The auth service keeps addresses, passwords and sessions in its own schema `auth`. Everything of a member hangs on
-- their row in `auth.users`: triggers here add what belongs to an account and follow what changes there, and whoever
-- is deleted there is gone everywhere.

/* Members -------------------------------------------------------------------------------------------------- */

create table public.users (
  id uuid primary key references auth.users (id) on delete cascade,
  full_name text not null default '' check (length(full_name) <= 100),
  username text check (length(username) <= 100),
  profile_picture text check (length(profile_picture) <= 2000),
  email text not null default '',
  phone_number text not null default '' check (length(phone_number) <= 50),
  gender text check (length(gender) <= 50),
  date_of_birth date,
  role text not null default 'user' check (role in ('user', 'moderator', 'admin', 'super_admin')),
  -- Badges that others see.
  phone_verified boolean not null default false,
  email_verified boolean not null default false,
  id_verified boolean not null default false,
  banned_at timestamptz,
  banned_by uuid references public.users (id) on delete set null,
  ban_reason text check (length(ban_reason) <= 2000),
  referred_by_code text check (length(referred_by_code) <= 100),
  is_sample_user boolean not null default false,
  created_at timestamptz not null default now()
);
alter table public.users enable row level security;
revoke all on public.users from anon, authenticated;
-- Names, pictures and flags are public among members. Contact details, birthday and ban are not: their owner
-- and admins read them through the view `accounts`.
grant select (id, full_name, username, profile_picture, role, phone_verified, email_verified, id_verified,
  is_sample_user, created_at) on public.users to authenticated;
grant insert, update on public.users to authenticated;
-- A shared link opens without an account: the name and picture of whoever wrote something public, no more.
grant select (id, full_name, profile_picture) on public.users to anon;

-- Which members one can read depends on blocks: the policy for that stands with them.

create policy "members create their own row" on public.users for insert to authenticated
  with check (id = (select auth.uid()));

-- Wide on purpose: the guard below refuses with a reason where a policy would silently change nothing.
create policy "updates are checked by their guard" on public.users for update to authenticated
  using (id = (select auth.uid()) or (select private.is_staff()));

create unique index users_email_key on public.users (lower(email)) where email <> '';
create unique index users_username_key on public.users (lower(username));
create index users_phone_number_idx on public.users (phone_number) where phone_number <> '';
create index users_created_at_idx on public.users (created_at desc, id desc);
create index users_staff_idx on public.users (role) where role <> 'user';
create index users_banned_by_idx on public.users (banned_by) where banned_by is not null;
-- For names that begin with a text, and for those that hold its words anywhere.
create index users_full_name_start_idx on public.users (private.plain_name(full_name) text_pattern_ops);
create index users_username_start_idx on public.users (lower(username) text_pattern_ops);
create index users_full_name_trgm_idx on public.users using gin (private.searchable_name(full_name) extensions.gin_trgm_ops);
create index users_username_trgm_idx on public.users using gin (username extensions.gin_trgm_ops);
create index users_email_trgm_idx on public.users using gin (email extensions.gin_trgm_ops);
create index users_phone_number_trgm_idx on public.users using gin (phone_number extensions.gin_trgm_ops);

create view public.accounts with (security_barrier) as
  select * from public.users
  where id = (select auth.uid()) or (select private.is_admin());
revoke all on public.accounts from anon, authenticated;
grant select on public.accounts to authenticated;
comment on view public.accounts is
  'security_definer_view: its condition shows members their own row, and admins all.';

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
    perform private.refuse('You cannot modify users with equal or higher role than yours');
  end if;

  if new.role <> old.role then
    if old.id = me or my_rank < 4 then
      perform private.refuse('Only Super Admins can change roles');
    elsif private.role_rank(new.role) > my_rank then
      perform private.refuse('You cannot promote users to a role equal or higher than yours');
    end if;
  end if;

  if (new.banned_at, new.banned_by, new.ban_reason) is distinct from (old.banned_at, old.banned_by, old.ban_reason) then
    perform private.refuse('Only staff can ban members.');
  end if;

  -- Admins may set flags, their own included: they are the ones who check the proof.
  if (new.phone_verified, new.email_verified, new.id_verified)
    is distinct from (old.phone_verified, old.email_verified, old.id_verified) and my_rank < 3 then
    perform private.refuse('Verification is earned, not set.');
  end if;

  -- Whatever staff may change in somebody else's row stands here.
  if old.id <> me and to_jsonb(new) - array['role', 'phone_verified', 'email_verified', 'id_verified']
    <> to_jsonb(old) - array['role', 'phone_verified', 'email_verified', 'id_verified'] then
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

-- What others see of a member stays as it is while that member may not reach them.
create function private.refuse_new_looks() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() and (select auth.uid()) = new.id then
    perform private.refuse_unless_active();
  end if;
  return new;
end $$;
revoke execute on function private.refuse_new_looks from public, anon, authenticated;

create trigger refuse_new_looks before update of full_name, username, profile_picture on public.users
  for each row when ((old.full_name, old.username, old.profile_picture)
    is distinct from (new.full_name, new.username, new.profile_picture))
  execute function private.refuse_new_looks();

/* Names ---------------------------------------------------------------------------------------------------- */

-- One rule for the names under which members appear, on every screen and in notices. Those begin with the name of
-- whoever did something, so a name is no place for an advertisement.

-- "luckywin.click" is an address as well: new endings come every year. "Dr.Smith" stays a name.
create function private.holds_web_address(text text) returns boolean
language sql immutable set search_path = '' as $$
  select translate(text, '。．｡', '...') ~* '://|\mwww\.|[[:alnum:]]{3}\.[[:alpha:]]{2,}\M|[[:alnum:]]\.(com|net|org|info|biz|app|dev|xyz|shop|site|online|link|live|club|top)\M|\m(t|wa|fb)\.(me|co)\M'
$$;

-- A name as the eye reads it: letters of other alphabets, digits and emojis that look like those of "tethervow".
create function private.passes_for_service(name text) returns boolean
language sql immutable set search_path = '' as $$
  select replace(regexp_replace(translate(
    private.plain_name(normalize(coalesce(name, ''), nfkc)),
    'тτᴛŧƭʈ7' || 'еεєҽɛəᴇ3' || 'һнηћђʜħհ' || 'гᴦʀɾɼя' || 'νѵᴠʋυ' || 'оοօσөɵᴏ0' || 'ѡωᴡԝшщɯաʍ'
      || 'Ꭲꭲꓔⲧ🆃🅣🇹' || 'Ꭼꭼꓰⲉ🅴🅔🇪' || 'Ꮋꮋꓧⲏ🅷🅗🇭' || 'ᎡꭱᏒꮢꓣ🆁🅡🇷' || 'Ꮩꮩꓦ🆅🅥🇻' || 'Ꮎꮎ𐐄𐐬ꓳⲟ🅾🅞🇴' || 'Ꮃꮃꓪⲱ🆆🅦🇼',
    'ttttttt' || 'eeeeeeee' || 'hhhhhhhh' || 'rrrrrr' || 'vvvvv' || 'oooooooo' || 'wwwwwwwww'
      || 'ttttttt' || 'eeeeeee' || 'hhhhhhh' || 'rrrrrrrr' || 'vvvvvv' || 'ooooooooo' || 'wwwwwww'
  ), '[^a-z]', '', 'g'), 'vv', 'w') like '%tethervow%'
$$;

-- Control characters, and those that turn the direction of the text around them. Joiners are letters' business.
create function private.without_controls(text text) returns text
language sql immutable set search_path = '' as $$
  select regexp_replace(text, '[\u0001-\u001f\u007f-\u009f\u061c\u200b\u200e\u200f\u2028-\u202e\u2060-\u206f\ufeff\ufff9-\ufffb]', '', 'g')
$$;

-- What is wrong with a name, in words for its owner; null when nothing is.
create function private.problem_with_name(name text) returns text
language sql immutable set search_path = '' as $$
  select case
    -- Some characters are there and can't be seen.
    when name !~ ('[^\s\u00a0\u00ad\u0300-\u036f\u061c\u115f\u1160\u17b4\u17b5\u180b-\u180e\u2000-\u200f\u2028-\u202f'
      || '\u205f-\u206f\u2800\u3000\u3164\ufe00-\ufe0f\ufeff\uffa0\ufff9-\ufffb\U0001d173-\U0001d17a\U000e0000-\U000e0fff]')
      then 'Please enter your name.'
    when length(name) > 100 then 'A name can have at most 100 characters.'
    when name <> private.without_controls(name) then 'A name can''t hold invisible control characters.'
    when private.holds_web_address(name) then 'A name can''t hold a web address.'
    when private.passes_for_service(name) then 'This name belongs to Tethervow. Please enter your own name.'
  end
$$;

revoke execute on function
  private.holds_web_address, private.passes_for_service, private.without_controls, private.problem_with_name
from public, anon;
grant execute on function
  private.holds_web_address, private.passes_for_service, private.without_controls, private.problem_with_name
to authenticated, service_role;

create function private.guard_name() returns trigger
language plpgsql set search_path = '' as $$
declare
  problem text;
begin
  if tg_op = 'INSERT' then
    -- Refused here, the whole sign-up would fail without a word. What can be mended is, and the rest is called
    -- "New Member" until its owner enters another name.
    new.full_name := left(btrim(private.without_controls(new.full_name)), 100);
    if private.holds_web_address(new.full_name) then
      new.full_name := regexp_replace(new.full_name, '[.:/]+', ' ', 'g');
    end if;
    if private.problem_with_name(new.full_name) is not null then new.full_name := 'New Member'; end if;
  elsif private.is_client_write() then
    if new.full_name is distinct from old.full_name then problem := private.problem_with_name(new.full_name); end if;
    -- Dots are usual here.
    if new.username is distinct from old.username
      and private.problem_with_name(replace(new.username, '.', '')) is not null then
      problem := 'This username can''t be used. Please choose another one.';
    end if;
    if problem is not null then perform private.refuse(problem); end if;
  end if;
  return new;
end $$;

create trigger guard_name before insert or update of full_name, username on public.users
  for each row execute function private.guard_name();

-- A proof of identity speaks of a name. A document under review goes back as well: whoever reviews it may still have
-- the old name before them.
create function private.end_proof_of_name() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.id_verified := false;
  update public.verification_documents set status = 'rejected', reviewed_at = now(), reviewed_by = null,
    rejection_reason = 'Your name has changed. Please submit a document that shows the new one.'
  where user_id = new.id and status in ('pending', 'approved');
  return new;
end $$;

-- Runs after the guard, which would take the end of the proof for a member's own doing.
create trigger new_name_ends_proof before update of full_name on public.users
  for each row when (btrim(old.full_name) <> btrim(new.full_name))
  execute function private.end_proof_of_name();

revoke execute on function private.guard_name, private.end_proof_of_name from public, anon, authenticated;

/* Phone numbers -------------------------------------------------------------------------------------------- */

-- Who owns a phone number. It is whoever entered the code sent to it last: numbers are given to somebody else after a
-- while, and nobody tells us. Registrations meant for a number, its place in the search and the sight of couples who
-- show themselves to "verified" members only all follow this table. `users.phone_verified` is the badge that others
-- see. Staff can set it as well, and then it is that badge and nothing more.
create table private.proven_numbers (
  phone_number text primary key,
  member uuid not null unique references public.users (id) on delete cascade
);

create function private.has_proven_number(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.proven_numbers where proven_numbers.member = has_proven_number.member)
$$;

create function private.keep_proof_of_number() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('owner of ' || new.phone_number, 0));
  -- Who had the number before loses the badge too, and with it the row here.
  update public.users set phone_verified = false
  where id = (select member from private.proven_numbers where phone_number = new.phone_number and member <> new.id);
  delete from private.proven_numbers where member = new.id and phone_number <> new.phone_number;
  insert into private.proven_numbers values (new.phone_number, new.id) on conflict (phone_number) do nothing;
  return null;
end $$;

-- Codes are checked by the backend. What clients write, staff among them, proves nothing.
create trigger keep_proof_of_number after insert or update of phone_number, phone_verified on public.users
  for each row when (new.phone_verified and new.phone_number <> '' and not private.is_client_write())
  execute function private.keep_proof_of_number();

create function private.end_proof_of_number() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.proven_numbers where member = new.id;
  return null;
end $$;

create trigger end_proof_of_number after update of phone_number, phone_verified on public.users
  for each row when (not new.phone_verified or new.phone_number = '') execute function private.end_proof_of_number();

revoke execute on function private.has_proven_number, private.keep_proof_of_number, private.end_proof_of_number
from public, anon, authenticated;

/* What every member has ------------------------------------------------------------------------------------ */

-- Four tables with one row a member, made with the account.

create table public.profiles (
  id uuid primary key references public.users (id) on delete cascade,
  -- The mailed link was opened. The web server sets it; members can't.
  is_verified boolean not null default false,
  -- Somebody opened it outside the account's own sessions and said that the account was theirs. People press such
  -- buttons without reading, so this isn't enough for what could lock them out.
  is_confirmed_elsewhere boolean not null default false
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
grant select,
  insert (user_id, has_completed_onboarding, onboarding_version, ai_explanation_viewed, consent_given, location_provided),
  update (user_id, has_completed_onboarding, onboarding_version, ai_explanation_viewed, consent_given, location_provided)
on public.user_onboarding_data to authenticated;

create policy "members read their own onboarding" on public.user_onboarding_data for select to authenticated
  using (user_id = (select auth.uid()));

create policy "members record their own onboarding" on public.user_onboarding_data for insert to authenticated
  with check (user_id = (select auth.uid()));

create policy "members change their own onboarding" on public.user_onboarding_data for update to authenticated
  using (user_id = (select auth.uid()));

create function private.stamp_onboarding() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.consent_given_at := case when new.consent_given then coalesce(new.consent_given_at, now()) end;
  new.completed_at := case when new.has_completed_onboarding then coalesce(new.completed_at, now()) end;
  return new;
end $$;
revoke execute on function private.stamp_onboarding from public, anon, authenticated;

create trigger stamp before insert or update on public.user_onboarding_data
  for each row execute function private.stamp_onboarding();

create table public.user_settings (
  user_id uuid primary key references public.users (id) on delete cascade,
  theme_preference text check (theme_preference in ('light', 'dark', 'system')),
  visual_theme text check (visual_theme in ('default', 'colorful', 'minimal')),
  language text check (language in ('en', 'es', 'fr')),
  notification_settings jsonb check (length(notification_settings::text) <= 10000),
  privacy_settings jsonb check (length(privacy_settings::text) <= 10000),
  -- Of the device that was used last, as it names it. Whoever has an appointment with the member learns it.
  time_zone text check (time_zone ~ '^[[:alnum:]_+/-]{1,50}$')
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

-- Who is here. To whom that is shown depends on ties, so the policy stands with them; how it is kept, with the chats.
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

create policy "ended sessions hear nothing" on public.user_status as restrictive to authenticated
  using ((select private.is_session_open()));

-- As with names and pictures. Taking a text back is always possible.
create function private.refuse_new_status_text() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    perform private.refuse_unless_active();
  end if;
  return new;
end $$;
revoke execute on function private.refuse_new_status_text from public, anon, authenticated;

create trigger refuse_new_status_text before update of custom_status_text on public.user_status
  for each row when (new.custom_status_text is distinct from old.custom_status_text and new.custom_status_text <> '')
  execute function private.refuse_new_status_text();

/* How an account begins ------------------------------------------------------------------------------------ */

-- What an account says of itself at sign-up travels with each request, in its token. With a text of 20,000 characters
-- in there, every request is too large, and its owner is locked out.
create function private.shorten_account_data() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.raw_user_meta_data := jsonb_strip_nulls(jsonb_build_object(
    'full_name', left(new.raw_user_meta_data ->> 'full_name', 100),
    'phone_number', left(new.raw_user_meta_data ->> 'phone_number', 50)));
  return new;
end $$;
revoke execute on function private.shorten_account_data from public, anon, authenticated;

create trigger shorten_account_data before insert or update of raw_user_meta_data on auth.users
  for each row when (octet_length(new.raw_user_meta_data::text) > 2000)
  execute function private.shorten_account_data();

create function private.add_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.users (id, full_name, email, phone_number) values (
    new.id,
    left(coalesce(new.raw_user_meta_data ->> 'full_name', ''), 1000),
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

-- The auth service would let any open session change the account's address, and with it who can ever set a new
-- password. Whoever runs the installation can still change one in SQL, and vouches for it.
create function private.keep_address() returns trigger
language plpgsql set search_path = '' as $$
begin
  if current_user = 'supabase_auth_admin' then
    raise exception 'An account keeps its address.' using errcode = '42501';
  end if;
  return new;
end $$;
revoke execute on function private.keep_address from public, anon, authenticated;

create trigger keep_address before update of email on auth.users
  for each row when (lower(old.email) is distinct from lower(new.email)) execute function private.keep_address();

create function private.follow_address() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.users set email = lower(coalesce(new.email, '')) where id = new.id;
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
  where p.id = u.id and p.is_verified and not p.is_confirmed_elsewhere and u.email <> '' and u.email = lower(private.setting('first_admin_email'))
    and not exists (select from public.users where role = 'super_admin');
  return null;
end $$;

create trigger promote_first_admin after update on public.profiles
  for each row when (new.is_verified and old is distinct from new) execute function private.promote_first_admin();

create trigger promote_first_admin after insert or update on private.settings
  for each row when (new.name = 'first_admin_email') execute function private.promote_first_admin();

/* Mailed links --------------------------------------------------------------------------------------------- */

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
alter table public.account_mails enable row level security;
revoke all on public.account_mails from anon, authenticated;
comment on table public.account_mails is
  'rls_enabled_no_policy: only the web server writes and reads it, through procedures.';

create index account_mails_email_idx on public.account_mails (email, purpose, created_at);
create index account_mails_origin_idx on public.account_mails (origin, created_at);
create index account_mails_user_id_idx on public.account_mails (user_id);
create index account_mails_created_at_idx on public.account_mails (created_at);

-- Notes a request and its token. Answers "limited", "unknown" or "send", and "sent" for a mail that nobody asked for by a
-- press while another one of the last hour still waits to be opened.
create function public.request_account_mail(
  p_purpose text,
  p_email text,
  p_origin text,
  p_token_hash text,
  p_valid_minutes int,
  p_most_for_email int,
  p_most_for_origin int,
  p_automatic boolean default false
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

  if p_automatic and exists (select from public.account_mails
      where email = address and purpose = p_purpose and user_id is not null
        and created_at > now() - interval '1 hour' and expires_at > now()) then
    return 'sent';
  end if;
  if (select count(*) from public.account_mails
      where email = address and purpose = p_purpose and created_at > now() - interval '1 hour') >= p_most_for_email
    -- Each of these works for a day, and whoever has the address may never have asked for one.
    or p_purpose = 'verify_email' and (select count(*) from public.account_mails
      where email = address and purpose = p_purpose and created_at > now() - interval '1 day') >= 2 * p_most_for_email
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

-- Anybody can sign up with somebody else's address. So whoever proves an address that nobody proved before keeps what
-- the account holds only if they also made it, which the session of the sign-up tells, or they themselves. Everybody
-- else begins with nothing: no profile, no session and no second factor of a stranger.

create function private.set_confirmed(member uuid, elsewhere boolean default false) returns void
language sql security definer set search_path = '' as $$
  update public.users set email_verified = true where id = member and not email_verified;
  update public.profiles set is_verified = true, is_confirmed_elsewhere = elsewhere where id = member;
$$;

create function private.empty_account(member uuid) returns void
language sql security definer set search_path = '' as $$
  delete from auth.sessions where user_id = member;
  delete from auth.mfa_factors where user_id = member;
  delete from public.user_onboarding_data where user_id = member;
  delete from public.users where id = member;
  update auth.users set raw_user_meta_data = '{}' where id = member;
  insert into public.users (id, email) select id, coalesce(email, '') from auth.users where id = member;
$$;

revoke execute on function private.set_confirmed, private.empty_account from public, anon, authenticated;

-- What becomes of a mailed link that is opened. `p_signed_in` is whose session it was opened in, if any; `p_is_own` is
-- what somebody without one answered when they were asked whether they had signed up.
--   "confirmed"  also when it is opened again: mail programs and impatient people do it
--   "ask"        nobody has said yet whose account it is
--   "removed"    it was a stranger's, and the address is free
--   "invalid"
create function public.open_confirmation_link(p_token_hash text, p_signed_in uuid default null,
  p_is_own boolean default null) returns text
language plpgsql security definer set search_path = '' as $$
declare
  mail public.account_mails;
begin
  select m.* into mail
  from public.account_mails m join auth.users u on u.id = m.user_id and lower(u.email) = m.email
  where m.token_hash = p_token_hash and m.purpose = 'verify_email' and m.expires_at > now()
  for update of m;
  if not found then return 'invalid'; end if;
  if private.has_confirmed_email(mail.user_id) then return 'confirmed'; end if;

  if mail.user_id is distinct from p_signed_in and p_is_own is not true then
    if p_is_own is null then return 'ask'; end if;
    perform private.delete_accounts(array[mail.user_id]);
    return 'removed';
  end if;
  perform private.set_confirmed(mail.user_id, elsewhere := mail.user_id is distinct from p_signed_in);
  return 'confirmed';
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

-- After the password was changed by a mailed link, which proves the address as well. `p_signed_in` as above.
create function public.finish_password_reset(p_member uuid, p_signed_in uuid default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if not private.has_confirmed_email(p_member) then
    if p_member is distinct from p_signed_in then perform private.empty_account(p_member); end if;
  end if;
  perform private.set_confirmed(p_member);
  -- Whatever other links are still in the mailbox are worth nothing now.
  update public.account_mails set used_at = now()
  where user_id = p_member and purpose = 'reset_password' and used_at is null;
end $$;

revoke execute on function public.request_account_mail, public.open_confirmation_link, public.take_reset_token,
  public.finish_password_reset
from public, anon, authenticated;

/* Sign-ins ------------------------------------------------------------------------------------------------- */

-- Members see where they are signed in, and can end it there: a session and its row here end together.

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
alter table public.user_sessions enable row level security;
revoke all on public.user_sessions from anon, authenticated;
-- Which sign-in a row speaks of is read from the token. Whoever got into an account could otherwise point their row
-- elsewhere, and stay when its owner ends it.
grant select, insert (user_id, session_token, device_info), update (session_token, device_info, is_active)
on public.user_sessions to authenticated;

create policy "members read their own sign-ins" on public.user_sessions for select to authenticated
  using (user_id = (select auth.uid()));

create policy "a device records its own sign-in" on public.user_sessions for insert to authenticated
  with check (user_id = (select auth.uid()) and auth_session_id = ((select auth.jwt()) ->> 'session_id')::uuid);

create policy "members change their own sign-ins" on public.user_sessions for update to authenticated
  using (user_id = (select auth.uid()));

create index user_sessions_user_id_idx on public.user_sessions (user_id, last_active desc);

-- A device writes its token each time it is used.
create function private.stamp_sign_in() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.last_active := now();
  return new;
end $$;
revoke execute on function private.stamp_sign_in from public, anon, authenticated;

create trigger stamp before update of session_token on public.user_sessions
  for each row execute function private.stamp_sign_in();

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
  update public.push_notification_tokens set active = false where auth_session_id = old.id and active;
  return null;
end $$;

create trigger close_sign_in after delete on auth.sessions
  for each row execute function private.close_sign_in();

-- For server functions: who calls, if their session is open.
create function public.signed_in_member() returns uuid
language sql stable set search_path = '' as $$
  select auth.uid()
$$;
revoke execute on function public.signed_in_member from public, anon;
grant execute on function public.signed_in_member to authenticated;

/* The second factor ---------------------------------------------------------------------------------------- */

-- A code from an authenticator app, or one of ten backup codes. Where it is on, a session reaches nothing until it has
-- given one, and the password alone neither changes the account nor keeps its owner out.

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
revoke all on public.user_2fa from anon, authenticated;
-- Nobody reads a secret back. Writing goes through the procedures below.
grant select (user_id, enabled, last_used_at) on public.user_2fa to authenticated;

create policy "members see whether theirs is on" on public.user_2fa for select to authenticated
  using (user_id = (select auth.uid()));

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

-- Whether the caller's session still owes a code. One that was ended owes none: it is over, like any other.
create function private.needs_code() returns boolean
language sql stable security definer set search_path = '' as $$
  select auth.jwt() ->> 'role' is not distinct from 'authenticated'
    and exists (select from public.user_2fa where user_id = auth.uid() and enabled and secret is not null)
    and exists (select from auth.sessions where id = (auth.jwt() ->> 'session_id')::uuid)
    and not exists (select from private.proven_sessions where session_id = (auth.jwt() ->> 'session_id')::uuid)
$$;
revoke execute on function private.needs_code from public;
grant execute on function private.needs_code to anon, authenticated, service_role;

-- The app makes the secret and the codes. They count from the first right code on. Not before the address is confirmed:
-- a stranger could have signed up with it, and its owner would never get past the code.
create function public.set_up_two_factor(secret text, backup_codes text[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if not private.has_confirmed_email((select auth.uid())) then
    perform private.refuse('Please confirm your email address first.');
  elsif exists (select from public.profiles where id = (select auth.uid()) and is_confirmed_elsewhere) then
    raise exception 'Please enter a code from your mailbox first.' using errcode = '42501', hint = 'email code';
  end if;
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
revoke execute on function private.one_time_code from public, anon, authenticated;

-- Takes the caller's code. The first right one after a setup switches two-factor on; from then on it is how a session
-- proves itself. Wrong codes are counted for the member, since anybody with the password can open many sessions. They
-- can use up the tries as well, so backup codes, which are too long to be guessed, always work.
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

-- Only sessions that have given a code get here.
create function public.switch_off_two_factor() returns void
language sql security definer set search_path = '' as $$
  update public.user_2fa set enabled = false, secret = null, backup_codes = null where user_id = (select auth.uid())
$$;

revoke execute on function public.set_up_two_factor, public.verify_two_factor,
  public.switch_off_two_factor
from public, anon;
grant execute on function public.set_up_two_factor, public.verify_two_factor,
  public.switch_off_two_factor
to authenticated;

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

revoke execute on function private.guard_account, private.raise_session from public, anon, authenticated;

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
alter table public.activity_logs enable row level security;
revoke all on public.activity_logs from anon, authenticated;
grant select on public.activity_logs to authenticated;
grant insert (user_id, action, resource_type, resource_id, details) on public.activity_logs to authenticated;

create policy "super admins read what was done" on public.activity_logs for select to authenticated
  using ((select private.is_super_admin()));

-- What staff decide is logged by the backend.
create policy "members log what they did" on public.activity_logs for insert to authenticated
  with check (user_id = (select auth.uid()) and action in ('end_relationship_request', 'end_relationship_confirmed',
    'edit_comment', 'delete_comment', 'share_post', 'share_reel', 'edit_post', 'delete_post', 'edit_reel',
    'delete_reel'));

create index activity_logs_user_id_idx on public.activity_logs (user_id, created_at desc);

-- Nobody buries what others did: of a day's entries by one member the first hundred are kept.
create function private.keep_log_readable() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('log of ' || new.user_id, 0));
  if (select count(*) from public.activity_logs
      where user_id = new.user_id and created_at > now() - interval '1 day') >= 100 then
    return null;
  end if;
  return new;
end $$;
revoke execute on function private.keep_log_readable from public, anon, authenticated;

create trigger keep_readable before insert on public.activity_logs
  for each row when (private.is_client_write()) execute function private.keep_log_readable();
create index activity_logs_resource_id_idx on public.activity_logs (resource_id);
create index activity_logs_created_at_idx on public.activity_logs (created_at desc);

/* Looking members up --------------------------------------------------------------------------------------- */

-- A member's profile in one answer. Whom that member has blocked finds nothing. Whoever blocked the member still finds
-- the profile, to take the block back. Staff see whom they decide about.
create function public.get_profile(member uuid)
returns table (
  id uuid, full_name text, profile_picture text, phone_verified boolean, email_verified boolean, id_verified boolean,
  post_count int, follower_count int, following_count int
)
language sql stable set search_path = '' as $$
  select u.id, u.full_name, u.profile_picture, u.phone_verified, u.email_verified, u.id_verified,
    -- Staff read more of them, but nobody's profile shows what waits for review except to its owner.
    (select count(*) from public.posts p
      where p.user_id = u.id and (p.moderation_status = 'approved' or p.user_id = (select auth.uid())))::int,
    (select count(*) from public.follows f where f.following_id = u.id)::int,
    (select count(*) from public.follows f where f.follower_id = u.id)::int
  from public.users u
  where u.id = get_profile.member
    and (not private.is_blocked((select auth.uid()), u.id) or (select private.is_staff()))
$$;

-- For admins: those with this name, or whose address or number contains the text, newest first, behind the last one that was read.
create function public.find_accounts(search text, at_most int, last_created_at timestamptz default null,
  last_id uuid default null)
returns table (id uuid, full_name text, email text, phone_number text, profile_picture text, role text,
  phone_verified boolean, email_verified boolean, id_verified boolean, created_at timestamptz, banned_at timestamptz)
language plpgsql stable security definer set search_path = ''
-- The plan depends on the text: a rare one is looked up, a common one found on the way through the newest.
set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
declare
  query text := lower(btrim(left(search, 200)));
  inside text := '%' || regexp_replace(query, '([\\%_])', '\\\1', 'g') || '%';
  words text[] := private.words_to_find(query);
  number_inside text := case when query ~ '^\+?[\d\s().-]+$'
    then '%' || regexp_replace(query, '[\s().-]', '', 'g') || '%' else inside end;
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can list members.');
  return query
  select u.id, u.full_name, u.email, u.phone_number, u.profile_picture, u.role,
    u.phone_verified, u.email_verified, u.id_verified, u.created_at,
    u.banned_at
  from public.users u
  where (last_created_at is null or (u.created_at, u.id) < (last_created_at, last_id))
    and (query = '' or private.is_named(u.full_name, words) or u.email like inside
      or u.phone_number like number_inside
      -- How a member without a name is listed.
      or u.full_name = '' and 'unknown' like inside)
  order by u.created_at desc, u.id desc limit least(at_most, 100);
end $$;

-- Counts alone: nobody gets rows to read.
create function public.platform_counts()
returns table (users bigint, verified_users bigint, relationships bigint, verified_relationships bigint, posts bigint,
  reels bigint, messages bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can see these figures.');
  return query select
    (select count(*) from public.users), (select count(*) from public.users where phone_verified),
    (select count(*) from public.relationships), (select count(*) from public.relationships where status = 'verified'),
    (select count(*) from public.posts), (select count(*) from public.reels), (select count(*) from public.messages);
end $$;

revoke execute on function public.get_profile, public.find_accounts, public.platform_counts from public, anon;
grant execute on function public.get_profile, public.find_accounts, public.platform_counts to authenticated;

/* Deleting an account -------------------------------------------------------------------------------------- */

-- How many accounts were deleted. An account takes rows of every table with it, in an order of its own. Whoever does
-- something with the member at that moment would wait for the account and the account for them, until the database ends
-- one of the two with an error. So this lets go of everything after a short wait, long before the database would step
-- in, and begins again. The others finish what they do.
create function private.delete_accounts(members uuid[]) returns int
language plpgsql security definer set search_path = '' set lock_timeout = '300ms' as $$
declare
  deleted int;
begin
  for attempt in 1 .. 15 loop
    begin
      delete from auth.users where id = any (members);
      get diagnostics deleted = row_count;
      return deleted;
    exception when lock_not_available or deadlock_detected then
      -- Two who leave at once don't keep meeting.
      perform pg_sleep(random() * 0.1);
    end;
  end loop;
  raise exception 'The account is busy at the moment. Please try again.' using errcode = '55P03';
end $$;
revoke execute on function private.delete_accounts from public, anon, authenticated;

create function public.delete_user_account() returns void
language plpgsql security definer set search_path = '' as $$
begin
  if private.delete_accounts(array[(select auth.uid())]) = 0 then
    perform private.refuse('There is no account to delete.');
  end if;
end $$;

-- Deletes another member's account for good. Whoever does that answers for it: for 90 days the log says whose it was.
create function public.delete_member(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  gone public.users;
begin
  if not private.is_super_admin() then
    perform private.refuse('Only super admins can delete accounts.');
  elsif not exists (select from public.users where id = member) then
    raise exception 'This account no longer exists.' using errcode = '22023';
  elsif not private.outranks(member) then
    perform private.refuse('You can only delete members of a lower role.');
  end if;
  select * into gone from public.users where id = member;
  perform private.delete_accounts(array[member]);
  insert into public.activity_logs (user_id, action, resource_type, details)
  values ((select auth.uid()), 'admin_delete_user', 'user',
    jsonb_build_object('role', gone.role, 'name', gone.full_name, 'email', gone.email));
end $$;

revoke execute on function public.delete_user_account, public.delete_member from public, anon;
grant execute on function public.delete_user_account, public.delete_member to authenticated;

/* What goes with an account -------------------------------------------------------------------------------- */

-- A member's rows and files go with the account, and their partner is free and told. Whoever leaves also takes along
-- what the application wrote about them to others: notices with their name, the name on an ended relationship, and what
-- a log says of them.

create function private.take_traces_along() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.id = private.assistant_id() then
    perform private.refuse('The assistant can''t be deleted.');
  end if;
  delete from public.notifications n using private.notice_senders s
  where s.sender_id = old.id and n.id = s.notification_id;

  -- Why they wanted to part. What they asked as staff stays.
  delete from public.disputes d using public.relationships r
  where d.initiated_by = old.id and r.id = d.relationship_id and private.is_side(r, old.id);

  -- What they decided as staff stays in the log without them, and also without the one whom it was about.
  delete from public.activity_logs where user_id = old.id and not starts_with(action, 'admin_');
  update public.activity_logs set details = nullif(details - 'adminId', '{}')
  where user_id = old.id and details ? 'adminId';
  update public.activity_logs set resource_id = null, details = null where resource_id = old.id::text;
  return old;
end $$;
revoke execute on function private.take_traces_along from public, anon, authenticated;

-- Named so that it runs before `take_leave`, whose notices to others stay.
create trigger a_take_traces_along before delete on public.users
  for each row execute function private.take_traces_along();

-- What an ended relationship says of the one who leaves changes in one step. Both partners can be deleted in one
-- statement, and a row changed twice there would have its owner looked for, who is gone by then.
create function private.take_leave() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.discarded_files (bucket_id, name)
  select bucket_id, name from storage.objects where owner_id = old.id::text
  union
  -- The face of the one who leaves, as their partner uploaded it.
  select o.bucket_id, o.name
  from public.relationships r join storage.objects o on o.owner_id = r.user_id::text and o.bucket_id = 'avatars'
  where r.partner_user_id = old.id and o.name = split_part(r.partner_face_photo, '/avatars/', 2)
  on conflict do nothing;

  perform private.notify(user_id, 'relationship_ended', 'Relationship Ended', 'Your relationship has been ended',
    jsonb_build_object('relationshipId', id))
  from public.relationships where partner_user_id = old.id and status = 'verified';

  update public.relationships
  set status = 'ended', end_date = coalesce(end_date, now()), partner_face_photo = null,
    partner_name = 'Deleted member', partner_phone = null
  where partner_user_id = old.id;
  return old;
end $$;

create trigger take_leave before delete on public.users
  for each row execute function private.take_leave();
