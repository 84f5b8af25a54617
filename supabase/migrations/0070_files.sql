-- Files: which addresses lead to them, who may add, open and remove them, and how much.
--
-- The policies here hold for every bucket, or for those that several areas use; a bucket of one area stands with that
-- area. A file that no row needs any more is noted in `private.discarded_files`, and a job has it removed.

/* Which file an address names ------------------------------------------------------------------------------ */

-- "bucket/name" of the file that an address of the product's own storage leads to, however it is written; null for
-- any other address. Names of stored files are plain ASCII: an address that spells out anything else names none of
-- them. Raising an error there would let one member's address stop the removal of everybody's files.
create function private.stored_file(address text) returns text
language plpgsql immutable parallel safe set search_path = '' as $$
declare
  file text := substring(address from '/storage/v1/object/(?:public|sign)/([^?#]*)');
begin
  if file ~* '%([89a-f][0-9a-f]|00)' then return null; end if;
  if file like '%\%%' then
    select convert_from(string_agg(case when length(part[1]) = 3 then decode(substr(part[1], 2), 'hex')
      else convert_to(part[1], 'UTF8') end, '' order by place), 'UTF8')
    into file from regexp_matches(file, '%[0-9a-fA-F]{2}|.', 'g') with ordinality parts (part, place);
  end if;
  return regexp_replace(file, '/(\.?/)+', '/', 'g');
end $$;

create function private.stored_files(variadic addresses text[]) returns text[]
language sql immutable parallel safe set search_path = '' as $$
  select array_agg(private.stored_file(address)) from unnest(addresses) address
$$;

revoke execute on function private.stored_file, private.stored_files from public, anon;
-- They also stand in indexes, which whoever writes a row keeps up to date.
grant execute on function private.stored_file, private.stored_files to authenticated, service_role;

/* Only the product's own files ----------------------------------------------------------------------------- */

-- Pictures and files that members show others come from the product's own storage: any other address would tell its
-- owner who looked, and could be another picture tomorrow.

-- Where this installation is reached, as "https://host:port". A token names the address that issued it; the settings
-- hold where the server functions are, and in `served_at` any further addresses with spaces between.
create function private.own_origins() returns setof text
language sql stable security definer set search_path = '' as $$
  select lower(substring(address from '^https?://[^/]+'))
  from regexp_split_to_table(concat_ws(' ', (select auth.jwt()) ->> 'iss', private.setting('functions_url'),
    private.setting('served_at')), '\s+') address
  where address ~* '^https?://[^/]'
$$;

-- True for the address of a file in the product's own storage, under whichever of its addresses. An installation on
-- somebody's own machine is also reached by every address that the machine has in its network.
create function private.is_own_file(address text) returns boolean
language sql stable security definer set search_path = '' as $$
  with given as (
    select lower(substring(address from '^https?://[^/]+')) as origin
    where address ~* '^https?://[a-z0-9.:\[\]-]+/storage/v1/object/(public|sign)/[a-z0-9-]+/[^\s\\"<>]+$'
      and address !~* '/(\.|%2e){2}(/|$)' and private.stored_file(address) is not null
  )
  select exists (
    select from given join private.own_origins() own on own = given.origin or (
      own ~ '^http://(localhost|127\.0\.0\.1)(:|$)'
      and given.origin ~ '^http://(localhost|127\.0\.0\.1|10\.[0-9.]+|192\.168\.[0-9.]+|172\.(1[6-9]|2[0-9]|3[01])\.[0-9.]+)(:|$)'
      and substring(own from ':\d+$') is not distinct from substring(given.origin from ':\d+$'))
  )
$$;

revoke execute on function private.own_origins, private.is_own_file from public, anon;
grant execute on function private.own_origins, private.is_own_file to authenticated, service_role;

-- Takes the columns, of text or text[], in which members give addresses. What a row already had may stay, and so may
-- what the backend writes by itself.
create function private.refuse_foreign_files() returns trigger
language plpgsql set search_path = '' as $$
declare
  given jsonb := to_jsonb(new);
  kept jsonb := case tg_op when 'UPDATE' then to_jsonb(old) else '{}' end;
  name text;
begin
  if (select auth.uid()) is null then return new; end if;
  foreach name in array tg_argv loop
    if given -> name is distinct from kept -> name and exists (
      select from jsonb_array_elements_text(
        case jsonb_typeof(given -> name) when 'array' then given -> name else jsonb_build_array(given -> name) end
      ) address
      where address <> '' and not coalesce(kept -> name @> to_jsonb(address), false) and not private.is_own_file(address)
    ) then
      perform private.refuse('Please upload the file: addresses elsewhere are not accepted.');
    end if;
  end loop;
  return new;
end $$;
revoke execute on function private.refuse_foreign_files from public, anon;

-- Tables of later files have theirs beside them.
create trigger own_files before insert or update of profile_picture on public.users
  for each row execute function private.refuse_foreign_files('profile_picture');

create trigger own_files before insert or update of partner_face_photo on public.relationships
  for each row execute function private.refuse_foreign_files('partner_face_photo');

create trigger own_files before insert or update of evidence_urls on public.false_relationship_reports
  for each row execute function private.refuse_foreign_files('evidence_urls');

create trigger own_files before insert or update of verification_selfie_url on public.couple_certificates
  for each row execute function private.refuse_foreign_files('verification_selfie_url');

/* Where files lie ------------------------------------------------------------------------------------------ */

