-- Safety: what members report, what staff restrict them from, and how they appeal; the log of what staff did; and the
-- warnings in chats.
--
-- Staff decide about reports, restrictions and appeals through procedures alone. Each checks who decides about whom,
-- and changes everything that belongs to the decision. A decision outlives the account of whoever made it, and nobody
-- of a lower rank changes it.
--
-- Nobody decides a case that they are party to. Moderators don't decide what they reported themselves either; admins
-- may, since small installations have one member of staff.

/* Reports -------------------------------------------------------------------------------------------------- */

create table public.reported_content (
  id uuid primary key default gen_random_uuid(),
  reporter_id uuid not null references public.users (id) on delete cascade,
  reported_user_id uuid references public.users (id) on delete set null,
  content_type text check (content_type in ('post', 'reel', 'comment', 'message', 'profile')),
  -- Of five tables, and empty for a profile.
  content_id uuid,
  -- As it was when it was reported: {text, files, name, written_at}. Kept for staff while the case is open or a
  -- restriction stands that came of it. The reporter reads it too: they had it before them.
  snapshot jsonb,
  -- The member is told the reason in the application's name, so it is one of those that the report sheet offers.
  reason text check (length(reason) <= 500)
    constraint reported_content_known_reason check (reason in ('Spam or misleading', 'Harassment or bullying',
      'Hate speech', 'Violence or dangerous content', 'Nudity or sexual content', 'Copyright violation',
      'False information', 'Other')),
  description text check (length(description) <= 5000),
  status text not null default 'pending' check (status in ('pending', 'reviewing', 'resolved', 'dismissed')),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  action_taken text,
  created_at timestamptz not null default now()
);
alter table public.reported_content enable row level security;
revoke all on public.reported_content from anon, authenticated;
grant select on public.reported_content to authenticated;
grant insert (id, reporter_id, reported_user_id, content_type, content_id, reason, description, status)
on public.reported_content to authenticated;

-- Staff decide nothing about themselves, and don't learn who reported them.
create policy "reporters read their own reports, staff all about others" on public.reported_content
  for select to authenticated using (
    reporter_id = (select auth.uid())
    or (select private.is_staff()) and reported_user_id is distinct from (select auth.uid())
  );

create policy "members report in their own name" on public.reported_content for insert to authenticated
  with check (reporter_id = (select auth.uid()) and status = 'pending');

create index reported_content_created_at_idx on public.reported_content (created_at desc);
create index reported_content_status_idx on public.reported_content (status, created_at desc);
create index reported_content_reporter_id_idx on public.reported_content (reporter_id);
create index reported_content_reported_user_id_idx on public.reported_content (reported_user_id);
create index reported_content_reviewed_by_idx on public.reported_content (reviewed_by);
-- Staff see a message once somebody has reported it.
create index reported_content_content_id_idx on public.reported_content (content_id);
create index reported_content_kept_idx on public.reported_content (id) where snapshot is not null;

-- A banned member can still report. Whoever never confirmed an address could report a thousand times over.
create function private.refuse_unconfirmed() returns trigger
language plpgsql set search_path = '' as $$
begin
  if (select auth.uid()) is not null and not private.has_confirmed_email((select auth.uid())) then
    perform private.refuse('Please confirm your email address first.');
  end if;
  return new;
end $$;
revoke execute on function private.refuse_unconfirmed from public, anon;

create trigger refuse_unconfirmed before insert on public.reported_content
  for each row execute function private.refuse_unconfirmed();

-- Here, as the registry's file comes before this function.
create trigger refuse_unconfirmed before insert on public.false_relationship_reports
  for each row execute function private.refuse_unconfirmed();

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

/* What was reported ---------------------------------------------------------------------------------------- */

-- Runs with the rights of whoever reports: only what they can read can be reported, and shown to staff.
create function private.keep_reported_content() returns trigger
language plpgsql set search_path = '' as $$
declare
  author uuid;
