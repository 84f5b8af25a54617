-- What staff approved is what others see, and what was reported stays as it was until the case is decided.

/* Edited posts and reels wait for review again -------------------------------------------------------------- */

create or replace function private.guard_publication() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  review text[] := array['moderation_status', 'moderation_reason', 'moderated_at', 'moderated_by'];
begin
  if not private.is_client_write() then
    return new;
  end if;

  if to_jsonb(new) - review - 'updated_at' <> to_jsonb(old) - review - 'updated_at' then
    if old.user_id <> me then
      perform private.refuse('Only the author can change this.');
    end if;
    perform private.refuse_unless_active(tg_argv[0]);
    new.updated_at := now();
    new.moderation_status := 'pending';
    new.moderation_reason := null;
    new.moderated_at := null;
    new.moderated_by := null;
    return new;
  end if;

  -- The time of the last edit is how staff's app knows that it decides about what it shows.
  new.updated_at := old.updated_at;
  if (new.moderation_status, new.moderation_reason, new.moderated_at, new.moderated_by)
    is distinct from (old.moderation_status, old.moderation_reason, old.moderated_at, old.moderated_by) then
    if not private.is_staff() then
      perform private.refuse('Only staff can review this.');
    end if;
    new.moderated_at := now();
    new.moderated_by := me;
  end if;
  return new;
end $$;

-- Authors read why theirs isn't published. To others that is nobody's business.
create or replace view public.feed_posts with (security_invoker) as
  select p.id, p.user_id, p.content, p.media_urls, p.media_type, p.moderation_status, p.comment_count, p.created_at,
    u.full_name as author_name, u.profile_picture as author_picture,
    (select count(*) from public.post_likes l where l.post_id = p.id)::int as like_count,
    exists (select from public.post_likes l where l.post_id = p.id and l.user_id = (select auth.uid())) as liked,
    case when p.user_id = (select auth.uid()) then p.moderation_reason end as moderation_reason
  from public.posts p join public.users u on u.id = p.user_id;

create or replace view public.feed_reels with (security_invoker) as
  select r.id, r.user_id, r.video_url, r.thumbnail_url, r.caption, r.moderation_status, r.comment_count,
    r.view_count, r.created_at, u.full_name as author_name, u.profile_picture as author_picture,
    (select count(*) from public.reel_likes l where l.reel_id = r.id)::int as like_count,
    exists (select from public.reel_likes l where l.reel_id = r.id and l.user_id = (select auth.uid())) as liked,
    case when r.user_id = (select auth.uid()) then r.moderation_reason end as moderation_reason
  from public.reels r join public.users u on u.id = r.user_id;

/* Files ---------------------------------------------------------------------------------------------------- */

-- "bucket/name" of the file that an address of the product's own storage leads to, however it is written; null for
-- any other address.
create function private.stored_file(address text) returns text
language plpgsql immutable parallel safe set search_path = '' as $$
declare
  file text := substring(address from '/storage/v1/object/(?:public|sign)/([^?#]*)');
begin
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

create index posts_files_idx on public.posts using gin (private.stored_files(variadic media_urls));
create index reels_files_idx on public.reels using gin (private.stored_files(video_url, thumbnail_url));
create index advertisements_file_idx on public.advertisements (private.stored_file(image_url));

-- Whether something that staff review shows the file of this name, whether there is one or not.
create function private.is_reviewed_file(bucket text, name text) returns boolean
language sql stable security definer set search_path = '' as $$
  with file as (select private.stored_file('/storage/v1/object/public/' || bucket || '/' || name) as id)
  select exists (select from public.posts, file where private.stored_files(variadic media_urls) @> array[file.id])
    or exists (select from public.reels, file where private.stored_files(video_url, thumbnail_url) @> array[file.id])
    or exists (select from public.advertisements, file where private.stored_file(image_url) = file.id)
$$;

-- A file can be deleted, and no other takes its place.
create policy "nothing takes the place of a reviewed file" on storage.objects as restrictive
  for insert to authenticated with check (not private.is_reviewed_file(bucket_id, name));

/* What was reported ---------------------------------------------------------------------------------------- */

-- As it was when it was reported: {text, files, name, written_at}. Staff read it until the case is decided, and so does
-- the reporter, who had it before them.
alter table public.reported_content add column snapshot jsonb;

-- Runs with the rights of whoever reports: only what they can read can be reported, and shown to staff.
create function private.keep_reported_content() returns trigger
language plpgsql set search_path = '' as $$
declare
  author uuid;
begin
  if not private.is_client_write() then return new; end if;
  new.content_type := coalesce(new.content_type, 'post');

  case new.content_type
    when 'post' then
      select user_id, jsonb_build_object('text', content, 'files', media_urls, 'written_at', created_at)
      into author, new.snapshot from public.posts where id = new.content_id;
    when 'reel' then
      select user_id, jsonb_build_object('text', caption, 'files', array_remove(array[video_url, thumbnail_url], null),
        'written_at', created_at)
      into author, new.snapshot from public.reels where id = new.content_id;
    when 'comment' then
      select user_id, jsonb_build_object('text', content, 'files', array_remove(array[image_url], null),
        'written_at', written.created_at)
      into author, new.snapshot
      from (
        select id, user_id, content, sticker_id, created_at from public.comments
        union all select id, user_id, content, sticker_id, created_at from public.reel_comments
      ) written left join public.stickers on stickers.id = sticker_id
      where written.id = new.content_id;
    when 'message' then
      select sender_id, jsonb_build_object('text', content, 'files', array_remove(array[media_url, document_url], null),
        'name', document_name, 'written_at', created_at)
      into author, new.snapshot from public.messages
      where id = new.content_id and (select auth.uid()) in (sender_id, receiver_id);
    when 'profile' then
      new.content_id := null;
      select id, jsonb_build_object('text', full_name, 'files', array_remove(array[profile_picture], null))
      into author, new.snapshot from public.users where id = new.reported_user_id;
    else null; -- The column's check refuses it.
  end case;

  if author is null and new.content_type in ('post', 'reel', 'comment', 'message', 'profile') then
    perform private.refuse('This is no longer there.');
  end if;
  new.reported_user_id := author;
  return new;
end $$;
create trigger keep_content before insert on public.reported_content
  for each row execute function private.keep_reported_content();

-- With the case, or with the account of its author, the reason to keep it is gone.
create function private.drop_reported_content() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.snapshot := null;
  return new;
end $$;
create trigger drop_content before update of status, reported_user_id on public.reported_content
  for each row when (new.status in ('resolved', 'dismissed') or new.reported_user_id is null)
  execute function private.drop_reported_content();

-- "bucket/name" of each file that a case needs.
create index reported_content_kept_idx on public.reported_content (id) where snapshot is not null;
create function private.kept_files() returns setof text
language sql stable security definer set search_path = '' as $$
  select private.stored_file(address)
  from public.reported_content, jsonb_array_elements_text(nullif(snapshot -> 'files', 'null')) address
  where snapshot is not null and private.stored_file(address) is not null
$$;

create policy "nobody removes what a case needs" on storage.objects as restrictive for delete to authenticated
  using (bucket_id || '/' || name not in (select private.kept_files()));

create or replace function private.remove_discarded_files() returns void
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

revoke execute on function private.stored_file, private.stored_files, private.is_reviewed_file,
  private.keep_reported_content, private.drop_reported_content, private.kept_files from public, anon;
-- The first two also stand in indexes, which whoever writes a row keeps up to date.
grant execute on function private.stored_file, private.stored_files, private.is_reviewed_file, private.kept_files
  to authenticated, service_role;
