-- Dating: minors stay out, nobody's home is found, dates are accepted as they were read.

/* Minors --------------------------------------------------------------------------------------------------- */

-- Once a date of birth has made somebody a minor, staff alone correct it: otherwise emptying it would lead back.
create function private.keep_date_of_birth_of_minors() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    perform private.refuse('Your date of birth says that you are under 18. Please write to us if it is wrong.');
  end if;
  return new;
end $$;
revoke execute on function private.keep_date_of_birth_of_minors from public, anon, authenticated;
create trigger keep_date_of_birth_of_minors before update of date_of_birth on public.users
  for each row when (old.date_of_birth > current_date - interval '18 years'
    and new.date_of_birth is distinct from old.date_of_birth)
  execute function private.keep_date_of_birth_of_minors();

create function public.correct_date_of_birth(member uuid, born date) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can correct a date of birth.');
  perform private.lock_lower_member(member);
  if born is null or born not between '1900-01-01' and current_date then
    raise exception 'Please enter a date of birth.' using errcode = '22023';
  end if;
  update public.users set date_of_birth = born where id = member;
  perform private.log_decision('admin_correct_date_of_birth', 'user', member);
end $$;
revoke execute on function public.correct_date_of_birth from public, anon;
grant execute on function public.correct_date_of_birth to authenticated, service_role;

