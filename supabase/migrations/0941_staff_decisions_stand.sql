-- What staff decided stands: until somebody of their rank or a higher one changes it, and after they have left.

/* Who undoes a decision -------------------------------------------------------------------------------------- */

-- For procedures that lift what `decider` imposed. A decider who has left or was given a lower role stands no longer
-- in the way.
create function private.refuse_to_overrule(decider uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if private.rank_of(decider) > private.my_rank() then
    perform private.refuse('Somebody with a higher role decided this. Please ask them to change it.');
  end if;
end $$;
revoke execute on function private.refuse_to_overrule from public, anon;
grant execute on function private.refuse_to_overrule to authenticated, service_role;

-- Frees the member from one feature; from a ban with `all`; from everything without any.
create or replace function private.lift_restrictions(member uuid, feature text default null) returns void
language plpgsql set search_path = '' as $$
declare
  reports uuid[];
begin
  perform private.lock_lower_member(member);
  perform private.refuse_to_overrule(restricted_by) from public.user_restrictions
  where user_id = member and is_active and (expires_at is null or expires_at > now())
    and (feature is null or restricted_feature = feature);
  if feature is null or feature = 'all' then
    perform private.refuse_to_overrule(banned_by) from public.users where id = member and banned_at is not null;
  end if;

  with lifted as (
    update public.user_restrictions set is_active = false
    where user_id = member and is_active and (feature is null or restricted_feature = feature)
    returning report_id
  )
  select array_agg(report_id) into reports from lifted;
  if feature is null or feature = 'all' then
    update public.users set banned_at = null, banned_by = null, ban_reason = null where id = member;
  end if;
  perform private.review_kept_content(reports);
end $$;

create or replace function public.lift_restriction(restriction uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.user_restrictions;
begin
  select * into one from public.user_restrictions where id = restriction;
  if found then
    perform private.lock_lower_member(one.user_id);
  end if;
  perform private.refuse_to_overrule(one.restricted_by);
  update public.user_restrictions set is_active = false where id = restriction and is_active;
  if not found then
    raise exception 'This restriction has already been removed.' using errcode = '22023';
  end if;
  if one.restricted_feature = 'all' then
    perform private.lift_restrictions(one.user_id, 'all');
  end if;
  perform private.review_kept_content(array[one.report_id]);
  perform private.log_decision('admin_remove_restriction', 'user', one.user_id,
    jsonb_build_object('feature', one.restricted_feature));
end $$;

-- Rejecting an appeal ends it, so that too is for those who could approve it.
create or replace function public.decide_appeal(appeal uuid, approved boolean, response text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.ban_appeals;
  answer text := nullif(btrim(response), '');
  verdict text := case when approved then 'approved' else 'rejected' end;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about appeals.');
  select * into one from public.ban_appeals where id = appeal for update;
  if one.id is null or one.status in ('approved', 'rejected') then
    raise exception 'This appeal has already been decided.' using errcode = '22023';
  end if;
  perform private.refuse_unless(one.user_id <> (select auth.uid()), 'You can''t decide about yourself.');
  perform private.lock_lower_member(one.user_id);
  perform private.refuse_to_overrule(restricted_by) from public.user_restrictions
  where id = one.restriction_id and is_active;
  if approved then
    perform private.lift_restrictions(one.user_id,
      case one.appeal_type when 'full_ban' then 'all' else one.restricted_feature end);
  end if;
  update public.ban_appeals set status = verdict, reviewed_by = (select auth.uid()), reviewed_at = now(),
    admin_response = coalesce(answer, admin_response)
  where id = appeal returning * into one;
  perform private.notify(one.user_id, 'appeal_decision', 'Appeal ' || initcap(verdict),
    concat_ws(' ', case when approved then 'Your appeal was approved, and the restriction is lifted.'
      else 'Your appeal was rejected, and the restriction stays.' end, one.admin_response),
    jsonb_build_object('appealId', one.id));
end $$;

-- A ban that a moderator adds to an admin's stays the admin's.
create or replace function private.restrict_member(member uuid, features text[], why text, report uuid default null) returns void
language plpgsql set search_path = '' as $$
begin
  if coalesce(cardinality(features), 0) = 0 then
    raise exception 'Choose what to restrict the member from.' using errcode = '22023';
  end if;
  perform private.lock_lower_member(member);
  perform private.refuse_unless(member is distinct from private.assistant_id(), 'The assistant can''t be banned.');
  insert into public.user_restrictions (user_id, restricted_feature, reason, restricted_by, report_id)
  select member, feature, why, (select auth.uid()), report
  from unnest(features) with ordinality chosen (feature, place) group by feature order by min(place);
  if 'all' = any (features) then
    update public.users set banned_at = now(), banned_by = (select auth.uid()), ban_reason = why
    where id = member and (banned_at is null or private.rank_of(banned_by) <= private.my_rank());
  end if;
end $$;

create or replace function public.approve_professional(p_id uuid, p_seen_at timestamptz) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  if profile.approval_status = 'approved' then return; end if;
  if profile.updated_at is distinct from p_seen_at then
    perform private.invalid('This profile has changed since you opened it. Please look at it again.');
  end if;
  if profile.approval_status = 'suspended' then
    perform private.refuse_to_overrule(profile.approved_by);
  end if;
  update public.professional_profiles
  set approval_status = 'approved', approved_by = (select auth.uid()), approved_at = now(), updated_at = clock_timestamp()
  where id = profile.id;
  perform private.notify(profile.user_id, 'professional_approved', 'Professional Profile Approved',
    'Your professional profile is approved. Members can find you again.');
end $$;

create or replace function public.moderate_dating_profile(profile uuid, decision text, reason text default null)
returns public.dating_profiles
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
  case decision
    when 'suspend' then
      update public.dating_profiles set is_active = false, admin_suspended = true, admin_suspended_at = now(),
        admin_suspended_by = me, admin_suspended_reason = why where id = profile returning * into one;
    when 'unsuspend' then
      update public.dating_profiles set is_active = true, admin_suspended = false, admin_suspended_at = null,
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
    insert into private.dating_sanctions (user_id, decisions)
    select one.user_id, jsonb_object_agg(key, value) from jsonb_each(to_jsonb(one)) where key like 'admin\_%';
  end if;
  one.location_latitude := null;
  one.location_longitude := null;
  one.near_latitude := null;
  one.near_longitude := null;
  return one;
end $$;

create or replace function private.guard_publication() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  review text[] := array['moderation_status', 'moderation_reason', 'moderated_at', 'moderated_by'];
begin
  if not private.is_client_write() then
    return new;
  end if;

  if to_jsonb(new) - review - 'updated_at' <> to_jsonb(old) - review - 'updated_at' then
    if old.user_id <> me then
      perform private.refuse('Only the author can change this.');
    end if;
    perform private.refuse_unless_active(tg_argv[0]);
    new.updated_at := now();
    new.moderation_status := 'pending';
    new.moderation_reason := null;
    new.moderated_at := null;
    new.moderated_by := null;
    return new;
  end if;

  -- The time of the last edit is how staff's app knows that it decides about what it shows.
  new.updated_at := old.updated_at;
  if (new.moderation_status, new.moderation_reason, new.moderated_at, new.moderated_by)
    is distinct from (old.moderation_status, old.moderation_reason, old.moderated_at, old.moderated_by) then
    if not private.is_staff() then
      perform private.refuse('Only staff can review this.');
    end if;
    if old.moderation_status = 'rejected' then
      perform private.refuse_to_overrule(old.moderated_by);
    end if;
    new.moderated_at := now();
    new.moderated_by := me;
  end if;
  return new;
end $$;

/* Notices in the application's name ---------------------------------------------------------------------------- */

-- Only the backend makes them, with its own words, beside what it tells of. Staff tell nobody anything else.
drop policy "staff notify anybody" on public.notifications;
revoke insert (user_id, type, title, message, data) on public.notifications from authenticated;

-- Null when the recipient doesn't get it: told before, switched off, or a block is between the two, which nobody is
-- told. Title and message are the backend's, whatever is given.
create or replace function public.create_notification(
  p_user_id uuid, p_type text, p_title text, p_message text, p_data jsonb default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  notice record;
begin
  if p_user_id = me then return null; end if;

  select * into notice from private.member_notice(me, p_user_id, p_type, coalesce(p_data, '{}')) limit 1;
  if not found then
    perform private.refuse('You can''t send this notification.');
  end if;
  if private.is_restricted(me, 'all') or private.is_block_between(me, p_user_id) then
    return null;
  end if;
  insert into private.told_acts (sender, recipient, type, about) values (me, p_user_id, p_type, notice.about)
  on conflict do nothing;
  if not found then return null; end if;
  return private.store_notification(p_user_id, p_type, notice.title, notice.message, notice.data);
end $$;

/* The activity log ---------------------------------------------------------------------------------------------- */

create or replace function private.take_traces_along() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.id = private.assistant_id() then
    perform private.refuse('The assistant can''t be deleted.');
  end if;
  delete from public.notifications n using private.notice_senders s
  where s.sender_id = old.id and n.id = s.notification_id;

  -- What they decided as staff stays in the log without them, and also without the one whom it was about.
  delete from public.activity_logs where user_id = old.id and not starts_with(action, 'admin_');
  update public.activity_logs set details = nullif(details - 'adminId', '{}')
  where user_id = old.id and details ? 'adminId';
  update public.activity_logs set resource_id = null, details = null where resource_id = old.id::text;
  return old;
end $$;

-- Whoever deletes somebody else's account answers for it: for 90 days the log says whose it was.
create or replace function public.delete_member(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  gone public.users;
begin
  if not private.is_super_admin() then
    perform private.refuse('Only super admins can delete accounts.');
  elsif not exists (select from public.users where id = member) then
    raise exception 'This account no longer exists.' using errcode = '22023';
  elsif not private.outranks(member) then
    perform private.refuse('You can only delete members of a lower role.');
  end if;
  select * into gone from public.users where id = member;
  perform private.delete_accounts(array[member]);
  insert into public.activity_logs (user_id, action, resource_type, details)
  values ((select auth.uid()), 'admin_delete_user', 'user',
    jsonb_build_object('role', gone.role, 'name', gone.full_name, 'email', gone.email));
end $$;

select cron.schedule('forget-deleted-members', '37 3 * * *', $$
  update public.activity_logs set details = details - 'name' - 'email'
  where action = 'admin_delete_user' and details ? 'name' and created_at < now() - interval '90 days'
$$);
