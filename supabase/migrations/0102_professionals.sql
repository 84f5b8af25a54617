-- Professionals: the roles that staff define, members' applications, the profiles that come of them, and who can be
-- offered to a member right now.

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
create index professional_roles_display_order_idx on public.professional_roles (display_order);
create index professional_roles_created_by_idx on public.professional_roles (created_by);
create trigger refuse_unless_admin before insert or update or delete on public.professional_roles
  for each statement execute function private.refuse_unless_admin();

alter table public.professional_roles enable row level security;
revoke all on public.professional_roles from anon, authenticated;
grant select, insert, delete on public.professional_roles to authenticated;
grant update (name, category, description, requires_credentials, requires_verification, eligible_for_live_chat,
  approval_required, disclaimer_text, is_active, display_order, updated_at) on public.professional_roles to authenticated;
create policy "members read the roles" on public.professional_roles for select to authenticated using (true);
create policy "admins add roles in their own name" on public.professional_roles for insert to authenticated
  with check ((select private.is_admin()) and created_by = (select auth.uid()));
create policy "admins change roles" on public.professional_roles for update to authenticated
  using ((select private.is_admin()));
create policy "admins delete roles" on public.professional_roles for delete to authenticated
  using ((select private.is_admin()));

insert into public.professional_roles
  (name, category, description, requires_credentials, disclaimer_text, ai_matching_rules, display_order)
values
  ('Counselor', 'Mental Health', 'Listens and helps with stress, anxiety, grief and hard decisions.', true,
    'Counseling here does not replace medical treatment. If you are in danger, please call your local emergency services.',
    '{"keywords": ["counselor", "depressed", "anxious", "panic", "overwhelmed", "grief"]}', 0),
  ('Relationship Therapist', 'Relationship Therapy', 'Works with couples and individuals on trust, conflict and closeness.', true,
    'Therapy here does not replace medical treatment. If you are in danger, please call your local emergency services.',
    '{"keywords": ["couples therapy", "marriage", "cheating", "affair", "breakup", "divorce", "trust issues"]}', 1),
  ('Life Coach', 'Coaching', 'Helps you find your goals and keep at them.', false, null,
    '{"keywords": ["life coach", "motivation", "my goals", "habits"]}', 2),
  ('Legal Adviser', 'Legal', 'Explains family law: marriage, separation, custody and contracts.', true,
    'General information only. It does not make the adviser your lawyer.',
    '{"keywords": ["lawyer", "attorney", "custody", "prenup", "lawsuit"]}', 3),
  ('Career Mentor', 'Business & Career', 'Shares experience with work, career changes and starting a business.', false, null,
    '{"keywords": ["career", "startup", "my boss", "job interview"]}', 4);

/* Profiles ------------------------------------------------------------------------------------------------- */

-- Written by the procedures below only. An approved one makes its member a professional.
create table public.professional_profiles (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null unique constraint professional_profiles_user_id_fkey
    references public.users (id) on delete cascade,
  role_id uuid not null constraint professional_profiles_role_id_fkey
    references public.professional_roles (id) on delete restrict,
  full_name text not null,
  bio text,
  credentials text[] not null default '{}',
  credential_documents jsonb not null default '[]',
  location text,
  location_coordinates jsonb,
  online_availability boolean not null default true,
  in_person_availability boolean not null default false,
  service_areas text[] not null default '{}',
  -- `currency`, `rate` and `unit`. Without it the professional charges nothing.
  pricing_info jsonb,
  languages text[] not null default '{en}',
  -- Kept from approved reviews: all of them, and those with a text.
  rating_average numeric not null default 0,
  rating_count int not null default 0,
  review_count int not null default 0,
  approval_status text not null default 'pending' check (approval_status in ('pending', 'approved', 'suspended')),
  rejection_reason text,
  approved_by uuid references public.users (id) on delete set null,
  approved_at timestamptz,
  public_profile_url text,
  max_concurrent_sessions int default 3 check (max_concurrent_sessions between 0 and 10),
  quiet_hours_start text,
  quiet_hours_end text,
  quiet_hours_timezone text default 'UTC',
  is_active boolean not null default true,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index professional_profiles_role_id_idx on public.professional_profiles (role_id) where approval_status = 'approved';
create index professional_profiles_approved_by_idx on public.professional_profiles (approved_by);
create index professional_profiles_created_at_idx on public.professional_profiles (created_at desc);

create function private.my_professional_id() returns uuid
language sql stable security definer set search_path = '' as $$
  select id from public.professional_profiles where user_id = (select auth.uid())
$$;

/* Applications --------------------------------------------------------------------------------------------- */

create table public.professional_applications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null constraint professional_applications_user_id_fkey
    references public.users (id) on delete cascade,
  role_id uuid not null constraint professional_applications_role_id_fkey
    references public.professional_roles (id) on delete restrict,
  -- `bio`, `location`, `credentials` and `credentialDocuments`.
  application_data jsonb not null,
  status text not null default 'pending' check (status in ('pending', 'under_review', 'approved', 'rejected')),
  reviewed_by uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  review_notes text,
  rejection_reason text,
  created_at timestamptz not null default now()
);
create unique index professional_applications_open_key on public.professional_applications (user_id)
  where status in ('pending', 'under_review');
