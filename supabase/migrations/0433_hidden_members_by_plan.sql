-- Asked with nearly every request, so it keeps its plans, and looks no further for members whom nobody blocked.
create or replace function private.hidden_members() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if not exists (select from public.blocked_users where blocked_id = me) or private.is_staff() then return '{}'; end if;
  return array(
    select other from (select blocker_id as other, created_at from public.blocked_users where blocked_id = me) b
    where not exists (select from public.posts where user_id = other and moderation_status = 'approved')
      and not exists (select from public.reels where user_id = other and moderation_status = 'approved')
      and not exists (select from public.comments where user_id = other)
      and not exists (select from public.reel_comments where user_id = other)
      and not exists (select from public.conversations
        where lower_id = least(me, other) and higher_id = greatest(me, other))
      and not exists (select from public.relationships
        where (user_id, partner_user_id) in ((me, other), (other, me)) and status <> 'ended')
      and not exists (select from public.professional_sessions s join public.professional_profiles p on p.id = s.professional_id
        where (s.user_id, p.user_id) in ((me, other), (other, me)))
      -- Both blocked one another: whoever did it first still knows whom to unblock.
      and not exists (select from public.blocked_users mine
        where mine.blocker_id = me and mine.blocked_id = other and mine.created_at < b.created_at)
  );
end $$;
