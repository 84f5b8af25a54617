-- A session that was ended is over at once, though its token stays valid for up to an hour.

-- Whether the caller's session still is one. Visitors and server functions have none that could end.
-- A member whose session may do nothing yet, or nothing any more, is shut out here and nowhere else.
create function private.is_session_open() returns boolean
language sql stable security definer set search_path = '' as $$
  select auth.jwt() ->> 'role' is distinct from 'authenticated'
    or exists (select from auth.sessions where id = (auth.jwt() ->> 'session_id')::uuid)
$$;

-- Runs before every request for a table or procedure. `request.path` names it, such as `/rpc/delete_user_account`.
-- The app knows by the code that it has to sign in again.
create function private.check_request() returns void
language plpgsql stable set search_path = '' as $$
begin
  if not private.is_session_open() then
    raise exception 'This session has ended. Please sign in again.' using errcode = 'PT401';
  end if;
end $$;

revoke all on function private.is_session_open, private.check_request from public, anon, authenticated;
grant execute on function private.is_session_open, private.check_request to anon, authenticated, service_role;

alter role authenticator set pgrst.db_pre_request = 'private.check_request';
-- Nobody needs longer for what visitors are shown.
alter role anon set statement_timeout = '1s';
notify pgrst, 'reload config';

-- Files and live changes don't come by that way. Restrictive policies hold beside all others, later ones included.
create policy "ended sessions reach no files" on storage.objects as restrictive to authenticated
  using ((select private.is_session_open()));

do $$
declare
  live regclass;
begin
  for live in select format('%I.%I', schemaname, tablename) from pg_publication_tables where pubname = 'supabase_realtime'
  loop
    execute format('create policy "ended sessions hear nothing" on %s as restrictive to authenticated
      using ((select private.is_session_open()))', live);
  end loop;
end $$;

/* Devices -------------------------------------------------------------------------------------------------- */

-- A device whose session was ended can't unregister itself any more, and must not go on showing notifications.
alter table public.push_notification_tokens add column auth_session_id uuid;
create index push_notification_tokens_auth_session_id_idx on public.push_notification_tokens (auth_session_id);

create function private.note_session_of_device() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    new.auth_session_id := (auth.jwt() ->> 'session_id')::uuid;
  end if;
  return new;
end $$;
revoke all on function private.note_session_of_device from public, anon, authenticated;

create trigger note_session before insert or update on public.push_notification_tokens
  for each row execute function private.note_session_of_device();

create or replace function private.close_sign_in() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.user_sessions set is_active = false where auth_session_id = old.id and is_active;
  update public.push_notification_tokens set active = false where auth_session_id = old.id and active;
  return null;
end $$;
