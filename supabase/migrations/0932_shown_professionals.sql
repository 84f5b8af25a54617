-- What members learn about a professional. Named one by one, so that a new column stays with the professional and staff
-- until somebody shows it here.
create or replace function private.public_profile(professional public.professional_profiles) returns jsonb
language sql stable set search_path = '' as $$
  select to_jsonb(shown) from (
    select professional.id, professional.user_id, professional.role_id, professional.full_name, professional.bio,
      professional.credentials, professional.location, professional.online_availability,
      professional.in_person_availability, professional.service_areas, professional.pricing_info,
      professional.languages, professional.rating_average, professional.rating_count, professional.review_count,
      professional.approval_status, professional.public_profile_url, professional.max_concurrent_sessions,
      professional.is_active, professional.created_at, professional.updated_at
  ) shown
$$;