begin
  if not private.is_client_write() then return new; end if;
  new.content_type := coalesce(new.content_type, 'post');

  case new.content_type
    when 'post' then
      select user_id, jsonb_build_object('text', content, 'files', media_urls, 'written_at', created_at)
      into author, new.snapshot from public.posts where id = new.content_id;
    when 'reel' then
      select user_id, jsonb_build_object('text', caption, 'files', array_remove(array[video_url, thumbnail_url], null),
        'written_at', created_at)
      into author, new.snapshot from public.reels where id = new.content_id;
    when 'comment' then
      select user_id, jsonb_build_object('text', content, 'files', array_remove(array[sticker_image_url], null),
        'written_at', created_at)
      into author, new.snapshot
      from (
        select id, user_id, content, sticker_image_url, created_at from public.comments
        union all select id, user_id, content, sticker_image_url, created_at from public.reel_comments
      ) written where id = new.content_id;
    when 'message' then
      select sender_id, jsonb_build_object('text', content, 'files', array_remove(array[media_url, document_url], null),
        'name', document_name, 'written_at', created_at)
      into author, new.snapshot from public.messages
      where id = new.content_id and (select auth.uid()) in (sender_id, receiver_id);
    when 'profile' then
      new.content_id := null;
      select id, jsonb_build_object('text', full_name, 'files', array_remove(array[profile_picture], null))
      into author, new.snapshot from public.users where id = new.reported_user_id;
    else null; -- The column's check refuses it.
  end case;

  if author is null and new.content_type in ('post', 'reel', 'comment', 'message', 'profile') then
    perform private.refuse('This is no longer there.');
  end if;
  new.reported_user_id := author;
  return new;
end $$;

create trigger keep_content before insert on public.reported_content
  for each row execute function private.keep_reported_content();

-- With the case and the last restriction that came of it, or with the account of its author, the reason to keep it is
-- gone.
create function private.drop_reported_content() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.reported_user_id is null
    or not exists (select from public.user_restrictions where report_id = new.id and is_active) then
    new.snapshot := null;
  end if;
  return new;
end $$;

create trigger drop_content before update of status, reported_user_id on public.reported_content
  for each row when (new.status in ('resolved', 'dismissed') or new.reported_user_id is null)
  execute function private.drop_reported_content();

-- Asks the trigger above again: these reports may have lost what their content was kept for.
create function private.review_kept_content(reports uuid[]) returns void
language sql set search_path = '' as $$
  update public.reported_content set status = status where id = any (reports)
$$;

revoke execute on function private.keep_reported_content, private.drop_reported_content from public, anon;
revoke execute on function private.review_kept_content from public, anon, authenticated;

-- "bucket/name" of each file that a case needs.
create function private.kept_files() returns setof text
language sql stable security definer set search_path = '' as $$
  select private.stored_file(address)
  from public.reported_content, jsonb_array_elements_text(nullif(snapshot -> 'files', 'null')) address
  where snapshot is not null and private.stored_file(address) is not null
$$;
revoke execute on function private.kept_files from public, anon;
grant execute on function private.kept_files to authenticated, service_role;

create policy "nobody removes what a case needs" on storage.objects as restrictive for delete to authenticated
  using (bucket_id || '/' || name not in (select private.kept_files()));

/* Restrictions and bans ------------------------------------------------------------------------------------ */

create table public.user_restrictions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  restricted_feature text not null
    check (restricted_feature in ('posts', 'comments', 'messages', 'reels', 'reel_comments', 'all')),
  reason text,
  -- Why there is this restriction. Whoever decides an appeal sees what was reported.
  report_id uuid references public.reported_content (id) on delete set null,
  restricted_by uuid default auth.uid() references public.users (id) on delete set null,
  is_active boolean not null default true,
  expires_at timestamptz,
  restricted_at timestamptz not null default now()
);
alter table public.user_restrictions enable row level security;
revoke all on public.user_restrictions from anon, authenticated;
grant select on public.user_restrictions to authenticated;

create policy "members read their own restrictions, staff all" on public.user_restrictions
  for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create index user_restrictions_user_id_idx on public.user_restrictions (user_id, is_active);