create index professional_applications_user_id_idx on public.professional_applications (user_id);
create index professional_applications_role_id_idx on public.professional_applications (role_id);
create index professional_applications_reviewed_by_idx on public.professional_applications (reviewed_by);
create index professional_applications_created_at_idx on public.professional_applications (created_at desc);

alter table public.professional_applications enable row level security;
revoke all on public.professional_applications from anon, authenticated;
grant select on public.professional_applications to authenticated;
create policy "members read their own applications, staff all" on public.professional_applications
  for select to authenticated using (user_id = (select auth.uid()) or (select private.is_staff()));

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

/* Availability --------------------------------------------------------------------------------------------- */

create table public.professional_status (
  id uuid primary key default gen_random_uuid(),
  professional_id uuid not null unique references public.professional_profiles (id) on delete cascade,
  -- What the professional prefers, or what staff set while they override it.
  status text not null default 'offline' check (status in ('online', 'busy', 'away', 'offline')),
  -- Active live sessions, counted anew whenever one changes.
  current_session_count int not null default 0,
  last_seen_at timestamptz,
  status_override boolean not null default false,
  status_override_by uuid references public.users (id) on delete set null,
  status_override_until timestamptz,
  updated_at timestamptz not null default now()
);
create index professional_status_status_override_by_idx on public.professional_status (status_override_by);

alter table public.professional_status enable row level security;
revoke all on public.professional_status from anon, authenticated;
grant select on public.professional_status to authenticated;
create policy "professionals read their own status, staff all" on public.professional_status for select to authenticated
  using (professional_id = (select private.my_professional_id()) or (select private.is_staff()));

-- Half-open, by whole minutes, and past midnight when the end is earlier. What can't be read is never quiet.
create function private.is_quiet_hour(starts text, ends text, zone text, moment timestamptz default now()) returns boolean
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

-- What a preference comes to right now. "online" and "away" follow the member's presence in the app; "busy", "offline"
-- and what staff set hold as they are.
create function private.effective_status(member uuid, preference text, is_overridden boolean)
returns table (status text, is_automatic boolean, source text)
language sql stable security definer set search_path = '' as $$
  select
    case
      when not follows then preference
      when s.status_type = 'busy' then 'busy'
      when idle.minutes <= 5 then 'online'
      when idle.minutes <= 15 or preference = 'away' then 'away'
      else 'offline'
    end,
    follows and s.status_type <> 'busy',
    case when is_overridden then 'admin_override'
      when follows and s.status_type <> 'busy' then 'automatic'
      else 'manual_override' end
  from (values (1)) always
  left join public.user_status s on s.user_id = member
  cross join lateral (select coalesce(floor(extract(epoch from now() - s.last_active_at) / 60), 'infinity') as minutes) idle
  cross join lateral (
    select not is_overridden and preference not in ('busy', 'offline') and s.user_id is not null as follows
  ) rule
$$;

/* Sessions ------------------------------------------------------------------------------------------------- */

