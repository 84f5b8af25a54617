create schema if not exists storage;
grant usage on schema storage to anon, authenticated, service_role;

create table if not exists storage.buckets (
  id text primary key,
  name text not null unique,
  public boolean not null default false,
  file_size_limit bigint,
  allowed_mime_types text[],
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

create table if not exists storage.objects (
  id uuid primary key default gen_random_uuid(),
  bucket_id text not null references storage.buckets (id),
  name text not null,
  -- Each content has a file of its own; an overwritten object points to its new one.
  version text,
  owner uuid,
  owner_id text,
  metadata jsonb,
  user_metadata jsonb,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  last_accessed_at timestamptz not null default now(),
  unique (bucket_id, name)
);

-- Files that no object points to any more, however that came about. The server deletes them.
create table if not exists storage.discarded_files (version text primary key);

create or replace function storage.discard_file() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into storage.discarded_files values (old.version) on conflict do nothing;
  return null;
end $$;

create or replace trigger discard_deleted after delete on storage.objects
  for each row when (old.version is not null) execute function storage.discard_file();
create or replace trigger discard_replaced after update of version on storage.objects
  for each row when (old.version <> new.version) execute function storage.discard_file();

alter table storage.buckets enable row level security;
alter table storage.objects enable row level security;
grant all on storage.buckets, storage.objects to anon, authenticated, service_role;

create or replace function storage.foldername(name text) returns text[] language sql immutable as $$
  select (string_to_array(name, '/'))[1:array_length(string_to_array(name, '/'), 1) - 1]
$$;
create or replace function storage.filename(name text) returns text language sql immutable as $$
  select split_part(name, '/', -1)
$$;
create or replace function storage.extension(name text) returns text language sql immutable as $$
  select split_part(split_part(name, '/', -1), '.', -1)
$$;
