-- Clients learn who their professional is. The profile itself names documents, quiet hours and who approved it: its
-- owner and staff read that.

drop policy "professionals read their own profile, clients theirs, staff all" on public.professional_profiles;
create policy "professionals read their own profile, staff all" on public.professional_profiles
  for select to authenticated using (user_id = (select auth.uid()) or (select private.is_staff()));

create view public.session_professionals with (security_barrier) as
select id, user_id, full_name from public.professional_profiles
where user_id = (select auth.uid()) or (select private.is_staff()) or private.has_session_with(id);
comment on view public.session_professionals is
  'security_definer_view: its condition shows clients those they have a session with, professionals themselves, staff all.';
revoke all on public.session_professionals from public, anon, authenticated;
grant select on public.session_professionals to authenticated, service_role;
