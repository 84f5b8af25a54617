-- One rule for the names under which members appear: in notices, beside what somebody did, and on every screen.

update public.users set full_name = left(full_name, 100) where length(full_name) > 100;
alter table public.users drop constraint users_full_name_check;
alter table public.users add check (length(full_name) <= 100);

drop trigger keep_name_of_assistant on public.users;
drop function private.keep_name_of_assistant();
drop function private.sounds_like_assistant(text);

-- A name as the eye reads it: letters of other alphabets, and digits, that look like those of "tethervow".
create function private.passes_for_service(name text) returns boolean
language sql immutable set search_path = '' as $$
  select replace(regexp_replace(translate(
    private.plain_name(normalize(coalesce(name, ''), nfkc)),
    'тτᴛŧƭʈ7' || 'еεєҽɛəᴇ3' || 'һнηћђʜħհ' || 'гᴦʀɾɼя' || 'νѵᴠʋυ' || 'оοօσөɵᴏ0' || 'ѡωᴡԝшщɯաʍ',
    'ttttttt' || 'eeeeeeee' || 'hhhhhhhh' || 'rrrrrr' || 'vvvvv' || 'oooooooo' || 'wwwwwwwww'
  ), '[^a-z]', '', 'g'), 'vv', 'w') like '%tethervow%'
$$;

-- Control characters, and those that turn the direction of the text around them. Joiners are letters' business.
create function private.without_controls(text text) returns text
language sql immutable set search_path = '' as $$
  select regexp_replace(text, '[\u0001-\u001f\u007f-\u009f\u061c\u200b\u200e\u200f\u2028-\u202e\u2060-\u206f\ufeff]', '', 'g')
$$;

-- What is wrong with a name, in words for its owner; null when nothing is.
create function private.problem_with_name(name text) returns text
language sql immutable set search_path = '' as $$
  select case
    -- Some characters are there and can't be seen.
    when name !~ '[^\s\u00a0\u00ad\u034f\u061c\u115f\u1160\u180b-\u180e\u2000-\u200f\u2028-\u202f\u205f-\u206f\u2800\u3000\u3164\ufeff\uffa0]'
      then 'Please enter your name.'
    when length(name) > 100 then 'A name can have at most 100 characters.'
    when name <> private.without_controls(name) then 'A name can''t hold invisible control characters.'
    when private.holds_web_address(name) then 'A name can''t hold a web address.'
    when private.passes_for_service(name) then 'This name belongs to Tethervow. Please enter your own name.'
  end
$$;

create or replace function private.guard_name() returns trigger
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
    if new.username is distinct from old.username and (private.passes_for_service(new.username)
      or new.username <> private.without_controls(new.username)) then
      problem := 'This username can''t be used. Please choose another one.';
    end if;
    if problem is not null then perform private.refuse(problem); end if;
  end if;
  return new;
end $$;
drop trigger guard_name on public.users;
create trigger guard_name before insert or update of full_name, username on public.users
  for each row execute function private.guard_name();

create or replace function private.add_member() returns trigger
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
create trigger shorten_account_data before insert or update of raw_user_meta_data on auth.users
  for each row when (octet_length(new.raw_user_meta_data::text) > 2000)
  execute function private.shorten_account_data();

revoke execute on function private.passes_for_service, private.without_controls, private.problem_with_name,
  private.shorten_account_data from public, anon, authenticated;
grant execute on function private.passes_for_service, private.without_controls, private.problem_with_name
  to authenticated, service_role;
