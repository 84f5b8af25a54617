-- Professionals: members who help others, in live help and by appointment. Staff define the roles and decide about
-- applications; an approved one becomes a profile, which makes its member a professional.
--
-- Staff write roles and escalation rules themselves, and members their reviews. Everything else is written by the
-- procedures below, each of which refuses whom it isn't for. Whom members are offered is decided in one place,
-- `private.match_professionals`. How live help goes on from a request stands in the next file.

/* Roles ---------------------------------------------------------------------------------------------------- */

create table public.professional_roles (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> '' and length(name) <= 200),
  category text not null check (btrim(category) <> '' and length(category) <= 200),
  description text check (length(description) <= 5000),
  requires_credentials boolean not null default true,
  requires_verification boolean not null default true,
  eligible_for_live_chat boolean not null default true,
  approval_required boolean not null default true,
  disclaimer_text text check (length(disclaimer_text) <= 5000),
  -- `keywords`: words in a conversation that speak for this role.
  ai_matching_rules jsonb not null default '{}' check (length(ai_matching_rules::text) <= 10000),
  is_active boolean not null default true,
  display_order int not null default 0,
  created_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now(),
  -- Written by the editor: switching a role on or off leaves it.
  updated_at timestamptz not null default now()
);
alter table public.professional_roles enable row level security;
revoke all on public.professional_roles from anon, authenticated;
grant select, insert, delete on public.professional_roles to authenticated;
grant update (name, category, description, requires_credentials, requires_verification, eligible_for_live_chat,
  approval_required, disclaimer_text, is_active, display_order, updated_at)
on public.professional_roles to authenticated;

create policy "members read the roles" on public.professional_roles for select to authenticated using (true);

create policy "admins add roles in their own name" on public.professional_roles for insert to authenticated
  with check ((select private.is_admin()) and created_by = (select auth.uid()));

create policy "admins change roles" on public.professional_roles for update to authenticated
  using ((select private.is_admin()));

create policy "admins delete roles" on public.professional_roles for delete to authenticated
  using ((select private.is_admin()));

create index professional_roles_display_order_idx on public.professional_roles (display_order);
create index professional_roles_created_by_idx on public.professional_roles (created_by);

create trigger refuse_unless_admin before insert or update or delete on public.professional_roles
  for each statement execute function private.refuse_unless_admin();

insert into public.professional_roles
  (name, category, description, requires_credentials, disclaimer_text, ai_matching_rules, display_order)
values
  ('Counselor', 'Mental Health', 'Listens and helps with stress, anxiety, grief and hard decisions.', true,
    'Counseling here does not replace medical treatment. '
      'If you are in danger, please call your local emergency services.',
    '{"keywords": ["counselor", "depressed", "anxious", "panic", "overwhelmed", "grief"]}', 0),
  ('Relationship Therapist', 'Relationship Therapy',
    'Works with couples and individuals on trust, conflict and closeness.', true,
    'Therapy here does not replace medical treatment. '
      'If you are in danger, please call your local emergency services.',
    '{"keywords": ["couples therapy", "marriage", "cheating", "affair", "breakup", "divorce", "trust issues"]}', 1),
  ('Life Coach', 'Coaching', 'Helps you find your goals and keep at them.', false, null,
    '{"keywords": ["life coach", "motivation", "my goals", "habits"]}', 2),
  ('Legal Adviser', 'Legal', 'Explains family law: marriage, separation, custody and contracts.', true,
    'General information only. It does not make the adviser your lawyer.',
    '{"keywords": ["lawyer", "attorney", "custody", "prenup", "lawsuit"]}', 3),
  ('Career Mentor', 'Business & Career',
    'Shares experience with work, career changes and starting a business.', false, null,
    '{"keywords": ["career", "startup", "my boss", "job interview"]}', 4);

/* Profiles ------------------------------------------------------------------------------------------------- */

create table public.professional_profiles (
  id uuid primary key default gen_random_uuid(),
  -- Deferred, as are the references of `professional_sessions`, where the reason stands.
  user_id uuid not null unique references public.users (id) on delete cascade deferrable initially deferred,
  role_id uuid not null references public.professional_roles (id) on delete restrict,
  full_name text not null,
  bio text,
  credentials text[] not null default '{}',
  credential_documents jsonb not null default '[]',
  location text,
  location_coordinates jsonb,
  service_areas text[] not null default '{}',
  languages text[] not null default '{en}',
  -- `currency`, `rate` and `unit`. Without it the professional charges nothing.
  pricing_info jsonb,
  public_profile_url text,
  -- Kept from approved reviews: all of them, and those with a text.
  rating_average numeric not null default 0,
  rating_count int not null default 0,
  review_count int not null default 0,
  online_availability boolean not null default true,
  in_person_availability boolean not null default false,
  max_concurrent_sessions int default 3 check (max_concurrent_sessions between 0 and 10),
  quiet_hours_start text,
  quiet_hours_end text,
  quiet_hours_timezone text default 'UTC',
  approval_status text not null default 'pending' check (approval_status in ('pending', 'approved', 'suspended')),
  -- A suspended profile that its owner has changed waits as "pending" like any other, and stays suspended until it is
  -- approved: see `private.is_suspended`.
  was_suspended boolean not null default false,
  rejection_reason text,
  -- Who decided last: also who suspended.
  approved_by uuid references public.users (id) on delete set null,
  approved_at timestamptz,
  is_active boolean not null default true,
  created_at timestamptz not null default now(),
  -- What staff saw when they approve: a later change needs another look.
  updated_at timestamptz not null default now()
);
alter table public.professional_profiles enable row level security;
revoke all on public.professional_profiles from anon, authenticated;
grant select on public.professional_profiles to authenticated;

-- A profile names documents, quiet hours and who approved it. Members see `private.public_profile` of it, and clients
-- learn from `session_professionals` who their professional is.
create policy "professionals read their own profile, staff all" on public.professional_profiles
  for select to authenticated using (user_id = (select auth.uid()) or (select private.is_staff()));

create index professional_profiles_role_id_idx on public.professional_profiles (role_id)
  where approval_status = 'approved';
create index professional_profiles_approved_by_idx on public.professional_profiles (approved_by);
create index professional_profiles_created_at_idx on public.professional_profiles (created_at desc);

create function private.my_professional_id() returns uuid
language sql stable security definer set search_path = '' as $$
  select id from public.professional_profiles where user_id = (select auth.uid())
$$;

create function private.is_suspended(professional public.professional_profiles) returns boolean
language sql immutable set search_path = '' as $$
  select professional.approval_status = 'suspended' or professional.was_suspended
$$;

-- What members learn about a professional. Named one by one, so that a new column stays with the professional and staff
-- until somebody shows it here.
create function private.public_profile(professional public.professional_profiles) returns jsonb
language sql stable set search_path = '' as $$
  select to_jsonb(shown) from (
    select professional.id, professional.user_id, professional.role_id, professional.full_name, professional.bio,
      professional.credentials, professional.location, professional.online_availability,
      professional.in_person_availability, professional.service_areas, professional.pricing_info,
      professional.languages, professional.rating_average, professional.rating_count, professional.review_count,
      professional.approval_status, professional.public_profile_url, professional.max_concurrent_sessions,
      professional.is_active, professional.created_at, professional.updated_at,
      (select time_zone from public.user_settings where user_id = professional.user_id) as time_zone
  ) shown
$$;

/* Credential documents ------------------------------------------------------------------------------------- */

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('professional-credentials', 'professional-credentials', false, 52428800,
  array['application/pdf', 'image/jpeg', 'image/jpg', 'image/png', 'image/webp', 'image/heic', 'image/heif']);

create function private.is_own_credential(file text) returns boolean
language sql stable set search_path = '' as $$
  select file ~ ('^professional-credentials/' || (select auth.uid()) || '/[^/]+$')
$$;

create policy "members add their own credentials" on storage.objects for insert to authenticated
  with check (bucket_id = 'professional-credentials' and private.is_own_credential(name));

create policy "members open their own credentials, staff all" on storage.objects for select to authenticated
  using (bucket_id = 'professional-credentials' and (private.is_own_credential(name) or (select private.is_staff())));

