-- How a relationship ends: asked by one partner and answered by the other, by itself after a week, or by staff. And
-- reports that a relationship is false.

/* Ending both rows ----------------------------------------------------------------------------------------- */

create table public.disputes (
  id uuid primary key default gen_random_uuid(),
  relationship_id uuid not null references public.relationships (id) on delete cascade,
  initiated_by uuid not null references public.users (id) on delete cascade,
  dispute_type text not null check (dispute_type = 'end_relationship'),
  description text check (length(description) <= 2000),
  status text not null default 'pending' check (status in ('pending', 'resolved', 'auto_resolved')),
  resolution text,
  auto_resolve_at timestamptz default now() + interval '7 days',
  resolved_at timestamptz,
  resolved_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now()
);
create index disputes_relationship_id_idx on public.disputes (relationship_id);
create index disputes_initiated_by_idx on public.disputes (initiated_by, created_at desc);
create index disputes_resolved_by_idx on public.disputes (resolved_by);
create index disputes_created_at_idx on public.disputes (created_at desc);
create index disputes_status_idx on public.disputes (status, created_at desc);
create index disputes_due_idx on public.disputes (auto_resolve_at) where status = 'pending';

alter table public.disputes enable row level security;
revoke all on public.disputes from anon, authenticated;
grant select, update (status, resolution, resolved_by, resolved_at) on public.disputes to authenticated;
create policy "partners read the requests to end their relationship, staff all" on public.disputes
  for select to authenticated using (
    (select private.is_staff())
    or relationship_id in (select id from public.relationships
      where user_id = (select auth.uid()) or partner_user_id = (select auth.uid()))
  );
-- A verdict closes the request and changes nothing else. Partners answer through the procedures below.
create policy "staff close open requests in their own name" on public.disputes for update to authenticated
  using (status = 'pending' and (select private.is_staff()))
  with check (status = 'resolved' and resolved_by = (select auth.uid()));

-- Both partners follow changes of their relationship, and read again what is asked of them.
create function private.touch_relationship() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.relationships set updated_at = now() where id = new.relationship_id;
  return null;
end $$;
create trigger touch_relationship after insert or update of status on public.disputes
  for each row execute function private.touch_relationship();

-- The rows of a couple: the given one and the partner's own, which ends in the same moment.
create function private.couple_rows(one public.relationships) returns setof uuid
language sql stable set search_path = '' as $$
  select one.id
  union
  select id from public.relationships
  where user_id = one.partner_user_id and partner_user_id = one.user_id
    and (status <> 'ended' or end_date = one.end_date)
$$;

-- Ends a relationship for both partners and closes whatever was open between them. Both are locked already.
create function private.end_couple(one public.relationships, closed_as text, resolution text) returns void
language plpgsql set search_path = '' as $$
declare
  rows_of_couple uuid[] := array(select private.couple_rows(one));
begin
  update public.disputes d set status = closed_as, resolution = end_couple.resolution,
    resolved_at = now(), resolved_by = (select auth.uid())
  where relationship_id = any (rows_of_couple) and status = 'pending';
  update public.relationship_requests set status = 'rejected'
  where status = 'pending' and ((from_user_id, to_user_id) = (one.user_id, one.partner_user_id)
    or (from_user_id, to_user_id) = (one.partner_user_id, one.user_id));
  update public.relationships set status = 'ended', end_date = now()
  where id = any (rows_of_couple) and status <> 'ended';
end $$;

-- The relationship as it stands once both partners are locked.
create function private.locked_relationship(relationship uuid) returns public.relationships
language plpgsql set search_path = '' as $$
declare
  one public.relationships;
begin
  select * into one from public.relationships where id = relationship;
  perform private.lock_members(one.user_id, one.partner_user_id);
  select * into one from public.relationships where id = relationship;
  return one;
end $$;

-- Null for whoever is no side of it.
create function private.other_side(one public.relationships, member uuid) returns uuid
language sql immutable set search_path = '' as $$
  select case member when one.user_id then one.partner_user_id when one.partner_user_id then one.user_id end
$$;

create function private.is_side(one public.relationships, member uuid) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(member in (one.user_id, one.partner_user_id), false)
$$;

/* A partner asks ------------------------------------------------------------------------------------------- */

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own request.
create function public.request_relationship_end(relationship uuid, reason text default null, new_id uuid default null)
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

/* The other side answers ----------------------------------------------------------------------------------- */

create function private.refuse_unless_answerer(request public.disputes, one public.relationships) returns void
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if not private.is_side(one, me) then perform private.refuse('This is not your relationship.'); end if;
  if request.initiated_by = me and private.other_side(one, me) is not null then
    perform private.refuse('Your partner answers this request. You can withdraw it.');
  end if;
end $$;

-- Answers the relationship's id.
create function public.confirm_relationship_end(dispute uuid) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships :=
    private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  request public.disputes;
