-- What happens around a member who leaves: their rows go with the account, their partner is free and told, their
-- files are removed.

/* Files to remove ------------------------------------------------------------------------------------------ */

-- A file is gone only when the storage service removes it, so the function `remove-files` asks for that. What is
-- still there a while later is asked for again.
create table private.discarded_files (
  bucket_id text not null,
  name text not null,
  asked_at timestamptz,
  primary key (bucket_id, name)
);

create function private.remove_discarded_files() returns void
language plpgsql security definer set search_path = '' as $$
declare
  files jsonb;
begin
  delete from private.discarded_files d
  where not exists (select from storage.objects o where o.bucket_id = d.bucket_id and o.name = d.name);

  with due as (
    update private.discarded_files d set asked_at = now()
    where (d.bucket_id, d.name) in (
      select bucket_id, name from private.discarded_files
      where asked_at is null or asked_at < now() - interval '1 hour'
      order by asked_at nulls first limit 1000
    )
    returning d.bucket_id, d.name
  ),
  by_bucket as (select bucket_id, jsonb_agg(name) as names from due group by bucket_id)
  select jsonb_object_agg(bucket_id, names) into files from by_bucket;

  if files is not null then
    perform private.call_function('remove-files', jsonb_build_object('files', files));
  end if;
end $$;

select cron.schedule('remove-discarded-files', '* * * * *', 'select private.remove_discarded_files()');

/* Leaving -------------------------------------------------------------------------------------------------- */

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
  set status = 'ended', end_date = coalesce(end_date, now()), partner_face_photo = null
  where partner_user_id = old.id;
  return old;
end $$;

create trigger take_leave before delete on public.users
  for each row execute function private.take_leave();
