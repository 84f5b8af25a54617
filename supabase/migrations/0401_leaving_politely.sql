-- An account takes rows of every table with it, in an order of its own. Whoever does something with the member at that
-- moment would wait for the account and the account for them, until the database ends one of the two with an error.

-- How many accounts were deleted. Lets go of everything after a short wait, and begins again: long before the database
-- would step in. The others finish what they do.
create function private.delete_accounts(members uuid[]) returns int
language plpgsql security definer set search_path = '' set lock_timeout = '300ms' as $$
declare
  deleted int;
begin
  for attempt in 1 .. 15 loop
    begin
      delete from auth.users where id = any (members);
      get diagnostics deleted = row_count;
      return deleted;
    exception when lock_not_available or deadlock_detected then
      -- Two who leave at once don't keep meeting.
      perform pg_sleep(random() * 0.1);
    end;
  end loop;
  raise exception 'The account is busy at the moment. Please try again.' using errcode = '55P03';
end $$;
revoke execute on function private.delete_accounts from public, anon, authenticated;

create or replace function public.delete_user_account() returns void
language plpgsql security definer set search_path = '' as $$
begin
  if private.delete_accounts(array[(select auth.uid())]) = 0 then
    perform private.refuse('There is no account to delete.');
  end if;
end $$;

create or replace function public.delete_member(member uuid) returns void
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
  perform private.delete_accounts(array[member]);
  -- Nothing else tells of it. Whose account it was is gone too.
  insert into public.activity_logs (user_id, action, resource_type, details)
  values ((select auth.uid()), 'admin_delete_user', 'user', jsonb_build_object('role', their_role));
end $$;

create or replace function public.delete_sample_members() returns int
language plpgsql security definer set search_path = '' as $$
declare
  deleted int;
begin
  if not private.is_admin() then
    perform private.refuse('Only admins can delete sample members.');
  end if;
  deleted := private.delete_accounts(array(
    select id from public.users where is_sample_user and private.outranks(id)));
  if deleted > 0 then
    insert into public.activity_logs (user_id, action, resource_type, details)
    values ((select auth.uid()), 'admin_delete_sample_users', 'user', jsonb_build_object('count', deleted));
  end if;
  return deleted;
end $$;