/* Applications --------------------------------------------------------------------------------------------- */

create table public.professional_applications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  role_id uuid not null references public.professional_roles (id) on delete restrict,
  -- `bio`, `location`, `credentials` and `credentialDocuments`.
  application_data jsonb not null,
  status text not null default 'pending' check (status in ('pending', 'under_review', 'approved', 'rejected')),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  review_notes text,
  rejection_reason text,
  created_at timestamptz not null default now()
);
alter table public.professional_applications enable row level security;
revoke all on public.professional_applications from anon, authenticated;
grant select on public.professional_applications to authenticated;

create policy "members read their own applications, staff all" on public.professional_applications
  for select to authenticated using (user_id = (select auth.uid()) or (select private.is_staff()));

create unique index professional_applications_open_key on public.professional_applications (user_id)
  where status in ('pending', 'under_review');
create index professional_applications_user_id_idx on public.professional_applications (user_id);
create index professional_applications_role_id_idx on public.professional_applications (role_id);
create index professional_applications_reviewed_by_idx on public.professional_applications (reviewed_by);
create index professional_applications_created_at_idx on public.professional_applications (created_at desc);

-- What a member says of themselves, in the form in which it is stored. Documents are named by their place in the
-- member's own folder; those of `kept` stay.
create function private.professional_details(given jsonb, kept jsonb default '[]') returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  folder text := 'professional-credentials/' || (select auth.uid()) || '/';
  entry jsonb;
  file text;
  documents jsonb := '[]';
begin
  if length(given::text) > 50000 then perform private.invalid('This is too long. Please shorten it.'); end if;
  if length(given ->> 'bio') > 500 then perform private.invalid('Please keep your bio within 500 characters.'); end if;

  for entry in
    select value from jsonb_array_elements(kept)
    union all
    select value from jsonb_array_elements(coalesce(nullif(given -> 'credentialDocuments', 'null'), '[]'))
  loop
    file := substring(entry ->> 'url' from folder || '[^/]+$');
    if file is null then
      perform private.invalid('Please upload your documents here.');
    end if;
    if not documents @> jsonb_build_array(jsonb_build_object('url', file)) then
      documents := documents || jsonb_build_object('type', coalesce(entry ->> 'type', 'pdf'), 'url', file, 'verified', false);
    end if;
  end loop;

  return jsonb_build_object(
    'bio', nullif(btrim(given ->> 'bio'), ''),
    'location', nullif(btrim(given ->> 'location'), ''),
    'credentials', coalesce((
      select jsonb_agg(btrim(credential)) from jsonb_array_elements_text(
        coalesce(nullif(given -> 'credentials', 'null'), '[]')) credential
      where btrim(credential) <> ''
    ), '[]'),
    'credentialDocuments', documents
  );
end $$;

create function private.refuse_without_credentials(role uuid, details jsonb) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if details -> 'credentials' = '[]' and details -> 'credentialDocuments' = '[]'
    and (select requires_credentials from public.professional_roles where id = role) then
    perform private.invalid('This role requires credentials. Please add at least one credential or upload a document.');
  end if;
end $$;

-- Takes the place of an application that nobody has decided yet, with its documents. Whether there is a profile is
-- asked only then: whoever is approved while they send another application has one by that time.
create function public.apply_as_professional(p_role_id uuid, p_details jsonb) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  replaced public.professional_applications;
  details jsonb;
  made uuid;
begin
  perform private.refuse_unless_active();
  perform from public.users where id = me for no key update;
  -- Waits for a decision that is being made about it.
  delete from public.professional_applications where user_id = me and status in ('pending', 'under_review')
  returning * into replaced;
  if private.my_professional_id() is not null then
    perform private.invalid('You already have a professional profile.');
  end if;
  if not exists (select from public.professional_roles
      where id = p_role_id and (is_active or id = replaced.role_id)) then
    perform private.invalid('This role is not open for applications.');
  end if;

  details := private.professional_details(p_details, coalesce(replaced.application_data -> 'credentialDocuments', '[]'));
  perform private.refuse_without_credentials(p_role_id, details);
  insert into public.professional_applications (user_id, role_id, application_data) values (me, p_role_id, details)
  returning id into made;
  return made;
end $$;

