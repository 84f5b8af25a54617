-- What one member stores, others read and the backend computes with. A single value that can't be read failed the whole
-- request: removing files for everybody, discovery for everybody nearby, what all ads cost.

/* Addresses of files --------------------------------------------------------------------------------------- */

-- Names of stored files are plain ASCII. An address that spells out anything else names none of them.
create or replace function private.stored_file(address text) returns text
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

create or replace function private.is_own_file(address text) returns boolean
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

-- Takes the name as it is stored: read as an address, one with a question mark would end there and pass for another.
create or replace function private.is_reviewed_file(bucket text, name text) returns boolean
language sql stable security definer set search_path = '' as $$
  with file as (select regexp_replace(bucket || '/' || name, '/(\.?/)+', '/', 'g') as id)
  select exists (select from public.posts, file where private.stored_files(variadic media_urls) @> array[file.id])
    or exists (select from public.reels, file where private.stored_files(video_url, thumbnail_url) @> array[file.id])
    or exists (select from public.advertisements, file where private.stored_file(image_url) = file.id)
$$;

/* Numbers and times ---------------------------------------------------------------------------------------- */

-- "NaN" and "infinity" are valid to the database. NaN counts as the greatest number.
update public.advertisements set total_budget = null
where total_budget not between -1e12 and 1e12 or scale(total_budget) > 20;
update public.advertisements set daily_budget = null
where daily_budget not between -1e12 and 1e12 or scale(daily_budget) > 20;
update public.advertisements set start_date = null where start_date not between '1900-01-01Z' and '9999-01-01Z';
update public.advertisements set end_date = null where end_date not between '1900-01-01Z' and '9999-01-01Z';
alter table public.advertisements
  add constraint advertisements_readable_budget
    check (total_budget between -1e12 and 1e12 and scale(total_budget) <= 20
      and daily_budget between -1e12 and 1e12 and scale(daily_budget) <= 20),
  add constraint advertisements_readable_dates
    check (start_date between '1900-01-01Z' and '9999-01-01Z' and end_date between '1900-01-01Z' and '9999-01-01Z');

update public.dating_profiles set location_latitude = null, location_longitude = null
where location_latitude not between -90 and 90 or location_longitude not between -180 and 180;
alter table public.dating_profiles add constraint dating_profiles_place_on_earth
  check (location_latitude between -90 and 90 and location_longitude between -180 and 180);

update public.dating_date_requests set date_location_latitude = null, date_location_longitude = null
where date_location_latitude not between -90 and 90 or date_location_longitude not between -180 and 180;
delete from public.dating_date_requests where date_time not between '1900-01-01Z' and '9999-01-01Z';
alter table public.dating_date_requests
  add constraint dating_date_requests_place_on_earth
    check (date_location_latitude between -90 and 90 and date_location_longitude between -180 and 180),
  add constraint dating_date_requests_readable_time check (date_time between '1900-01-01Z' and '9999-01-01Z');

-- A text or sticker far outside the picture, or one that covers the screen, is no part of a story.
update public.statuses set text_position_x = 0.5, text_position_y = 0.5
where text_position_x not between -10 and 10 or text_position_y not between -10 and 10;
alter table public.statuses add constraint statuses_text_near_picture
  check (text_position_x between -10 and 10 and text_position_y between -10 and 10);
delete from public.status_stickers where position_x not between -10 and 10 or position_y not between -10 and 10
  or scale not between -10 and 10 or rotation not between -1e6 and 1e6;
alter table public.status_stickers add constraint status_stickers_near_picture
  check (position_x between -10 and 10 and position_y between -10 and 10 and scale between -10 and 10
    and rotation between -1e6 and 1e6);
