-- Asked with every message, so it has to find the address by its index.
create or replace function private.assistant_id() returns uuid
language sql stable security definer set search_path = '' as $$
  select id from public.users join public.profiles using (id)
  where is_verified and email <> ''
    and lower(email) = lower(coalesce(private.setting('assistant_email'), 'assistant@tethervow.app'))
$$;
