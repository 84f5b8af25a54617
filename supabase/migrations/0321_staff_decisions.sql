-- What staff decide about members and what these publish: reports, restrictions and bans, appeals. Each decision is one
-- procedure that checks who decides about whom, changes everything that belongs to it, and tells the member.

/* Reports -------------------------------------------------------------------------------------------------- */

-- The member is told the reason in the application's name, so it is one of those that the report sheet offers.
update public.reported_content
set description = left(concat_ws(': ', reason, description), 5000), reason = 'Other'
where reason not in ('Spam or misleading', 'Harassment or bullying', 'Hate speech', 'Violence or dangerous content',
  'Nudity or sexual content', 'Copyright violation', 'False information', 'Other');
alter table public.reported_content add constraint reported_content_known_reason
  check (reason in ('Spam or misleading', 'Harassment or bullying', 'Hate speech', 'Violence or dangerous content',
    'Nudity or sexual content', 'Copyright violation', 'False information', 'Other'));

-- Why there is this restriction. Whoever decides an appeal sees what was reported.
alter table public.user_restrictions add column report_id uuid references public.reported_content (id) on delete set null;
create index user_restrictions_report_id_idx on public.user_restrictions (report_id);

-- With the case and the last restriction that came of it, or with the account of its author, the reason to keep it is
-- gone.
create or replace function private.drop_reported_content() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.reported_user_id is null
    or not exists (select from public.user_restrictions where report_id = new.id and is_active) then
    new.snapshot := null;
  end if;
  return new;
end $$;

-- Asks the trigger above again: these reports may have lost what their content was kept for.
create function private.review_kept_content(reports uuid[]) returns void
language sql set search_path = '' as $$
  update public.reported_content set status = status where id = any (reports)
$$;

/* Restrictions and bans ------------------------------------------------------------------------------------ */

-- Both lock the member first, so that a role given at the same moment counts.
create function private.lock_lower_member(member uuid) returns void
language plpgsql set search_path = '' as $$
begin
  perform from public.users where id = member for update;
  if not found then
    raise exception 'This member is no longer there.' using errcode = '22023';
  end if;
  perform private.refuse_unless(private.outranks(member),
    'You cannot modify users with equal or higher role than yours');
end $$;

-- `all` among the features bans the member.
create function private.restrict_member(member uuid, features text[], why text, report uuid default null) returns void
language plpgsql set search_path = '' as $$
begin
  perform private.lock_lower_member(member);
  perform private.refuse_unless(member is distinct from private.assistant_id(), 'The assistant can''t be banned.');
  insert into public.user_restrictions (user_id, restricted_feature, reason, restricted_by, report_id)
  select member, feature, why, (select auth.uid()), report
  from unnest(features) with ordinality chosen (feature, place) group by feature order by min(place);
  if 'all' = any (features) then
    update public.users set banned_at = now(), banned_by = (select auth.uid()), ban_reason = why where id = member;
  end if;
end $$;

-- Frees the member from one feature; from a ban with `all`; from everything without any.
create function private.lift_restrictions(member uuid, feature text default null) returns void
language plpgsql set search_path = '' as $$
declare
  reports uuid[];
begin
  perform private.lock_lower_member(member);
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