create index user_restrictions_report_id_idx on public.user_restrictions (report_id);
create index user_restrictions_restricted_by_idx on public.user_restrictions (restricted_by);
create index user_restrictions_restricted_at_idx on public.user_restrictions (restricted_at desc);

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

-- For procedures in which staff decide about a member. They lock the member first, so that a role given at the same
-- moment counts. The key is left alone, so that what names the member can still be stored: whoever is in the middle of
-- something can be banned at that moment, and ban and deed would wait for one another.
create function private.lock_lower_member(member uuid) returns void
language plpgsql set search_path = '' as $$
begin
  perform from public.users where id = member for no key update;
  if not found then
    raise exception 'This member is no longer there.' using errcode = '22023';
  end if;
  perform private.refuse_unless(private.outranks(member),
    'You cannot modify users with equal or higher role than yours');
end $$;

-- `all` among the features bans the member. Without any, a report would be settled and nobody restricted. A ban that a
-- moderator adds to an admin's stays the admin's.
create function private.restrict_member(member uuid, features text[], why text, report uuid default null) returns void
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

-- An appeal is over once what it was about is lifted. Left open, it would keep the member from appealing against the next
-- ban, and its approval would lift that one.
create function private.close_settled_appeals(member uuid) returns void
language sql set search_path = '' as $$
  update public.ban_appeals appeal
  set status = 'approved', reviewed_by = (select auth.uid()), reviewed_at = now()
  where user_id = member and status in ('pending', 'under_review') and case when restriction_id is null
    then not exists (select from public.users where id = member and banned_at is not null)
    else not exists (select from public.user_restrictions where id = appeal.restriction_id and is_active) end
$$;

-- Frees the member from one feature; from a ban with `all`; from everything without any.
create function private.lift_restrictions(member uuid, feature text default null) returns void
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
  perform private.close_settled_appeals(member);
end $$;

revoke execute on function
  private.lock_lower_member, private.restrict_member, private.close_settled_appeals, private.lift_restrictions
from public, anon, authenticated;

