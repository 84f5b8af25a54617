-- A story's file is found through its owner's few stories. Until now every active story was looked at for each file.

create function private.shows_story_file(file text, owner text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.statuses s
    where s.user_id = owner::uuid and 'status-media/' || file in (s.media_path, s.background_image_path)
      and private.may_view_status(s.id))
$$;
revoke execute on function private.shows_story_file from public, anon;
grant execute on function private.shows_story_file to authenticated, service_role;

alter policy "files are read with a story of their owner" on storage.objects
  using (bucket_id = 'status-media'
    and (owner_id = (select auth.uid())::text or private.shows_story_file(name, owner_id)));

drop index public.statuses_media_path_idx;
drop index public.statuses_background_image_path_idx;
