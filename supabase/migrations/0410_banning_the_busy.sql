-- Whoever is in the middle of something can be banned at that moment. The ban and what they did waited for one another,
-- until the database ended one of the two with an error.

-- Leaves the key alone, so that what names the member can still be stored.
create or replace function private.lock_lower_member(member uuid) returns void
language plpgsql set search_path = '' as $$
begin
  perform from public.users where id = member for no key update;
  if not found then
    raise exception 'This member is no longer there.' using errcode = '22023';
  end if;
  perform private.refuse_unless(private.outranks(member),
    'You cannot modify users with equal or higher role than yours');
end $$;

-- Locks every conversation before it changes the first session, as whoever looks after one session does.
create or replace function private.withdraw_professional(professional uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  session public.professional_sessions;
begin
  perform from public.conversations where id in (
    select conversation_id from public.professional_sessions
    where professional_id = professional and session_type = 'live_chat' and status in ('pending_acceptance', 'active')
  ) order by id for no key update;
  for session in select * from public.professional_sessions
    where professional_id = professional and session_type = 'live_chat' and status in ('pending_acceptance', 'active')
  loop
    session := private.lock_live_session(session.id);
    continue when session.status not in ('pending_acceptance', 'active') or session.professional_id <> professional;
    perform private.close_live_session(session.id, 'system', 'The professional had to leave');
    perform private.hand_over(session);
  end loop;
end $$;

-- Banned staff are told no more of who reports whom.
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
  from public.users staff where staff.role <> 'user' and staff.banned_at is null and not private.is_side(one, staff.id);
  return report;
end $$;
