-- Members' lists of matches, likes and date requests, and who tells them of these.

create function private.is_banned(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.users where id = member and banned_at is not null)
$$;
revoke execute on function private.is_banned from public, anon;
grant execute on function private.is_banned to authenticated, service_role;

-- Admins read everybody's matches and likes in the tables. These are the caller's own, for admins too, without
-- members who are blocked or banned.
create view public.own_dating_matches with (security_invoker) as
select m.id, m.matched_at, private.dating_identity(m.other) as matched_user
from (
  select id, matched_at, case (select auth.uid()) when user1_id then user2_id else user1_id end as other
  from public.dating_matches
  where (user1_id = (select auth.uid()) or user2_id = (select auth.uid())) and not is_unmatched
) m
where not private.is_block_between((select auth.uid()), m.other) and not private.is_banned(m.other);

create view public.received_dating_likes with (security_invoker) as
select id, is_super_like, created_at, private.dating_identity(liker_id) as liker
from public.dating_likes
where liked_id = (select auth.uid())
  and not private.is_block_between((select auth.uid()), liker_id) and not private.is_banned(liker_id);

revoke all on public.own_dating_matches, public.received_dating_likes from public, anon, authenticated;
grant select on public.own_dating_matches, public.received_dating_likes to authenticated, service_role;

-- Nobody plans a date with somebody who was banned.
drop policy "members read date requests they sent or received" on public.dating_date_requests;
create policy "members read date requests they sent or received" on public.dating_date_requests for select
  to authenticated using (
    (select auth.uid()) in (from_user_id, to_user_id) and not private.is_block_between(from_user_id, to_user_id)
    and not private.is_banned(case (select auth.uid()) when from_user_id then to_user_id else from_user_id end));

-- The procedures of dating tell the other side themselves.
drop trigger word_dating_notice on public.notifications;
drop function private.word_dating_notice;
drop policy "staff notify anybody, members the other side of a like, match or date" on public.notifications;
drop function private.may_tell_date;
create policy "staff notify anybody" on public.notifications for insert to authenticated
  with check ((select private.is_staff()));
