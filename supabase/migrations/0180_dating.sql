-- Dating: profiles, who is shown to whom, likes that become matches, the dates that matches plan, and what staff may do
-- about all this. It is for adults. A registered relationship neither bars from dating nor shows here.
--
-- Members read only their own rows of these tables. Others' profiles reach them through the procedures below, which
-- leave out where somebody lives and what staff noted. Likes, matches and date requests are written by procedures
-- alone. Whether two members may meet is decided in `private.may_date`, and whether one may open the other's profile in
-- `private.may_open_dating_profile`.

/* Who may meet --------------------------------------------------------------------------------------------- */

-- False for members who gave no date of birth: of them only the age in their dating profile is known.
create function private.is_minor(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce((select date_of_birth > current_date - interval '18 years' from public.users where id = member), false)
$$;

-- Whether the caller and another member may meet in dating at all, whatever their profiles say. Minors neither meet
-- anybody nor are met, also those whose date of birth was entered after their dating profile.
create function private.may_date(other uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.is_block_between((select auth.uid()), other) and not private.is_banned(other)
    and not private.is_minor(other) and not private.is_minor((select auth.uid()))
$$;

revoke execute on function private.is_minor from public, anon, authenticated;
revoke execute on function private.may_date from public, anon;
-- Policies and views ask on behalf of whoever reads.
grant execute on function private.may_date to authenticated, service_role;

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
grant execute on function public.correct_date_of_birth to authenticated;

/* Catalogues ----------------------------------------------------------------------------------------------- */

-- What members choose from: interests, the details of a date, and the question that they answer in their profile.

create table public.dating_interests (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> '' and length(name) <= 100),
  category text check (length(category) <= 50),
  icon_emoji text check (length(icon_emoji) <= 20),
  display_order int not null default 0,
  is_active boolean not null default true,
  created_by uuid default auth.uid() references public.users (id) on delete set null,
  updated_at timestamptz
);

create table public.dating_date_options (
  id uuid primary key default gen_random_uuid(),
  option_type text not null check (option_type in ('dress_code', 'budget_range', 'expense_handling',
    'suggested_activity', 'date_duration', 'group_size', 'time_of_day')),
  option_value text not null check (btrim(option_value) <> '' and length(option_value) <= 100),
  display_label text check (length(display_label) <= 100),
  display_order int not null default 0,
  description text check (length(description) <= 500),
  icon_emoji text check (length(icon_emoji) <= 20),
  is_active boolean not null default true
);

create table public.daily_questions (
  id uuid primary key default gen_random_uuid(),
  question text not null check (length(question) <= 500),
  is_active boolean not null default true,
  display_order int not null default 0
);

create index dating_interests_created_by_idx on public.dating_interests (created_by);
-- Members never find the same choice twice.
create unique index dating_interests_name_key on public.dating_interests (lower(btrim(name)));
create unique index dating_date_options_value_key
  on public.dating_date_options (option_type, lower(btrim(option_value)));
create unique index dating_date_options_label_key
  on public.dating_date_options (option_type, lower(btrim(display_label)));

do $$
declare
  catalogue text;
begin
  foreach catalogue in array array['dating_interests', 'dating_date_options', 'daily_questions'] loop
    execute format('alter table public.%I enable row level security', catalogue);
    execute format('revoke all on public.%I from anon, authenticated', catalogue);
    execute format('grant select on public.%I to authenticated', catalogue);
    execute format('create policy "members read what is offered, staff all" on public.%I for select to authenticated
      using (is_active or (select private.is_staff()))', catalogue);
  end loop;
  foreach catalogue in array array['dating_interests', 'dating_date_options'] loop
    execute format('grant insert, update, delete on public.%I to authenticated', catalogue);
    execute format('create policy "admins add" on public.%I for insert to authenticated
      with check ((select private.is_admin()))', catalogue);
    execute format('create policy "admins change" on public.%I for update to authenticated
      using ((select private.is_admin()))', catalogue);
    execute format('create policy "admins delete" on public.%I for delete to authenticated
      using ((select private.is_admin()))', catalogue);
    execute format('create trigger refuse_unless_admin before update or delete on public.%I
      for each statement execute function private.refuse_unless_admin()', catalogue);
  end loop;
end $$;

insert into public.dating_interests (category, name, icon_emoji, display_order, created_by)
select category, split_part(entry, ':', 1), split_part(entry, ':', 2), position - 1, null
from (values
  ('sports', array['Football:⚽', 'Basketball:🏀', 'Running:🏃', 'Yoga:🧘', 'Cycling:🚴', 'Swimming:🏊']),
  ('music', array['Live Music:🎤', 'Singing:🎶', 'Playing an Instrument:🎸', 'Dancing:💃']),
  ('entertainment', array['Movies:🎬', 'Series:📺', 'Gaming:🎮', 'Theatre:🎭']),
  ('food', array['Cooking:🍳', 'Baking:🧁', 'Coffee:☕', 'Street Food:🌮']),
  ('travel', array['Road Trips:🚗', 'Hiking:🥾', 'Beaches:🏖️', 'Camping:⛺']),
  ('arts', array['Photography:📷', 'Painting:🎨', 'Writing:✍️', 'Museums:🏛️']),
  ('tech', array['Programming:💻', 'Science:🔬', 'Podcasts:🎧']),
  ('lifestyle', array['Fitness:💪', 'Fashion:👗', 'Faith:🙏', 'Gardening:🌱']),
  ('social', array['Volunteering:🤝', 'Board Games:🎲', 'Family Time:👨‍👩‍👧']),
  ('hobbies', array['Reading:📚', 'Pets:🐾', 'Crafts:🧶', 'Collecting:🗃️'])
) as seeds (category, entries), unnest(entries) with ordinality as listed (entry, position);

insert into public.dating_date_options (option_type, option_value, display_label, icon_emoji, display_order)
select option_type, split_part(entry, ':', 1), split_part(entry, ':', 2), split_part(entry, ':', 3), position - 1
from (values
  ('dress_code', array['casual:Casual:👕', 'smart_casual:Smart Casual:👔', 'formal:Formal:🤵', 'beach:Beach:🩴',
    'outdoor:Outdoor:🥾']),
  ('budget_range', array['low:Low Budget:💵', 'medium:Medium Budget:💳', 'high:High Budget:💎']),
  ('expense_handling', array['split:Split the Bill:🤝', 'initiator_pays:I''ll Pay:🎁', 'acceptor_pays:You Pay:😉']),
  ('suggested_activity', array['Dinner:Dinner:🍽️', 'Coffee:Coffee:☕', 'Movie:Movie:🎬', 'Walk:A Walk:🌳',
    'Museum:Museum:🏛️', 'Concert:Concert:🎵', 'Picnic:Picnic:🧺', 'Cooking:Cooking Together:🍳'])
) as seeds (option_type, entries), unnest(entries) with ordinality as listed (entry, position);

insert into public.daily_questions (question, display_order) values
  ('What made you smile today?', 0), ('What would your perfect Sunday look like?', 1);

/* Profiles ------------------------------------------------------------------------------------------------- */

-- Each prompt as {question, answer}.
create function private.is_list_of_prompts(list jsonb) returns boolean
language sql immutable parallel safe set search_path = '' as $$
  select case jsonb_typeof(list) when 'array' then not exists (
    select from jsonb_array_elements(list) prompt
    where (jsonb_typeof(prompt), jsonb_typeof(prompt -> 'question'), jsonb_typeof(prompt -> 'answer'))
      is distinct from ('object', 'string', 'string')
  ) else false end
$$;
revoke execute on function private.is_list_of_prompts from public, anon;
grant execute on function private.is_list_of_prompts to authenticated, service_role;

create table public.dating_profiles (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null unique constraint dating_profiles_user_id_fkey references public.users (id) on delete cascade,
  created_at timestamptz not null default now(),
  -- Members pause their profile with this. A suspended one is always paused.
  is_active boolean not null default true,
  age int,
  gender text check (gender in ('male', 'female', 'non_binary', 'prefer_not_to_say')),
  location_city text check (length(location_city) <= 200),
  location_country text check (length(location_country) <= 200),
  location_latitude double precision,
  location_longitude double precision,
  -- Everything about distances is measured to here, the middle of a square of 11 kilometres, the same for all who live
  -- in it. However often and from wherever somebody asks, the answers tell the square and nothing more.
  near_latitude double precision,
  near_longitude double precision,
  -- The filters of discovery, unless the member gives others there. `looking_for` counts from both sides.
  looking_for text check (looking_for in ('men', 'women', 'everyone')),
  age_range_min int,
  age_range_max int,
  max_distance_km int,
  -- Lists stay empty until the member fills them: an absent one doesn't count when two profiles are compared.
  relationship_goals text[] check (cardinality(relationship_goals) <= 5 and length(relationship_goals::text) <= 1000),
  interests text[] check (cardinality(interests) <= 200 and length(interests::text) <= 10000),
  "values" text[] check (cardinality("values") <= 10 and length("values"::text) <= 1000),
  headline text check (length(headline) <= 100),
  bio text check (length(bio) <= 500),
  what_im_looking_for text check (length(what_im_looking_for) <= 500),
  what_makes_me_different text check (length(what_makes_me_different) <= 200),
  intention_tag text check (intention_tag in ('friendship', 'dating', 'serious', 'marriage')),
  respect_first_badge boolean,
  mood text check (mood in ('chill', 'romantic', 'fun', 'serious', 'adventurous')),
  weekend_style text
    check (weekend_style in ('homebody', 'out_with_friends', 'church_faith', 'side_hustling', 'exploring')),
  kids text check (kids in ('have_kids', 'want_kids', 'dont_want_kids', 'have_and_want_more', 'not_sure')),
  work text check (length(work) <= 100),
  smoke text check (smoke in ('yes', 'no', 'sometimes', 'prefer_not_to_say')),
  drink text check (drink in ('yes', 'no', 'sometimes', 'prefer_not_to_say')),
  local_food text check (length(local_food) <= 50),
  local_slang text check (length(local_slang) <= 30),
  local_spot text check (length(local_spot) <= 50),
  daily_question_id uuid references public.daily_questions (id) on delete set null,
  daily_question_answer text check (length(daily_question_answer) <= 1000),
  prompts jsonb check (length(prompts::text) <= 5000),
  intro_voice_url text check (length(intro_voice_url) <= 2000),
  admin_suspended boolean not null default false,
  admin_suspended_at timestamptz,
  admin_suspended_by uuid references public.users (id) on delete set null,
  admin_suspended_reason text check (length(admin_suspended_reason) <= 2000),
  -- A limited profile isn't offered in discovery, but takes part in everything else.
  admin_limited boolean not null default false,
  admin_limited_at timestamptz,
  admin_limited_by uuid references public.users (id) on delete set null,
  admin_limited_reason text check (length(admin_limited_reason) <= 2000),
  -- "NaN" and "infinity" are numbers to the database too. One such place would fail discovery for everybody nearby.
  constraint dating_profiles_place_on_earth
    check (location_latitude between -90 and 90 and location_longitude between -180 and 180),
  -- An entry that is null, or a list in a list, would stop the screen of whoever comes across the profile.
  constraint dating_profiles_lists_are_texts check (private.is_list_of_texts(relationship_goals)
    and private.is_list_of_texts(interests) and private.is_list_of_texts("values")),
  constraint dating_profiles_prompts_have_answers check (prompts is null or private.is_list_of_prompts(prompts))
);
alter table public.dating_profiles enable row level security;
revoke all on public.dating_profiles from anon, authenticated;
-- Without the place: admins look after profiles without learning where somebody lives. Members read their own through
-- `get_dating_profile`.
grant select (id, user_id, created_at, is_active, age, gender, location_city, location_country, looking_for,
  age_range_min, age_range_max, max_distance_km, relationship_goals, interests, "values", headline, bio,
  what_im_looking_for, what_makes_me_different, intention_tag, respect_first_badge, mood, weekend_style, kids, work,
  smoke, drink, local_food, local_slang, local_spot, daily_question_id, daily_question_answer, prompts,
  intro_voice_url, admin_suspended, admin_suspended_at, admin_suspended_by, admin_suspended_reason, admin_limited,
  admin_limited_at, admin_limited_by, admin_limited_reason)
on public.dating_profiles to authenticated;
-- Without the square, and without what staff decided.
grant insert (user_id, is_active, age, gender, location_city, location_country, location_latitude, location_longitude,
  looking_for, age_range_min, age_range_max, max_distance_km, relationship_goals, interests, "values", headline, bio,
  what_im_looking_for, what_makes_me_different, intention_tag, respect_first_badge, mood, weekend_style, kids, work,
  smoke, drink, local_food, local_slang, local_spot, daily_question_id, daily_question_answer, prompts,
  intro_voice_url),
update (is_active, age, gender, location_city, location_country, location_latitude, location_longitude, looking_for,
  age_range_min, age_range_max, max_distance_km, relationship_goals, interests, "values", headline, bio,
  what_im_looking_for, what_makes_me_different, intention_tag, respect_first_badge, mood, weekend_style, kids, work,
  smoke, drink, local_food, local_slang, local_spot, daily_question_id, daily_question_answer, prompts,
  intro_voice_url)
on public.dating_profiles to authenticated;

create policy "members read their own dating profile, admins all" on public.dating_profiles for select
  to authenticated using (user_id = (select auth.uid()) or (select private.is_admin()));

create policy "members make their own dating profile" on public.dating_profiles for insert to authenticated
  with check (user_id = (select auth.uid()) and not private.is_restricted(user_id, 'all'));

create policy "members change their own dating profile" on public.dating_profiles for update to authenticated
  using (user_id = (select auth.uid())) with check (not private.is_restricted(user_id, 'all'));

create index dating_profiles_created_at_idx on public.dating_profiles (created_at desc);
create index dating_profiles_daily_question_id_idx on public.dating_profiles (daily_question_id);
create index dating_profiles_admin_suspended_by_idx on public.dating_profiles (admin_suspended_by);
create index dating_profiles_admin_limited_by_idx on public.dating_profiles (admin_limited_by);

create trigger own_files before insert or update of intro_voice_url on public.dating_profiles
  for each row execute function private.refuse_foreign_files('intro_voice_url');

-- Suspensions and limits stay with the member: deleting the profile and starting afresh doesn't lift them. The columns
-- are those of the profile.
create table private.dating_sanctions (
  user_id uuid primary key references public.users (id) on delete cascade,
  admin_suspended boolean not null,
  admin_suspended_at timestamptz,
  admin_suspended_by uuid references public.users (id) on delete set null,
  admin_suspended_reason text,
  admin_limited boolean not null,
  admin_limited_at timestamptz,
  admin_limited_by uuid references public.users (id) on delete set null,
  admin_limited_reason text
);
create index dating_sanctions_admin_suspended_by_idx on private.dating_sanctions (admin_suspended_by);
create index dating_sanctions_admin_limited_by_idx on private.dating_sanctions (admin_limited_by);

create function private.guard_dating_profile() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    select (jsonb_populate_record(new, decisions)).* into new
    from (select coalesce((select to_jsonb(kept) from private.dating_sanctions kept where user_id = new.user_id), '{}')
      as decisions) found;
  end if;
  -- Staff can still decide about the profile of somebody who turned out to be a minor.
  if new.age < 18 or (tg_op = 'INSERT' or new.user_id = (select auth.uid())) and private.is_minor(new.user_id) then
    raise exception 'You must be at least 18 years old to use dating.' using errcode = '22023';
  end if;
  if new.admin_suspended and new.is_active then
    if tg_op = 'UPDATE' and not old.is_active then
      perform private.refuse('Your dating profile is suspended.');
    end if;
    new.is_active := false;
  end if;
  -- The point belongs to the city that was stored with it.
  if tg_op = 'UPDATE' and new.location_city is distinct from old.location_city
    and (new.location_latitude, new.location_longitude) is not distinct from (old.location_latitude, old.location_longitude) then
    new.location_latitude := null;
    new.location_longitude := null;
  end if;
  return new;
end $$;
revoke execute on function private.guard_dating_profile from public, anon, authenticated;

create trigger guard before insert or update on public.dating_profiles
  for each row execute function private.guard_dating_profile();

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

/* Photos and videos ---------------------------------------------------------------------------------------- */

create table public.dating_photos (
  id uuid primary key default gen_random_uuid(),
  dating_profile_id uuid not null references public.dating_profiles (id) on delete cascade,
  photo_url text not null check (length(photo_url) <= 2000),
  display_order int not null default 0,
  is_primary boolean not null default false
);
alter table public.dating_photos enable row level security;
revoke all on public.dating_photos from anon, authenticated;
grant select, delete on public.dating_photos to authenticated;

create policy "members read the photos of their own profile, admins all" on public.dating_photos for select
  to authenticated using (dating_profile_id in (select id from public.dating_profiles));

create policy "members remove photos of their own profile" on public.dating_photos for delete to authenticated
  using (dating_profile_id in (select id from public.dating_profiles where user_id = (select auth.uid())));

create index dating_photos_dating_profile_id_idx on public.dating_photos (dating_profile_id, display_order);

create trigger own_files before insert or update on public.dating_photos
  for each row execute function private.refuse_foreign_files('photo_url');

create table public.dating_videos (
  id uuid primary key default gen_random_uuid(),
  dating_profile_id uuid not null references public.dating_profiles (id) on delete cascade,
  video_url text not null check (length(video_url) <= 2000),
  thumbnail_url text check (length(thumbnail_url) <= 2000),
  duration_seconds int,
  display_order int not null default 0,
  is_primary boolean not null default false
);
alter table public.dating_videos enable row level security;
revoke all on public.dating_videos from anon, authenticated;
grant select on public.dating_videos to authenticated;

create policy "members read the videos of their own profile, admins all" on public.dating_videos for select
  to authenticated using (dating_profile_id in (select id from public.dating_profiles));

create index dating_videos_dating_profile_id_idx on public.dating_videos (dating_profile_id, display_order);

create trigger own_files before insert or update on public.dating_videos
  for each row execute function private.refuse_foreign_files('video_url', 'thumbnail_url');

-- Makes the profile if there is none yet. The first photo is the primary one.
create function public.add_dating_photo(url text) returns public.dating_photos
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  profile uuid;
  held int;
  stored public.dating_photos;
begin
  perform private.refuse_unless_active();
  perform private.lock_members(me);
  if not exists (select from storage.objects where bucket_id = 'media' and owner_id = me::text
    and name = split_part(url, '/storage/v1/object/public/media/', 2) and starts_with(name, 'dating/' || me || '/')) then
    perform private.refuse('Only photos that you uploaded for your dating profile can be added.');
  end if;
  insert into public.dating_profiles (user_id) values (me) on conflict (user_id) do nothing;
  select id into profile from public.dating_profiles where user_id = me;
  select count(*) into held from public.dating_photos where dating_profile_id = profile;
  if held >= 9 then
    raise exception 'A dating profile has up to 9 photos.' using errcode = '22023';
  end if;
  insert into public.dating_photos (dating_profile_id, photo_url, display_order, is_primary)
  values (profile, url, held, held = 0) returning * into stored;
  return stored;
end $$;
revoke execute on function public.add_dating_photo from public, anon;
grant execute on function public.add_dating_photo to authenticated;

-- Files go after their row, and only those that lie in the folder of the profile's owner.
create function private.discard_dating_files() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  gone jsonb := to_jsonb(old);
begin
  insert into private.discarded_files (bucket_id, name)
  select o.bucket_id, o.name
  from unnest(array[gone ->> 'photo_url', gone ->> 'video_url', gone ->> 'thumbnail_url']) url
  join storage.objects o on o.bucket_id = 'media' and o.name = split_part(url, '/storage/v1/object/public/media/', 2)
  where o.name ~ '^dating/[0-9a-f-]{36}/' and o.owner_id = split_part(o.name, '/', 2)
  on conflict do nothing;
  return null;
end $$;
revoke execute on function private.discard_dating_files from public, anon, authenticated;

create trigger discard_files after delete on public.dating_photos
  for each row execute function private.discard_dating_files();

create trigger discard_files after delete on public.dating_videos
  for each row execute function private.discard_dating_files();

/* Likes and matches ---------------------------------------------------------------------------------------- */

create table public.dating_likes (
  id uuid primary key default gen_random_uuid(),
  liker_id uuid not null constraint dating_likes_liker_id_fkey references public.users (id) on delete cascade,
  liked_id uuid not null references public.users (id) on delete cascade,
  is_super_like boolean not null default false,
  created_at timestamptz not null default now(),
  constraint dating_likes_unique_like unique (liker_id, liked_id)
);
alter table public.dating_likes enable row level security;
revoke all on public.dating_likes from anon, authenticated;
grant select on public.dating_likes to authenticated;

create policy "both sides of a like read it, admins all" on public.dating_likes for select to authenticated using (
  (select private.is_admin()) or (select auth.uid()) in (liker_id, liked_id)
    and private.may_date(case (select auth.uid()) when liker_id then liked_id else liker_id end));

create index dating_likes_liked_id_idx on public.dating_likes (liked_id, created_at desc);
create index dating_likes_created_at_idx on public.dating_likes (created_at desc);

-- An ended match stays: the two never match again.
create table public.dating_matches (
  id uuid primary key default gen_random_uuid(),
  user1_id uuid not null constraint dating_matches_user1_id_fkey references public.users (id) on delete cascade,
  user2_id uuid not null constraint dating_matches_user2_id_fkey references public.users (id) on delete cascade,
  matched_at timestamptz not null default now(),
  is_unmatched boolean not null default false,
  unique (user1_id, user2_id),
  check (user1_id < user2_id)
);
alter table public.dating_matches enable row level security;
revoke all on public.dating_matches from anon, authenticated;
grant select on public.dating_matches to authenticated;

create policy "members read their matches, admins all" on public.dating_matches for select to authenticated using (
  (select private.is_admin()) or (select auth.uid()) in (user1_id, user2_id) and not is_unmatched
    and private.may_date(case (select auth.uid()) when user1_id then user2_id else user1_id end));

create index dating_matches_user2_id_idx on public.dating_matches (user2_id);
create index dating_matches_matched_at_idx on public.dating_matches (matched_at desc) where not is_unmatched;

/* What others see ------------------------------------------------------------------------------------------ */

-- Whoever paused their profile is seen and liked only by members whom they liked or matched with before.
create function private.is_open_to(profile public.dating_profiles, viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select profile.is_active
    or exists (select from public.dating_likes where liker_id = profile.user_id and liked_id = viewer)
    or exists (select from public.dating_matches where user1_id = least(profile.user_id, viewer)
      and user2_id = greatest(profile.user_id, viewer) and not is_unmatched)
$$;
revoke execute on function private.is_open_to from public, anon, authenticated;

-- Whether the caller may open the profile of a member, and like it. An unmatch parts the two for good.
create function private.may_open_dating_profile(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.dating_profiles p
    where p.user_id = member and not p.admin_suspended and private.is_open_to(p, (select auth.uid())))
    and private.may_date(member)
    and not exists (select from public.dating_matches where is_unmatched
      and user1_id = least(member, (select auth.uid())) and user2_id = greatest(member, (select auth.uid())))
$$;
revoke execute on function private.may_open_dating_profile from public, anon;
-- The view `received_dating_likes` asks on behalf of whoever reads.
grant execute on function private.may_open_dating_profile to authenticated, service_role;

create function private.dating_identity(member uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('id', id, 'full_name', full_name, 'profile_picture', profile_picture,
    'id_verified', id_verified, 'email_verified', email_verified, 'phone_verified', phone_verified)
  from public.users where id = member
$$;

-- A profile with its pictures and its owner, without the place, the filters and what staff noted. Named one by one, so
-- that a new column stays with the member until somebody shows it here.
create function private.shown_dating_profile(profile public.dating_profiles) returns jsonb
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

-- Null where there is none, or none for the caller. Members get all of their own.
create function public.get_dating_profile(member uuid default auth.uid()) returns jsonb
language sql stable security definer set search_path = '' as $$
  select private.shown_dating_profile(p)
    || case when p.user_id = (select auth.uid()) then to_jsonb(p) else '{}' end
  from public.dating_profiles p
  where p.user_id = member
    and (p.user_id = (select auth.uid()) or (select private.is_admin()) or private.may_open_dating_profile(member))
$$;
revoke execute on function public.get_dating_profile from public, anon;
grant execute on function public.get_dating_profile to authenticated;

/* Badges --------------------------------------------------------------------------------------------------- */

create table public.user_dating_badges (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  badge_type text not null check (badge_type in ('verified', 'good_conversationalist', 'replies_fast',
    'respectful_member', 'active_member')),
  earned_at timestamptz not null default now(),
  unique (user_id, badge_type)
);
alter table public.user_dating_badges enable row level security;
revoke all on public.user_dating_badges from anon, authenticated;
grant select, insert (user_id, badge_type, earned_at), update (earned_at), delete on public.user_dating_badges
  to authenticated;

-- A badge tells that there is a dating profile, so it shows to those who may open that.
create policy "members see badges" on public.user_dating_badges for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_admin())
    or public.get_dating_profile(user_id) is not null);

create policy "admins grant badges" on public.user_dating_badges for insert to authenticated
  with check ((select private.is_admin()));

create policy "admins renew badges" on public.user_dating_badges for update to authenticated
  using ((select private.is_admin()));

create policy "admins take badges away" on public.user_dating_badges for delete to authenticated
  using ((select private.is_admin()));

create trigger refuse_unless_admin before update or delete on public.user_dating_badges
  for each statement execute function private.refuse_unless_admin();

/* Discovery ------------------------------------------------------------------------------------------------ */

-- Whom members passed over. They aren't offered again, unless asked for.
create table public.dating_passes (
  id uuid primary key default gen_random_uuid(),
  passer_id uuid not null references public.users (id) on delete cascade,
  passed_id uuid not null references public.users (id) on delete cascade,
  unique (passer_id, passed_id)
);
alter table public.dating_passes enable row level security;
revoke all on public.dating_passes from anon, authenticated;
grant select, insert (passer_id, passed_id), delete on public.dating_passes to authenticated;

create policy "members read whom they passed over" on public.dating_passes for select to authenticated
  using (passer_id = (select auth.uid()));

create policy "members pass over others" on public.dating_passes for insert to authenticated
  with check (passer_id = (select auth.uid()));

create policy "members take back their passes" on public.dating_passes for delete to authenticated
  using (passer_id = (select auth.uid()));

create index dating_passes_passed_id_idx on public.dating_passes (passed_id);

-- Boosts: until `period_end` the profile comes earlier in others' discovery.
create table public.dating_usage_tracking (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  feature_name text not null check (feature_name = 'boost'),
  usage_count int not null default 1,
  period_start timestamptz not null default now(),
  period_end timestamptz not null,
  created_at timestamptz not null default now()
);
alter table public.dating_usage_tracking enable row level security;
revoke all on public.dating_usage_tracking from anon, authenticated;
grant select on public.dating_usage_tracking to authenticated;

create policy "members read their own boosts" on public.dating_usage_tracking for select to authenticated
  using (user_id = (select auth.uid()));

create index dating_usage_tracking_user_id_idx on public.dating_usage_tracking (user_id, period_start desc);
create index dating_usage_tracking_period_end_idx on public.dating_usage_tracking (period_end);

-- One in 24 hours, for 30 minutes.
create function public.boost_dating_profile() returns public.dating_usage_tracking
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  stored public.dating_usage_tracking;
begin
  perform private.refuse_unless_active();
  perform private.lock_members(me);
  if not exists (select from public.dating_profiles where user_id = me and is_active and age is not null) then
    raise exception 'Your dating profile isn''t shown to others at the moment.' using errcode = '22023';
  elsif exists (select from public.dating_usage_tracking
    where user_id = me and feature_name = 'boost' and period_start > now() - interval '24 hours') then
    raise exception 'Your profile is already boosted! Boost again in 24 hours.' using errcode = '22023';
  end if;
  insert into public.dating_usage_tracking (user_id, feature_name, period_end)
  values (me, 'boost', now() + interval '30 minutes') returning * into stored;
  return stored;
end $$;

-- Everybody who may be offered. Further conditions choose among these indexes.
create index dating_profiles_offered_idx on public.dating_profiles (user_id)
  where is_active and not admin_suspended and not admin_limited and age is not null;
create index dating_profiles_age_idx on public.dating_profiles (age)
  where is_active and not admin_suspended and not admin_limited;
create index dating_profiles_city_idx on public.dating_profiles using gin (location_city extensions.gin_trgm_ops);
create index dating_profiles_country_idx on public.dating_profiles using gin (location_country extensions.gin_trgm_ops);
create index dating_profiles_place_idx on public.dating_profiles (near_latitude, near_longitude);

-- A pattern for texts that contain this one, whatever signs it has.
create function private.containing(text text) returns text
language sql immutable parallel safe set search_path = '' as $$
  select '%' || regexp_replace(text, '([\\%_])', '\\\1', 'g') || '%'
$$;

create function private.distance_km(lat1 float, lon1 float, lat2 float, lon2 float) returns float
language sql immutable parallel safe set search_path = '' as $$
  select 2 * 6371 * asin(least(1, sqrt(sin(radians(lat2 - lat1) / 2) ^ 2
    + cos(radians(lat1)) * cos(radians(lat2)) * sin(radians(lon2 - lon1) / 2) ^ 2)))
$$;

-- The next profiles for the caller, as JSON: `profiles` and `hasMore`. Filters that are not given are the stored ones.
-- `held` are members whose cards the device has already. The order is the same each time, and another for each member,
-- so that nobody is always last.
--
-- What `private.may_date` asks of two members is written out here: so it is looked up for each candidate, instead of
-- walking through all members, and few are found fast among many by narrow filters.
create function public.discover_dating_profiles(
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

revoke execute on function public.boost_dating_profile, public.discover_dating_profiles from public, anon;
grant execute on function public.boost_dating_profile, public.discover_dating_profiles to authenticated;

/* Liking one another --------------------------------------------------------------------------------------- */

-- The caller needs a profile that has their age and isn't suspended, and must be allowed to open the other one's.
create function private.refuse_unless_dating(other uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  perform private.refuse_unless_active();
  if me = other then
    raise exception 'This is you.' using errcode = '22023';
  elsif exists (select from public.dating_profiles where user_id = me and admin_suspended) then
    perform private.refuse('Your dating profile is suspended.');
  elsif private.is_minor(me) or not exists (select from public.dating_profiles where user_id = me and age >= 18) then
    perform private.refuse('Please complete your dating profile with your age first.');
  elsif not private.may_open_dating_profile(other) then
    perform private.refuse('This member isn''t available.');
  end if;
end $$;

-- `isMatch` is true only for the call that made the match. A plain like can become a super like, not the other way.
-- Nobody is told twice that the same member likes them: a new dating profile forgets whom the old one liked, but the
-- liked one doesn't.
create function public.like_dating_profile(member uuid, super_like boolean default false) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  stored public.dating_likes;
  made public.dating_matches;
begin
  -- Asked before, so that nobody locks whom they can't reach, and again for what changed meanwhile.
  perform private.refuse_unless_dating(member);
  perform private.lock_members(me, member);
  perform private.refuse_unless_dating(member);
  select * into stored from public.dating_likes where liker_id = me and liked_id = member;
  if found then
    if super_like and not stored.is_super_like then
      update public.dating_likes set is_super_like = true where id = stored.id returning * into stored;
    end if;
    return jsonb_build_object('isMatch', false, 'like', to_jsonb(stored));
  end if;

  insert into public.dating_likes (liker_id, liked_id, is_super_like) values (me, member, super_like)
  returning * into stored;
  if exists (select from public.dating_likes where liker_id = member and liked_id = me) then
    insert into public.dating_matches (user1_id, user2_id) values (least(me, member), greatest(me, member))
    returning * into made;
    perform private.store_notification(side.reader, 'dating_match', 'It''s a Match!',
      'You and ' || private.name_of(side.other, 'someone') || ' liked each other!',
      jsonb_build_object('match_id', made.id, 'matched_user_id', side.other))
    from (values (me, member), (member, me)) side (reader, other);
  elsif private.is_news(member, 'dating_like', '') then
    perform private.notify(member, case when super_like then 'dating_super_like' else 'dating_like' end,
      case when super_like then 'Super Like!' else 'New Like' end,
      private.name_of(me, 'Someone') || case when super_like then ' super liked you!' else ' liked you!' end,
      jsonb_build_object('liker_id', me));
  end if;
  return jsonb_build_object('isMatch', made.id is not null, 'like', to_jsonb(stored));
end $$;
revoke execute on function public.like_dating_profile from public, anon;
grant execute on function public.like_dating_profile to authenticated;

-- Admins read everybody's matches and likes in the tables. These two are the caller's own, for admins too, without
-- members whom they may not meet.
create view public.own_dating_matches with (security_invoker) as
select m.id, m.matched_at, private.dating_identity(m.other) as matched_user
from (
  select id, matched_at, case (select auth.uid()) when user1_id then user2_id else user1_id end as other
  from public.dating_matches
  where (user1_id = (select auth.uid()) or user2_id = (select auth.uid())) and not is_unmatched
) m
where private.may_date(m.other);

create view public.received_dating_likes with (security_invoker) as
select id, is_super_like, created_at, private.dating_identity(liker_id) as liker
from public.dating_likes
where liked_id = (select auth.uid()) and private.may_open_dating_profile(liker_id);

revoke all on public.own_dating_matches, public.received_dating_likes from anon, authenticated;
grant select on public.own_dating_matches, public.received_dating_likes to authenticated;

/* Compatibility -------------------------------------------------------------------------------------------- */

-- Kept for `user1_id`, who asked how well they and `user2_id` agree. The other side isn't told that anybody did.
create table public.dating_compatibility_scores (
  user1_id uuid not null references public.users (id) on delete cascade,
  user2_id uuid not null references public.users (id) on delete cascade,
  compatibility_score int,
  calculated_at timestamptz not null default now(),
  primary key (user1_id, user2_id)
);
alter table public.dating_compatibility_scores enable row level security;
revoke all on public.dating_compatibility_scores from anon, authenticated;
grant select on public.dating_compatibility_scores to authenticated;

create policy "members read the scores that they asked for" on public.dating_compatibility_scores
  for select to authenticated using (user1_id = (select auth.uid()));

create index dating_compatibility_scores_user2_id_idx on public.dating_compatibility_scores (user2_id);

-- Of all the entries in two lists, the part that both have.
create function private.overlap(a text[], b text[]) returns numeric
language sql immutable set search_path = '' as $$
  select coalesce(
    (select count(*) from unnest(a) entry where entry = any (b))::numeric
      / nullif((select count(distinct entry) from unnest(a || b) entry), 0), 0)
$$;

create function private.compatibility(a public.dating_profiles, b public.dating_profiles) returns int
language plpgsql immutable set search_path = '' as $$
declare
  points numeric := 0;
  possible int := 10;
begin
  if a.interests is not null and b.interests is not null then
    possible := possible + 40;
    points := points + 40 * private.overlap(a.interests, b.interests);
  end if;
  if a."values" is not null and b."values" is not null then
    possible := possible + 30;
    points := points + 30 * private.overlap(a."values", b."values");
  end if;
  if a.relationship_goals is not null and b.relationship_goals is not null then
    possible := possible + 20;
    points := points + case when a.relationship_goals && b.relationship_goals then 20 else 0 end;
  end if;
  points := points + case when a.mood is not distinct from b.mood then 5 else 0 end
    + case when a.weekend_style is not distinct from b.weekend_style then 5 else 0 end;
  -- Thirds add up to halves, which round up.
  return round(round(points * 100 / possible, 9));
end $$;

-- Computed once for each member who asks about another. 0 where one of them has no profile, or none that the caller may open.
create function public.dating_compatibility(member uuid) returns int
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  mine public.dating_profiles;
  theirs public.dating_profiles;
  score int;
begin
  if me = member or public.get_dating_profile(member) is null then return 0; end if;
  select compatibility_score into score from public.dating_compatibility_scores
  where user1_id = me and user2_id = member;
  if score is not null then return score; end if;

  select * into mine from public.dating_profiles where user_id = me;
  select * into theirs from public.dating_profiles where user_id = member;
  if mine.id is null then return 0; end if;
  score := private.compatibility(mine, theirs);
  insert into public.dating_compatibility_scores (user1_id, user2_id, compatibility_score)
  values (me, member, score)
  on conflict (user1_id, user2_id) do update set compatibility_score = excluded.compatibility_score, calculated_at = now();
  return score;
end $$;
revoke execute on function public.dating_compatibility from public, anon;
grant execute on function public.dating_compatibility to authenticated;

/* Date requests -------------------------------------------------------------------------------------------- */

create table public.dating_date_requests (
  id uuid primary key default gen_random_uuid(),
  match_id uuid references public.dating_matches (id) on delete set null,
  from_user_id uuid not null
    constraint dating_date_requests_from_user_id_fkey references public.users (id) on delete cascade,
  to_user_id uuid not null
    constraint dating_date_requests_to_user_id_fkey references public.users (id) on delete cascade,
  date_title text not null check (btrim(date_title) <> '' and length(date_title) <= 100),
  date_description text check (length(date_description) <= 500),
  date_location text not null check (btrim(date_location) <> '' and length(date_location) <= 500),
  date_location_latitude double precision,
  date_location_longitude double precision,
  date_time timestamptz not null,
  date_duration_hours int not null default 2,
  suggested_activities text[]
    check (cardinality(suggested_activities) <= 10 and length(suggested_activities::text) <= 2000)
    constraint dating_date_requests_activities_are_texts check (private.is_list_of_texts(suggested_activities)),
  dress_code text check (length(dress_code) <= 100),
  budget_range text check (length(budget_range) <= 100),
  expense_handling text not null default 'split'
    check (expense_handling in ('split', 'initiator_pays', 'acceptor_pays')),
  number_of_people int not null default 2 check (number_of_people between 2 and 20),
  gender_preference text not null default 'everyone' check (gender_preference in ('men', 'women', 'everyone')),
  special_requests text check (length(special_requests) <= 300),
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined', 'cancelled')),
  responded_at timestamptz,
  response_message text check (length(response_message) <= 500),
  created_at timestamptz not null default now(),
  -- When what the request says was last changed.
  updated_at timestamptz not null default now(),
  -- "infinity" is a place and a time to the database too, but not to whoever reads the request.
  constraint dating_date_requests_place_on_earth
    check (date_location_latitude between -90 and 90 and date_location_longitude between -180 and 180),
  constraint dating_date_requests_readable_time check (date_time between '1900-01-01Z' and '9999-01-01Z')
);
alter table public.dating_date_requests enable row level security;
revoke all on public.dating_date_requests from anon, authenticated;
grant select on public.dating_date_requests to authenticated;

create policy "members read date requests they sent or received" on public.dating_date_requests for select
  to authenticated using ((select auth.uid()) in (from_user_id, to_user_id)
    and private.may_date(case (select auth.uid()) when from_user_id then to_user_id else from_user_id end));

create index dating_date_requests_match_id_idx on public.dating_date_requests (match_id);
create index dating_date_requests_from_user_id_idx on public.dating_date_requests (from_user_id, created_at desc);
create index dating_date_requests_to_user_id_idx on public.dating_date_requests (to_user_id, created_at desc);

-- A suspended dating profile ends its member's part in dating: they plan no dates either. Declining and cancelling
-- stay possible.
create function private.refuse_suspended_dater() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.dating_profiles where user_id = (select auth.uid()) and admin_suspended) then
    perform private.refuse('Your dating profile is suspended.');
  elsif private.is_minor(new.from_user_id) or private.is_minor(new.to_user_id) then
    perform private.refuse('Dating is for adults.');
  end if;
  return new;
end $$;
revoke execute on function private.refuse_suspended_dater from public, anon, authenticated;

-- `updated_at` changes with what the request says. A request that only loses its match is left alone: whoever deletes
-- their profile or account may be suspended or a minor by now.
create trigger refuse_suspended before insert or update of status, updated_at on public.dating_date_requests
  for each row when (new.status in ('pending', 'accepted')) execute function private.refuse_suspended_dater();

-- Who has asked a match for a date waits for the answer, or changes or cancels the request, before asking again.
-- Senders hold the lock on both members (`create_date_request`), so two at the same moment see one another.
create function private.refuse_second_date_request() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.dating_date_requests
    where match_id = new.match_id and from_user_id = new.from_user_id and status = 'pending') then
    raise exception 'Your last date request is still waiting for an answer. You can change or cancel it.'
      using errcode = '22023';
  end if;
  return new;
end $$;
revoke execute on function private.refuse_second_date_request from public, anon, authenticated;

-- Fires after `refuse_suspended`: triggers go by name.
create trigger wait_for_answer before insert on public.dating_date_requests
  for each row when (new.status = 'pending') execute function private.refuse_second_date_request();

-- The columns of a date request that its sender writes, taken from `details` where they are there.
create function private.with_date_details(request public.dating_date_requests, details jsonb)
returns public.dating_date_requests
language sql stable set search_path = '' as $$
  select jsonb_populate_record(request, coalesce(jsonb_object_agg(key, value), '{}'))
  from jsonb_each(details)
  where key in ('date_title', 'date_description', 'date_location', 'date_location_latitude', 'date_location_longitude',
    'date_time', 'date_duration_hours', 'suggested_activities', 'dress_code', 'budget_range', 'expense_handling',
    'number_of_people', 'gender_preference', 'special_requests')
$$;

create function private.refuse_past_date(date_time timestamptz) returns void
language plpgsql stable set search_path = '' as $$
begin
  if date_time <= now() then
    raise exception 'This date lies in the past.' using errcode = '22023';
  end if;
end $$;
revoke execute on function private.refuse_past_date from public, anon, authenticated;

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own request.
create function public.create_date_request(recipient uuid, details jsonb, new_id uuid default gen_random_uuid())
returns public.dating_date_requests
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  match uuid;
  request public.dating_date_requests;
begin
  perform private.refuse_unless_active();
  perform private.lock_members(me, (select recipient where exists (select from public.dating_matches
    where user1_id = least(me, recipient) and user2_id = greatest(me, recipient))));
  select * into request from public.dating_date_requests where id = new_id and from_user_id = me;
  if found then return request; end if;
  select id into match from public.dating_matches
  where user1_id = least(me, recipient) and user2_id = greatest(me, recipient) and not is_unmatched
    and not private.is_block_between(me, recipient) and not private.is_banned(recipient);
  if match is null then
    raise exception 'Match not found. You can only send date requests to your matches.' using errcode = '22023';
  end if;

  request.date_duration_hours := 2;
  request.expense_handling := 'split';
  request.number_of_people := 2;
  request.gender_preference := 'everyone';
  request := private.with_date_details(request, jsonb_strip_nulls(details));
  perform private.refuse_past_date(request.date_time);
  request.id := new_id;
  request.match_id := match;
  request.from_user_id := me;
  request.to_user_id := recipient;
  request.status := 'pending';
  request.created_at := now();
  request.updated_at := now();
  insert into public.dating_date_requests select request.*;
  -- Only one can wait at a time, but it can be cancelled and sent anew.
  perform private.refuse_if_too_often(recipient, 'date request', 5, '1 day',
    'You have asked this member several times today. Please try again tomorrow.');
  perform private.notify(recipient, 'dating_date_request', 'New Date Request',
    private.name_for(recipient, me) || ' sent you a date request!',
    jsonb_build_object('date_request_id', request.id, 'from_user_id', me));
  return request;
end $$;

-- A request of the caller, as sender or recipient, locked; refused with these words when it is no longer open.
create function private.open_date_request(request uuid, as_sender boolean, too_late text)
returns public.dating_date_requests
language plpgsql set search_path = '' as $$
declare
  one public.dating_date_requests;
begin
  select * into one from public.dating_date_requests
  where id = request and (select auth.uid()) = case when as_sender then from_user_id else to_user_id end for update;
  if one.id is null then
    perform private.refuse('Date request not found or unauthorized');
  elsif one.status = 'cancelled' and not as_sender then
    raise exception 'This date request has been cancelled.' using errcode = '22023';
  elsif one.status <> 'pending' then
    raise exception '%', too_late using errcode = '22023';
  end if;
  return one;
end $$;

-- `seen`: the `updated_at` of the request as the recipient read it. The sender may have changed the date meanwhile.
create function public.respond_to_date_request(request uuid, answer text, seen timestamptz default null)
returns public.dating_date_requests
language plpgsql security definer set search_path = '' as $$
declare
  one public.dating_date_requests :=
    private.open_date_request(request, false, 'Date request has already been responded to');
begin
  if answer = 'accepted' then
    perform private.refuse_unless_active();
    perform private.refuse_if_blocked(one.from_user_id);
    perform private.refuse_unless(not private.is_banned(one.from_user_id), 'This member isn''t available.');
    if one.updated_at <> seen then
      raise exception 'This date request has changed. Please look at it again.' using errcode = '22023';
    end if;
    perform private.refuse_past_date(one.date_time);
  elsif answer is distinct from 'declined' then
    raise exception 'A date request is accepted or declined.' using errcode = '22023';
  end if;
  update public.dating_date_requests set status = answer, responded_at = now() where id = request returning * into one;
  perform private.notify(one.from_user_id, 'dating_date_' || answer,
    case answer when 'accepted' then 'Date Request Accepted!' else 'Date Request Declined' end,
    private.name_for(one.from_user_id, one.to_user_id) || ' ' || answer || ' your date request.',
    jsonb_build_object('date_request_id', one.id));
  return one;
end $$;

-- Columns with null are emptied, absent ones stay.
create function public.update_date_request(request uuid, details jsonb) returns public.dating_date_requests
language plpgsql security definer set search_path = '' as $$
declare
  one public.dating_date_requests :=
    private.open_date_request(request, true, 'Can only update pending date requests');
begin
  perform private.refuse_unless_active();
  perform private.refuse_if_blocked(one.to_user_id);
  one := private.with_date_details(one, details);
  perform private.refuse_past_date(one.date_time);
  update public.dating_date_requests set
    date_title = one.date_title, date_description = one.date_description, date_location = one.date_location,
    date_location_latitude = one.date_location_latitude, date_location_longitude = one.date_location_longitude,
    date_time = one.date_time, date_duration_hours = one.date_duration_hours,
    suggested_activities = one.suggested_activities, dress_code = one.dress_code, budget_range = one.budget_range,
    expense_handling = one.expense_handling, number_of_people = one.number_of_people,
    gender_preference = one.gender_preference, special_requests = one.special_requests, updated_at = now()
  where id = request returning * into one;
  return one;
end $$;

create function public.cancel_date_request(request uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.open_date_request(request, true, 'Can only cancel pending date requests');
  update public.dating_date_requests set status = 'cancelled' where id = request;
end $$;

revoke execute on function public.create_date_request, public.respond_to_date_request, public.update_date_request,
  public.cancel_date_request from public, anon;
grant execute on function public.create_date_request, public.respond_to_date_request, public.update_date_request,
  public.cancel_date_request to authenticated;

/* Parting -------------------------------------------------------------------------------------------------- */

-- Whether this date is called off when the two part: also one that was agreed upon, unless it is over.
create function private.is_ahead(request public.dating_date_requests) returns boolean
language sql stable set search_path = '' as $$
  select request.status = 'pending' or request.status = 'accepted' and request.date_time > now()
$$;
revoke execute on function private.is_ahead from public, anon, authenticated;

create function private.end_match(match uuid) returns void
language sql set search_path = '' as $$
  update public.dating_date_requests r set status = 'cancelled' where match_id = match and private.is_ahead(r);
  update public.dating_matches set is_unmatched = true where id = match;
$$;

create function public.unmatch_dating_member(match uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.dating_matches;
begin
  select * into one from public.dating_matches where id = match and (select auth.uid()) in (user1_id, user2_id);
  perform private.lock_members(one.user1_id, one.user2_id);
  perform from public.dating_matches where id = one.id and not is_unmatched;
  if not found then
    raise exception 'Match not found' using errcode = '22023';
  end if;
  perform private.end_match(one.id);
end $$;

-- Takes the photos, videos, matches and likes along; admins may do it to members of a lower role.
create function public.delete_dating_profile(member uuid default auth.uid()) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if member is distinct from (select auth.uid()) and not (private.is_admin() and private.outranks(member)) then
    perform private.refuse('You can only do this to members of a lower role.');
  end if;
  delete from public.dating_profiles where user_id = member;
  if not found then
    raise exception 'Profile not found' using errcode = '22023';
  end if;
end $$;

revoke execute on function public.unmatch_dating_member, public.delete_dating_profile from public, anon;
grant execute on function public.unmatch_dating_member, public.delete_dating_profile to authenticated;

-- Ended matches stay: a new profile doesn't bring the two together again.
create function private.leave_dating() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.dating_date_requests r set status = 'cancelled'
  where old.user_id in (from_user_id, to_user_id) and private.is_ahead(r);
  delete from public.dating_matches where old.user_id in (user1_id, user2_id) and not is_unmatched;
  delete from public.dating_likes where old.user_id in (liker_id, liked_id);
  delete from public.dating_passes where old.user_id in (passer_id, passed_id);
  delete from public.dating_compatibility_scores where old.user_id in (user1_id, user2_id);
  return null;
end $$;
revoke execute on function private.leave_dating from public, anon, authenticated;

create trigger leave_dating after delete on public.dating_profiles
  for each row execute function private.leave_dating();

/* What staff decide ---------------------------------------------------------------------------------------- */

-- Staff's decision about one profile: 'suspend', 'unsuspend', 'limit' or 'unlimit'. `seen` is when it was suspended, or for
-- limits limited, as the admin's list has it; null where it wasn't. Answers without the place.
create function public.moderate_dating_profile(
  profile uuid, decision text, seen timestamptz default null, reason text default null
) returns public.dating_profiles
language plpgsql security definer set search_path = '' as $$
declare
  one public.dating_profiles;
  why text := coalesce(nullif(btrim(reason), ''), 'No reason provided');
  me uuid := (select auth.uid());
begin
  select * into one from public.dating_profiles where id = profile for update;
  if not private.is_admin() or one.id is not null and not private.outranks(one.user_id) then
    perform private.refuse('You can only do this to members of a lower role.');
  elsif one.id is null then
    raise exception 'This dating profile no longer exists.' using errcode = '22023';
  end if;
  -- Also who suspends again: the decision would become theirs, to be lifted by anybody of their rank.
  perform private.refuse_to_overrule(
    case when decision in ('suspend', 'unsuspend') then one.admin_suspended_by else one.admin_limited_by end);
  if seen is distinct from
    (case when decision in ('suspend', 'unsuspend') then one.admin_suspended_at else one.admin_limited_at end) then
    raise exception 'A colleague has decided about this profile since you opened the list. Please look at it again.'
      using errcode = '22023';
  end if;
  case decision
    when 'suspend' then
      update public.dating_profiles set is_active = false, admin_suspended = true, admin_suspended_at = now(),
        admin_suspended_by = me, admin_suspended_reason = why where id = profile returning * into one;
    when 'unsuspend' then
      -- A suspension paused the profile. Without one, only its member did.
      update public.dating_profiles set is_active = is_active or admin_suspended, admin_suspended = false, admin_suspended_at = null,
        admin_suspended_by = null, admin_suspended_reason = null where id = profile returning * into one;
    when 'limit' then
      update public.dating_profiles set admin_limited = true, admin_limited_at = now(),
        admin_limited_by = me, admin_limited_reason = why where id = profile returning * into one;
    when 'unlimit' then
      update public.dating_profiles set admin_limited = false, admin_limited_at = null,
        admin_limited_by = null, admin_limited_reason = null where id = profile returning * into one;
    else
      raise exception 'There is no such decision: %', decision using errcode = '22023';
  end case;

  delete from private.dating_sanctions where user_id = one.user_id;
  if one.admin_suspended or one.admin_limited then
    insert into private.dating_sanctions
    select (jsonb_populate_record(null::private.dating_sanctions, to_jsonb(one))).*;
  end if;
  one.location_latitude := null;
  one.location_longitude := null;
  one.near_latitude := null;
  one.near_longitude := null;
  return one;
end $$;

-- The newest dating profiles of members with this name, or whose address contains the text.
create function public.find_dating_profiles(search text, at_most int default 100) returns setof uuid
language plpgsql stable security definer set search_path = ''
-- The plan depends on the text: a rare one is looked up, a common one found on the way through the newest.
set plan_cache_mode = force_custom_plan as $$
declare
  query text := lower(btrim(left(search, 200)));
  inside text := '%' || regexp_replace(query, '([\\%_])', '\\\1', 'g') || '%';
  words text[] := private.words_to_find(query);
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can list dating profiles.');
  return query
  select p.id from public.dating_profiles p join public.users u on u.id = p.user_id
  where private.is_named(u.full_name, words) or u.email like inside
    -- How a member without a name is listed.
    or u.full_name = '' and 'unknown' like inside
  order by p.created_at desc limit least(at_most, 100);
end $$;

-- The newest matches or likes of members with this name.
create function public.find_dating_pairs(kind text, search text, at_most int default 100) returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  words text[] := private.words_to_find(left(search, 200));
  side constant text := $query$
    (select p.id, p.%2$I as moment from public.%1$I p join public.users u on u.id = p.%3$I
    where (private.is_named(u.full_name, $1) or u.full_name = '' and private.is_named('Unknown', $1)) and %4$s
    order by p.%2$I desc limit $2)
  $query$;
  sides text;
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can list matches and likes.');
  sides := case kind
    when 'matches' then format(side, 'dating_matches', 'matched_at', 'user1_id', 'not p.is_unmatched')
      || 'union' || format(side, 'dating_matches', 'matched_at', 'user2_id', 'not p.is_unmatched')
    when 'likes' then format(side, 'dating_likes', 'created_at', 'liker_id', 'true')
      || 'union' || format(side, 'dating_likes', 'created_at', 'liked_id', 'true')
  end;
  return query execute 'select id from (' || sides || ') found order by moment desc limit $2'
    using words, least(at_most, 100);
end $$;

revoke execute on function public.moderate_dating_profile, public.find_dating_profiles, public.find_dating_pairs
  from public, anon;
grant execute on function public.moderate_dating_profile, public.find_dating_profiles, public.find_dating_pairs
  to authenticated;