begin
  select * into request from public.disputes where id = dispute;
  perform private.refuse_unless_answerer(request, one);
  if one.status = 'ended' then return one.id; end if;
  if request.status <> 'pending' then
    raise exception 'This request is no longer open.' using errcode = '22023';
  end if;
  perform private.end_couple(one, 'resolved', 'confirmed');
  perform private.notify(private.other_side(one, (select auth.uid())), 'relationship_ended', 'Relationship Ended',
    'Your relationship has been ended', jsonb_build_object('relationshipId', one.id));
  return one.id;
end $$;

create function private.close_request(dispute uuid, outcome text) returns void
language plpgsql set search_path = '' as $$
begin
  update public.disputes set status = 'resolved', resolution = outcome, resolved_at = now(),
    resolved_by = (select auth.uid())
  where id = dispute and status = 'pending';
  if not found and not exists (select from public.disputes where id = dispute and resolution = outcome) then
    raise exception 'This request is no longer open.' using errcode = '22023';
  end if;
end $$;

create function public.reject_relationship_end(dispute uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships :=
    private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  request public.disputes;
begin
  select * into request from public.disputes where id = dispute;
  perform private.refuse_unless_answerer(request, one);
  perform private.close_request(dispute, 'rejected');
  -- Staff who asked both partners see the answer in their list.
  if request.status = 'pending' and request.initiated_by = private.other_side(one, (select auth.uid())) then
    perform private.notify(request.initiated_by, 'relationship_end_rejected', 'Your Relationship Continues',
      (select full_name from public.users where id = (select auth.uid()))
        || ' has declined your request to end your relationship.',
      jsonb_build_object('relationshipId', one.id, 'disputeId', dispute));
  end if;
end $$;

create function public.withdraw_relationship_end(dispute uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.locked_relationship((select relationship_id from public.disputes where id = dispute));
  if not exists (select from public.disputes where id = dispute and initiated_by = (select auth.uid())) then
    perform private.refuse('Only the member who asked can withdraw this request.');
  end if;
  perform private.close_request(dispute, 'withdrawn');
end $$;

/* Nobody answers ------------------------------------------------------------------------------------------- */

create function private.resolve_due_requests() returns void
language plpgsql security definer set search_path = '' as $$
declare
  due uuid[] := array(select id from public.disputes where status = 'pending' and auto_resolve_at <= now()
    order by auto_resolve_at limit 500);
  one public.relationships;
begin
  perform private.lock_members(variadic array(
    select unnest(array[r.user_id, r.partner_user_id])
    from public.disputes d join public.relationships r on r.id = d.relationship_id where d.id = any (due)
  ));
  for one in
    select distinct r.* from public.disputes d join public.relationships r on r.id = d.relationship_id
    where d.id = any (due) and d.status = 'pending'
  loop
    -- Both partners may have asked; the first ending closes the other's request.
    continue when not exists (select from public.disputes where relationship_id = one.id and status = 'pending');
    perform private.end_couple(one, 'auto_resolved', null);
    perform private.notify(member, 'relationship_ended', 'Relationship Ended', 'Your relationship has been ended',
      jsonb_build_object('relationshipId', one.id))
    from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
  end loop;
end $$;

-- The hosted service offers its scheduler as an extension.
do $$
begin
  if exists (select from pg_available_extensions where name = 'pg_cron') then
    create extension if not exists pg_cron;
  end if;
end $$;
select cron.schedule('resolve-due-end-requests', '*/5 * * * *', 'select private.resolve_due_requests()');

/* False relationships -------------------------------------------------------------------------------------- */

create table public.false_relationship_reports (
  id uuid primary key default gen_random_uuid(),
  -- A report outlives the relationship and the reporter.
  relationship_id uuid references public.relationships (id) on delete set null,
  reported_by uuid references public.users (id) on delete set null,
  reason text check (length(reason) <= 5000),
  evidence_urls text[] check (cardinality(evidence_urls) <= 20 and length(evidence_urls::text) <= 50000),
  status text not null default 'pending' check (status in ('pending', 'reviewing', 'resolved', 'dismissed')),
  resolution text check (length(resolution) <= 5000),
  resolved_by uuid references public.users (id) on delete set null,
  resolved_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (relationship_id, reported_by)
);
create index false_relationship_reports_reported_by_idx on public.false_relationship_reports (reported_by);
create index false_relationship_reports_resolved_by_idx on public.false_relationship_reports (resolved_by);
create index false_relationship_reports_created_at_idx on public.false_relationship_reports (created_at desc);
create index false_relationship_reports_status_idx on public.false_relationship_reports (status, created_at desc);
create trigger touch_updated_at before update on public.false_relationship_reports
  for each row execute function private.touch_updated_at();

alter table public.false_relationship_reports enable row level security;
revoke all on public.false_relationship_reports from anon, authenticated;
grant select on public.false_relationship_reports to authenticated;
create policy "members read their own reports, staff all" on public.false_relationship_reports
  for select to authenticated using (reported_by = (select auth.uid()) or (select private.is_staff()));

create function public.report_false_relationship(relationship uuid, reason text default null, evidence text[] default null)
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
    me.full_name || ' reported relationship with ' || coalesce(one.partner_name, 'Unknown') || ' as false',
    jsonb_build_object('relationshipId', one.id, 'reportId', report.id))
  from public.users staff where staff.role <> 'user';
  return report;
end $$;

/* Staff ---------------------------------------------------------------------------------------------------- */

create function private.refuse_unless(allowed boolean, reason text) returns void
language plpgsql set search_path = '' as $$
begin
  if allowed is not true then perform private.refuse(reason); end if;
end $$;

create function public.resolve_false_relationship_report(report uuid, verdict text, note text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  settled public.false_relationship_reports;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about reports.');
  perform private.refuse_unless(not exists (
    select from public.false_relationship_reports f join public.relationships one on one.id = f.relationship_id
    where f.id = report and private.is_side(one, (select auth.uid()))
  ), 'You can''t decide about your own relationship.');
  if verdict not in ('resolved', 'dismissed') or verdict = 'resolved' and coalesce(btrim(note), '') = '' then
    raise exception 'Please provide a resolution note' using errcode = '22023';
  end if;
  update public.false_relationship_reports set status = verdict, resolution = nullif(btrim(note), ''),
    resolved_by = (select auth.uid()), resolved_at = now()
  where id = report and status in ('pending', 'reviewing') returning * into settled;
  if settled.id is null then
    raise exception 'This report has already been decided.' using errcode = '22023';
  end if;
  perform private.notify(settled.reported_by, 'false_relationship_resolved', 'Report ' || initcap(verdict),
    'Your false relationship report has been ' || verdict || '.', jsonb_build_object('reportId', settled.id));
end $$;

-- The one way in which moderators end a relationship: because a report about it was upheld.
create function public.end_reported_relationship(report uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can end reported relationships.');
  one := private.locked_relationship((select relationship_id from public.false_relationship_reports
    where id = report and status = 'resolved'));
  perform private.refuse_unless(not private.is_side(one, (select auth.uid())), 'You can''t decide about your own relationship.');
  if one.id is null or one.status = 'ended' then
    raise exception 'This relationship has already ended.' using errcode = '22023';
  end if;
  perform private.end_couple(one, 'resolved', 'Ended by admin');
  perform private.notify(member, 'false_relationship_resolved', 'Relationship Removed',
    'Your relationship has been removed due to a false relationship report.',
    jsonb_build_object('relationshipId', one.id))
  from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
end $$;

-- The relationship that an admin is about to change.
create function private.relationship_for_admin(relationship uuid) returns public.relationships
language plpgsql set search_path = '' as $$
declare
  one public.relationships;
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can change relationships.');
  one := private.locked_relationship(relationship);
  if one.id is null then raise exception 'Relationship not found' using errcode = '22023'; end if;
  perform private.refuse_unless(not private.is_side(one, (select auth.uid())), 'You can''t decide about your own relationship.');
  return one;
end $$;

create function public.staff_verify_relationship(relationship uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
begin
  if one.status <> 'pending' then
    raise exception 'Only a pending relationship can be verified.' using errcode = '22023';
  end if;
  update public.relationships set status = 'verified', verified_date = now() where id = one.id;
end $$;

-- At once, for a registration that staff reject.
create function public.staff_end_relationship(relationship uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
begin
  if one.status = 'ended' then
    raise exception 'This relationship has already ended.' using errcode = '22023';
  end if;
  perform private.end_couple(one, 'resolved', 'Ended by admin');
end $$;

create function public.staff_delete_relationship(relationship uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
  rows_of_couple uuid[] := array(select private.couple_rows(one));
begin
  if one.status <> 'ended' then perform private.end_couple(one, 'resolved', 'Ended by admin'); end if;
  delete from public.relationships where id = any (rows_of_couple);
end $$;

-- Asks both partners. They are told whatever their notification switches say.
create function public.staff_request_relationship_end(relationship uuid) returns public.disputes
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships := private.relationship_for_admin(relationship);
  request public.disputes;
begin
  if one.status <> 'verified' then
    raise exception 'Only a verified relationship can be ended this way.' using errcode = '22023';
  end if;
  insert into public.disputes (relationship_id, initiated_by, dispute_type, description)
  values (one.id, (select auth.uid()), 'end_relationship', 'Admin ended relationship') returning * into request;
  insert into public.notifications (user_id, type, title, message, data)
  select member, 'relationship_end_request', 'End Relationship Request',
    'An administrator has requested to end your relationship. Please confirm or it will auto-resolve in 7 days.',
    jsonb_build_object('relationshipId', one.id, 'disputeId', request.id, 'adminInitiated', true)
  from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
  return request;
end $$;

revoke execute on function public.request_relationship_end, public.confirm_relationship_end,
  public.reject_relationship_end, public.withdraw_relationship_end, public.report_false_relationship,
  public.resolve_false_relationship_report, public.end_reported_relationship, public.staff_verify_relationship,
  public.staff_end_relationship, public.staff_delete_relationship, public.staff_request_relationship_end
  from public, anon;
