-- Asks whether a professional can be offered only as far down the list as there are answers to give.
create or replace function private.match_professionals(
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
    cross join lateral private.effective_status(
      p.user_id, coalesce(s.status, 'offline'), coalesce(s.status_override, false)) now_is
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

-- A changed profile waits for staff like a new one, and like a new one it carries the name of the account.
create or replace function public.resubmit_professional_profile(p_role_id uuid, p_details jsonb) returns void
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
    updated_at = clock_timestamp()
  where id = own.id;
end $$;

-- Always one answer. The planner would expect a thousand for each professional, and prepare for that.
alter function private.effective_status rows 1;
