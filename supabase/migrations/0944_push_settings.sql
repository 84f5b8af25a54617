-- The settings without which nothing is pushed to phones, for those who look after the installation.
create function public.missing_push_settings() returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.refuse_unless(private.is_staff(), 'Only staff can see this.');
  return array(select needed from unnest(array['functions_url', 'functions_secret']) needed
    where not exists (select from private.settings where name = needed and value <> ''));
end $$;
revoke execute on function public.missing_push_settings from public, anon;
grant execute on function public.missing_push_settings to authenticated, service_role;
