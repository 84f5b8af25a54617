-- Both sides of a session can be deleted in one statement. What the one leaves behind is then changed for the other, so
-- the references are looked at when all of it is done.
alter table public.professional_profiles
  alter constraint professional_profiles_user_id_fkey deferrable initially deferred;
alter table public.professional_sessions
  alter constraint professional_sessions_user_id_fkey deferrable initially deferred;
alter table public.professional_sessions
  alter constraint professional_sessions_professional_id_fkey deferrable initially deferred;
alter table public.professional_sessions
  alter constraint professional_sessions_conversation_id_fkey deferrable initially deferred;