-- Whether the caller and another member may meet in dating at all, whatever their profiles say.
create function private.may_date(other uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.is_block_between((select auth.uid()), other) and not private.is_banned(other)
    and not private.is_minor(other) and not private.is_minor((select auth.uid()))
$$;
revoke execute on function private.may_date from public, anon;
grant execute on function private.may_date to authenticated, service_role;

create or replace function private.may_open_dating_profile(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.dating_profiles p
    where p.user_id = member and not p.admin_suspended and private.is_open_to(p, (select auth.uid())))
    and private.may_date(member)
    and not exists (select from public.dating_matches where is_unmatched
      and user1_id = least(member, (select auth.uid())) and user2_id = greatest(member, (select auth.uid())))
$$;

create or replace view public.own_dating_matches with (security_invoker) as
select m.id, m.matched_at, private.dating_identity(m.other) as matched_user
from (
  select id, matched_at, case (select auth.uid()) when user1_id then user2_id else user1_id end as other
  from public.dating_matches
  where (user1_id = (select auth.uid()) or user2_id = (select auth.uid())) and not is_unmatched
) m
where private.may_date(m.other);

alter policy "both sides of a like read it, admins all" on public.dating_likes using (
  (select private.is_admin()) or (select auth.uid()) in (liker_id, liked_id)
    and private.may_date(case (select auth.uid()) when liker_id then liked_id else liker_id end));
alter policy "members read their matches, admins all" on public.dating_matches using (
  (select private.is_admin()) or (select auth.uid()) in (user1_id, user2_id) and not is_unmatched
    and private.may_date(case (select auth.uid()) when user1_id then user2_id else user1_id end));
alter policy "members read date requests they sent or received" on public.dating_date_requests using (
  (select auth.uid()) in (from_user_id, to_user_id)
    and private.may_date(case (select auth.uid()) when from_user_id then to_user_id else from_user_id end));

/* Where members live --------------------------------------------------------------------------------------- */

-- Everything about distances is measured to the middle of a square of 11 kilometres, the same for all who live in it.
-- However often and from wherever somebody asks, the answers tell the square and nothing more.
drop index public.dating_profiles_without_place_idx;
alter table public.dating_profiles alter column near_latitude drop expression, alter column near_longitude drop expression;

create function private.place_in_square() returns trigger
language plpgsql set search_path = '' as $$
declare
  latitude float := new.location_latitude;
  longitude float := new.location_longitude;
  middle float;
  -- Degrees of longitude shrink towards the poles; whole squares go around the earth.
  squares_around float;
begin
  -- 0 stands for no place.
  if coalesce(latitude, 0) = 0 or coalesce(longitude, 0) = 0 then
    new.near_latitude := null;
    new.near_longitude := null;
  -- Whoever lives on an edge stays in their square: readings of one place differ, and a change would tell of the edge.
  elsif (abs(latitude - new.near_latitude) < 0.06
    and abs(longitude - new.near_longitude) * cos(radians(latitude)) < 0.06) is not true then
    middle := round((floor(latitude * 10) / 10 + 0.05)::numeric, 2);
    squares_around := greatest(floor(3600 * cos(radians(middle))), 1);
    new.near_latitude := middle;
    new.near_longitude := (floor(longitude * squares_around / 360) + 0.5) * 360 / squares_around;
  end if;
  return new;
end $$;
revoke execute on function private.place_in_square from public, anon, authenticated;
-- Fires after `guard`, which can take the place away: triggers go by name.
create trigger place_in_square before insert or update on public.dating_profiles
  for each row execute function private.place_in_square();
update public.dating_profiles set near_latitude = null, near_longitude = null;

-- The next profiles for the caller, as JSON: `profiles` and `hasMore`. Filters that are not given are the stored ones.
-- `held` are members whose cards the device has already. The order is the same each time, and another for each member,
-- so that nobody is always last.
create or replace function public.discover_dating_profiles(
  min_age int default null, max_age int default null, max_distance int default null,
  city text default null, country text default null, latitude float default null, longitude float default null,
  wanted text default null, include_passed boolean default false, held uuid[] default '{}'
) returns jsonb
language plpgsql stable security definer set search_path = ''
-- Single rows are looked up fast. Otherwise whole indexes are read to spare a few.
set random_page_cost = 1.1 as $$
declare
  page_size constant int := 20;
  -- From anywhere in a square its middle is less than 10 kilometres away, so neighbours always find one another.
  nearest constant int := 10;
  me uuid := (select auth.uid());
  own public.dating_profiles;
  conditions text;
  candidates text;
  found jsonb;
begin
  select * into own from public.dating_profiles where user_id = me;
  if own.id is null or not own.is_active or own.age is null or private.is_minor(me) or private.is_restricted(me, 'all') then
    return '{"profiles": [], "hasMore": false}';
  end if;
  min_age := coalesce(min_age, own.age_range_min, 18);
  max_age := coalesce(max_age, own.age_range_max, 99);
  max_distance := coalesce(max_distance, own.max_distance_km, 50);
  city := nullif(btrim(coalesce(city, own.location_city)), '');
  country := nullif(btrim(coalesce(country, own.location_country)), '');
  latitude := coalesce(latitude, own.location_latitude);
  longitude := coalesce(longitude, own.location_longitude);
  wanted := coalesce(wanted, own.looking_for, 'everyone');

  -- Put together from the filters in force, with their values as parameters, so that each combination is planned
  -- for itself: one index serves "anybody", another "in this village".
  conditions := 'p.is_active and not p.admin_suspended and not p.admin_limited and p.age is not null and p.user_id <> $1'
    || case when min_age <> 0 then ' and p.age >= $2' else '' end
    || case when max_age <> 0 then ' and p.age <= $3' else '' end
    || case when city is not null then ' and p.location_city ilike $4' else '' end
    || case when country is not null then ' and p.location_country ilike $5' else '' end;
  -- Who has no place fits every distance.
  if latitude <> 0 and longitude <> 0 and max_distance <> 0 then
    conditions := conditions || ' and (p.near_latitude is null
      or p.near_latitude between $6 - $8 / 111.0 and $6 + $8 / 111.0
        and private.distance_km($6, $7, p.near_latitude, p.near_longitude) <= $8)';
  end if;
  if wanted <> 'everyone' then
    conditions := conditions || ' and p.gender <> ''prefer_not_to_say''';
  end if;
  if wanted in ('men', 'women') then
    conditions := conditions || case wanted when 'men' then ' and p.gender = ''male''' else ' and p.gender = ''female''' end
      || case coalesce(own.gender, 'prefer_not_to_say')
        when 'prefer_not_to_say' then ''
        when 'non_binary' then ''
        when 'male' then ' and coalesce(p.looking_for, ''everyone'') in (''everyone'', ''men'')'
        else ' and coalesce(p.looking_for, ''everyone'') in (''everyone'', ''women'')'
      end;
  end if;
  conditions := conditions || ' and p.user_id <> all ($9)
    and (select u.banned_at is null and (u.date_of_birth > current_date - interval ''18 years'') is not true
      from public.users u where u.id = p.user_id)
    and not exists (select from public.blocked_users b
      where b.blocker_id = $1 and b.blocked_id = p.user_id or b.blocker_id = p.user_id and b.blocked_id = $1)
    and not exists (select from public.dating_likes l where l.liker_id = $1 and l.liked_id = p.user_id)
    and not exists (select from public.dating_matches m
      where m.user1_id = least($1, p.user_id) and m.user2_id = greatest($1, p.user_id))'
    || case when include_passed then '' else
      ' and not exists (select from public.dating_passes d where d.passer_id = $1 and d.passed_id = p.user_id)' end;

  -- Who is boosted comes first, then everybody behind a point of the caller's own, then those before it.
  candidates := format($query$
    select coalesce(jsonb_agg(private.shown_dating_profile(profile) order by place), '[]') from (
      select row_number() over () as place, listed.p as profile from (
        (select p from public.dating_profiles p where p.user_id = any ($11) and %1$s order by p.user_id limit $12)
        union all
        (select p from public.dating_profiles p where p.user_id > $10 and p.user_id <> all ($11) and %1$s
          order by p.user_id limit $12)
        union all
        (select p from public.dating_profiles p where p.user_id <= $10 and p.user_id <> all ($11) and %1$s
          order by p.user_id limit $12)
      ) listed limit $12
    ) page
  $query$, conditions);
  execute candidates into found using me, min_age, max_age,
    private.containing(city), private.containing(country),
    latitude, longitude, greatest(max_distance, nearest)::float, held, md5(me::text)::uuid,
    array(select user_id from public.dating_usage_tracking where feature_name = 'boost' and period_end > now()),
    page_size + 1;
  return jsonb_build_object(
    'profiles', case when jsonb_array_length(found) > page_size then found - page_size else found end,
    'hasMore', jsonb_array_length(found) > page_size);
