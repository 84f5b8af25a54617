-- Whoever was registered reads their own name in it, not what the other typed.
create or replace function private.relationship_as_seen(member uuid, viewer uuid)
returns table (
  id uuid, user_id uuid, partner_user_id uuid, partner_name text, type text, status text,
  start_date timestamptz, verified_date timestamptz
)
language plpgsql stable set search_path = '' as $$
#variable_conflict use_column
declare
  shown public.relationships;
  confirmed boolean;
  partners_name text;
begin
  select r.* into shown from public.relationships r
  where r.user_id = relationship_as_seen.member and r.status <> 'ended'
  order by private.is_confirmed(r) desc, r.status desc, r.created_at limit 1;
  confirmed := coalesce(private.is_confirmed(shown), false);

  if viewer = member or viewer = shown.partner_user_id then
    if shown.id is null then return; end if;
  elsif not private.shows_relationship(member, viewer)
    or confirmed and not private.shows_couple(shown, viewer) then
    return query select null::uuid, member, null::uuid, null::text, null::text, 'private',
      null::timestamptz, null::timestamptz;
    return;
  elsif shown.id is null then
    return;
  elsif not confirmed then
    return query select null::uuid, member, null::uuid, null::text, null::text, 'pending',
      null::timestamptz, null::timestamptz;
    return;
  end if;

  select full_name into partners_name from public.users where id = shown.partner_user_id
    and (confirmed or id = viewer);
  return query select shown.id, shown.user_id, shown.partner_user_id, coalesce(partners_name, shown.partner_name),
    shown.type, shown.status, shown.start_date, shown.verified_date;
end $$;

-- Nobody is kept from themselves.
delete from public.blocked_users where blocker_id = blocked_id;
alter table public.blocked_users add check (blocker_id <> blocked_id);
