-- Where pictures and videos are kept. Buckets are public by address; nobody lists or overwrites what others put there.
-- No type that a browser would run as a page is accepted.

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('avatars', 'avatars', true, 10485760,
    array['image/jpeg', 'image/jpg', 'image/png', 'image/webp', 'image/gif', 'image/heic', 'image/heif']),
  ('media', 'media', true, 104857600,
    array['image/jpeg', 'image/jpg', 'image/png', 'image/webp', 'image/gif', 'image/heic', 'image/heif',
      'video/mp4', 'video/quicktime', 'video/webm', 'application/octet-stream', 'text/plain']);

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
create policy "members remove their own media, admins all" on storage.objects for delete to authenticated
  using (bucket_id = 'media' and (owner_id = (select auth.uid())::text or (select private.is_admin())));
