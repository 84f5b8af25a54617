-- The keys of face providers. A stored one is only ever sent to the address that it was entered for, or an admin, who
-- can't read it, could have it sent to themselves.

drop trigger a_note_entered_key on public.face_matching_providers;
drop trigger keep_key_with_address on public.face_matching_providers;
drop function private.keep_key_with_address();

-- That a key was entered again shows only in the columns that an update names, so each key has a trigger of its own.
create or replace function private.note_entered_key() returns trigger
language plpgsql set search_path = '' as $$
begin
  perform set_config('private.entered_' || tg_argv[0], new.id::text, true);
  return new;
end $$;
create trigger a_note_azure_key before update of azure_subscription_key on public.face_matching_providers
  for each row execute function private.note_entered_key('azure_key');
create trigger a_note_custom_key before update of custom_api_key on public.face_matching_providers
  for each row execute function private.note_entered_key('custom_key');

create function private.keep_key_with_address() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write()
    and current_setting('private.entered_' || tg_argv[0], true) is distinct from new.id::text then
    perform private.refuse('The address changed: enter the key again.');
  end if;
  return new;
end $$;
create trigger keep_azure_key before update on public.face_matching_providers
  for each row when (old.azure_subscription_key <> '' and new.azure_endpoint is distinct from old.azure_endpoint)
  execute function private.keep_key_with_address('azure_key');
create trigger keep_custom_key before update on public.face_matching_providers
  for each row when (old.custom_api_key <> '' and new.custom_api_endpoint is distinct from old.custom_api_endpoint)
  execute function private.keep_key_with_address('custom_key');
revoke execute on function private.keep_key_with_address from public, anon, authenticated;
