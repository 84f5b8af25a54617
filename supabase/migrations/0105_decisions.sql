-- Nobody decides a case that they are party to. Moderators don't decide what they reported themselves either; admins
-- may, since small installations have one member of staff.

-- Whether the caller is one of the two.
create function private.is_own_relationship(relationship uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.relationships one
    where id = relationship and private.is_side(one, (select auth.uid())))
$$;
revoke execute on function private.is_own_relationship from public, anon;
grant execute on function private.is_own_relationship to authenticated, service_role;

create policy "nobody closes a request about their own relationship" on public.disputes as restrictive
  for update to authenticated using (not private.is_own_relationship(relationship_id));

create policy "moderators don't decide what they reported" on public.reported_content as restrictive
  for update to authenticated using (reporter_id <> (select auth.uid()) or (select private.is_admin()));

-- Or a moderator could report a message to themselves, and take it from the other side.
create policy "nobody removes messages of their own conversations as staff" on public.messages as restrictive
  for delete to authenticated using ((select auth.uid()) not in (sender_id, receiver_id));

create function private.refuse_own_report(report uuid) returns void
language plpgsql stable set search_path = '' as $$
declare
  about public.false_relationship_reports;
begin
  select * into about from public.false_relationship_reports where id = report;
  if private.is_own_relationship(about.relationship_id) then
    perform private.refuse('You can''t decide about your own relationship.');
  elsif about.reported_by = (select auth.uid()) and not private.is_admin() then
    perform private.refuse('You can''t decide about your own report.');
  end if;
end $$;
revoke execute on function private.refuse_own_report from public, anon, authenticated;

create or replace function public.resolve_false_relationship_report(report uuid, verdict text, note text default null)
returns void
language plpgsql security definer set search_path = '' as $$
declare
  settled public.false_relationship_reports;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about reports.');
  perform private.refuse_own_report(report);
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

create or replace function public.end_reported_relationship(report uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  one public.relationships;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can end reported relationships.');
  perform private.refuse_own_report(report);
  one := private.locked_relationship((select relationship_id from public.false_relationship_reports
    where id = report and status = 'resolved'));
  if one.id is null or one.status = 'ended' then
    raise exception 'This relationship has already ended.' using errcode = '22023';
  end if;
  perform private.end_couple(one, 'resolved', 'Ended by admin');
  perform private.notify(member, 'false_relationship_resolved', 'Relationship Removed',
    'Your relationship has been removed due to a false relationship report.',
    jsonb_build_object('relationshipId', one.id))
  from unnest(array[one.user_id, one.partner_user_id]) member where member is not null;
end $$;

/* Advertisements ------------------------------------------------------------------------------------------- */

-- What was approved is what others see: an owner's change of it waits for review again. To their own ads moderators
-- are owners like others; admins decide about theirs too.
create or replace function private.guard_ad_update() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if not private.is_client_write() then
    return new;
  end if;
  new.updated_at := now();
  if private.is_admin() or private.is_staff() and not coalesce(me in (old.user_id, old.created_by), false) then
    return new;
  end if;
  if new.status <> old.status and new.status not in ('pending', 'paused', 'draft') then
    perform private.refuse('Only staff can decide on an advertisement.');
  end if;
  if (new.active, new.rejection_reason, new.billing_status, new.billing_provider, new.billing_txn_id, new.spend,
      new.sponsor_name, new.sponsor_verified)
    is distinct from (old.active, old.rejection_reason, old.billing_status, old.billing_provider,
      old.billing_txn_id, old.spend, old.sponsor_name, old.sponsor_verified) then
    perform private.refuse('Only staff can change billing and sponsor.');
  end if;
  if new.status = 'approved' and (new.title, new.description, new.image_url, new.link_url, new.cta_type, new.cta_phone,
      new.cta_message, new.cta_messenger_id, new.cta_url)
    is distinct from (old.title, old.description, old.image_url, old.link_url, old.cta_type, old.cta_phone,
      old.cta_message, old.cta_messenger_id, old.cta_url) then
    new.status := 'pending';
  end if;
  return new;
end $$;
