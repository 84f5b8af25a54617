set check_function_bodies = off; -- Functions here name tables of later files.

-- What holds for the whole schema, and the small questions and refusals from which every area builds its rights.
--
-- Clients write many tables directly. Row-level security says which rows are theirs to read and write. What a policy
-- can't say, or would refuse without a reason, a trigger says. What touches several rows or several members is a
-- procedure.
--
-- Where an object has a `comment`, it answers a finding of the hosted service's database advisor and begins with the
-- name of the rule, so that whoever reads the findings finds the answer.

/* Rights by default ---------------------------------------------------------------------------------------- */

-- Clients come as `anon` (visitors) or `authenticated` (members) and get what is granted to them by name. Server
-- functions and the web server come as `service_role`, which passes row-level security, and have all tables and
-- procedures of the API.
alter default privileges in schema public grant select, insert, update, delete on tables to service_role;
alter default privileges in schema public grant execute on functions to service_role;

-- Some installations give clients everything by default, and PostgreSQL lets everybody call a new function. So each
-- table and each procedure first takes that back. For sequences it is done here: identity columns need no rights on
-- theirs.
alter default privileges in schema public revoke all on sequences from anon, authenticated;

-- Not reachable through the API. What lives there is for policies, triggers and procedures; policies ask with the
-- rights of whoever calls.
create schema private;
grant usage on schema private to anon, authenticated, service_role;

create extension if not exists pg_trgm with schema extensions;
create extension if not exists pgcrypto with schema extensions;

-- The hosted service offers its scheduler and its outgoing requests as extensions.
do $$
declare
  extension text;
begin
  for extension in select name from pg_available_extensions where name in ('pg_cron', 'pg_net') loop
    execute format('create extension if not exists %I', extension);
  end loop;
end $$;

/* Settings of the installation ----------------------------------------------------------------------------- */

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

-- Has a server function do something, once the transaction is over. Takes two settings, and does nothing without both:
--   functions_url     where the server functions are reached, without a trailing slash
--   functions_secret  the same text as FUNCTIONS_SECRET in the functions' environment, by which they know who is asking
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

/* Refusals ------------------------------------------------------------------------------------------------- */

-- For what somebody isn't allowed to do. Row-level security hides rows; where a member must learn why something was
-- refused, this raises it.
create function private.refuse(reason text) returns void
language plpgsql set search_path = '' as $$
begin
  raise exception '%', reason using errcode = '42501';
end $$;

-- For what can't be done as it was asked.
create function private.invalid(reason text) returns void
language plpgsql set search_path = '' as $$
begin
  raise exception '%', reason using errcode = '22023';
end $$;

-- True while a client writes a table directly. Procedures, jobs and server functions run as somebody else,
-- so a guard trigger that asks this first binds clients only. Must stay `security invoker`.
create function private.is_client_write() returns boolean
language sql stable set search_path = '' as $$
  select current_user in ('anon', 'authenticated')
$$;

-- An answer that is null allows nothing.
create function private.refuse_unless(allowed boolean, reason text) returns void
language plpgsql set search_path = '' as $$
begin
  if allowed is not true then perform private.refuse(reason); end if;
end $$;

/* Staff ---------------------------------------------------------------------------------------------------- */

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

-- In policies write `(select private.is_staff())`: asked once a statement, not once a row. The same goes for every
-- question here that takes no row.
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

-- For procedures that take something from a member. Approving is left to all staff: somebody has to approve the
-- profiles of the highest.
create function private.refuse_unless_outranked(member uuid) returns void
language plpgsql stable set search_path = '' as $$
begin
  perform private.refuse_unless(private.outranks(member), 'You cannot modify users with equal or higher role than yours');
end $$;
revoke execute on function private.refuse_unless_outranked from public, anon, authenticated;

-- Whom staff's notices go to. A banned member of staff is told nothing.
create function private.staff_members() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select id from public.users where role <> 'user' and banned_at is null
$$;
revoke execute on function private.staff_members from public, anon, authenticated;