-- Live help and bookings. Both are written by procedures only. What one side keeps outlives the other's account.
create table public.professional_sessions (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid references public.conversations (id) on delete set null,
  user_id uuid constraint professional_sessions_user_id_fkey references public.users (id) on delete set null,
  professional_id uuid constraint professional_sessions_professional_id_fkey
    references public.professional_profiles (id) on delete set null,
  role_id uuid references public.professional_roles (id) on delete restrict,
  session_type text not null check (session_type in ('live_chat', 'offline_booking', 'scheduled', 'escalated')),
  status text not null check (status in (
    'pending_acceptance', 'active', 'declined', 'ended', 'cancelled', 'scheduled', 'confirmed', 'completed')),
  ai_summary text check (length(ai_summary) <= 10000),
  user_consent_given boolean not null default false,
  consent_given_at timestamptz,
  professional_joined_at timestamptz,
  professional_ended_at timestamptz,
  escalation_level int not null default 0,
  escalation_reason text,
  ai_observer_mode boolean not null default false,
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
  reschedule_reason text,
  reschedule_requested_by text check (reschedule_requested_by in ('user', 'professional')),
  reschedule_requested_at timestamptz,
  cancellation_reason text,
  cancellation_requested_by text check (cancellation_requested_by in ('user', 'professional')),
  cancellation_requested_at timestamptz,
  rescheduled_from_session_id uuid references public.professional_sessions (id) on delete set null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create unique index professional_sessions_current_key on public.professional_sessions (conversation_id)
  where status in ('pending_acceptance', 'active');
create index professional_sessions_conversation_id_idx on public.professional_sessions (conversation_id, created_at desc);
create index professional_sessions_user_id_idx on public.professional_sessions (user_id, scheduled_date);
create index professional_sessions_professional_id_idx on public.professional_sessions (professional_id, status);
create index professional_sessions_role_id_idx on public.professional_sessions (role_id);
create index professional_sessions_rescheduled_from_idx on public.professional_sessions (rescheduled_from_session_id)
  where rescheduled_from_session_id is not null;
create index professional_sessions_created_at_idx on public.professional_sessions (created_at desc);
create index professional_sessions_status_idx on public.professional_sessions (status, created_at desc);
alter publication supabase_realtime add table public.professional_sessions;

alter table public.professional_sessions enable row level security;
revoke all on public.professional_sessions from anon, authenticated;
grant select on public.professional_sessions to authenticated;
create policy "both sides read their sessions, staff all" on public.professional_sessions for select to authenticated
  using (
    user_id = (select auth.uid())
    or professional_id = (select private.my_professional_id())
    or (select private.is_staff())
  );

-- Members meet professionals through `find_professionals`, and keep seeing those they have a session with.
create function private.has_session_with(professional uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.professional_sessions
    where professional_id = professional and user_id = (select auth.uid()))
$$;

alter table public.professional_profiles enable row level security;
revoke all on public.professional_profiles from anon, authenticated;
grant select on public.professional_profiles to authenticated;
create policy "professionals read their own profile, clients theirs, staff all" on public.professional_profiles
  for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()) or private.has_session_with(id));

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

-- What members learn about a professional.
create function private.public_profile(professional public.professional_profiles) returns jsonb
language sql stable set search_path = '' as $$
  select to_jsonb(professional) - array['credential_documents', 'approved_by', 'approved_at', 'rejection_reason',
    'quiet_hours_start', 'quiet_hours_end', 'quiet_hours_timezone']
$$;

-- The professionals for a member, best first. `online_only`: who could take a live session at this moment.
create function private.match_professionals(
  client uuid, wanted_role uuid default null, online_only boolean default false, excluded uuid default null,
  min_rating numeric default null, near text default null, max_count int default 5
) returns table (profile jsonb, role jsonb, status text, session_count int, match_score numeric, match_reasons text[])
language sql stable security definer set search_path = '' as $$
  with candidates as (
    select p, r, now_is.status, sessions.number as session_count, private.session_limit(p) - sessions.number as free,
      coalesce(near <> '' and position(lower(near) in lower(p.location)) > 0, false) as is_near
    from public.professional_profiles p
    join public.professional_roles r on r.id = p.role_id
    left join public.professional_status s on s.professional_id = p.id
    cross join lateral private.effective_status(
      p.user_id, coalesce(s.status, 'offline'), coalesce(s.status_override, false)) now_is
    cross join lateral (select private.live_session_count(p.id) as number) sessions
    where p.approval_status = 'approved' and p.is_active
      and (wanted_role is null or p.role_id = wanted_role)
      and p.id is distinct from excluded
      and (coalesce(min_rating, 0) = 0 or p.rating_average >= min_rating)
      and private.is_in_service(p, client)
      and (not online_only or (p.online_availability and now_is.status = 'online'
        and not private.is_quiet_hour(p.quiet_hours_start, p.quiet_hours_end, p.quiet_hours_timezone)))
  )
  select private.public_profile(c.p), to_jsonb(c.r), c.status, c.session_count,
    case c.status when 'online' then 50 when 'busy' then 20 else 0 end
      + 6 * (c.p).rating_average
      + case when (c.p).online_availability then 10 else 0 end
      + 5 * c.free
      + case when c.is_near then 15 else 0 end
      + least((c.p).review_count, 50) / 5.0 as match_score,
    array_remove(array[
      case when c.status <> 'offline' then 'Currently ' || c.status end,
      case when (c.p).rating_average >= 4.5 then 'Highly rated' end,
      case when c.status in ('online', 'away') then 'Available now' end,
      case when (c.p).review_count > 20 then 'Experienced professional' end,
      case when c.is_near then 'Local availability' end
    ], null)
  from candidates c
  where c.free > 0
  order by match_score desc, (c.p).created_at, (c.p).id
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
revoke execute on function public.find_professionals from public, anon;

