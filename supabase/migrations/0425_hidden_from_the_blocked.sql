-- Whoever was blocked no longer learns the present name and picture of whoever blocked them, unless anybody can read
-- them beside what that member published, or the two still have something to do with one another.

-- Asked with nearly every request, so it keeps its plans, and looks no further for members whom nobody blocked.
create function private.hidden_members() returns uuid[]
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
revoke execute on function private.hidden_members from public, anon;
grant execute on function private.hidden_members to authenticated, service_role;

alter policy "members see one another" on public.users using (id <> all ((select private.hidden_members())::uuid[]));
alter policy "members see one another" on public.users rename to "members see one another unless blocked";

-- Or a block could be dated back.
revoke insert on public.blocked_users from authenticated;
grant insert (blocker_id, blocked_id) on public.blocked_users to authenticated;

-- Everybody hears the key of a deleted row, also in a session that was ended.
alter table public.presence_changes drop constraint presence_changes_pkey;
alter table public.presence_changes add column id uuid primary key default gen_random_uuid();
alter table public.presence_changes add unique (user_id);
