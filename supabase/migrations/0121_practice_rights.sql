-- Members call these; each refuses whom it isn't for.
grant execute on function
  public.apply_as_professional, public.resubmit_professional_profile,
  public.approve_professional_application, public.reject_professional_application,
  public.approve_professional, public.suspend_professional, public.set_professional_service,
  public.delete_professional_profile, public.effective_professional_status, public.save_professional_availability,
  public.get_bookable_professional, public.book_professional, public.confirm_booking, public.complete_booking,
  public.cancel_booking, public.reschedule_booking, public.moderate_professional_review, public.professional_figures
to authenticated, service_role;
