-- A suspended dating profile ends its member's part in dating: they plan no dates either. Declining and cancelling
-- stay possible.
create function private.refuse_suspended_dater() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.dating_profiles where user_id = (select auth.uid()) and admin_suspended) then
    perform private.refuse('Your dating profile is suspended.');
  end if;
  return new;
end $$;
revoke execute on function private.refuse_suspended_dater from public, anon, authenticated;
create trigger refuse_suspended before insert or update on public.dating_date_requests
  for each row when (new.status in ('pending', 'accepted')) execute function private.refuse_suspended_dater();
