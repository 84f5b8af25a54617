-- Discovery leaves out minors, looks up each candidate instead of walking through all members, and finds few among
-- many by narrow filters.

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
  if latitude <> 0 and longitude <> 0 and max_distance <> 0 then
    conditions := conditions || ' and (p.near_latitude is null or p.near_longitude is null
      or p.near_latitude = 0 or p.near_longitude = 0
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
    latitude, longitude, max_distance::float, held, md5(me::text)::uuid,
    array(select user_id from public.dating_usage_tracking where feature_name = 'boost' and period_end > now()),
    page_size + 1;
  return jsonb_build_object(
    'profiles', case when jsonb_array_length(found) > page_size then found - page_size else found end,
    'hasMore', jsonb_array_length(found) > page_size);
end $$;

-- Profiles without a place fit every distance; the index of places only finds them by their latitude.
create index dating_profiles_without_place_idx on public.dating_profiles (near_longitude)
  where near_longitude is null or near_longitude = 0;
