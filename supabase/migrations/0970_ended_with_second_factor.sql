-- An ended session owes no code any more: what proved it went with it, so with two-factor on it was asked for one that
-- nobody can give. It is over, like any other.
create or replace function private.needs_code() returns boolean
language sql stable security definer set search_path = '' as $$
  select auth.jwt() ->> 'role' is not distinct from 'authenticated'
    and exists (select from public.user_2fa where user_id = auth.uid() and enabled and secret is not null)
    and exists (select from auth.sessions where id = (auth.jwt() ->> 'session_id')::uuid)
    and not exists (select from private.proven_sessions where session_id = (auth.jwt() ->> 'session_id')::uuid)
$$;
