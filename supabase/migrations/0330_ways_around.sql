-- Ways around a ban, a block, a pause or a role that opened where two areas meet.

/* Told once ------------------------------------------------------------------------------------------------ */

-- Whether the caller tells this for the first time. An act that is taken back and done again is no news, or somebody
-- could be called without end.
create function private.is_news(recipient uuid, type text, about text) returns boolean
language sql security definer set search_path = '' as $$
  with told as (
    insert into private.told_acts (sender, recipient, type, about)
    values ((select auth.uid()), is_news.recipient, is_news.type, is_news.about)
    on conflict do nothing returning 1
  )
  select exists (table told)
$$;
revoke execute on function private.is_news from public, anon, authenticated;

create or replace function public.react_to_status(status uuid, reaction text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  owner uuid;
  had text;
begin
  perform private.refuse_unless_active();
  if not private.may_view_status(status) then perform private.refuse('This story is no longer there.'); end if;
  perform private.lock_members(me);
  select reaction_type into had from public.status_reactions where status_id = status and user_id = me;
  if had is not distinct from reaction then return; end if;
  insert into public.status_reactions (status_id, user_id, reaction_type) values (status, me, reaction)
  on conflict (status_id, user_id) do update set reaction_type = excluded.reaction_type;
  select user_id into owner from public.statuses where id = status;
  if not private.is_news(owner, 'status_reaction', status || ' ' || reaction) then return; end if;
  perform private.notify(owner, 'status_reaction', 'Status Reaction',
    (select full_name from public.users where id = me) || ' reacted '
      || case reaction when 'heart' then '❤️' when 'like' then '👍' else '😂' end || ' to your story',
    jsonb_build_object('statusId', status, 'statusOwnerId', owner, 'reactionType', reaction, 'userId', me));
end $$;

-- A new dating profile forgets whom the old one liked, but the liked one doesn't.
create or replace function public.like_dating_profile(member uuid, super_like boolean default false) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  stored public.dating_likes;
  made public.dating_matches;
begin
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
      'You and ' || private.name_or(side.other, 'someone') || ' liked each other!',
      jsonb_build_object('match_id', made.id, 'matched_user_id', side.other))
    from (values (me, member), (member, me)) side (reader, other);
  elsif private.is_news(member, 'dating_like', '') then
    perform private.notify(member, case when super_like then 'dating_super_like' else 'dating_like' end,
      case when super_like then 'Super Like!' else 'New Like' end,
      private.name_or(me, 'Someone') || case when super_like then ' super liked you!' else ' liked you!' end,
      jsonb_build_object('liker_id', me));
  end if;
  return jsonb_build_object('isMatch', made.id is not null, 'like', to_jsonb(stored));
end $$;

-- Ending stays possible across a block, so asking and taking it back could go on for ever.
create or replace function public.request_relationship_end(relationship uuid, reason text default null, new_id uuid default null)
returns public.disputes
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  one public.relationships := private.locked_relationship(relationship);
  request public.disputes;
begin
  if not private.is_side(one, me) then perform private.refuse('This is not your relationship.'); end if;
  select * into request from public.disputes d
  where d.initiated_by = me and (d.id = new_id
    or d.status = 'pending' and d.relationship_id in (select private.couple_rows(one)))
  order by d.id = new_id desc nulls last limit 1;
  if found then return request; end if;

  if one.status = 'ended' then
    raise exception 'This relationship has already ended.' using errcode = '22023';
  elsif one.status = 'pending' and one.user_id <> me then
    raise exception 'You haven''t confirmed this relationship. Decline the request instead.' using errcode = '22023';
  end if;

  if (select count(*) from public.disputes where initiated_by = me and resolution = 'withdrawn'
      and relationship_id in (select private.couple_rows(one)) and created_at > now() - interval '1 day') >= 3 then
    raise exception 'You have asked and taken it back several times today. Please try again tomorrow.'
      using errcode = '22023';
  end if;
  insert into public.disputes (id, relationship_id, initiated_by, dispute_type, description)
  values (coalesce(new_id, gen_random_uuid()), one.id, me, 'end_relationship',
    coalesce(nullif(btrim(reason), ''), 'Request to end relationship'))
  returning * into request;

  if one.status = 'pending' then
    -- Nobody has confirmed it, so there is nobody to ask.
    perform private.end_couple(one, 'resolved', 'withdrawn');
    select * into request from public.disputes where id = request.id;
  else
    perform private.notify(private.other_side(one, me), 'relationship_end_request', 'End Relationship Request',
      (select full_name from public.users where id = me)
        || ' has requested to end your relationship. Please confirm or it will auto-resolve in 7 days.',
      jsonb_build_object('relationshipId', one.id, 'disputeId', request.id));
  end if;
  return request;