-- These buckets are public by address; nobody lists or overwrites what others put there. No type that a browser would
-- run as a page is accepted.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('avatars', 'avatars', true, 10485760,
    array['image/jpeg', 'image/jpg', 'image/png', 'image/webp', 'image/gif', 'image/heic', 'image/heif']),
  ('media', 'media', true, 104857600,
    array['image/jpeg', 'image/jpg', 'image/png', 'image/webp', 'image/gif', 'image/heic', 'image/heif',
      'video/mp4', 'video/quicktime', 'video/webm', 'application/octet-stream', 'text/plain']),
  ('stickers', 'stickers', true, 10485760, array['image/jpeg', 'image/png', 'image/webp', 'image/gif']);

create policy "members add faces of partners and their own picture" on storage.objects for insert to authenticated
  with check (bucket_id = 'avatars' and (
    starts_with(name, 'partner-photos/')
    or starts_with(name, 'profile-pictures/' || (select auth.uid()) || '-')
  ));

create policy "members add media" on storage.objects for insert to authenticated
  with check (bucket_id = 'media');

-- Removing a file takes the right to see it too.
create policy "members find their own media, admins all" on storage.objects for select to authenticated
  using (bucket_id = 'media' and (owner_id = (select auth.uid())::text or (select private.is_admin())));

-- What was sent in a chat goes with its message, so that nobody takes it from whom they may not reach any more.
create policy "members remove their own media, admins all" on storage.objects for delete to authenticated
  using (bucket_id = 'media' and (
    owner_id = (select auth.uid())::text and name !~ '^(messages|documents)/'
    or (select private.is_admin())
  ));

create policy "admins add stickers" on storage.objects for insert to authenticated
  with check (bucket_id = 'stickers' and (select private.is_admin()));

-- The restrictive policies hold beside all others, in every bucket.
create policy "only active members upload" on storage.objects as restrictive for insert to authenticated
  with check ((select private.is_active()));

-- `private.check_request` turns ended sessions away from tables and procedures. Files are not reached by that way.
create policy "ended sessions reach no files" on storage.objects as restrictive to authenticated
  using ((select private.is_session_open()));

/* How much a member stores --------------------------------------------------------------------------------- */

-- A bound that nobody meets who uses the application, and without which one member could fill the storage.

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
revoke execute on function private.count_upload from public, anon, authenticated;

create trigger count_upload after insert or update of version on storage.objects for each row
  when (new.owner_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$') execute function private.count_upload();

create function private.may_store_more() returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (select from private.uploads where member = (select auth.uid()) and day = current_date
    and (files >= 500 or bytes >= 5 * 1024 ^ 3))
$$;
revoke execute on function private.may_store_more from public, anon;
grant execute on function private.may_store_more to authenticated, service_role;

create policy "nobody fills the storage" on storage.objects as restrictive for insert to authenticated
  with check ((select private.may_store_more()));

/* Files to remove ------------------------------------------------------------------------------------------ */

-- A file is gone only when the storage service removes it, so the function `remove-files` asks for that. What is
-- still there a while later is asked for again.
create table private.discarded_files (
  bucket_id text not null,
  name text not null,
  asked_at timestamptz,
  primary key (bucket_id, name)
);

-- What a reported case needs waits until the case is over. While files are being brought back from a backup nothing
-- happens: one that isn't there yet would be forgotten, and then stay for good. Whoever restores says so with the
-- setting `restoring_files`, and removes it in the end.
create function private.remove_discarded_files() returns void
language plpgsql security definer set search_path = '' as $$
declare
  files jsonb;
begin
  if private.setting('restoring_files') is not null then return; end if;
  delete from private.discarded_files d
  where not exists (select from storage.objects o where o.bucket_id = d.bucket_id and o.name = d.name);

  with due as (
    update private.discarded_files d set asked_at = now()
    where (d.bucket_id, d.name) in (
      select bucket_id, name from private.discarded_files
      where (asked_at is null or asked_at < now() - interval '1 hour')
        and bucket_id || '/' || name not in (select private.kept_files())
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

-- Proofs and faces are uploaded before the form that they belong to is sent, and replaced later. Those that no row names
-- are removed. Faces may belong to a registration that still waits on a device without a connection.
create function private.discard_unused_proofs() returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.discarded_files (bucket_id, name)
  select bucket_id, name from storage.objects
  where (bucket_id in ('id-documents', 'payment-proofs', 'professional-credentials')
      and created_at < now() - interval '1 day'
    or (bucket_id = 'avatars' and starts_with(name, 'partner-photos/')
        or bucket_id = 'media' and starts_with(name, 'couple_selfie_'))
      and created_at < now() - interval '7 days')
    and bucket_id || '/' || name not in (
      select file from (
        select 'id-documents/' || document_url as file from public.verification_documents
        union all select 'payment-proofs/' || payment_proof_url from public.payment_submissions
        union all select 'professional-credentials/' || (document ->> 'url')
          from public.professional_applications,
            jsonb_path_query(application_data, '$.credentialDocuments[*]') document
        union all select 'professional-credentials/' || (document ->> 'url')
          from public.professional_profiles, jsonb_path_query(credential_documents, '$[*]') document
        union all select private.stored_file(partner_face_photo) from public.relationships
        union all select private.stored_file(verification_selfie_url) from public.couple_certificates
      ) used where file is not null)
  on conflict do nothing;
end $$;
revoke execute on function private.discard_unused_proofs from public, anon, authenticated;

select cron.schedule('discard-unused-proofs', '23 * * * *', 'select private.discard_unused_proofs()');
