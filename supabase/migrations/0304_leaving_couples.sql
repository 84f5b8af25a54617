-- Both partners can be deleted in one statement. A row changed twice there would have its owner looked for, who is gone
-- by then, so what an ended relationship says of the one who leaves changes in one step.

create or replace function private.take_leave() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.discarded_files (bucket_id, name)
  select bucket_id, name from storage.objects where owner_id = old.id::text
  union
  -- The face of the one who leaves, as their partner uploaded it.
  select o.bucket_id, o.name
  from public.relationships r join storage.objects o on o.owner_id = r.user_id::text and o.bucket_id = 'avatars'
  where r.partner_user_id = old.id and o.name = split_part(r.partner_face_photo, '/avatars/', 2)
  on conflict do nothing;

  perform private.notify(user_id, 'relationship_ended', 'Relationship Ended', 'Your relationship has been ended',
    jsonb_build_object('relationshipId', id))
  from public.relationships where partner_user_id = old.id and status = 'verified';

  update public.relationships
  set status = 'ended', end_date = coalesce(end_date, now()), partner_face_photo = null,
    partner_name = 'Deleted member', partner_phone = null
  where partner_user_id = old.id;
  return old;
end $$;

create or replace function private.take_traces_along() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.id = private.assistant_id() then
    perform private.refuse('The assistant can''t be deleted.');
  end if;
  delete from public.notifications n using private.notice_senders s
  where s.sender_id = old.id and n.id = s.notification_id;
  -- What staff decided stays in the log, without the one whom it was about.
  delete from public.activity_logs where user_id = old.id and old.role = 'user';
  update public.activity_logs set resource_id = null, details = null where resource_id = old.id::text;
  return old;
end $$;
