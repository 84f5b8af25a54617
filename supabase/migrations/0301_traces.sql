-- Whoever leaves takes along what the application wrote about them to others: notices with their name, the name on an
-- ended relationship, and what a log says of them.

-- Notices that name somebody besides the one who gets them, and whom. Not a column of `notifications`: the recipient
-- of an anonymous one must not learn the sender.
create table private.notice_senders (
  notification_id uuid not null references public.notifications (id) on delete cascade,
  sender_id uuid not null references public.users (id) on delete cascade,
  primary key (notification_id, sender_id)
);
create index notice_senders_sender_id_idx on private.notice_senders (sender_id);
revoke all on private.notice_senders from public, anon, authenticated;
grant select, insert, update, delete on private.notice_senders to service_role;

create function private.people_named_in(data jsonb) returns uuid[]
language sql immutable set search_path = '' as $$
  select coalesce(array_agg(distinct value::uuid), '{}') from jsonb_each_text(
    case jsonb_typeof(data) when 'object' then data else '{}' end)
  where value ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$'
$$;

create function private.note_senders() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.notice_senders (notification_id, sender_id)
  select new.id, id from public.users
  where id <> new.user_id and (id = any (private.people_named_in(new.data))
    or id = (select auth.uid()) and full_name <> '' and strpos(concat_ws(' ', new.title, new.message), full_name) > 0)
  on conflict do nothing;
  return null;
end $$;
create trigger note_senders after insert on public.notifications
  for each row execute function private.note_senders();

insert into private.notice_senders (notification_id, sender_id)
select n.id, u.id from public.notifications n join public.users u on u.id = any (private.people_named_in(n.data))
where u.id <> n.user_id;

create index activity_logs_resource_id_idx on public.activity_logs (resource_id);

create function private.take_traces_along() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.id = private.assistant_id() then
    perform private.refuse('The assistant can''t be deleted.');
  end if;
  delete from public.notifications n using private.notice_senders s
  where s.sender_id = old.id and n.id = s.notification_id;
  update public.relationships set partner_name = 'Deleted member', partner_phone = null where partner_user_id = old.id;
  -- What staff decided stays in the log, without the one whom it was about.
  delete from public.activity_logs where user_id = old.id and old.role = 'user';
  update public.activity_logs set resource_id = null, details = null where resource_id = old.id::text;
  return old;
end $$;
-- Named so that it runs before `take_leave`, whose notices to others stay.
create trigger a_take_traces_along before delete on public.users
  for each row execute function private.take_traces_along();

-- Deletes another member's account for good.
create function public.delete_member(member uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  their_role text;
begin
  if not private.is_super_admin() then
    perform private.refuse('Only super admins can delete accounts.');
  elsif not exists (select from public.users where id = member) then
    raise exception 'This account no longer exists.' using errcode = '22023';
  elsif not private.outranks(member) then
    perform private.refuse('You can only delete members of a lower role.');
  end if;
  select role into their_role from public.users where id = member;
  delete from auth.users where id = member;
  -- Nothing else tells of it. Whose account it was is gone too.
  insert into public.activity_logs (user_id, action, resource_type, details)
  values ((select auth.uid()), 'admin_delete_user', 'user', jsonb_build_object('role', their_role));
end $$;

revoke execute on function private.people_named_in, private.note_senders, private.take_traces_along from public, anon;
revoke execute on function public.delete_member from public, anon;
grant execute on function public.delete_member to authenticated, service_role;
