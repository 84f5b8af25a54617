-- Finding people in the registry by a photo: the services that compare faces, and the faces of partners.
--
-- Members never reach the faces themselves: that would let anybody search for people on their own. A server function
-- asks the provider in use, and learns here what it may ask for whom.

/* Providers ------------------------------------------------------------------------------------------------ */

create table public.face_matching_providers (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> ''),
  provider_type text not null
    check (provider_type in ('local', 'aws_rekognition', 'azure_face', 'google_vision', 'custom')),
  -- The one in use, as long as it is enabled too.
  is_active boolean not null default false,
  enabled boolean not null default true,
  similarity_threshold numeric not null default 0.7 check (similarity_threshold between 0 and 1),
  max_results int default 10 check (max_results >= 1),
  aws_access_key_id text,
  aws_secret_access_key text,
  aws_region text,
  azure_endpoint text,
  azure_subscription_key text,
  google_project_id text,
  google_credentials_json text,
  custom_api_endpoint text,
  custom_api_key text,
  custom_config jsonb check (jsonb_typeof(custom_config) = 'object'),
  created_by uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now()
);
alter table public.face_matching_providers enable row level security;
revoke all on public.face_matching_providers from anon, authenticated;
-- Credentials are written and never read: they are missing here.
grant select (id, name, provider_type, is_active, enabled, similarity_threshold, max_results, aws_access_key_id,
  aws_region, azure_endpoint, google_project_id, custom_api_endpoint, custom_config, created_by, created_at)
on public.face_matching_providers to authenticated;
grant insert, update, delete on public.face_matching_providers to authenticated;

create policy "members see the provider in use, admins all" on public.face_matching_providers
  for select to authenticated using (is_active and enabled or (select private.is_admin()));

create policy "admins add providers" on public.face_matching_providers for insert to authenticated
  with check ((select private.is_admin()));

create policy "admins change providers" on public.face_matching_providers for update to authenticated
  using ((select private.is_admin()));

create policy "admins remove providers" on public.face_matching_providers for delete to authenticated
  using ((select private.is_admin()));

create unique index face_matching_providers_active_key on public.face_matching_providers (is_active) where is_active;
create index face_matching_providers_created_by_idx on public.face_matching_providers (created_by);

create trigger refuse_unless_admin before insert or update or delete on public.face_matching_providers
  for each statement execute function private.refuse_unless_admin();

-- Activating one puts the other out of use in the same step.
create function private.deactivate_other_providers() returns trigger
language plpgsql set search_path = '' as $$
begin
  update public.face_matching_providers set is_active = false where is_active and id <> new.id;
  return new;
end $$;

create trigger deactivate_others before insert or update of is_active on public.face_matching_providers
  for each row when (new.is_active) execute function private.deactivate_other_providers();

/* Keys of providers ---------------------------------------------------------------------------------------- */

-- A stored key is only ever sent to the address that it was entered for, or an admin, who can't read it, could have it
-- sent to themselves. So whoever changes the address enters the key again.

-- That a key was entered again shows only in the columns that an update names, so each key has a trigger of its own.
create function private.note_entered_key() returns trigger
language plpgsql set search_path = '' as $$
begin
  perform set_config('private.entered_' || tg_argv[0], new.id::text, true);
  return new;
end $$;

-- These fire before those that ask: triggers go by name.
create trigger a_note_azure_key before update of azure_subscription_key on public.face_matching_providers
  for each row execute function private.note_entered_key('azure_key');

create trigger a_note_custom_key before update of custom_api_key on public.face_matching_providers
  for each row execute function private.note_entered_key('custom_key');

create function private.keep_key_with_address() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write()
    and current_setting('private.entered_' || tg_argv[0], true) is distinct from new.id::text then
    perform private.refuse('The address changed: enter the key again.');
  end if;
  return new;
end $$;
revoke execute on function private.keep_key_with_address from public, anon, authenticated;

create trigger keep_azure_key before update on public.face_matching_providers
  for each row when (old.azure_subscription_key <> '' and new.azure_endpoint is distinct from old.azure_endpoint)
  execute function private.keep_key_with_address('azure_key');

create trigger keep_custom_key before update on public.face_matching_providers
  for each row when (old.custom_api_key <> '' and new.custom_api_endpoint is distinct from old.custom_api_endpoint)
  execute function private.keep_key_with_address('custom_key');

/* Faces ---------------------------------------------------------------------------------------------------- */

create table public.face_embeddings (
  relationship_id uuid primary key references public.relationships (id) on delete cascade,
  partner_name text,
  partner_phone text,
  face_photo_url text,
  -- What the provider calls this face, or PENDING_APPROVAL when it found none in the photo.
  face_service_id text not null,
  face_service_type text not null,
  updated_at timestamptz not null default now()
);
alter table public.face_embeddings enable row level security;
revoke all on public.face_embeddings from anon, authenticated;
comment on table public.face_embeddings is
  'rls_enabled_no_policy: nobody but the server functions may read the description of a face.';

create index face_embeddings_face_service_id_idx on public.face_embeddings using hash (face_service_id);

-- The photo that `member` may have described: of a relationship that they registered; admins of any. Empty when there
-- is none.
create function public.get_face_photo(relationship uuid, member uuid) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce((
    select partner_face_photo from public.relationships
    where id = relationship and (user_id = member or private.rank_of(member) >= 3)
  ), '')
