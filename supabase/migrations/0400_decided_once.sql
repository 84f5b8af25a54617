-- What a colleague has lifted meanwhile is refused with a sentence, not lifted and logged again: asked once the member
-- is locked.

create or replace function public.unban_member(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.lock_lower_member(member);
  if not exists (select from public.users where id = member and banned_at is not null)
    and not exists (select from public.user_restrictions
      where user_id = member and is_active and restricted_feature = 'all') then
    raise exception 'This member is no longer banned.' using errcode = '22023';
  end if;
  perform private.lift_restrictions(member);
  perform private.log_decision('admin_unban_user', 'user', member);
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

/* A warning that reads well with every reason ---------------------------------------------------------------- */

-- `delete` the content, `restrict` its author from the features, `ban` or `warn` them, or `dismiss` the report.
create or replace function public.decide_report(report uuid, decision text, features text[] default '{}') returns void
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
        'Your ' || one.content_type || ' was reported, and our team has reviewed it. Reason: '
          || coalesce(one.reason, 'Other') || '. Please keep to the community guidelines.',
        jsonb_build_object('contentType', one.content_type));
    when 'dismiss' then
      outcome := 'dismissed';
  end case;

  update public.reported_content
  set status = case decision when 'dismiss' then 'dismissed' else 'resolved' end, action_taken = outcome,
    reviewed_by = me, reviewed_at = now()
  where id = report;
end $$;
