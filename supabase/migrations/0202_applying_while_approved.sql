-- Whoever is approved while they send another application has a profile by the time it would be stored.
create or replace function public.apply_as_professional(p_role_id uuid, p_details jsonb) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  replaced public.professional_applications;
  details jsonb;
  made uuid;
begin
  perform private.refuse_unless_active();
  perform from public.users where id = me for no key update;
  -- Waits for a decision that is being made about it.
  delete from public.professional_applications where user_id = me and status in ('pending', 'under_review')
  returning * into replaced;
  if private.my_professional_id() is not null then
    perform private.invalid('You already have a professional profile.');
  end if;
  if not exists (select from public.professional_roles
      where id = p_role_id and (is_active or id = replaced.role_id)) then
    perform private.invalid('This role is not open for applications.');
  end if;

  details := private.professional_details(p_details, coalesce(replaced.application_data -> 'credentialDocuments', '[]'));
  perform private.refuse_without_credentials(p_role_id, details);
  insert into public.professional_applications (user_id, role_id, application_data) values (me, p_role_id, details)
  returning id into made;
  return made;
end $$;