end $$;

/* Paused dating profiles ----------------------------------------------------------------------------------- */

-- Whoever switched theirs off is seen and liked only by members whom they liked or matched with before.
create function private.is_open_to(profile public.dating_profiles, viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select profile.is_active
    or exists (select from public.dating_likes where liker_id = profile.user_id and liked_id = viewer)
    or exists (select from public.dating_matches where user1_id = least(profile.user_id, viewer)
      and user2_id = greatest(profile.user_id, viewer) and not is_unmatched)
$$;
revoke execute on function private.is_open_to from public, anon, authenticated;

create or replace function private.refuse_unless_dating(other uuid) returns void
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
  elsif private.is_block_between(me, other) or not exists (
    select from public.dating_profiles p join public.users u on u.id = p.user_id
    where p.user_id = other and not p.admin_suspended and u.banned_at is null and private.is_open_to(p, me)
  ) or exists (select from public.dating_matches
    where user1_id = least(me, other) and user2_id = greatest(me, other) and is_unmatched) then
    perform private.refuse('This member isn''t available.');
  end if;
end $$;

create or replace function public.get_dating_profile(member uuid default auth.uid()) returns jsonb
language sql stable security definer set search_path = '' as $$
  select private.shown_dating_profile(p)
    || case when p.user_id = (select auth.uid()) then to_jsonb(p) else '{}' end
  from public.dating_profiles p join public.users u on u.id = p.user_id
  where p.user_id = member and (p.user_id = (select auth.uid()) or (select private.is_admin())
    or u.banned_at is null and not p.admin_suspended and not private.is_block_between((select auth.uid()), member)
      and private.is_open_to(p, (select auth.uid())))
$$;

/* Stories of banned members -------------------------------------------------------------------------------- */

-- They can still hide a story, and delete it.
create or replace function public.set_status_audience(status uuid, level text, allowed uuid[] default '{}') returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.refuse_unless_own_status(status);
  if level <> 'only_me' then perform private.refuse_unless_active(); end if;
  if level <> 'public' and exists (select from public.statuses
    where id = status and 'media/' in (left(media_path, 6), left(background_image_path, 6))) then
    perform private.refuse('This story''s file can only be shown to everybody.');
  end if;
  update public.statuses set privacy_level = level where id = status;
  perform private.set_audience(status, case when level = 'custom' then allowed else '{}' end);
end $$;

/* Staff and professionals ---------------------------------------------------------------------------------- */

-- Leaves the key alone, so that sessions can be handed over to this professional meanwhile.
create or replace function private.profile_to_decide(profile uuid) returns public.professional_profiles
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_profiles;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about professionals.');
  select * into found from public.professional_profiles where id = profile for no key update;
  if found.id is null then perform private.invalid('This professional profile is no longer there.'); end if;
  perform private.refuse_unless(found.user_id <> (select auth.uid()), 'You can''t decide about your own profile.');
  return found;
end $$;

-- Approving is left to all staff: somebody has to approve the profiles of the highest.
create function private.refuse_unless_outranked(member uuid) returns void
language plpgsql stable set search_path = '' as $$
begin
  perform private.refuse_unless(private.outranks(member), 'You cannot modify users with equal or higher role than yours');
end $$;
revoke execute on function private.refuse_unless_outranked from public, anon, authenticated;

create or replace function public.suspend_professional(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  perform private.refuse_unless_outranked(profile.user_id);
  if profile.approval_status = 'suspended' then return; end if;
  update public.professional_profiles
  set approval_status = 'suspended', approved_by = (select auth.uid()), updated_at = clock_timestamp()
  where id = profile.id;
  perform private.notify(profile.user_id, 'professional_rejected', 'Professional Profile Suspended',
    'Your professional profile was suspended. Members can''t find you until it is approved again.');
end $$;

create or replace function public.delete_professional_profile(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  perform private.refuse_unless_outranked(profile.user_id);
  delete from public.professional_profiles where id = profile.id;
end $$;

create or replace function public.set_professional_service(p_id uuid, p_is_active boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  perform private.refuse_unless_outranked(profile.user_id);
  update public.professional_profiles set is_active = p_is_active, updated_at = clock_timestamp() where id = profile.id;
end $$;

-- Locks the profile first, as suspending does, or the two wait for one another.
create or replace function public.accept_live_help(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  professional public.professional_profiles;
  session public.professional_sessions;
begin
  select * into professional from public.professional_profiles where user_id = (select auth.uid()) for share;
  session := private.live_session_in(p_id, 'professional', 'pending_acceptance');
  perform private.refuse_unless_active('messages');
  if not private.is_in_service(professional, session.user_id) then
    perform private.refuse('You can''t take sessions at the moment.');
  end if;
  update public.professional_sessions
  set status = 'active', professional_joined_at = now(), ai_observer_mode = true, updated_at = now()
  where id = session.id;
  perform private.write_note(session.conversation_id, 'joined', professional.full_name,
    (select name from public.professional_roles where id = session.role_id));
  perform private.notify(session.user_id, 'message', 'Live Help', professional.full_name || ' has joined your conversation.',
    jsonb_build_object('conversationId', session.conversation_id));
end $$;

/* Who reported whom ---------------------------------------------------------------------------------------- */

-- Staff decide nothing about themselves, and don't learn who reported them.
alter policy "reporters read their own reports, staff all" on public.reported_content using (
  reporter_id = (select auth.uid())
  or (select private.is_staff()) and reported_user_id is distinct from (select auth.uid()));
alter policy "reporters read their own reports, staff all" on public.reported_content
  rename to "reporters read their own reports, staff all about others";

create function private.my_relationships() returns uuid[]
language sql stable security definer set search_path = '' as $$
  select array(select id from public.relationships where (select auth.uid()) in (user_id, partner_user_id))
$$;
revoke execute on function private.my_relationships from public, anon;
grant execute on function private.my_relationships to authenticated, service_role;
alter policy "members read their own reports, staff all" on public.false_relationship_reports using (
  reported_by = (select auth.uid()) or (select private.is_staff())
    and (relationship_id = any ((select private.my_relationships())::uuid[])) is not true);
alter policy "members read their own reports, staff all" on public.false_relationship_reports
  rename to "members read their own reports, staff all about others";

create or replace function public.report_false_relationship(relationship uuid, reason text default null, evidence text[] default null)
returns public.false_relationship_reports
language plpgsql security definer set search_path = '' as $$
declare
  me public.users;
  one public.relationships;
  report public.false_relationship_reports;
begin
  select * into me from public.users where id = (select auth.uid());
  select * into one from public.relationships where id = relationship;
  if one.id is null then raise exception 'This relationship no longer exists.' using errcode = '22023'; end if;

  insert into public.false_relationship_reports (relationship_id, reported_by, reason, evidence_urls)
  values (one.id, me.id, nullif(btrim(reason), ''), evidence)
  on conflict (relationship_id, reported_by) do nothing returning * into report;
  if report.id is null then
    raise exception 'You have already reported this relationship' using errcode = '23505';
  end if;
  perform private.notify(staff.id, 'false_relationship_report', 'False Relationship Reported',
    me.full_name || ' reported relationship with '
      || coalesce((select full_name from public.users where id = one.partner_user_id), 'Unknown') || ' as false',
    jsonb_build_object('relationshipId', one.id, 'reportId', report.id))
  from public.users staff where staff.role <> 'user' and not private.is_side(one, staff.id);
  return report;
end $$;

-- Each report keeps a copy of what it is about, and takes somebody's time.
create function private.refuse_more_reports() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if (select count(*) from public.reported_content
      where reporter_id = new.reporter_id and created_at > now() - interval '1 day') >= 100 then
    raise exception 'You have reported a lot today. Please try again tomorrow.' using errcode = '22023';
  end if;
  return new;
end $$;
revoke execute on function private.refuse_more_reports from public, anon, authenticated;
create trigger refuse_more before insert on public.reported_content
  for each row execute function private.refuse_more_reports();