-- A changed profile waits for staff like a new one, and like a new one it carries the name of the account.
create function public.resubmit_professional_profile(p_role_id uuid, p_details jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  own public.professional_profiles;
  details jsonb;
begin
  perform private.refuse_unless_active();
  select * into own from public.professional_profiles where user_id = (select auth.uid()) for update;
  if own.id is null then perform private.invalid('You have no professional profile yet.'); end if;
  if not exists (select from public.professional_roles where id = p_role_id and (is_active or id = own.role_id)) then
    perform private.invalid('This role is not open for applications.');
  end if;
  details := private.professional_details(p_details);
  perform private.refuse_without_credentials(p_role_id, details);
  update public.professional_profiles
  set role_id = p_role_id,
    full_name = private.name_of(own.user_id, own.full_name),
    bio = details ->> 'bio',
    location = details ->> 'location',
    credentials = array(select jsonb_array_elements_text(details -> 'credentials')),
    credential_documents = details -> 'credentialDocuments',
    approval_status = 'pending',
    was_suspended = private.is_suspended(own),
    updated_at = clock_timestamp()
  where id = own.id;
end $$;

revoke execute on function public.apply_as_professional, public.resubmit_professional_profile from public, anon;
grant execute on function public.apply_as_professional, public.resubmit_professional_profile to authenticated;

/* What staff decide ---------------------------------------------------------------------------------------- */

-- An application that waits for the caller's decision, locked.
create function private.application_to_decide(application uuid) returns public.professional_applications
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_applications;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can decide about applications.');
  select * into found from public.professional_applications where id = application for update;
  if found.id is null then
    perform private.invalid('This application is no longer there. The member may have sent a new one.');
  end if;
  perform private.refuse_unless(found.user_id <> (select auth.uid()), 'You can''t decide about your own application.');
  return found;
end $$;

create function public.approve_professional_application(p_id uuid, p_notes text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  application public.professional_applications := private.application_to_decide(p_id);
  details jsonb := application.application_data;
begin
  if application.status = 'approved' then return; end if;
  if application.status = 'rejected' then perform private.invalid('This application has already been rejected.'); end if;
  if exists (select from public.professional_profiles where user_id = application.user_id) then
    perform private.invalid('This member already has a professional profile.');
  end if;

  insert into public.professional_profiles
    (user_id, role_id, full_name, bio, location, credentials, credential_documents, approval_status, approved_by, approved_at)
  values (application.user_id, application.role_id, private.name_of(application.user_id, 'Professional'),
    details ->> 'bio', details ->> 'location',
    array(select jsonb_array_elements_text(coalesce(details -> 'credentials', '[]'))),
    coalesce(details -> 'credentialDocuments', '[]'), 'approved', (select auth.uid()), now());
  update public.professional_applications
  set status = 'approved', reviewed_by = (select auth.uid()), reviewed_at = now(), review_notes = nullif(btrim(p_notes), '')
  where id = application.id;
  perform private.notify(application.user_id, 'professional_approved', 'Application Approved',
    'You are now a professional on Tethervow. Set your availability so that members can find you.');
end $$;

create function public.reject_professional_application(p_id uuid, p_reason text default null, p_notes text default null)
returns void
language plpgsql security definer set search_path = '' as $$
declare
  application public.professional_applications := private.application_to_decide(p_id);
  reason text := left(coalesce(nullif(btrim(p_reason), ''), 'Application rejected'), 2000);
begin
  if application.status not in ('pending', 'under_review') then
    perform private.invalid('This application has already been ' || application.status || '.');
  end if;
  update public.professional_applications
  set status = 'rejected', rejection_reason = reason, reviewed_by = (select auth.uid()), reviewed_at = now(),
    review_notes = nullif(btrim(p_notes), '')
  where id = application.id;
  perform private.notify(application.user_id, 'professional_rejected', 'Application Rejected',
    'Your application to become a professional was rejected: ' || reason);
end $$;

-- A profile that the caller may decide about, locked. Its key stays free, so that sessions can be handed over to this
-- professional meanwhile.
create function private.profile_to_decide(profile uuid) returns public.professional_profiles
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

-- Approving lifts a suspension. So does suspending anew in one's own name, or deleting the profile: its owner can apply
-- again.
create function private.refuse_to_lift_suspension(profile public.professional_profiles) returns void
language plpgsql stable set search_path = '' as $$
begin
  if private.is_suspended(profile) then
    perform private.refuse_to_overrule(profile.approved_by);
  end if;
end $$;

-- Left to all staff, whatever the member's role: somebody has to approve the profiles of the highest. `p_seen_at`: the
-- `updated_at` of what the decision is about. Nobody approves what was changed behind their back.
create function public.approve_professional(p_id uuid, p_seen_at timestamptz) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  if profile.approval_status = 'approved' then return; end if;
  if profile.updated_at is distinct from p_seen_at then
    perform private.invalid('This profile has changed since you opened it. Please look at it again.');
  end if;
  perform private.refuse_to_lift_suspension(profile);
  update public.professional_profiles
  set approval_status = 'approved', was_suspended = false, approved_by = (select auth.uid()), approved_at = now(), updated_at = clock_timestamp()
  where id = profile.id;
  perform private.notify(profile.user_id, 'professional_approved', 'Professional Profile Approved',
    'Your professional profile is approved. Members can find you again.');
end $$;

create function public.suspend_professional(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  perform private.refuse_unless_outranked(profile.user_id);
  if profile.approval_status = 'suspended' then return; end if;
  perform private.refuse_to_lift_suspension(profile);
  update public.professional_profiles
  set approval_status = 'suspended', approved_by = (select auth.uid()), updated_at = clock_timestamp()
  where id = profile.id;
  perform private.notify(profile.user_id, 'professional_rejected', 'Professional Profile Suspended',
    'Your professional profile was suspended. Members can''t find you until it is approved again.');
end $$;

create function public.set_professional_service(p_id uuid, p_is_active boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  perform private.refuse_unless_outranked(profile.user_id);
  update public.professional_profiles set is_active = p_is_active, updated_at = clock_timestamp() where id = profile.id;
end $$;

-- Professionals learn that their profile is gone, and their bookings with it, before they turn up for one.
create function public.delete_professional_profile(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  perform private.refuse_unless_outranked(profile.user_id);
  perform private.refuse_to_lift_suspension(profile);
  delete from public.professional_profiles where id = profile.id;
  perform private.notify(profile.user_id, 'professional_rejected', 'Professional Profile Deleted',
    'Your professional profile was deleted. Bookings that were still ahead are cancelled.');
end $$;

revoke execute on function
  public.approve_professional_application, public.reject_professional_application, public.approve_professional,
  public.suspend_professional, public.set_professional_service, public.delete_professional_profile
from public, anon;
grant execute on function
  public.approve_professional_application, public.reject_professional_application, public.approve_professional,
  public.suspend_professional, public.set_professional_service, public.delete_professional_profile
to authenticated;

/* Availability --------------------------------------------------------------------------------------------- */

create table public.professional_status (
  id uuid primary key default gen_random_uuid(),
  professional_id uuid not null unique references public.professional_profiles (id) on delete cascade,
  -- What the professional prefers, or what staff set while they override it.
  status text not null default 'offline' check (status in ('online', 'busy', 'away', 'offline')),
  status_override boolean not null default false,
  status_override_by uuid references public.users (id) on delete set null,
  status_override_until timestamptz,
  -- Active live sessions, counted anew whenever one changes.
  current_session_count int not null default 0,
  last_seen_at timestamptz,
  updated_at timestamptz not null default now()
);
alter table public.professional_status enable row level security;
revoke all on public.professional_status from anon, authenticated;
grant select on public.professional_status to authenticated;

create policy "professionals read their own status, staff all" on public.professional_status for select to authenticated
  using (professional_id = (select private.my_professional_id()) or (select private.is_staff()));

create index professional_status_status_override_by_idx on public.professional_status (status_override_by);

-- Half-open, by whole minutes, and past midnight when the end is earlier. What can't be read is never quiet.
create function private.is_quiet_hour(starts text, ends text, zone text, moment timestamptz default now())
returns boolean
language plpgsql stable set search_path = '' as $$
declare
  from_parts text[] := regexp_match(starts, '^\s*(\d{1,4}):(\d{1,4})');
  to_parts text[] := regexp_match(ends, '^\s*(\d{1,4}):(\d{1,4})');
  first_minute int := from_parts[1]::int * 60 + from_parts[2]::int;
  end_minute int := to_parts[1]::int * 60 + to_parts[2]::int;
  local_time timestamp;
  minute int;
begin
  if first_minute is null or end_minute is null then return false; end if;
  begin
    local_time := moment at time zone coalesce(nullif(zone, ''), 'UTC');
  exception when invalid_parameter_value then
    return false;
  end;
  minute := extract(hour from local_time) * 60 + extract(minute from local_time);
  if end_minute < first_minute then
    return minute >= first_minute or minute < end_minute;
  end if;
  return minute >= first_minute and minute < end_minute;
end $$;

-- What a preference comes to right now, quiet hours aside. "online" and "away" follow the member's presence in the app:
-- whoever signed out, or was never there, answers nobody. "busy", "offline" and what staff set hold as they are.
-- `rows 1`: always one answer. The planner would expect a thousand for each professional, and prepare for that.
create function private.effective_status(member uuid, preference text, is_overridden boolean)
returns table (status text, is_automatic boolean, source text)
language sql stable security definer set search_path = '' rows 1 as $$
  select
    case
      when not follows then preference
      when s.status_type = 'busy' then 'busy'
      when idle.minutes <= 5 then 'online'
      when idle.minutes <= 15 or preference = 'away' then 'away'
      else 'offline'
    end,
    follows and s.status_type is distinct from 'busy',
    case when is_overridden then 'admin_override'
      when follows and s.status_type is distinct from 'busy' then 'automatic'
      else 'manual_override' end
  from (values (1)) always
  left join public.user_status s on s.user_id = member
  cross join lateral (
    select coalesce(case when s.status_type <> 'offline' then floor(extract(epoch from now() - s.last_active_at) / 60) end,
      'infinity') as minutes
  ) idle
  cross join lateral (select not is_overridden and preference not in ('busy', 'offline') as follows) rule
$$;

-- How a professional stands at this moment: to members, to live help and on their own screen. In their quiet hours,
-- those who would be there count as busy, unless staff set their status.
create function private.present_status(
  professional public.professional_profiles, preference text, is_overridden boolean
) returns table (status text, is_automatic boolean, source text)
language sql stable security definer set search_path = '' rows 1 as $$
  select case when is_quiet then 'busy' else e.status end, e.is_automatic,
    case when is_quiet then 'quiet_hours' else e.source end
  from private.effective_status(professional.user_id, preference, is_overridden) e
  cross join lateral (
    select not is_overridden and e.status in ('online', 'away') and private.is_quiet_hour(
      professional.quiet_hours_start, professional.quiet_hours_end, professional.quiet_hours_timezone) as is_quiet
  ) rule
$$;
revoke execute on function private.present_status from public, anon, authenticated;

-- What a preference of the caller's comes to right now.
create function public.effective_professional_status(p_preference text)
returns table (status text, is_automatic boolean, source text)
language sql stable security definer set search_path = '' as $$
  select now_is.*
  from public.professional_profiles p
  left join public.professional_status s on s.professional_id = p.id
  cross join lateral private.present_status(p, p_preference, coalesce(s.status_override, false)) now_is
  where p.user_id = (select auth.uid())
$$;

create function private.clock_time(typed text) returns text
language plpgsql immutable set search_path = '' as $$
begin
  if btrim(typed) !~ '^(([01]?\d|2[0-3]):[0-5]\d)?$' then
    perform private.invalid('Please write times like 22:00.');
  end if;
  return btrim(typed);
end $$;

-- No quiet hours: both times null. No rate: no fee.
create function public.save_professional_availability(
  p_status text, p_online boolean, p_in_person boolean, p_max_sessions int,
  p_quiet_start text default null, p_quiet_end text default null, p_timezone text default null,
  p_rate numeric default null, p_currency text default null, p_unit text default null
) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile uuid;
  zone text := coalesce(nullif(btrim(p_timezone), ''), 'UTC');
begin
  if not exists (select from pg_catalog.pg_timezone_names where lower(name) = lower(zone)) then
    perform private.invalid('There is no time zone "' || left(zone, 100) || '". Please write one like Europe/London.');
  end if;
  if p_max_sessions is null or p_max_sessions not between 1 and 10 then
    perform private.invalid('Please choose between 1 and 10 sessions.');
  end if;
  if p_rate < 0 or p_rate >= 1e9 or p_rate = 'NaN' then perform private.invalid('Please enter a valid rate.'); end if;
  if length(btrim(p_currency)) > 10 then perform private.invalid('Please enter a currency like USD.'); end if;
  if p_unit not in ('session', 'hour', 'minute') then perform private.invalid('Please choose a pricing unit.'); end if;

  update public.professional_profiles
  set online_availability = p_online,
    in_person_availability = p_in_person,
    max_concurrent_sessions = p_max_sessions,
    quiet_hours_start = private.clock_time(p_quiet_start),
    quiet_hours_end = private.clock_time(p_quiet_end),
    quiet_hours_timezone = zone,
    pricing_info = case when p_rate is not null then jsonb_build_object(
      'currency', coalesce(nullif(btrim(p_currency), ''), 'USD'), 'rate', p_rate, 'unit', coalesce(p_unit, 'session')) end,
    updated_at = clock_timestamp()
  where user_id = (select auth.uid())
  returning id into profile;
  if profile is null then perform private.refuse('You have no professional profile.'); end if;

  -- What staff set holds until they let go of it.
  insert into public.professional_status as s (professional_id, status, last_seen_at) values (profile, p_status, now())
  on conflict (professional_id) do update
  set status = case when s.status_override then s.status else excluded.status end, last_seen_at = now(), updated_at = now();
end $$;

-- Sets the preference of every professional in their quiet hours to "busy", and nothing sets it back: for staff who
-- want that to stand. Members see them as busy without it.
create function public.enforce_quiet_hours() returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can set the status of professionals.');
  update public.professional_status s set status = 'busy', updated_at = now()
  from public.professional_profiles p
  where p.id = s.professional_id and p.is_active and not s.status_override and s.status not in ('busy', 'offline')
    and private.is_quiet_hour(p.quiet_hours_start, p.quiet_hours_end, p.quiet_hours_timezone);
end $$;

revoke execute on function
  public.effective_professional_status, public.save_professional_availability, public.enforce_quiet_hours
from public, anon;
grant execute on function
  public.effective_professional_status, public.save_professional_availability, public.enforce_quiet_hours
to authenticated;

/* Sessions ------------------------------------------------------------------------------------------------- */

-- Live help and bookings. What one side keeps outlives the other's account.
create table public.professional_sessions (
  id uuid primary key default gen_random_uuid(),
  -- Both sides of a session can be deleted in one statement. What the one leaves behind is then changed for the other,
  -- so these three references are looked at when all of it is done.
  conversation_id uuid references public.conversations (id) on delete set null deferrable initially deferred,
  user_id uuid references public.users (id) on delete set null deferrable initially deferred,
  professional_id uuid references public.professional_profiles (id) on delete set null deferrable initially deferred,
  role_id uuid references public.professional_roles (id) on delete restrict,
  session_type text not null check (session_type in ('live_chat', 'offline_booking', 'scheduled', 'escalated')),
  status text not null check (status in (
    'pending_acceptance', 'active', 'declined', 'ended', 'cancelled', 'scheduled', 'confirmed', 'completed')),
  professional_ended_at timestamptz,
  -- Bookings that were moved, and requests for live help whose member asked for another time instead.
  reschedule_requested_by text check (reschedule_requested_by in ('user', 'professional')),
  reschedule_requested_at timestamptz,
  reschedule_reason text,

  -- Live help only, from here.
  ai_summary text check (length(ai_summary) <= 10000),
  -- Whom the member is told to call when a request ends with nobody.
  emergency_advice text check (length(emergency_advice) <= 500),
  -- Shared by a member's request and everything it was handed on to: together they ask each professional once.
  request_id uuid not null default gen_random_uuid(),
  user_consent_given boolean not null default false,
  consent_given_at timestamptz,
  professional_joined_at timestamptz,
  ai_observer_mode boolean not null default false,
  escalation_level int not null default 0,
  escalation_reason text,
  address_requested_at timestamptz,
  ended_by text check (ended_by in ('user', 'professional', 'system')),
  ended_reason text,

  -- Bookings only, from here.
  scheduled_date timestamptz,
  scheduled_duration_minutes int,
  location_type text check (location_type in ('online', 'in_person', 'phone', 'video')),
  location_address text,
  location_notes text,
  booking_fee_amount numeric,
  booking_fee_currency text,
  payment_status text,
  booking_notes text,
  rescheduled_from_session_id uuid references public.professional_sessions (id) on delete set null,
  cancellation_reason text,
  cancellation_requested_by text check (cancellation_requested_by in ('user', 'professional')),
  cancellation_requested_at timestamptz,

  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter publication supabase_realtime add table public.professional_sessions;
alter table public.professional_sessions enable row level security;
revoke all on public.professional_sessions from anon, authenticated;
-- What clients told their professional, where they live and why they need help, isn't read from the table, and doesn't
-- come with its live changes either. It is read from `session_details`.
grant select (id, request_id, conversation_id, user_id, professional_id, role_id, session_type, status,
  user_consent_given, consent_given_at, professional_joined_at, professional_ended_at, escalation_level,
  escalation_reason, ai_observer_mode, ended_by, ended_reason, scheduled_date, scheduled_duration_minutes,
  location_type, booking_fee_amount, booking_fee_currency, payment_status, reschedule_requested_by,
  reschedule_requested_at, cancellation_reason, cancellation_requested_by, cancellation_requested_at,
  rescheduled_from_session_id, address_requested_at, created_at, updated_at)
on public.professional_sessions to authenticated;

create policy "ended sessions hear nothing" on public.professional_sessions as restrictive to authenticated
  using ((select private.is_session_open()));

-- Whoever didn't take a request has no business with what the member said in it.
create policy "both sides read their sessions, staff all" on public.professional_sessions for select to authenticated
  using (
    user_id = (select auth.uid())
    or (professional_id = (select private.my_professional_id())
      and not (session_type = 'live_chat' and status in ('declined', 'cancelled')))
    or (select private.is_staff())
  );

-- One request or live session at a time in a conversation.
create unique index professional_sessions_current_key on public.professional_sessions (conversation_id)
  where status in ('pending_acceptance', 'active');
create index professional_sessions_conversation_id_idx
  on public.professional_sessions (conversation_id, created_at desc);
create index professional_sessions_request_id_idx on public.professional_sessions (request_id);
create index professional_sessions_user_id_idx on public.professional_sessions (user_id, scheduled_date);
create index professional_sessions_professional_id_idx on public.professional_sessions (professional_id, status);
create index professional_sessions_role_id_idx on public.professional_sessions (role_id);
create index professional_sessions_rescheduled_from_idx on public.professional_sessions (rescheduled_from_session_id)
  where rescheduled_from_session_id is not null;
create index professional_sessions_created_at_idx on public.professional_sessions (created_at desc);
create index professional_sessions_status_idx on public.professional_sessions (status, created_at desc);

create function private.live_session_count(professional uuid) returns int
language sql stable security definer set search_path = '' as $$
  select count(*)::int from public.professional_sessions
  where professional_id = professional and status = 'active' and session_type not in ('offline_booking', 'scheduled')
$$;

create function private.session_limit(professional public.professional_profiles) returns int
language sql immutable set search_path = '' as $$
  select coalesce(nullif(professional.max_concurrent_sessions, 0), 3)
$$;

create function private.recount_sessions() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.professional_status as s (professional_id, current_session_count)
  select p.id, private.live_session_count(p.id) from public.professional_profiles p
  where p.id in (old.professional_id, new.professional_id)
  order by p.id
  on conflict (professional_id) do update set current_session_count = private.live_session_count(s.professional_id);
  return null;
end $$;

create trigger recount_started after insert on public.professional_sessions
  for each row when (new.status = 'active') execute function private.recount_sessions();

create trigger recount_changed after update on public.professional_sessions
  for each row when ((old.status, old.professional_id) is distinct from (new.status, new.professional_id)
    and 'active' in (old.status, new.status))
  execute function private.recount_sessions();

-- Moderators decide about professionals, and write to them. Other members' addresses are the admins' business.
create view public.member_addresses with (security_barrier) as
select id, full_name, email from public.users u
where (select private.is_admin()) or (select private.is_staff()) and (
  exists (select from public.professional_applications where user_id = u.id)
  or exists (select from public.professional_profiles where user_id = u.id));
comment on view public.member_addresses is
  'security_definer_view: its condition shows admins all, and moderators those of professionals.';
revoke all on public.member_addresses from anon, authenticated;
grant select on public.member_addresses to authenticated;

/* What the two sides learn of one another ------------------------------------------------------------------ */

create function private.has_session_with(professional uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.professional_sessions
    where professional_id = professional and user_id = (select auth.uid()))
$$;

-- Members meet professionals through `find_professionals`, and keep seeing those they have a session with.
create view public.session_professionals with (security_barrier) as
select id, user_id, full_name from public.professional_profiles
where user_id = (select auth.uid()) or (select private.is_staff()) or private.has_session_with(id);
comment on view public.session_professionals is
  'security_definer_view: its condition shows clients those they have a session with, '
  'professionals themselves, staff all.';
revoke all on public.session_professionals from anon, authenticated;
grant select on public.session_professionals to authenticated;

-- Whether the professional still has something to do with this session. A booking is over an hour after its end: who
-- comes late still finds the way.
create function private.is_to_attend(session public.professional_sessions) returns boolean
language sql stable security definer set search_path = '' as $$
  select case
      when session.status in ('pending_acceptance', 'active') then true
      when session.status in ('scheduled', 'confirmed') then coalesce(session.scheduled_date
        + make_interval(mins => coalesce(session.scheduled_duration_minutes, 0)) + interval '1 hour' > now(), false)
      else false
    end
    and exists (
      select from public.professional_profiles p join public.users client on client.id = session.user_id
      where p.id = session.professional_id and not private.is_suspended(p) and p.is_active
        and not private.is_restricted(p.user_id, 'all')
        and client.banned_at is null
        and not private.is_block_between(p.user_id, client.id)
    )
$$;
revoke execute on function private.is_to_attend from public, anon;
grant execute on function private.is_to_attend to authenticated, service_role;

-- The sessions that the table shows, with what the client told. To the professional that is empty once there is nothing
-- left to attend. Staff read the summary, and neither where the client lives nor their notes.
create view public.session_details with (security_barrier) as
select s.id, s.conversation_id, s.user_id, s.professional_id, s.role_id, s.session_type, s.status,
  s.professional_joined_at, s.professional_ended_at, s.escalation_level, s.ended_by, s.ended_reason, s.scheduled_date,
  s.scheduled_duration_minutes, s.location_type, s.booking_fee_amount, s.booking_fee_currency, s.created_at,
  coalesce(told.ai_summary,
    case when reader.is_professional is not true and (select private.is_staff()) then s.ai_summary end) as ai_summary,
  told.location_address, told.location_notes, told.booking_notes, told.reschedule_reason,
  others.time_zone as others_time_zone
from public.professional_sessions s
cross join lateral (
  select s.user_id = (select auth.uid()) as is_client,
    s.professional_id = (select private.my_professional_id()) as is_professional
) reader
left join lateral (
  select s.ai_summary, s.location_address, s.location_notes, s.booking_notes, s.reschedule_reason
  where reader.is_client or reader.is_professional and private.is_to_attend(s)
) told on true
-- The two may meet between time zones.
left join public.user_settings others on others.user_id = case
    when reader.is_client then (select user_id from public.professional_profiles where id = s.professional_id)
    when reader.is_professional then s.user_id
  end
  and s.scheduled_date is not null and private.is_to_attend(s)
where reader.is_client
  or (reader.is_professional and not (s.session_type = 'live_chat' and s.status in ('declined', 'cancelled')))
  or (select private.is_staff());
comment on view public.session_details is
  'security_definer_view: its condition shows members their own sessions, professionals theirs, staff all.';
revoke all on public.session_details from anon, authenticated;
grant select on public.session_details to authenticated;

-- How a notice to the other side names the client ('user') or the professional of a session; nobody across a block.
create function private.name_in_session(session public.professional_sessions, side text) returns text
language sql stable security definer set search_path = '' as $$
  select case
      when side = 'user' then private.name_for(p.user_id, session.user_id, 'A member')
      when private.is_block_between(p.user_id, session.user_id) then 'Your professional'
      else p.full_name
    end
  from public.professional_profiles p where p.id = session.professional_id
$$;
revoke execute on function private.name_in_session from public, anon, authenticated;

/* Who can be offered --------------------------------------------------------------------------------------- */

-- In service, and able to talk to this member. Says nothing of the present moment.
create function private.is_in_service(professional public.professional_profiles, client uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select professional.approval_status = 'approved' and professional.is_active
    and professional.user_id <> client
    and not private.is_block_between(professional.user_id, client)
    and not private.is_restricted(professional.user_id, 'messages')
$$;

-- Why a professional can't take one more live session now; null when they can.
create function private.why_not_accepting(professional uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case
    when p.id is null then 'Professional not found or inactive'
    when s.id is null then 'Professional status not found'
    when s.status_override and now_is.status not in ('online', 'busy') then 'Professional is not available (admin override)'
    when not s.status_override and now_is.status = 'offline' then 'Professional is offline'
    when not s.status_override and private.is_quiet_hour(p.quiet_hours_start, p.quiet_hours_end, p.quiet_hours_timezone)
      then 'Professional is in quiet hours'
    when private.live_session_count(p.id) >= private.session_limit(p) then 'Maximum concurrent sessions reached'
    when not s.status_override and not p.online_availability then 'Professional has disabled online availability'
  end
  from (values (1)) always
  left join public.professional_profiles p on p.id = professional and p.is_active
  left join public.professional_status s on s.professional_id = p.id
  left join lateral private.effective_status(p.user_id, s.status, s.status_override) now_is on true
$$;

-- The same for the caller. Whoever isn't in service for them counts as not found.
create function public.why_professional_cannot_accept(p_id uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case when exists (select from public.professional_profiles p
      where p.id = p_id and (p.user_id = (select auth.uid()) or private.is_in_service(p, (select auth.uid()))))
    then private.why_not_accepting(p_id) else 'Professional not found or inactive' end
$$;

-- The professionals for a member, best first. `online_only`: who could take a live session at this moment. Whether a
-- professional can be offered is asked only as far down the list as there are answers to give.
create function private.match_professionals(
  client uuid, wanted_role uuid default null, online_only boolean default false, excluded uuid default null,
  min_rating numeric default null, near text default null, max_count int default 5
) returns table (profile jsonb, role jsonb, status text, session_count int, match_score numeric, match_reasons text[])
language sql stable security definer set search_path = '' as $$
  with active as (
    select professional_id, count(*)::int as number from public.professional_sessions
    where status = 'active' and session_type not in ('offline_booking', 'scheduled')
    group by professional_id
  ),
  candidates as (
    select p, r, now_is.status, coalesce(active.number, 0) as session_count,
      private.session_limit(p) - coalesce(active.number, 0) as free,
      coalesce(near <> '' and position(lower(near) in lower(p.location)) > 0, false) as is_near
    from public.professional_profiles p
    join public.professional_roles r on r.id = p.role_id
    left join public.professional_status s on s.professional_id = p.id
    left join active on active.professional_id = p.id
    cross join lateral private.present_status(
      p, coalesce(s.status, 'offline'), coalesce(s.status_override, false)) now_is
    where p.approval_status = 'approved' and p.is_active
      and (wanted_role is null or p.role_id = wanted_role)
      and p.id is distinct from excluded
      and (coalesce(min_rating, 0) = 0 or p.rating_average >= min_rating)
      and (not online_only or (p.online_availability and now_is.status = 'online'
        and not private.is_quiet_hour(p.quiet_hours_start, p.quiet_hours_end, p.quiet_hours_timezone)))
  ),
  ranked as (
    select c.*, (c.p).created_at, (c.p).id,
      case c.status when 'online' then 50 when 'busy' then 20 else 0 end
        + 6 * (c.p).rating_average
        + case when (c.p).online_availability then 10 else 0 end
        + 5 * c.free
        + case when c.is_near then 15 else 0 end
        + least((c.p).review_count, 50) / 5.0 as match_score
    from candidates c
    where c.free > 0
    order by match_score desc, created_at, id
    -- Keeps the planner from asking the question below about everybody first.
    offset 0
  )
  select private.public_profile(c.p), to_jsonb(c.r), c.status, c.session_count, c.match_score,
    array_remove(array[
      case when c.status <> 'offline' then 'Currently ' || c.status end,
      case when (c.p).rating_average >= 4.5 then 'Highly rated' end,
      case when c.status in ('online', 'away') then 'Available now' end,
      case when (c.p).review_count > 20 then 'Experienced professional' end,
      case when c.is_near then 'Local availability' end
    ], null)
  from ranked c
  where private.is_in_service(c.p, client)
  order by c.match_score desc, c.created_at, c.id
  limit least(greatest(max_count, 0), 50)
$$;

create function public.find_professionals(
  p_role_id uuid default null, p_online_only boolean default false, p_excluded_id uuid default null,
  p_min_rating numeric default null, p_location text default null, p_limit int default 5
) returns table (profile jsonb, role jsonb, status text, session_count int, match_score numeric, match_reasons text[])
language sql stable security definer set search_path = '' as $$
  select * from private.match_professionals((select auth.uid()), p_role_id, p_online_only, p_excluded_id, p_min_rating,
    p_location, p_limit)
$$;

revoke execute on function public.why_professional_cannot_accept, public.find_professionals from public, anon;
grant execute on function public.why_professional_cannot_accept, public.find_professionals to authenticated;

/* Bookings ------------------------------------------------------------------------------------------------- */

-- A professional whom the caller asked for by name, also while they have no session free. No row: not to be booked.
create function public.get_bookable_professional(p_id uuid) returns table (profile jsonb, role jsonb)
language sql stable security definer set search_path = '' as $$
  select private.public_profile(p), to_jsonb(r)
  from public.professional_profiles p join public.professional_roles r on r.id = p.role_id
  where p.id = p_id and private.is_in_service(p, (select auth.uid()))
$$;

-- One client's open bookings with one professional don't overlap. `booking`: the one that is to stand at that time.
create function private.refuse_overlap(booking uuid, client uuid, professional uuid, starts timestamptz, minutes int)
returns void
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.professional_sessions
    where user_id = client and professional_id = professional and status in ('scheduled', 'confirmed') and id <> booking
      and (scheduled_date, make_interval(mins => coalesce(scheduled_duration_minutes, 0)))
        overlaps (starts, make_interval(mins => coalesce(minutes, 0)))
  ) then
    perform private.invalid('There is already a booking between the two of you at that time.');
  end if;
end $$;

-- Making and moving bookings alarms the other side. Cancelling does too, and can't happen more often than these.
create function private.refuse_restless_booking(other uuid) returns void
language sql security definer set search_path = '' as $$
  select private.refuse_if_too_often(other, 'booking', 10, interval '1 day',
    'You have made or moved many bookings with this person today. Please write to them, or try again tomorrow.')
$$;

-- The app makes the id, so that a booking whose answer got lost can be sent again. It belongs to the caller's conversation
-- `p_conversation_id`, or else to that with the professional.
create function public.book_professional(
  p_id uuid, p_professional_id uuid, p_role_id uuid, p_start timestamptz, p_minutes int, p_location_type text,
  p_address text default null, p_location_notes text default null, p_notes text default null,
  p_conversation_id uuid default null
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  professional public.professional_profiles;
  fee numeric;
  conversation uuid;
begin
  -- One booking of a member after the other, or two could take the same time.
  perform private.lock_members(me);
  if exists (select from public.professional_sessions where id = p_id and user_id = me) then return p_id; end if;
  perform private.refuse_unless_active('messages');
  -- Locked, so that nobody is booked while they are suspended or leave.
  select * into professional from public.professional_profiles where id = p_professional_id for share;
  if professional.user_id = me then perform private.refuse('You can''t book yourself.'); end if;
  if professional.id is null or not private.is_in_service(professional, me) then
    perform private.invalid('This professional can''t be booked right now.');
  end if;
  if not exists (select from public.professional_roles where id = p_role_id and is_active) then
    perform private.invalid('Please select a professional role');
  end if;
  if p_minutes is null or p_minutes not between 1 and 10080 then perform private.invalid('Please enter a valid duration'); end if;
  if p_location_type = 'in_person' and coalesce(btrim(p_address), '') = '' then
    perform private.invalid('Please enter an address for in-person sessions');
  end if;
  if p_start is null or p_start < now() or p_start > now() + interval '10 years' then
    perform private.invalid('Please select a future date and time');
  end if;
  if greatest(length(p_address), length(p_location_notes), length(p_notes)) > 5000 then
    perform private.invalid('This is too long. Please shorten it.');
  end if;

  perform private.refuse_overlap(p_id, me, professional.id, p_start, p_minutes);
  perform private.refuse_restless_booking(professional.user_id);

  select id into conversation from public.conversations
  where id = p_conversation_id and me in (lower_id, higher_id);
  if conversation is null then conversation := public.open_conversation(professional.user_id); end if;
  fee := nullif((professional.pricing_info ->> 'rate')::numeric, 0);
  insert into public.professional_sessions (id, conversation_id, user_id, professional_id, role_id, session_type, status,
    scheduled_date, scheduled_duration_minutes, location_type, location_address, location_notes, booking_notes,
    booking_fee_amount, booking_fee_currency, payment_status)
  values (p_id, conversation, me, professional.id, p_role_id, 'offline_booking', 'scheduled',
    p_start, p_minutes, p_location_type, case p_location_type when 'in_person' then p_address end,
    nullif(btrim(p_location_notes), ''), nullif(btrim(p_notes), ''),
    fee, case when fee is not null then coalesce(nullif(professional.pricing_info ->> 'currency', ''), 'USD') end,
    case when fee is not null then 'pending' end)
  on conflict (id) do nothing;
  if not found then perform private.invalid('Failed to create booking'); end if;
  perform private.notify(professional.user_id, 'booking', 'New Booking',
    private.name_of(me, 'A member') || ' has booked a session with you. Please confirm it.',
    jsonb_build_object('bookingId', p_id, 'isProfessional', true));
  return p_id;
end $$;

-- Which side of it the caller is on.
create function private.booking_side(booking public.professional_sessions) returns text
language sql stable security definer set search_path = '' as $$
  select case
    when booking.user_id = (select auth.uid()) then 'user'
    when booking.professional_id = private.my_professional_id() then 'professional'
  end
$$;

-- A booking of the caller's that can still change, locked.
create function private.open_booking(booking uuid) returns public.professional_sessions
language plpgsql security definer set search_path = '' as $$
declare
  found public.professional_sessions;
begin
  select * into found from public.professional_sessions
  where id = booking and session_type in ('offline_booking', 'scheduled') for update;
  if found.id is null or private.booking_side(found) is null then perform private.refuse('This booking is not yours.'); end if;
  if found.status in ('cancelled', 'completed') then
    perform private.invalid('This booking has already been ' || found.status || '.');
  end if;
  if found.scheduled_date is null or found.scheduled_date < now() then
    perform private.invalid('The time of this booking has passed.');
  end if;
  return found;
end $$;

-- Tells whoever didn't do it. `what` follows the name of the one who did.
create function private.tell_other_side(booking public.professional_sessions, title text, what text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  side text := private.booking_side(booking);
  message text := private.name_in_session(booking, side) || what;
begin
  if side = 'user' then
    perform private.notify((select user_id from public.professional_profiles where id = booking.professional_id),
      'booking', title, message, jsonb_build_object('bookingId', booking.id, 'isProfessional', true));
  else
    perform private.notify(booking.user_id, 'booking', title, message, jsonb_build_object('bookingId', booking.id));
  end if;
end $$;

-- `p_seen_start`: the time that the professional agrees to. The member may have moved the booking meanwhile.
create function public.confirm_booking(p_id uuid, p_seen_start timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
begin
  perform private.refuse_unless(private.booking_side(booking) = 'professional', 'Only the professional can confirm a booking.');
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(booking.user_id);
  if booking.scheduled_date <> p_seen_start then
    perform private.invalid('This booking has moved to another time. Please look at it again.');
  end if;
  if booking.status = 'confirmed' then return; end if;
  update public.professional_sessions set status = 'confirmed', updated_at = now() where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Confirmed', ' has confirmed your booking.');
end $$;

create function public.complete_booking(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
begin
  perform private.refuse_unless(private.booking_side(booking) = 'professional', 'Only the professional can complete a booking.');
  if booking.status <> 'confirmed' then perform private.invalid('Please confirm this booking first.'); end if;
  update public.professional_sessions set status = 'completed', professional_ended_at = now(), updated_at = now()
  where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Completed', ' has marked your booking as completed.');
end $$;

create function public.cancel_booking(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions := private.open_booking(p_id);
  side text := private.booking_side(booking);
begin
  update public.professional_sessions
  set status = 'cancelled', cancellation_reason = 'Cancelled by ' || side, cancellation_requested_by = side,
    cancellation_requested_at = now(), updated_at = now()
  where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Cancelled',
    case side when 'user' then ' has cancelled their booking with you.' else ' has cancelled your booking.' end);
end $$;

create function public.reschedule_booking(p_id uuid, p_start timestamptz, p_reason text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions;
  other uuid;
  reason text := nullif(btrim(p_reason), '');
begin
  perform private.lock_members((select user_id from public.professional_sessions booked
    where id = p_id and private.booking_side(booked) is not null));
  booking := private.open_booking(p_id);
  other := coalesce(nullif(booking.user_id, (select auth.uid())),
    (select user_id from public.professional_profiles where id = booking.professional_id));
  perform private.refuse_unless_active('messages');
  perform private.refuse_if_blocked(other);
  if p_start is null or p_start <= now() or p_start > now() + interval '10 years' then
    perform private.invalid('Please select a future date and time');
  end if;
  if length(reason) > 5000 then perform private.invalid('This is too long. Please shorten it.'); end if;
  perform private.refuse_overlap(booking.id, booking.user_id, booking.professional_id, p_start,
    booking.scheduled_duration_minutes);
  perform private.refuse_restless_booking(other);
  update public.professional_sessions
  set scheduled_date = p_start, reschedule_reason = reason, reschedule_requested_by = private.booking_side(booking),
    reschedule_requested_at = now(), updated_at = now()
  where id = booking.id;
  perform private.tell_other_side(booking, 'Booking Moved',
    ' has moved your booking to another time' || coalesce(': ' || left(reason, 500), '.'));
end $$;

revoke execute on function private.refuse_overlap, private.refuse_restless_booking from public, anon, authenticated;
revoke execute on function
  public.get_bookable_professional, public.book_professional, public.confirm_booking, public.complete_booking,
  public.cancel_booking, public.reschedule_booking
from public, anon;
grant execute on function
  public.get_bookable_professional, public.book_professional, public.confirm_booking, public.complete_booking,
  public.cancel_booking, public.reschedule_booking
to authenticated;

/* Reviews -------------------------------------------------------------------------------------------------- */

create table public.professional_reviews (
  id uuid primary key default gen_random_uuid(),
  session_id uuid references public.professional_sessions (id) on delete set null,
  professional_id uuid not null references public.professional_profiles (id) on delete cascade,
  user_id uuid references public.users (id) on delete set null,
  rating int not null check (rating between 1 and 5),
  review_text text check (length(review_text) <= 1000),
  is_anonymous boolean not null default false,
  moderation_status text not null default 'pending'
    check (moderation_status in ('pending', 'approved', 'rejected', 'flagged')),
  moderated_by uuid references public.users (id) on delete set null,
  moderated_at timestamptz,
  moderation_reason text check (length(moderation_reason) <= 500),
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (session_id, user_id)
);
alter publication supabase_realtime add table public.professional_reviews;
alter table public.professional_reviews enable row level security;
revoke all on public.professional_reviews from anon, authenticated;
grant select, insert (session_id, professional_id, user_id, rating, review_text, is_anonymous)
on public.professional_reviews to authenticated;

create policy "ended sessions hear nothing" on public.professional_reviews as restrictive to authenticated
  using ((select private.is_session_open()));

-- The reviewed professional never reads this table, staff or not: it would give away who wrote anonymously.
create policy "members read the reviews they wrote, staff all but those of themselves" on public.professional_reviews
  for select to authenticated
  using (
    user_id = (select auth.uid())
    or ((select private.is_staff()) and professional_id is distinct from (select private.my_professional_id()))
  );

create function private.may_review(session uuid, professional uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.professional_sessions
    where id = session and professional_id = professional and user_id = (select auth.uid())
      and status in ('ended', 'completed'))
$$;

create policy "members review their ended sessions" on public.professional_reviews for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_review(session_id, professional_id)
    and not private.is_restricted((select auth.uid()), 'comments'));

create index professional_reviews_professional_id_idx on public.professional_reviews (professional_id, created_at desc);
create index professional_reviews_user_id_idx on public.professional_reviews (user_id);
create index professional_reviews_moderated_by_idx on public.professional_reviews (moderated_by);
create index professional_reviews_created_at_idx on public.professional_reviews (created_at desc);
create index professional_reviews_status_idx on public.professional_reviews (moderation_status, created_at desc);

create function private.keep_ratings() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  reviewed uuid := coalesce(new.professional_id, old.professional_id);
begin
  -- Two reviews approved at once are counted one after the other.
  perform from public.professional_profiles where id = reviewed for no key update;
  update public.professional_profiles
  set (rating_average, rating_count, review_count) = (
    select coalesce(round(avg(rating), 4), 0), count(*), count(nullif(review_text, ''))
    from public.professional_reviews where professional_id = reviewed and moderation_status = 'approved'
  )
  where id = reviewed;
  return null;
end $$;

create trigger keep_ratings after insert or delete or update of rating, review_text, moderation_status
  on public.professional_reviews for each row execute function private.keep_ratings();

-- Approved reviews of the caller. An anonymous one brings its stars and text and nothing else; among the others its
-- place would tell its date, so these stand after them, in no order of time.
create function public.received_reviews()
returns table (
  id uuid, rating int, review_text text, is_anonymous boolean,
  reviewer_name text, reviewer_picture text, session_date timestamptz
)
language sql stable security definer set search_path = '' as $$
  select r.id, r.rating, r.review_text, r.is_anonymous, u.full_name, u.profile_picture, s.created_at
  from public.professional_reviews r
  left join public.users u on u.id = r.user_id and not r.is_anonymous
  left join public.professional_sessions s on s.id = r.session_id and not r.is_anonymous
  where r.professional_id = private.my_professional_id() and r.moderation_status = 'approved'
  order by r.is_anonymous, case when not r.is_anonymous then r.created_at end desc, r.id
$$;

create function public.moderate_professional_review(p_id uuid, p_status text, p_reason text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  review public.professional_reviews;
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can moderate reviews.');
  if p_status is null or p_status not in ('approved', 'rejected', 'flagged') then
    perform private.invalid('A review is approved, rejected or flagged.');
  end if;
  select * into review from public.professional_reviews where id = p_id for update;
  perform private.refuse_unless(review.professional_id is distinct from private.my_professional_id()
    and review.user_id is distinct from (select auth.uid()), 'You can''t moderate reviews of yourself or by yourself.');
  if review.id is null then perform private.invalid('This review is no longer there.'); end if;
  if review.moderation_status <> 'pending' then
    perform private.invalid('This review has already been ' || review.moderation_status || '.');
  end if;
  update public.professional_reviews
  set moderation_status = p_status, moderated_by = (select auth.uid()), moderated_at = now(),
    moderation_reason = coalesce(nullif(btrim(p_reason), ''), moderation_reason), updated_at = now()
  where id = review.id;
end $$;

revoke execute on function public.received_reviews, public.moderate_professional_review from public, anon;
grant execute on function public.received_reviews, public.moderate_professional_review to authenticated;

/* Escalation ----------------------------------------------------------------------------------------------- */

-- How a request for live help moves on that nobody takes.
create table public.escalation_rules (
  id uuid primary key default gen_random_uuid(),
  name text check (length(name) <= 200),
  description text check (length(description) <= 5000),
  -- Null for every role.
  role_id uuid references public.professional_roles (id) on delete restrict,
  trigger_type text check (trigger_type in ('timeout', 'user_request', 'ai_detection', 'manual')),
  timeout_seconds int,
  max_escalation_attempts int,
  escalation_strategy text check (escalation_strategy in ('sequential', 'broadcast', 'round_robin')),
  fallback_rules jsonb check (length(fallback_rules::text) <= 10000),
  require_user_confirmation boolean,
  is_active boolean,
  -- Lower numbers first.
  priority int,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- Older names of name, trigger_type, max_escalation_attempts and is_active, for rules that were brought along.
  rule_name text check (length(rule_name) <= 200),
  rule_type text check (length(rule_type) <= 100),
  max_attempts int,
  enabled boolean
);
alter table public.escalation_rules enable row level security;
revoke all on public.escalation_rules from anon, authenticated;
grant select, insert, update, delete on public.escalation_rules to authenticated;

create policy "admins read the rules" on public.escalation_rules for select to authenticated
  using ((select private.is_admin()));

create policy "admins add rules" on public.escalation_rules for insert to authenticated
  with check ((select private.is_admin()));

create policy "admins change rules" on public.escalation_rules for update to authenticated
  using ((select private.is_admin()));

create policy "admins delete rules" on public.escalation_rules for delete to authenticated
  using ((select private.is_admin()));

create index escalation_rules_role_id_idx on public.escalation_rules (role_id);
create index escalation_rules_priority_idx on public.escalation_rules (priority, created_at desc);

create trigger refuse_unless_admin before insert or update or delete on public.escalation_rules
  for each statement execute function private.refuse_unless_admin();

-- One row for each time that such a rule moves a session to another professional, or has the member asked about it.
create table public.escalation_events (
  id uuid primary key default gen_random_uuid(),
  session_id uuid not null references public.professional_sessions (id) on delete cascade,
  rule_id uuid references public.escalation_rules (id) on delete set null,
  from_professional_id uuid references public.professional_profiles (id) on delete set null,
  to_professional_id uuid references public.professional_profiles (id) on delete set null,
  escalation_level int not null,
  reason text,
  user_notified boolean not null default false,
  user_confirmed boolean,
  -- Null while the member hasn't answered.
  result text check (result in ('accepted', 'declined')),
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
alter table public.escalation_events enable row level security;
revoke all on public.escalation_events from anon, authenticated;
grant select on public.escalation_events to authenticated;

-- The app asks the member about those that wait for an answer.
create policy "members read those of their sessions, admins all" on public.escalation_events for select to authenticated
  using (
    (select private.is_admin())
    or exists (select from public.professional_sessions s where s.id = session_id and s.user_id = (select auth.uid()))
  );

create index escalation_events_session_id_idx on public.escalation_events (session_id);
create index escalation_events_rule_id_idx on public.escalation_events (rule_id);
create index escalation_events_from_professional_id_idx on public.escalation_events (from_professional_id);
create index escalation_events_to_professional_id_idx on public.escalation_events (to_professional_id);
create index escalation_events_created_at_idx on public.escalation_events (created_at);

/* Figures -------------------------------------------------------------------------------------------------- */

-- Only sessions and escalations follow `p_since`; null for all time.
create function public.professional_figures(p_since timestamptz default null)
returns table (
  total_sessions bigint, active_sessions bigint, completed_sessions bigint, average_minutes numeric,
  total_professionals bigint, active_professionals bigint, total_escalations bigint,
  average_rating numeric, total_reviews bigint
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_admin(), 'Only admins can see these figures.');
  return query
  select s.total, s.active, s.ended, s.minutes, p.approved, st.active, e.total, r.average, r.total
  from (
    select count(*) filter (where p_since is null or created_at >= p_since) as total,
      count(*) filter (where status = 'active') as active,
      -- Live help ends, a booking is completed.
      count(*) filter (where status in ('ended', 'completed')) as ended,
      coalesce(round(avg(extract(epoch from professional_ended_at - professional_joined_at) / 60)
        filter (where status = 'ended' and professional_ended_at > professional_joined_at)), 0) as minutes
    from public.professional_sessions
  ) s,
  (select count(*) as approved from public.professional_profiles where approval_status = 'approved') p,
  (select count(*) as active from public.professional_status where status in ('online', 'busy')) st,
  (select count(*) as total from public.escalation_events where p_since is null or created_at >= p_since) e,
  (select coalesce(round(avg(rating), 1), 0) as average, count(*) as total
    from public.professional_reviews where moderation_status = 'approved') r;
end $$;
revoke execute on function public.professional_figures from public, anon;
grant execute on function public.professional_figures to authenticated;

/* Who leaves ----------------------------------------------------------------------------------------------- */

-- Bookings ahead are off when one side goes, and live sessions end. The other side is told and keeps the entry.
create function private.close_sessions(side text, who uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  booking public.professional_sessions;
begin
  for booking in
    update public.professional_sessions
    set status = 'cancelled', cancellation_reason = 'Cancelled by ' || side, cancellation_requested_by = side,
      cancellation_requested_at = now(), updated_at = now()
    where case side when 'user' then user_id else professional_id end = who
      and status in ('scheduled', 'confirmed') and scheduled_date >= now()
    returning *
  loop
    if side = 'user' then
      perform private.notify((select user_id from public.professional_profiles where id = booking.professional_id),
        'booking', 'Booking Cancelled',
        private.name_in_session(booking, side) || ' has left Tethervow. Their booking with you is cancelled.',
        jsonb_build_object('bookingId', booking.id, 'isProfessional', true));
    else
      perform private.notify(booking.user_id, 'booking', 'Booking Cancelled',
        private.name_in_session(booking, side) || ' no longer works on Tethervow. Your booking is cancelled.',
        jsonb_build_object('bookingId', booking.id));
    end if;
  end loop;

  update public.professional_sessions
  set status = case status when 'active' then 'ended' else 'cancelled' end, ended_by = 'system',
    ended_reason = 'One side has left', professional_ended_at = case status when 'active' then now() end, updated_at = now()
  where case side when 'user' then user_id else professional_id end = who and status in ('pending_acceptance', 'active');
end $$;
revoke execute on function private.close_sessions from public, anon, authenticated;

-- Who waits for this professional or talks with them was handed over before, by live help's trigger `a_hand_over`.
create function private.close_practice() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.close_sessions('professional', old.id);
  return old;
end $$;

create trigger close_practice before delete on public.professional_profiles
  for each row execute function private.close_practice();

-- What a member wrote into their sessions goes with them, and so do reviews in their name. Anonymous ones stay: they
-- would give their author away by leaving at the same moment.
create function private.leave_sessions() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Now, while it is still known who blocked whom.
  delete from public.professional_profiles where user_id = old.id;
  perform private.close_sessions('user', old.id);
  update public.professional_sessions
  set ai_summary = null, location_address = null, location_notes = null, booking_notes = null,
    reschedule_reason = case reschedule_requested_by when 'professional' then reschedule_reason end
  where user_id = old.id;
  delete from public.professional_reviews where user_id = old.id and not is_anonymous;
  return old;
end $$;

create trigger leave_sessions before delete on public.users
  for each row execute function private.leave_sessions();
