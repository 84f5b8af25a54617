-- Who has asked a match for a date waits for the answer, or changes or cancels the request, before asking again.
-- Senders hold the lock on both members (`create_date_request`), so two at the same moment see one another.
create function private.refuse_second_date_request() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.dating_date_requests
    where match_id = new.match_id and from_user_id = new.from_user_id and status = 'pending') then
    raise exception 'Your last date request is still waiting for an answer. You can change or cancel it.'
      using errcode = '22023';
  end if;
  return new;
end $$;
revoke execute on function private.refuse_second_date_request from public, anon, authenticated;
-- Fires after `refuse_suspended`: triggers go by name.
create trigger wait_for_answer before insert on public.dating_date_requests
  for each row when (new.status = 'pending') execute function private.refuse_second_date_request();
