-- Bounds that nobody meets who uses the application, and without which one member could fill it.

/* Files ------------------------------------------------------------------------------------------------------- */

-- What each member stored on the last day on which they stored anything. Files that were deleted since count too.
create table private.uploads (
  member uuid primary key references public.users (id) on delete cascade,
  day date not null,
  files int not null,
  bytes bigint not null
);

create function private.count_upload() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.uploads as counted (member, day, files, bytes)
  select id, current_date, 1, coalesce((new.metadata ->> 'size')::bigint, 0)
  from public.users where id = new.owner_id::uuid
  on conflict (member) do update set day = excluded.day,
    files = case counted.day when excluded.day then counted.files else 0 end + 1,
    bytes = case counted.day when excluded.day then counted.bytes else 0 end + excluded.bytes;
  return null;
end $$;
create trigger count_upload after insert or update of version on storage.objects for each row
  when (new.owner_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$') execute function private.count_upload();

create function private.may_store_more() returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (select from private.uploads where member = (select auth.uid()) and day = current_date
    and (files >= 500 or bytes >= 5 * 1024 ^ 3))
$$;
revoke execute on function private.count_upload from public, anon, authenticated;
revoke execute on function private.may_store_more from public, anon;
grant execute on function private.may_store_more to authenticated, service_role;

create policy "nobody fills the storage" on storage.objects as restrictive for insert to authenticated
  with check ((select private.may_store_more()));

/* Devices ----------------------------------------------------------------------------------------------------- */

-- Each notice is sent to every device. Of more than 20, those that registered longest ago are forgotten.
create function private.forget_oldest_devices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('devices of ' || new.user_id, 0));
  delete from public.push_notification_tokens where user_id = new.user_id and token in (
    select token from public.push_notification_tokens where user_id = new.user_id and token <> new.token
    order by active desc, updated_at desc offset 19);
  return null;
end $$;
revoke execute on function private.forget_oldest_devices from public, anon, authenticated;
create trigger forget_oldest_devices after insert on public.push_notification_tokens
  for each row execute function private.forget_oldest_devices();
