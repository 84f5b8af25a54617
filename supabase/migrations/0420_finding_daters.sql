-- The newest dating profiles whose member's name or address contains the text.
create function public.find_dating_profiles(search text, at_most int default 100) returns setof uuid
language plpgsql stable security definer set search_path = ''
-- The plan depends on the text: a rare one is looked up, a common one found on the way through the newest.
set plan_cache_mode = force_custom_plan as $$
declare
  query text := lower(btrim(left(search, 200)));
  inside text := '%' || regexp_replace(query, '([\\%_])', '\\\1', 'g') || '%';
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can list dating profiles.');
  return query
  select p.id from public.dating_profiles p join public.users u on u.id = p.user_id
  where private.plain_name(u.full_name) like private.plain_name(inside) or u.email like inside
    -- How a member without a name is listed.
    or u.full_name = '' and 'unknown' like inside
  order by p.created_at desc limit least(at_most, 100);
end $$;
revoke execute on function public.find_dating_profiles from public, anon;
grant execute on function public.find_dating_profiles to authenticated, service_role;
