-- A member's profile in one answer. Nobody is found there whom that member has blocked.
create function public.get_profile(member uuid)
returns table (
  id uuid, full_name text, profile_picture text, phone_verified boolean, email_verified boolean, id_verified boolean,
  post_count int, follower_count int, following_count int
)
language sql stable set search_path = '' as $$
  select u.id, u.full_name, u.profile_picture, u.phone_verified, u.email_verified, u.id_verified,
    -- Staff read more of them, but nobody's profile shows what waits for review except to its owner.
    (select count(*) from public.posts p
      where p.user_id = u.id and (p.moderation_status = 'approved' or p.user_id = (select auth.uid())))::int,
    (select count(*) from public.follows f where f.following_id = u.id)::int,
    (select count(*) from public.follows f where f.follower_id = u.id)::int
  from public.users u
  where u.id = get_profile.member and not private.is_blocked((select auth.uid()), u.id)
$$;

revoke execute on function public.get_profile from public, anon;
