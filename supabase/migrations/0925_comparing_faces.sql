-- Whether `member` may have these faces compared: those of pictures that they have, or registered. What a provider calls
-- a face is known to whoever had the same picture looked at, and to nobody else, unless it is short enough to be guessed.
create or replace function public.may_compare_faces(member uuid, faces text[]) returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (
    select from public.face_embeddings face join public.relationships r on r.id = face.relationship_id
    where face.face_service_id = any (faces) and length(face.face_service_id) < 32 and r.user_id <> member
  )
$$;
