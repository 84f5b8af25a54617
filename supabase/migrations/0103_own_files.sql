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
      and address !~* '/(\.|%2e){2}(/|$)'
  )
  select exists (
    select from given join private.own_origins() own on own = given.origin or (
      own ~ '^http://(localhost|127\.0\.0\.1)(:|$)'
      and given.origin ~ '^http://(localhost|127\.0\.0\.1|10\.[0-9.]+|192\.168\.[0-9.]+|172\.(1[6-9]|2[0-9]|3[01])\.[0-9.]+)(:|$)'
      and substring(own from ':\d+$') is not distinct from substring(given.origin from ':\d+$'))
  )
$$;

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

revoke execute on function private.own_origins, private.is_own_file, private.refuse_foreign_files from public, anon;
grant execute on function private.own_origins, private.is_own_file to authenticated, service_role;

create trigger own_files before insert or update of profile_picture on public.users
  for each row execute function private.refuse_foreign_files('profile_picture');
create trigger own_files before insert or update of partner_face_photo on public.relationships
  for each row execute function private.refuse_foreign_files('partner_face_photo');
create trigger own_files before insert or update of evidence_urls on public.false_relationship_reports
  for each row execute function private.refuse_foreign_files('evidence_urls');
create trigger own_files before insert or update of verification_selfie_url on public.couple_certificates
  for each row execute function private.refuse_foreign_files('verification_selfie_url');
create trigger own_files before insert or update of media_urls on public.posts
  for each row execute function private.refuse_foreign_files('media_urls');
create trigger own_files before insert or update of video_url, thumbnail_url on public.reels
  for each row execute function private.refuse_foreign_files('video_url', 'thumbnail_url');
create trigger own_files before insert or update of background_type, background_value on public.chat_backgrounds
  for each row when (new.background_type = 'image') execute function private.refuse_foreign_files('background_value');

-- Stickers are the staff's, and may lie elsewhere: a message shows the picture of the sticker that it names.
create trigger own_files before insert on public.messages
  for each row execute function private.refuse_foreign_files('document_url', 'status_preview_url');
create trigger own_picture before insert on public.messages
  for each row when (new.sticker_id is null) execute function private.refuse_foreign_files('media_url');

create function private.show_named_sticker() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.media_url := (select image_url from public.stickers where id = new.sticker_id);
  return new;
end $$;
revoke execute on function private.show_named_sticker from public, anon;
create trigger show_sticker before insert on public.messages
  for each row when (new.sticker_id is not null) execute function private.show_named_sticker();