-- For tables that only admins write. A policy alone would let a refused update or delete look like success.
create function private.refuse_unless_admin() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() and not private.is_admin() then
    perform private.refuse('Only admins can change this.');
  end if;
  return null;
end $$;

/* Members who may act -------------------------------------------------------------------------------------- */

-- Who is banned, or never confirmed an address, reaches nobody. Procedures through which members reach others begin
-- with `refuse_unless_active`. Tables that clients write have a restrictive policy that asks `is_active`: it comes on
-- top of those that say who may write what, whatever these become.

-- A mailed link was opened. Who never did could be anybody, many times over.
create function private.has_confirmed_email(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.profiles where id = member and is_verified)
$$;

create function private.is_banned(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.users where id = member and banned_at is not null)
$$;
revoke execute on function private.is_banned from public, anon;
-- Policies and views ask on behalf of whoever reads.
grant execute on function private.is_banned to authenticated, service_role;

-- True for a banned member, for one whose address isn't confirmed, and while a restriction on the feature or on
-- everything is in force. `all` asks for the last alone.
create function private.is_restricted(member uuid, feature text) returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.has_confirmed_email(member)
    or exists (select from public.users where id = member and banned_at is not null)
    or exists (
      select from public.user_restrictions
      where user_id = member and is_active and restricted_feature in (feature, 'all')
        and (expires_at is null or expires_at > now())
    )
$$;

create function private.is_active() returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.is_restricted((select auth.uid()), 'all')
$$;
revoke execute on function private.is_active from public, anon;
grant execute on function private.is_active to authenticated, service_role;

-- Raises the reason why the caller may not.
create function private.refuse_unless_active(feature text default 'all') returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if not exists (select from public.users where id = me) then
    perform private.refuse('Please sign in first.');
  elsif exists (select from public.users where id = me and banned_at is not null) then
    perform private.refuse('Your account is banned.');
  elsif not private.has_confirmed_email(me) then
    perform private.refuse('Please confirm your email address first.');
  elsif private.is_restricted(me, feature) then
    perform private.refuse('You are restricted from this.');
  end if;
end $$;

/* Floods --------------------------------------------------------------------------------------------------- */

-- For tables that members write themselves, one row or a thousand in a request: refuses more rows an hour than the
-- trigger names, which is more than anybody makes by hand. Each row of theirs reaches somebody.
create function private.refuse_flood() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if private.count_request((select auth.uid()), tg_table_name) > tg_argv[0]::int then
    perform private.invalid('You have done this very often. Please try again in an hour.');
  end if;
  return new;
end $$;
revoke execute on function private.refuse_flood from public, anon, authenticated;

/* Every request -------------------------------------------------------------------------------------------- */

-- Whether the caller's session may do anything. Visitors and server functions have none that could end. A session that
-- was ended is over at once, though its token stays valid for up to an hour; one that still owes a two-factor code
-- hasn't begun.
--
-- Requests for tables and procedures are turned away below. What goes other ways asks for itself: files, and each table
-- that clients follow live, by a policy "ended sessions hear nothing".
create function private.is_session_open() returns boolean
language sql stable security definer set search_path = '' as $$
  select auth.jwt() ->> 'role' is distinct from 'authenticated'
    or exists (select from auth.sessions where id = (auth.jwt() ->> 'session_id')::uuid) and not private.needs_code()
$$;

-- Runs before every request for a table or procedure. `request.path` names it, such as `/rpc/delete_user_account`.
-- The app knows by the code whether it has to sign in again or to ask for a code.
create function private.check_request() returns void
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

revoke execute on function private.is_session_open, private.check_request from public;
grant execute on function private.is_session_open, private.check_request to anon, authenticated, service_role;

alter role authenticator set pgrst.db_pre_request = 'private.check_request';

-- Whoever asks can make an answer slow, with many embedded rows for example, and it keeps a connection and a processor
-- busy until it ends.
-- Nothing that the app asks for takes a second, and nobody needs longer for what visitors are shown.
alter role authenticated set statement_timeout = '3s';
alter role anon set statement_timeout = '1s';