/* Reviews -------------------------------------------------------------------------------------------------- */

create table public.professional_reviews (
  id uuid primary key default gen_random_uuid(),
  session_id uuid constraint professional_reviews_session_id_fkey
    references public.professional_sessions (id) on delete set null,
  professional_id uuid not null constraint professional_reviews_professional_id_fkey
    references public.professional_profiles (id) on delete cascade,
  user_id uuid constraint professional_reviews_user_id_fkey references public.users (id) on delete set null,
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
create index professional_reviews_professional_id_idx on public.professional_reviews (professional_id, created_at desc);
create index professional_reviews_user_id_idx on public.professional_reviews (user_id);
create index professional_reviews_moderated_by_idx on public.professional_reviews (moderated_by);
create index professional_reviews_created_at_idx on public.professional_reviews (created_at desc);
create index professional_reviews_status_idx on public.professional_reviews (moderation_status, created_at desc);
alter publication supabase_realtime add table public.professional_reviews;

create function private.may_review(session uuid, professional uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.professional_sessions
    where id = session and professional_id = professional and user_id = (select auth.uid())
      and status in ('ended', 'completed'))
$$;

-- The reviewed professional never reads this table, staff or not: it would give away who wrote anonymously.
alter table public.professional_reviews enable row level security;
revoke all on public.professional_reviews from anon, authenticated;
grant select, insert (session_id, professional_id, user_id, rating, review_text, is_anonymous)
  on public.professional_reviews to authenticated;
create policy "members read the reviews they wrote, staff all but those of themselves" on public.professional_reviews
  for select to authenticated
  using (
    user_id = (select auth.uid())
    or ((select private.is_staff()) and professional_id is distinct from (select private.my_professional_id()))
  );
create policy "members review their ended sessions" on public.professional_reviews for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_review(session_id, professional_id)
    and not private.is_restricted((select auth.uid()), 'comments'));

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
revoke execute on function public.received_reviews from public, anon;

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

/* Escalation ----------------------------------------------------------------------------------------------- */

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
create index escalation_rules_role_id_idx on public.escalation_rules (role_id);
create index escalation_rules_priority_idx on public.escalation_rules (priority, created_at desc);
create trigger refuse_unless_admin before insert or update or delete on public.escalation_rules
  for each statement execute function private.refuse_unless_admin();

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

-- One row for each hand-over of a session to another professional.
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
  result text check (result in ('accepted', 'declined')),
  created_at timestamptz not null default now(),
  updated_at timestamptz
);
create index escalation_events_session_id_idx on public.escalation_events (session_id);
create index escalation_events_rule_id_idx on public.escalation_events (rule_id);
create index escalation_events_from_professional_id_idx on public.escalation_events (from_professional_id);
create index escalation_events_to_professional_id_idx on public.escalation_events (to_professional_id);
create index escalation_events_created_at_idx on public.escalation_events (created_at);

alter table public.escalation_events enable row level security;
revoke all on public.escalation_events from anon, authenticated;
grant select on public.escalation_events to authenticated;
create policy "admins read escalations" on public.escalation_events for select to authenticated
  using ((select private.is_admin()));
