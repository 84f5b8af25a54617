-- Sample members, whom admins add to fill dating and delete again.

-- The rest of what a sample member has, once the server function has made the account and stored the picture. The mark
-- `is_sample_user` comes with all of it, so whoever has it is complete. False when somebody else was faster.
create function public.finish_sample_member(member uuid, picture text, profile jsonb) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from auth.users where id = member and raw_app_meta_data ->> 'is_sample' = 'true') then
    perform private.refuse('This address belongs to somebody else.');
  end if;
  -- Stored by the backend, but theirs: it goes with them.
  update storage.objects set owner_id = member::text
  where bucket_id = 'media' and name = 'dating/' || member || '/portrait.webp';

  update public.users set is_sample_user = true, phone_verified = true, email_verified = true, profile_picture = picture
  where id = member and not is_sample_user;
  if not found then return false; end if;

  update public.profiles set is_verified = true where id = member;
  update public.user_onboarding_data set has_completed_onboarding = true where user_id = member;

  insert into public.dating_profiles (user_id, age, gender, looking_for, headline, bio, what_im_looking_for,
    what_makes_me_different, "values", relationship_goals, intention_tag, mood, weekend_style, kids, work, smoke, drink,
    interests, local_food, local_slang, local_spot, prompts, location_city, location_country)
  select member, age, gender, looking_for, headline, bio, what_im_looking_for,
    what_makes_me_different, "values", relationship_goals, intention_tag, mood, weekend_style, kids, work, smoke, drink,
    interests, local_food, local_slang, local_spot, prompts, location_city, location_country
  from jsonb_populate_record(null::public.dating_profiles, profile);
  insert into public.dating_photos (dating_profile_id, photo_url, is_primary)
  select id, picture, true from public.dating_profiles where user_id = member;
  return true;
end $$;
revoke execute on function public.finish_sample_member from public, anon, authenticated;

-- How many there were. Those whom somebody has made staff stay, unless the caller ranks above them.
create function public.delete_sample_members() returns int
language plpgsql security definer set search_path = '' as $$
declare
  deleted int;
begin
  if not private.is_admin() then
    perform private.refuse('Only admins can delete sample members.');
  end if;
  deleted := private.delete_accounts(array(
    select id from public.users where is_sample_user and private.outranks(id)));
  if deleted > 0 then
    insert into public.activity_logs (user_id, action, resource_type, details)
    values ((select auth.uid()), 'admin_delete_sample_users', 'user', jsonb_build_object('count', deleted));
  end if;
  return deleted;
end $$;
revoke execute on function public.delete_sample_members from public, anon;
grant execute on function public.delete_sample_members to authenticated;