create function public.ban_member(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.lock_lower_member(member);
  if exists (select from public.users where id = member and banned_at is not null) then
    raise exception 'This member has already been banned.' using errcode = '22023';
  end if;
  perform private.restrict_member(member, '{all}', 'Banned by admin');
end $$;

-- Here and in `lift_restriction`, what a colleague has lifted meanwhile is refused with a sentence, not lifted and
-- logged again. So both look once the member is locked.
-- `seen`: when the member was banned, as the admin's list has it. It may have been lifted since, and another ban imposed.
create function public.unban_member(member uuid, seen timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.lock_lower_member(member);
  if not exists (select from public.users where id = member and banned_at is not null)
    and not exists (select from public.user_restrictions
      where user_id = member and is_active and restricted_feature = 'all') then
    raise exception 'This member is no longer banned.' using errcode = '22023';
  elsif exists (select from public.users where id = member and banned_at <> seen) then
    raise exception 'This member has been banned again since you opened the list. Please look at it again.'
      using errcode = '22023';
  end if;
  perform private.lift_restrictions(member);
  perform private.log_decision('admin_unban_user', 'user', member);
end $$;

create function public.lift_restriction(restriction uuid) returns void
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
  perform private.close_settled_appeals(one.user_id);
  perform private.log_decision('admin_remove_restriction', 'user', one.user_id,
    jsonb_build_object('feature', one.restricted_feature));
end $$;

revoke execute on function public.ban_member, public.unban_member, public.lift_restriction from public, anon;
grant execute on function public.ban_member, public.unban_member, public.lift_restriction to authenticated;

/* Deciding a report ---------------------------------------------------------------------------------------- */

create function private.delete_reported_content(kind text, item uuid) returns void
language plpgsql set search_path = '' as $$
begin
  case kind
    when 'post' then delete from public.posts where id = item;
    when 'reel' then delete from public.reels where id = item;
    when 'comment' then
      delete from public.comments where id = item;
      delete from public.reel_comments where id = item;
    when 'message' then
      -- Or staff could report a message to themselves, and take it from the other side.
      if exists (select from public.messages
          where id = item and (select auth.uid()) in (sender_id, receiver_id)) then
        perform private.refuse('You can''t remove messages of your own conversations.');
      end if;
      -- As when its author deletes it for everyone, so that it leaves both open chats at once.
      update public.messages set deleted_for_sender = true, deleted_for_receiver = true where id = item;
      perform private.log_decision('admin_delete_message', 'message', item,
        jsonb_build_object('adminId', (select auth.uid())));
    else
      raise exception 'There is no content to delete.' using errcode = '22023';
  end case;
end $$;
revoke execute on function private.delete_reported_content from public, anon, authenticated;

-- `delete` the content, `restrict` its author from the features, `ban` or `warn` them, or `dismiss` the report.
-- `delete_content` deletes it as well. Where that wasn't chosen, `delete` can still follow a restriction or ban for as
-- long as staff see the content here.
create function public.decide_report(
  report uuid, decision text, features text[] default '{}', delete_content boolean default false
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  one public.reported_content;
  outcome text;
  why text;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about reports.');
  select * into one from public.reported_content where id = report for update;
  perform private.refuse_unless(one.reported_user_id is distinct from me, 'You can''t decide about yourself.');
  perform private.refuse_unless(one.reporter_id is distinct from me or private.is_admin(),
    'You can''t decide about your own report.');
  if decision = 'delete' and one.status = 'resolved' and one.snapshot is not null and one.action_taken !~ 'deleted$' then
    perform private.delete_reported_content(one.content_type, one.content_id);
    -- The status isn't written: the restriction needs the copy until any appeal is over.
    update public.reported_content set action_taken = action_taken || ', content deleted' where id = report;
    return;
  elsif one.id is null or one.status in ('resolved', 'dismissed') then
    raise exception 'This report has already been decided.' using errcode = '22023';
  end if;
  why := 'Reported: ' || coalesce(one.reason, 'Other');

  case decision
    when 'delete' then
      perform private.delete_reported_content(one.content_type, one.content_id);
      outcome := 'Content deleted';
    when 'restrict' then
      if features = '{}' or not features <@ array['posts', 'comments', 'reels', 'reel_comments', 'messages'] then
        raise exception 'Choose what to restrict the member from.' using errcode = '22023';
      end if;
      perform private.restrict_member(one.reported_user_id, features, why, report);
      select 'User banned from: ' || string_agg(upper(left(feature, 1)) || replace(substr(feature, 2), '_', ' '), ', '
        order by place) into outcome
      from (select feature, min(place) as place from unnest(features) with ordinality given (feature, place)
        group by feature) chosen;
    when 'ban' then
      perform private.restrict_member(one.reported_user_id, '{all}', why, report);
      outcome := 'User fully banned';
    when 'warn' then
      outcome := case when one.reported_user_id is null then 'resolved' else 'Warning sent' end;
      perform private.notify(one.reported_user_id, 'moderation_warning', 'Community Guidelines Warning',
        'Your ' || one.content_type || ' was reported, and our team has reviewed it. Reason: '
          || coalesce(one.reason, 'Other') || '. Please keep to the community guidelines.',
        jsonb_build_object('contentType', one.content_type));
    when 'dismiss' then
      outcome := 'dismissed';
  end case;
  if delete_content and decision in ('restrict', 'ban') then
    perform private.delete_reported_content(one.content_type, one.content_id);
    outcome := outcome || ', content deleted';
  end if;

  update public.reported_content
  set status = case decision when 'dismiss' then 'dismissed' else 'resolved' end, action_taken = outcome,
    reviewed_by = me, reviewed_at = now()
  where id = report;
end $$;
revoke execute on function public.decide_report from public, anon;
grant execute on function public.decide_report to authenticated;

/* Appeals -------------------------------------------------------------------------------------------------- */

create table public.ban_appeals (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  -- Empty for a ban, which is no restriction row.
  restriction_id uuid references public.user_restrictions (id) on delete set null,
  appeal_type text not null check (appeal_type in ('full_ban', 'feature_restriction')),
  restricted_feature text
    check (restricted_feature in ('posts', 'comments', 'messages', 'reels', 'reel_comments', 'all')),
  reason text not null check (trim(reason) <> '' and length(reason) <= 5000),
  status text not null default 'pending' check (status in ('pending', 'under_review', 'approved', 'rejected')),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  admin_response text check (length(admin_response) <= 2000),
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter table public.ban_appeals enable row level security;
revoke all on public.ban_appeals from anon, authenticated;
grant select on public.ban_appeals to authenticated;
grant insert (user_id, restriction_id, appeal_type, restricted_feature, reason, status)
on public.ban_appeals to authenticated;

create policy "members read their own appeals, staff all" on public.ban_appeals for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create policy "members appeal for themselves, banned or not" on public.ban_appeals for insert to authenticated
  with check (
    user_id = (select auth.uid()) and status = 'pending'
    and (restriction_id is null or restriction_id in (select id from public.user_restrictions r
      where r.user_id = (select auth.uid())))
  );

create index ban_appeals_user_id_idx on public.ban_appeals (user_id);
create index ban_appeals_restriction_id_idx on public.ban_appeals (restriction_id);
create index ban_appeals_reviewed_by_idx on public.ban_appeals (reviewed_by);
create index ban_appeals_created_at_idx on public.ban_appeals (created_at desc);

create trigger touch before update on public.ban_appeals
  for each row execute function private.touch_updated_at();

-- What is appealed is read from the restriction, whatever the member says: staff lift what they see.
create function private.name_what_is_appealed() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- What the policy and the columns' checks refuse.
  if new.user_id is distinct from (select auth.uid()) or new.status <> 'pending'
    or new.appeal_type not in ('full_ban', 'feature_restriction')
    or new.restricted_feature not in ('posts', 'comments', 'messages', 'reels', 'reel_comments', 'all') then
    return new;
  end if;
  perform from public.users where id = new.user_id for no key update;

  select id, restricted_feature into new.restriction_id, new.restricted_feature
  from public.user_restrictions
  where user_id = new.user_id and is_active and (expires_at is null or expires_at > now())
    and case when new.restriction_id is null then restricted_feature = 'all' else id = new.restriction_id end
  order by restricted_at desc limit 1;
  if not found then
    if not exists (select from public.users where id = new.user_id and banned_at is not null) then
      raise exception 'This restriction has already been removed.' using errcode = '22023';
    end if;
    new.restriction_id := null;
    new.restricted_feature := 'all';
  end if;
  new.appeal_type := case new.restricted_feature when 'all' then 'full_ban' else 'feature_restriction' end;

  if exists (select from public.ban_appeals where user_id = new.user_id and status in ('pending', 'under_review')
      and restricted_feature = new.restricted_feature) then
    raise exception 'Your appeal is already being reviewed.' using errcode = '22023';
  end if;
  return new;
end $$;
revoke execute on function private.name_what_is_appealed from public, anon, authenticated;

create trigger name_what_is_appealed before insert on public.ban_appeals
  for each row execute function private.name_what_is_appealed();

-- Rejecting an appeal ends it, so that too is for those who could approve it.
create function public.decide_appeal(appeal uuid, approved boolean, response text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.ban_appeals;
  answer text := nullif(btrim(response), '');
  verdict text := case when approved then 'approved' else 'rejected' end;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about appeals.');
  select * into one from public.ban_appeals where id = appeal;
  perform private.refuse_unless(one.user_id is distinct from (select auth.uid()), 'You can''t decide about yourself.');
  -- First the member, then the appeal, as whoever lifts the restriction does.
  if one.id is not null then perform private.lock_lower_member(one.user_id); end if;
  select * into one from public.ban_appeals where id = appeal for update;
  if one.id is null or one.status in ('approved', 'rejected') then
    raise exception 'This appeal has already been decided.' using errcode = '22023';
  end if;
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
revoke execute on function public.decide_appeal from public, anon;
grant execute on function public.decide_appeal to authenticated;

/* What staff did ------------------------------------------------------------------------------------------- */

-- Of decisions that leave no other trace. Their names begin with "admin_", and members can't write such entries.
create function private.log_decision(action text, about text, id uuid, details jsonb default null) returns void
language sql security definer set search_path = '' as $$
  insert into public.activity_logs (user_id, action, resource_type, resource_id, details)
  values ((select auth.uid()), action, about, id::text, details)
$$;

-- Takes what it is called and the column of its author.
create function private.log_removal() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if private.is_staff() and to_jsonb(old) ->> tg_argv[1] <> me::text then
    perform private.log_decision('admin_delete_' || tg_argv[0], tg_argv[0], old.id, jsonb_build_object('adminId', me));
  end if;
  return null;
end $$;

-- Not of what goes along with something else.
create trigger log_removal after delete on public.posts for each row when (pg_trigger_depth() = 0)
  execute function private.log_removal('post', 'user_id');

create trigger log_removal after delete on public.reels for each row when (pg_trigger_depth() = 0)
  execute function private.log_removal('reel', 'user_id');

create trigger log_removal after delete on public.comments for each row when (pg_trigger_depth() = 0)
  execute function private.log_removal('comment', 'user_id');

create trigger log_removal after delete on public.reel_comments for each row when (pg_trigger_depth() = 0)
  execute function private.log_removal('comment', 'user_id');

create function private.log_rejection() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.log_decision('admin_reject_' || tg_argv[0], tg_argv[0], new.id,
    jsonb_build_object('adminId', (select auth.uid()), 'reason', new.moderation_reason));
  return null;
end $$;

create trigger log_rejection after update of moderation_status on public.posts for each row
  when (old.moderation_status = 'approved' and new.moderation_status = 'rejected')
  execute function private.log_rejection('post');

create trigger log_rejection after update of moderation_status on public.reels for each row
  when (old.moderation_status = 'approved' and new.moderation_status = 'rejected')
  execute function private.log_rejection('reel');

create function private.log_change_of_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.role <> old.role then
    perform private.log_decision('admin_update_role', 'user', new.id,
      jsonb_build_object('from', old.role, 'to', new.role));
  else
    perform private.log_decision('admin_verify_user', 'user', new.id);
  end if;
  return null;
end $$;

-- Written by staff directly; what members prove is set by procedures.
create trigger log_change_of_member after update of role, phone_verified, email_verified, id_verified on public.users
  for each row when (private.is_client_write() and (new.role <> old.role
    or new.phone_verified and not old.phone_verified or new.email_verified and not old.email_verified
    or new.id_verified and not old.id_verified))
  execute function private.log_change_of_member();

revoke execute on function
  private.log_decision, private.log_removal, private.log_rejection, private.log_change_of_member
from public, anon, authenticated;

-- Whoever deletes somebody else's account answers for it: for 90 days the log says whose it was.
select cron.schedule('forget-deleted-members', '37 3 * * *', $$
  update public.activity_logs set details = details - 'name' - 'email'
  where action = 'admin_delete_user' and details ? 'name' and created_at < now() - interval '90 days'
$$);

/* Warnings in chats ---------------------------------------------------------------------------------------- */

create type public.severity as enum ('low', 'medium', 'high');

create table public.trigger_words (
  id uuid primary key default gen_random_uuid(),
  -- Every message is compared with every active phrase. One of some 100,000 characters is too much for that, and nobody
  -- could write to anybody.
  word_phrase text not null unique check (word_phrase = lower(btrim(word_phrase)) and word_phrase <> '')
    constraint trigger_words_length_check check (length(word_phrase) <= 200),
  severity public.severity not null,
  category text not null default 'general'
    check (category in ('romantic', 'intimate', 'suspicious', 'meetup', 'secret', 'general')),
  active boolean not null default true,
  created_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter table public.trigger_words enable row level security;
revoke all on public.trigger_words from anon, authenticated;
grant select, insert, update, delete on public.trigger_words to authenticated;

create policy "staff read trigger words" on public.trigger_words for select to authenticated
  using ((select private.is_staff()));

create policy "staff add trigger words" on public.trigger_words for insert to authenticated
  with check ((select private.is_staff()) and created_by = (select auth.uid()));

create policy "staff change trigger words" on public.trigger_words for update to authenticated
  using ((select private.is_staff()));

create policy "staff delete trigger words" on public.trigger_words for delete to authenticated
  using ((select private.is_staff()));

create index trigger_words_created_by_idx on public.trigger_words (created_by);

create trigger touch before update on public.trigger_words
  for each row execute function private.touch_updated_at();

insert into public.trigger_words (word_phrase, severity, category) values
  ('i love you', 'high', 'romantic'),
  ('i''m in love with you', 'high', 'romantic'),
  ('i miss you', 'medium', 'romantic'),
  ('thinking about you', 'low', 'romantic'),
  ('kiss you', 'high', 'intimate'),
  ('sleep with you', 'high', 'intimate'),
  ('send me a picture', 'medium', 'intimate'),
  ('delete this message', 'high', 'suspicious'),
  ('delete our chat', 'high', 'suspicious'),
  ('leave your partner', 'high', 'suspicious'),
  ('meet me tonight', 'medium', 'meetup'),
  ('hotel room', 'high', 'meetup'),
  ('come to my place', 'medium', 'meetup'),
  ('don''t tell anyone', 'medium', 'secret'),
  ('our little secret', 'high', 'secret'),
  ('nobody has to know', 'high', 'secret');

-- One a severity. `{trigger_words}` and `{severity}` are filled in where a warning is shown.
create table public.warning_templates (
  id uuid primary key default gen_random_uuid(),
  severity public.severity not null unique,
  title_template text not null,
  message_template text not null,
  in_chat_warning_template text,
  description text,
  active boolean not null default true,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- Every chat reads them.
  constraint warning_templates_length_check check (
    length(title_template) <= 500 and length(message_template) <= 2000 and length(in_chat_warning_template) <= 2000
    and length(description) <= 2000)
);
alter table public.warning_templates enable row level security;
revoke all on public.warning_templates from anon, authenticated;
grant select on public.warning_templates to authenticated;
grant update (title_template, message_template, in_chat_warning_template, description, active)
on public.warning_templates to authenticated;

create policy "members read active templates, staff all" on public.warning_templates for select to authenticated
  using (active or (select private.is_staff()));

create policy "staff change templates" on public.warning_templates for update to authenticated
  using ((select private.is_staff()));

create trigger touch before update on public.warning_templates
  for each row execute function private.touch_updated_at();

insert into public.warning_templates
  (severity, title_template, message_template, in_chat_warning_template, description) values
  ('low', 'A gentle reminder',
    'A message in one of your conversations contains words that can strain a relationship: {trigger_words}.',
    'Some words here can be misunderstood: {trigger_words}.',
    'For words that are often harmless.'),
  ('medium', 'Please take care',
    'A message in one of your conversations may cross a line in a committed relationship: {trigger_words}.',
    'This message may cross a line in a committed relationship: {trigger_words}.',
    'For words that often point to more than friendship.'),
  ('high', 'Serious warning',
    'A message in one of your conversations suggests unfaithfulness: {trigger_words}.',
    'This message suggests unfaithfulness. Words found: {trigger_words}.',
    'For words that leave little doubt.');

create table public.infidelity_reports (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  user_id uuid not null references public.users (id) on delete cascade,
  partner_user_id uuid not null references public.users (id) on delete cascade,
  report_type text not null,
  warning_count int not null default 0,
  first_warning_at timestamptz,
  last_warning_at timestamptz,
  summary text,
  evidence jsonb,
  status text not null default 'pending',
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  created_at timestamptz not null default now()
);
alter table public.infidelity_reports enable row level security;
revoke all on public.infidelity_reports from anon, authenticated;
grant select on public.infidelity_reports to authenticated;

create policy "both partners read reports about them" on public.infidelity_reports for select to authenticated
  using ((select auth.uid()) in (user_id, partner_user_id));

create index infidelity_reports_relationship_id_idx on public.infidelity_reports (relationship_id);
create index infidelity_reports_user_id_idx on public.infidelity_reports (user_id);
create index infidelity_reports_partner_user_id_idx on public.infidelity_reports (partner_user_id);
create index infidelity_reports_reviewed_by_idx on public.infidelity_reports (reviewed_by);
