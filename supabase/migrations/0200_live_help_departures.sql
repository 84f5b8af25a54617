-- Whoever waits for or talks with a professional who leaves is handed over, before `close_practice` closes the rest.
create function private.hand_over_before_leaving() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.withdraw_professional(old.id);
  return old;
end $$;
revoke execute on function private.hand_over_before_leaving from public, anon, authenticated;
create trigger a_hand_over before delete on public.professional_profiles
  for each row execute function private.hand_over_before_leaving();