end $$;

/* What others see of a profile ----------------------------------------------------------------------------- */

-- Named one by one, so that a new column stays with the member until somebody shows it here.
create or replace function private.shown_dating_profile(profile public.dating_profiles) returns jsonb
language sql stable security definer set search_path = '' as $$
  select to_jsonb(shown) from (
    select profile.id, profile.user_id, profile.created_at, profile.is_active, profile.bio, profile.age, profile.gender,
      profile.looking_for, profile.location_city, profile.location_country, profile.relationship_goals,
      profile.interests, profile.headline, profile.what_im_looking_for, profile."values", profile.mood,
      profile.what_makes_me_different, profile.weekend_style, profile.daily_question_id, profile.daily_question_answer,
      profile.intention_tag, profile.respect_first_badge, profile.local_food, profile.local_slang, profile.local_spot,
      profile.kids, profile.work, profile.smoke, profile.drink, profile.prompts, profile.intro_voice_url,
      coalesce((select jsonb_agg(to_jsonb(photo) order by display_order, id) from (
        select id, dating_profile_id, photo_url, display_order, is_primary
        from public.dating_photos where dating_profile_id = profile.id) photo), '[]') as photos,
      coalesce((select jsonb_agg(to_jsonb(video) order by display_order, id) from (
        select id, dating_profile_id, video_url, thumbnail_url, duration_seconds, display_order, is_primary
        from public.dating_videos where dating_profile_id = profile.id) video), '[]') as videos,
      private.dating_identity(profile.user_id) as "user"
  ) shown
$$;

/* Catalogues ----------------------------------------------------------------------------------------------- */

-- Members never find the same choice twice.
delete from public.dating_interests a using public.dating_interests b
where lower(btrim(a.name)) = lower(btrim(b.name)) and a.id > b.id;
create unique index dating_interests_name_key on public.dating_interests (lower(btrim(name)));
delete from public.dating_date_options a using public.dating_date_options b
where a.option_type = b.option_type and a.id > b.id and (lower(btrim(a.option_value)) = lower(btrim(b.option_value))
  or lower(btrim(a.display_label)) = lower(btrim(b.display_label)));
create unique index dating_date_options_value_key on public.dating_date_options (option_type, lower(btrim(option_value)));
create unique index dating_date_options_label_key on public.dating_date_options (option_type, lower(btrim(display_label)));
