-- Who is banned, or never confirmed an address, reaches nobody: here for everything that clients write directly.
-- Restrictive policies come on top of those that say who may write what, whatever these become.

-- In policies write `(select private.is_active())`: asked once a statement.
create function private.is_active() returns boolean
language sql stable security definer set search_path = '' as $$
  select not private.is_restricted((select auth.uid()), 'all')
$$;
revoke execute on function private.is_active from public, anon;
grant execute on function private.is_active to authenticated, service_role;

create policy "only active members follow" on public.follows as restrictive for insert to authenticated
  with check ((select private.is_active()));
create policy "only active members like" on public.post_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));
create policy "only active members like" on public.reel_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));
create policy "only active members like" on public.comment_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));
create policy "only active members like" on public.reel_comment_likes as restrictive for insert to authenticated
  with check ((select private.is_active()));
create policy "only active members certify" on public.couple_certificates as restrictive for insert to authenticated
  with check ((select private.is_active()));
create policy "only active members describe their partner" on public.relationships as restrictive
  for update to authenticated using (true) with check ((select private.is_active()));
create policy "only active members advertise" on public.advertisements as restrictive for insert to authenticated
  with check ((select private.is_active()));
create policy "only active members change ads" on public.advertisements as restrictive for update to authenticated
  using (true) with check ((select private.is_active()));
create policy "only active members upload" on storage.objects as restrictive for insert to authenticated
  with check ((select private.is_active()));

-- What others see of a member.
create function private.refuse_new_looks() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() and (select auth.uid()) = new.id then
    perform private.refuse_unless_active();
  end if;
  return new;
end $$;
create trigger refuse_new_looks before update of full_name, username, profile_picture on public.users
  for each row when ((old.full_name, old.username, old.profile_picture)
    is distinct from (new.full_name, new.username, new.profile_picture))
  execute function private.refuse_new_looks();

create function private.refuse_new_status_text() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() then
    perform private.refuse_unless_active();
  end if;
  return new;
end $$;
create trigger refuse_new_status_text before update of custom_status_text on public.user_status
  for each row when (new.custom_status_text is distinct from old.custom_status_text and new.custom_status_text <> '')
  execute function private.refuse_new_status_text();

-- A banned member can still report. Whoever never confirmed an address could report a thousand times over.
create function private.refuse_unconfirmed() returns trigger
language plpgsql set search_path = '' as $$
begin
  if (select auth.uid()) is not null and not private.has_confirmed_email((select auth.uid())) then
    perform private.refuse('Please confirm your email address first.');
  end if;
  return new;
end $$;
create trigger refuse_unconfirmed before insert on public.reported_content
  for each row execute function private.refuse_unconfirmed();
create trigger refuse_unconfirmed before insert on public.false_relationship_reports
  for each row execute function private.refuse_unconfirmed();

revoke execute on function private.refuse_new_looks, private.refuse_new_status_text, private.refuse_unconfirmed
  from public, anon;

/* A proof of identity speaks of a name --------------------------------------------------------------------- */

-- A document under review goes back as well: whoever reviews it may still have the old name before them.
create function private.end_proof_of_name() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.id_verified := false;
  update public.verification_documents set status = 'rejected', reviewed_at = now(), reviewed_by = null,
    rejection_reason = 'Your name has changed. Please submit a document that shows the new one.'
  where user_id = new.id and status in ('pending', 'approved');
  return new;
end $$;
revoke execute on function private.end_proof_of_name from public, anon, authenticated;
-- After the guard, which would take the end of the proof for a member's own doing.
create trigger new_name_ends_proof before update of full_name on public.users
  for each row when (btrim(old.full_name) <> btrim(new.full_name))
  execute function private.end_proof_of_name();