$$;

-- False when the relationship has another photo by now.
create function public.store_face(relationship uuid, photo text, face text, service_type text) returns boolean
language sql security definer set search_path = '' as $$
  with stored as (
    insert into public.face_embeddings
      (relationship_id, partner_name, partner_phone, face_photo_url, face_service_id, face_service_type)
    select id, partner_name, partner_phone, photo, face, service_type
    from public.relationships where id = relationship and partner_face_photo = photo
    on conflict (relationship_id) do update set partner_name = excluded.partner_name,
      partner_phone = excluded.partner_phone, face_photo_url = excluded.face_photo_url,
      face_service_id = excluded.face_service_id, face_service_type = excluded.face_service_type, updated_at = now()
    returning 1
  )
  select exists (table stored)
$$;

/* Searching ------------------------------------------------------------------------------------------------ */

-- Counts a request to look at a face, and tells whether the member may make it. Accounts are made in a moment, so only
-- those with a confirmed address may. Admins may describe all faces anew.
create function public.count_face_request(member uuid) returns boolean
language sql security definer set search_path = '' as $$
  select private.has_confirmed_email(member) and (private.count_request(member, 'face') <= 60 or private.rank_of(member) >= 3)
$$;

-- Whether `member` uploaded the picture at this address.
create function public.is_own_picture(member uuid, address text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from storage.objects
    where bucket_id = split_part(private.stored_file(address), '/', 1)
      and name = substring(private.stored_file(address) from '/(.*)$') and owner_id = member::text
  )
$$;

-- Whether `member` may have these faces compared. Whoever sees a registered photo can save it: it doesn't recognise the
-- person for anybody but the couple.
create function public.may_compare_faces(member uuid, faces text[]) returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (
    select from public.face_embeddings face join public.relationships r on r.id = face.relationship_id
    where face.face_service_id = any (faces) and member not in (r.user_id, coalesce(r.partner_user_id, r.user_id))
  )
$$;

-- Confirmed partners whom `searcher` may find by their face: those who let themselves be found, of couples that
-- `private.shows_couple` shows. The rule is written out here, as it is asked of every couple at once: a test holds the
-- two together. The face is missing until it was described by the present kind of provider from the present photo.
create function private.findable_faces(searcher uuid)
returns table (
  relationship_id uuid, partner_name text, partner_phone text, partner_user_id uuid, relationship_type text,
  relationship_status text, user_id uuid, user_name text, user_phone text, face_photo_url text, face_service_id text
)
language sql stable as $$
  select r.id, coalesce(partner.full_name, r.partner_name), null::text, r.partner_user_id, r.type, r.status,
    r.user_id, owner.full_name, null::text, r.partner_face_photo, face.face_service_id
  from public.relationships r
    cross join (select private.has_proven_number(searcher) as has_number) me
    join public.users owner on owner.id = r.user_id
    join private.choices registrant_choice on registrant_choice.member = r.user_id
    left join public.users partner on partner.id = r.partner_user_id
    left join private.choices partner_choice on partner_choice.member = r.partner_user_id
    left join public.face_embeddings face on face.relationship_id = r.id and face.face_photo_url = r.partner_face_photo
      and face.face_service_type = (select provider_type from public.face_matching_providers where is_active)
  where r.status = 'verified' and r.partner_face_photo <> '' and private.is_confirmed(r) and (
    searcher in (r.user_id, r.partner_user_id)
    or private.may_see(registrant_choice.relationship_shown_to, me.has_number)
      and (partner.id is null or private.may_see(partner_choice.relationship_shown_to, me.has_number))
      and coalesce(partner_choice.found_by_search, registrant_choice.found_by_search)
      and not exists (select from public.blocked_users
        where blocked_id = searcher and blocker_id in (r.user_id, r.partner_user_id)
          or blocker_id = searcher and blocked_id in (r.user_id, r.partner_user_id))
  )
$$;

comment on function private.findable_faces is
  'function_search_path_mutable: merged into queries; has the rights of its caller and names every schema.';

-- Everybody to compare with, in one value: an answer in rows would stop at 1,000.
create function public.get_faces_for_search(searcher uuid) returns json
language sql stable security definer set search_path = '' as $$
  select coalesce(json_agg(json_build_object(
    'relationship_id', relationship_id, 'face_photo_url', face_photo_url, 'face_service_id', face_service_id
  )), '[]')
  from private.findable_faces(searcher)
$$;

-- What searchers are shown. The description of the face isn't for them.
create function public.get_relationships_for_face_search(searcher uuid, found uuid[])
returns table (
  relationship_id uuid, partner_name text, partner_phone text, partner_user_id uuid, relationship_type text,
  relationship_status text, user_id uuid, user_name text, user_phone text, face_photo_url text
)
language sql stable security definer set search_path = '' as $$
  select relationship_id, partner_name, partner_phone, partner_user_id, relationship_type, relationship_status, user_id,
    user_name, user_phone, face_photo_url
  from private.findable_faces(searcher) where relationship_id = any (found)
$$;

-- For the server functions alone.
revoke execute on function public.get_face_photo, public.is_own_picture, public.store_face, public.count_face_request,
  public.may_compare_faces, public.get_faces_for_search, public.get_relationships_for_face_search
from public, anon, authenticated;