create function public.ban_member(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.lock_lower_member(member);
  if exists (select from public.users where id = member and banned_at is not null) then
    raise exception 'This member has already been banned.' using errcode = '22023';
  end if;
  perform private.restrict_member(member, '{all}', 'Banned by admin');
end $$;

create function public.unban_member(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.lift_restrictions(member);
  perform private.log_decision('admin_unban_user', 'user', member);
end $$;

create function public.lift_restriction(restriction uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.user_restrictions;
begin
  select * into one from public.user_restrictions where id = restriction and is_active;
  if not found then
    raise exception 'This restriction has already been removed.' using errcode = '22023';
  end if;
  if one.restricted_feature = 'all' then
    perform private.lift_restrictions(one.user_id, 'all');
  else
    perform private.lock_lower_member(one.user_id);
    update public.user_restrictions set is_active = false where id = restriction;
    perform private.review_kept_content(array[one.report_id]);
  end if;
  perform private.log_decision('admin_remove_restriction', 'user', one.user_id,
    jsonb_build_object('feature', one.restricted_feature));
end $$;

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
      delete from public.messages where id = item;
    else
      raise exception 'There is no content to delete.' using errcode = '22023';
  end case;
end $$;

-- `delete` the content, `restrict` its author from the features, `ban` or `warn` them, or `dismiss` the report.
create function public.decide_report(report uuid, decision text, features text[] default '{}') returns void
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
  if one.id is null or one.status in ('resolved', 'dismissed') then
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
        'Your ' || one.content_type || ' was reported, and our team agreed: ' || lower(coalesce(one.reason, 'Other'))
          || '. Please keep to the community guidelines.',
        jsonb_build_object('contentType', one.content_type));
    when 'dismiss' then
      outcome := 'dismissed';
  end case;

  update public.reported_content
  set status = case decision when 'dismiss' then 'dismissed' else 'resolved' end, action_taken = outcome,
    reviewed_by = me, reviewed_at = now()
  where id = report;
end $$;

/* Appeals -------------------------------------------------------------------------------------------------- */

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
  perform from public.users where id = new.user_id for update;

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
create trigger name_what_is_appealed before insert on public.ban_appeals
  for each row execute function private.name_what_is_appealed();

create function public.decide_appeal(appeal uuid, approved boolean, response text default null) returns void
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
alter table public.ban_appeals add constraint ban_appeals_admin_response_check check (length(admin_response) <= 2000);

/* Nothing of this is written directly ---------------------------------------------------------------------- */

drop policy "staff review reports of others" on public.reported_content;
drop policy "moderators don't decide what they reported" on public.reported_content;
drop policy "staff decide appeals of members of a lower role" on public.ban_appeals;
drop policy "staff restrict members of a lower role" on public.user_restrictions;
drop policy "staff change restrictions of members of a lower role" on public.user_restrictions;
drop trigger sign_review on public.reported_content;
drop trigger sign_review on public.ban_appeals;
drop function private.sign_review;
revoke update on public.reported_content, public.ban_appeals from authenticated;
revoke update (status, reviewed_by, reviewed_at, action_taken) on public.reported_content from authenticated;
revoke update (status, reviewed_by, reviewed_at, admin_response) on public.ban_appeals from authenticated;
revoke insert (user_id, restricted_feature, reason, restricted_by, is_active, expires_at),
  update (reason, is_active, expires_at) on public.user_restrictions from authenticated;

create or replace function private.guard_user_update() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  my_rank int;
begin
  new.phone_number := coalesce(private.canonical_phone(new.phone_number), new.phone_number, '');
  if not private.is_client_write() then
    return new;
  end if;

  if new.id <> old.id or new.email <> old.email or new.created_at <> old.created_at
    or new.is_sample_user <> old.is_sample_user then
    perform private.refuse('This field can''t be changed.');
  end if;

  my_rank := private.my_rank();
  if old.id <> me and private.role_rank(old.role) >= my_rank then
    perform private.refuse('You cannot modify users with equal or higher role than yours');
  end if;

  if new.role <> old.role then
    if old.id = me or my_rank < 4 then
      perform private.refuse('Only Super Admins can change roles');
    elsif private.role_rank(new.role) > my_rank then
      perform private.refuse('You cannot promote users to a role equal or higher than yours');
    end if;
  end if;

  if (new.banned_at, new.banned_by, new.ban_reason) is distinct from (old.banned_at, old.banned_by, old.ban_reason) then
    perform private.refuse('Only staff can ban members.');
  end if;

  -- Admins may set flags, their own included: they are the ones who check the proof.
  if (new.phone_verified, new.email_verified, new.id_verified)
    is distinct from (old.phone_verified, old.email_verified, old.id_verified) and my_rank < 3 then
    perform private.refuse('Verification is earned, not set.');
  end if;

  if old.id <> me and (new.full_name, new.username, new.phone_number, new.profile_picture, new.gender,
      new.date_of_birth, new.referred_by_code)
    is distinct from (old.full_name, old.username, old.phone_number, old.profile_picture, old.gender,
      old.date_of_birth, old.referred_by_code) then
    perform private.refuse('Only the member can change this.');
  end if;

  if old.referred_by_code is not null and new.referred_by_code is distinct from old.referred_by_code then
    perform private.refuse('The referral code is already set.');
  end if;

  -- A proof speaks of one number.
  if new.phone_number <> old.phone_number then
    new.phone_verified := false;
  end if;
  return new;
end $$;

/* What staff did ------------------------------------------------------------------------------------------- */

-- Of decisions that leave no other trace. Their names begin with "admin_", and members can't write such entries.
create function private.log_decision(action text, about text, id uuid, details jsonb default null) returns void
language sql security definer set search_path = '' as $$
  insert into public.activity_logs (user_id, action, resource_type, resource_id, details)
  values ((select auth.uid()), action, about, id::text, details)
$$;

alter policy "members log what they did" on public.activity_logs with check (
  user_id = (select auth.uid()) and action in ('end_relationship_request', 'end_relationship_confirmed', 'edit_comment',
    'delete_comment', 'share_post', 'share_reel', 'edit_post', 'delete_post', 'edit_reel', 'delete_reel'));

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
create trigger log_removal after delete on public.messages for each row when (pg_trigger_depth() = 0)
  execute function private.log_removal('message', 'sender_id');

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
  for each row when (private.is_client_write() and (new.role <> old.role or new.phone_verified and not old.phone_verified
    or new.email_verified and not old.email_verified or new.id_verified and not old.id_verified))
  execute function private.log_change_of_member();

/* Files of what is deleted --------------------------------------------------------------------------------- */

create function private.discard_publication_files() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  gone jsonb := to_jsonb(old);
  files text[] := private.stored_files(variadic array(select jsonb_array_elements_text(nullif(gone -> 'media_urls', 'null')))
    || array[gone ->> 'video_url', gone ->> 'thumbnail_url']);
begin
  insert into private.discarded_files (bucket_id, name)
  select o.bucket_id, o.name
  from unnest(files) file
    join storage.objects o on o.bucket_id = split_part(file, '/', 1) and o.name = substring(file from '/(.*)$')
  -- Whoever writes an address into a post doesn't own the file for that.
  where o.owner_id = old.user_id::text and o.name ~ '^(post|reel)_' and not private.is_reviewed_file(o.bucket_id, o.name)
  on conflict do nothing;
  return null;
end $$;
create trigger discard_files after delete on public.posts
  for each row execute function private.discard_publication_files();
create trigger discard_files after delete on public.reels
  for each row execute function private.discard_publication_files();

/* Members, for admins -------------------------------------------------------------------------------------- */

-- With the id, so that many members of one moment aren't sorted for each page.
drop index public.users_created_at_idx;
create index users_created_at_idx on public.users (created_at desc, id desc);
create index users_email_trgm_idx on public.users using gin (email extensions.gin_trgm_ops);
create index users_phone_number_trgm_idx on public.users using gin (phone_number extensions.gin_trgm_ops);

-- Those whose name, address or number contains the text, newest first, behind the last one that was read.
create function public.find_accounts(search text, at_most int, last_created_at timestamptz default null,
  last_id uuid default null)
returns table (id uuid, full_name text, email text, phone_number text, profile_picture text, role text,
  phone_verified boolean, email_verified boolean, id_verified boolean, created_at timestamptz, is_banned boolean)
language plpgsql stable security definer set search_path = ''
-- The plan depends on the text: a rare one is looked up, a common one found on the way through the newest.
set plan_cache_mode = force_custom_plan as $$
#variable_conflict use_column
declare
  query text := lower(btrim(left(search, 200)));
  inside text := '%' || regexp_replace(query, '([\\%_])', '\\\1', 'g') || '%';
  number_inside text := case when query ~ '^\+?[\d\s().-]+$'
    then '%' || regexp_replace(query, '[\s().-]', '', 'g') || '%' else inside end;
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can list members.');
  return query
  select u.id, u.full_name, u.email, u.phone_number, u.profile_picture, u.role,
    u.phone_verified, u.email_verified, u.id_verified, u.created_at,
    u.banned_at is not null or exists (select from public.user_restrictions r
      where r.user_id = u.id and r.is_active and r.restricted_feature = 'all')
  from public.users u
  where (last_created_at is null or (u.created_at, u.id) < (last_created_at, last_id))
    and (query = '' or private.plain_name(u.full_name) like private.plain_name(inside) or u.email like inside
      or u.phone_number like number_inside
      -- How a member without a name is listed.
      or u.full_name = '' and 'unknown' like inside)
  order by u.created_at desc, u.id desc limit least(at_most, 100);
end $$;

-- Counts alone: nobody gets rows to read.
create function public.platform_counts()
returns table (users bigint, verified_users bigint, relationships bigint, verified_relationships bigint, posts bigint,
  reels bigint, messages bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can see these figures.');
  return query select
    (select count(*) from public.users), (select count(*) from public.users where phone_verified),
    (select count(*) from public.relationships), (select count(*) from public.relationships where status = 'verified'),
    (select count(*) from public.posts), (select count(*) from public.reels), (select count(*) from public.messages);
end $$;

revoke execute on function private.review_kept_content, private.lock_lower_member, private.restrict_member, private.lift_restrictions,
  private.delete_reported_content, private.name_what_is_appealed, private.log_decision, private.log_removal,
  private.log_rejection, private.log_change_of_member, private.discard_publication_files
  from public, anon, authenticated;
revoke execute on function public.ban_member, public.unban_member, public.lift_restriction, public.decide_report,
  public.decide_appeal, public.find_accounts, public.platform_counts from public, anon;
grant execute on function public.ban_member, public.unban_member, public.lift_restriction, public.decide_report,
  public.decide_appeal, public.find_accounts, public.platform_counts to authenticated, service_role;