-- The API reads these settings when it starts, which it has done long before.
notify pgrst, 'reload config';

/* Names, numbers and lists --------------------------------------------------------------------------------- */

create function private.name_of(member uuid, otherwise text) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce((select nullif(btrim(full_name), '') from public.users where id = member), otherwise)
$$;

-- A name as people type it who have no key for its letters: "Zoë Ångström" becomes "zoe angstrom".
create function private.plain_name(name text) returns text
language sql immutable parallel safe as $$
  select translate(regexp_replace(lower(normalize(name, nfd)), '[\u0300-\u036f]', '', 'g'), 'øđłı’', 'odli''')
$$;
-- A function with a path of its own is never merged into the query that calls it, and search would call this one for
-- every member.
comment on function private.plain_name is
  'function_search_path_mutable: merged into queries; calls built-in functions only.';

-- People are found by their name in one way everywhere: each word that was typed counts, in any order. A space stands
-- around the name and in place of hyphens and the like, so that every word begins and ends alike. Apostrophes are left
-- out, as by many who type "OConnor".
create function private.searchable_name(name text) returns text
language sql immutable parallel safe as $$
  select ' ' || translate(replace(private.plain_name(name), 'ß', 'ss'),
    E'-.,()"\u2010\u2011\u00a0\u3000''', '          ') || ' '
$$;

-- The words of a typed text as patterns for `is_named`, the longest first. One or two letters match only where a word
-- begins: anywhere else they match nearly everybody.
create function private.words_to_find(typed text) returns text[]
language sql immutable parallel safe set search_path = '' as $$
  select array_agg(case when length(word) < 3 then '% ' else '%' end
    || regexp_replace(word, '([\\%_])', '\\\1', 'g') || '%' order by length(word) desc, word)
  from regexp_split_to_table(private.searchable_name(typed), '\s+') word where word <> ''
$$;

-- The first two words are asked for by themselves because an index can look up those.
create function private.is_named(name text, words text[]) returns boolean
language sql immutable parallel safe as $$
  select private.searchable_name(name) like words[1] and private.searchable_name(name) like coalesce(words[2], words[1])
    and private.searchable_name(name) like all (words)
$$;

comment on function private.searchable_name is
  'function_search_path_mutable: merged into queries; names every schema.';
comment on function private.is_named is
  'function_search_path_mutable: merged into queries; names every schema.';

-- "+" and 10 to 15 digits, or null. The same rule as normalizePhoneNumber in the app: "00" in front is "+", and the "(0)"
-- of "+44 (0)20 7946 0958" is for calls within the country.
create function private.canonical_phone(typed text, default_country text default '1') returns text
language sql immutable parallel safe set search_path = '' as $$
  with kept as (select regexp_replace(regexp_replace(regexp_replace(coalesce(typed, ''),
    '^(\s*(\+|00)[^(]*)\(0\)', '\1'), '[^0-9+]', '', 'g'), '^00', '+') as text),
  full_number as (
    select regexp_replace(
      case when text like '+%' or length(text) > 10 then text else default_country || text end, '\D', '', 'g'
    ) as digits
    from kept where text <> ''
  )
  select '+' || digits from full_number where length(digits) between 10 and 15
$$;

-- Lists that others read hold texts alone: an entry that is null, or a list in a list, stops the screen of whoever
-- comes across it, staff's queue of posts included.
create function private.is_list_of_texts(list text[]) returns boolean
language sql immutable parallel safe set search_path = '' as $$
  select coalesce(array_ndims(list), 1) = 1 and not exists (select from unnest(list) entry where entry is null)
$$;

revoke execute on function private.is_list_of_texts from public, anon;
grant execute on function private.is_list_of_texts to authenticated, service_role;

-- For tables with a column `updated_at`.
create function private.touch_updated_at() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.updated_at := now();
  return new;
end $$;
