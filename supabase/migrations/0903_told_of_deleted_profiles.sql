-- Professionals learn that their profile is gone, and their bookings with it, before they turn up for one.
create or replace function public.delete_professional_profile(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  profile public.professional_profiles := private.profile_to_decide(p_id);
begin
  perform private.refuse_unless_outranked(profile.user_id);
  delete from public.professional_profiles where id = profile.id;
  perform private.notify(profile.user_id, 'professional_rejected', 'Professional Profile Deleted',
    'Your professional profile was deleted. Bookings that were still ahead are cancelled.');
end $$;
