-- Who is here. A member's app writes that it is there every half minute; whoever stops writing fades away.

-- The clocks of devices are not to be trusted with this.
create function private.stamp_presence() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    new.last_active_at := now();
    new.updated_at := now();
  end if;
  return new;
end $$;

create trigger stamp before insert or update on public.user_status
  for each row execute function private.stamp_presence();

-- Called every half minute. Whoever is busy stays busy.
create function public.stay_online() returns text
language sql set search_path = '' as $$
  insert into public.user_status (user_id, status_type) values ((select auth.uid()), 'online')
  on conflict (user_id) do update
  set status_type = case user_status.status_type when 'busy' then 'busy' else 'online' end
  returning status_type
$$;
revoke execute on function public.stay_online from public, anon;

-- The presence of members as it is shown to the caller; those who show nothing are left out. The last visit is empty
-- where it is not shown.
create function public.presence_of(member_ids uuid[])
returns table (
  user_id uuid, status_type text, custom_status_text text, last_active_at timestamptz,
  status_visibility text, last_seen_visibility text, updated_at timestamptz
)
language sql stable security definer set search_path = '' as $$
  select s.user_id,
    case
      when s.user_id = private.assistant_id() then 'online'
      when s.status_type = 'online' and quiet.minutes >= 15 then 'offline'
      when s.status_type = 'online' and quiet.minutes >= 6 then 'away'
      when s.status_type = 'away' and quiet.minutes >= 21 then 'offline'
      else s.status_type
    end,
    s.custom_status_text,
    case when seen.is_shown then s.last_active_at end,
    s.status_visibility,
    s.last_seen_visibility,
    case when seen.is_shown then s.updated_at end
  from public.user_status s
  cross join lateral (select coalesce(
    floor(extract(epoch from now() - s.last_active_at) / 60), 'infinity'
  ) as minutes) quiet
  cross join lateral (select private.is_shown(s.last_seen_visibility, s.user_id) as is_shown) seen
  where s.user_id = any (member_ids) and private.is_shown(s.status_visibility, s.user_id)
$$;
revoke execute on function public.presence_of from public, anon;
