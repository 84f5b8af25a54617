-- What members prove: a phone number, an email address, an identity.
--
-- Number and address are proven by a code that was sent there, an identity by a document that an admin looks at. Each
-- proof is a badge on the member's row in `users`.

/* Codes ---------------------------------------------------------------------------------------------------- */

create table public.verification_codes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  verification_type text not null check (verification_type in ('phone', 'email')),
  -- Hashed: the code itself is only in the message that carries it.
  code text not null,
  phone_number text,
  email text,
  expires_at timestamptz not null default now() + interval '10 minutes',
  used boolean not null default false,
  wrong_tries int not null default 0,
  -- The last one that a number gets in a day. It works until the next, for whoever enters it.
  is_last_of_day boolean not null default false,
  created_at timestamptz not null default now()
);
alter table public.verification_codes enable row level security;
revoke all on public.verification_codes from anon, authenticated;
comment on table public.verification_codes is
  'rls_enabled_no_policy: only procedures compare codes.';

create index verification_codes_user_id_idx on public.verification_codes (user_id, created_at desc);
create index verification_codes_destination_idx on public.verification_codes
  (coalesce(phone_number, email), created_at desc);

select cron.schedule('forget-verification-codes', '17 * * * *',
  $$delete from public.verification_codes where created_at < now() - interval '30 days'$$);

-- A destination in the form in which it is stored and compared. Refuses what no code can be sent to.
create function private.code_destination(member uuid, verification_type text, typed text) returns text
language plpgsql stable set search_path = '' as $$
declare
  number text := private.canonical_phone(typed);
  own_address text;
begin
  if verification_type = 'phone' then
    -- No country's code begins with 0.
    if number is null or number like '+0%' then
      raise exception 'Please enter a valid phone number with country code (e.g., +1234567890)' using errcode = '22023';
    end if;
    return number;
  end if;

  select email into own_address from public.users where id = member;
  if lower(typed) is distinct from own_address or own_address = '' then
    raise exception 'Codes are sent to your account''s own address only: %', own_address using errcode = '22023';
  end if;
  return own_address;
end $$;

-- Makes a code for the server function that sends it. Earlier codes stay good until they expire: messages may arrive
-- late. Accounts are made in a moment, so they have nothing sent until their address is confirmed; nor do banned members
-- have texts sent.
--
-- Anybody can ask for texts to any number, and nobody knows whose it is before a code was entered. So a number gets five
-- a day, whoever asks. With these, others can't keep its owner from proving it: the last one works for everybody who
-- reads it, until the number gets another. No `code` in the answer means that it is to be entered.
create function public.make_verification_code(member uuid, verification_type text, destination text)
returns table (code text, sent_to text)
language plpgsql security definer set search_path = '' as $$
declare
  goes_to text := private.code_destination(member, verification_type, destination);
  six_digits text := 100000 + ('x' || encode(extensions.gen_random_bytes(7), 'hex'))::bit(56)::bigint % 900000;
  is_phone boolean := verification_type = 'phone';
  sent_today int;
begin
  if not private.has_confirmed_email(member) then
    perform private.invalid('Please confirm your email address first.');
  elsif is_phone and private.is_banned(member) then
    perform private.invalid('Your account is banned.');
  end if;
  perform pg_advisory_xact_lock(hashtextextended('codes of ' || member, 0));
  perform pg_advisory_xact_lock(hashtextextended('codes to ' || goes_to, 0));
  select count(*) into sent_today from public.verification_codes c
  where coalesce(c.phone_number, c.email) = goes_to and c.created_at > now() - interval '1 day';
  if is_phone and sent_today >= 5 and exists (select from private.last_codes(goes_to)) then
    return query select null::text, goes_to;
    return;
  end if;
  if sent_today >= (case when is_phone then 5 else 10 end)
    or (select count(*) from public.verification_codes
      where user_id = member and created_at > now() - interval '1 day') >= 10
    -- Who never enters a code doesn't have the number.
    or is_phone and (select count(*) from public.verification_codes c
      where c.user_id = member and c.phone_number = goes_to and not c.used) >= 10 then
    perform private.invalid('Too many codes were requested. Please try again later.');
  end if;

  insert into public.verification_codes (user_id, verification_type, code, phone_number, email, is_last_of_day, expires_at)
  values (member, verification_type, extensions.crypt(six_digits, extensions.gen_salt('bf', 6)),
    case when is_phone then goes_to end, case when not is_phone then goes_to end, is_phone and sent_today = 4,
    now() + case when is_phone and sent_today = 4 then interval '1 day' else interval '10 minutes' end);
  return query select six_digits, goes_to;
end $$;

create function private.last_codes(number text) returns setof public.verification_codes
language sql volatile set search_path = '' as $$
  select * from public.verification_codes
  where phone_number = number and is_last_of_day and not used and expires_at >= now()
  order by id for update
$$;

-- Whether this is a number's last code of the day. A member has five tries a day, so that nobody guesses it, and nobody
-- uses up another's.
create function private.is_last_code(member uuid, number text, typed text) returns boolean
language plpgsql set search_path = '' as $$
declare
  codes text[] := array(select code from private.last_codes(number));
begin
  if codes = '{}' or (select count(*) from private.told_acts
      where sender = member and type = 'last code' and told_at > now() - interval '1 day') >= 5 then
    return false;
  end if;
  insert into private.told_acts (sender, recipient, type, about)
  values (member, member, 'last code', gen_random_uuid()::text);
  return exists (select from unnest(codes) code where code = extensions.crypt(typed, code));
end $$;

revoke execute on function public.make_verification_code, private.last_codes, private.is_last_code
from public, anon, authenticated;

-- True when the code was right; the proof is then already on the member's profile. A wrong one answers false rather
-- than failing, or its count would be undone. After five, a new code is needed.
create function public.check_verification_code(verification_type text, destination text, code text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  sent_to text := private.code_destination(me, verification_type, destination);
  typed text := regexp_replace(left(check_verification_code.code, 50), '[\s-]', '', 'g');
  live uuid[];
  is_right boolean;
begin
  -- Locked, so that guesses made at the same time are counted one after the other.
  select array_agg(id) into live from (
    select id from public.verification_codes c
    where c.user_id = me and c.verification_type = check_verification_code.verification_type
      and coalesce(c.phone_number, c.email) = sent_to and not c.used and c.expires_at >= now() and c.wrong_tries < 5
      and not c.is_last_of_day
    order by id for update
  ) locked;
  is_right := exists (select from public.verification_codes c
      where c.id = any (live) and c.code = extensions.crypt(typed, c.code))
    or verification_type = 'phone' and private.is_last_code(me, sent_to, typed);
  if not is_right then
    update public.verification_codes set wrong_tries = wrong_tries + 1 where id = any (live);
    return false;
  end if;

  update public.verification_codes set used = true
  where id = any (live) or phone_number = sent_to and is_last_of_day;
  if verification_type = 'phone' then
    update public.users set phone_number = sent_to, phone_verified = true where id = me;
    perform private.link_relationships(me);
  elsif private.has_confirmed_email(me) then
    perform private.set_confirmed(me);
  end if;
  return true;
end $$;
revoke execute on function public.check_verification_code from public, anon;
grant execute on function public.check_verification_code to authenticated;

/* The services that carry codes ---------------------------------------------------------------------------- */

create table public.verification_service_configs (
  service_type text primary key check (service_type in ('sms', 'email')),
  provider text not null,
  enabled boolean not null default false,
  config jsonb not null default '{}' check (jsonb_typeof(config) = 'object'),
  -- Whether the provider's credential is there; kept by the trigger below.
  credential_stored boolean not null default false,
  updated_at timestamptz default now()
);
alter table public.verification_service_configs enable row level security;
revoke all on public.verification_service_configs from anon, authenticated;
grant select, insert, update on public.verification_service_configs to authenticated;

create policy "super admins read the services" on public.verification_service_configs for select to authenticated
  using ((select private.is_super_admin()));

create policy "super admins add services" on public.verification_service_configs for insert to authenticated
  with check ((select private.is_super_admin()));

create policy "super admins change services" on public.verification_service_configs for update to authenticated
  using ((select private.is_super_admin()));

-- `auth_token` and `api_key` by service. Clients write them and never read them.
create table private.service_credentials (
  service_type text primary key,
  credentials jsonb not null
);

-- Moves credentials out of what clients read. An empty one keeps what is stored, and so does a key that isn't sent.
create function private.set_credentials_aside() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  given jsonb := (select jsonb_object_agg(key, value) from jsonb_each_text(new.config)
    where key in ('auth_token', 'api_key') and value <> '');
begin
  if given is not null then
    insert into private.service_credentials as stored values (new.service_type, given)
    on conflict (service_type) do update set credentials = stored.credentials || excluded.credentials;
  end if;
  new.config := new.config - array['auth_token', 'api_key'];
  if tg_op = 'UPDATE' then new.config := old.config || new.config; end if;
  new.credential_stored := exists (select from private.service_credentials where service_type = new.service_type);
  return new;
end $$;

create trigger set_credentials_aside before insert or update on public.verification_service_configs
  for each row execute function private.set_credentials_aside();

insert into public.verification_service_configs (service_type, provider, enabled)
values ('sms', 'twilio', true), ('email', 'resend', true);

-- Everything that sending takes, for the server functions.
create function public.get_verification_service(service text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('provider', provider, 'enabled', enabled, 'config', config || coalesce(credentials, '{}'))
  from public.verification_service_configs left join private.service_credentials using (service_type)
  where service_type = service
$$;
revoke execute on function public.get_verification_service from public, anon, authenticated;

/* Identity documents --------------------------------------------------------------------------------------- */

create table public.verification_documents (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  document_type text not null check (document_type = 'government_id'),
  -- The name in the bucket `id-documents`; empty once the image was deleted.
  document_url text not null check (length(document_url) <= 2000),
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  submitted_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  reviewed_at timestamptz,
  reviewed_by uuid references public.users (id) on delete set null,
  rejection_reason text
);
alter table public.verification_documents enable row level security;
revoke all on public.verification_documents from anon, authenticated;
grant select, insert (user_id, document_type, document_url, status),
  update (document_url, status, reviewed_at, reviewed_by, rejection_reason)
on public.verification_documents to authenticated;

-- Documents are named after the member who uploads them.
create function private.is_own_document(file text) returns boolean
language sql stable set search_path = '' as $$
  select starts_with(file, 'id_' || (select auth.uid()) || '_') and file !~ '/'
$$;

create policy "members read their own documents, admins all" on public.verification_documents
  for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_admin()));

create policy "members submit their own images" on public.verification_documents for insert to authenticated
  with check (user_id = (select auth.uid()) and status = 'pending' and private.is_own_document(document_url));

create policy "members submit another image after a rejection" on public.verification_documents
  for update to authenticated
  using (user_id = (select auth.uid()) and status = 'rejected')
  with check (status = 'pending' and private.is_own_document(document_url)
    and reviewed_at is null and reviewed_by is null and rejection_reason is null);

create unique index verification_documents_under_review_key on public.verification_documents (user_id)
  where status = 'pending';
create index verification_documents_user_id_idx on public.verification_documents (user_id, submitted_at desc);
create index verification_documents_reviewed_by_idx on public.verification_documents (reviewed_by);
create index verification_documents_submitted_at_idx on public.verification_documents (submitted_at desc);
create index verification_documents_status_idx on public.verification_documents (status, submitted_at desc);

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('id-documents', 'id-documents', false, 15728640, array['image/jpeg']);

create policy "members add images of their own identity" on storage.objects for insert to authenticated
  with check (bucket_id = 'id-documents' and private.is_own_document(name));

-- Admins see what was handed in, not what was replaced before or since.
create policy "members see images of their own identity, admins those handed in" on storage.objects
  for select to authenticated using (bucket_id = 'id-documents' and (private.is_own_document(name)
    or (select private.is_admin()) and exists (select from public.verification_documents where document_url = name)));

create policy "members remove images that they don't hand in" on storage.objects for delete to authenticated
  using (bucket_id = 'id-documents' and private.is_own_document(name)
    and not exists (select from public.verification_documents where document_url = name));

create index verification_documents_document_url_idx on public.verification_documents (document_url);

-- After a decision the image serves only to look at it again. A month is enough for that; who decided what stays.
create function private.forget_identity_images() returns void
language sql security definer set search_path = '' as $$
  update public.verification_documents set document_url = ''
  where status <> 'pending' and document_url <> '' and reviewed_at < now() - interval '30 days'
$$;
revoke execute on function private.forget_identity_images from public, anon, authenticated;

select cron.schedule('forget-identity-images', '7 * * * *', 'select private.forget_identity_images()');

-- Ends a review; null reason for an approval. `seen` is the image that the admin looked at: after a colleague's rejection
-- the member may have sent another.
create function private.review_document(document uuid, verdict text, reason text, seen text) returns public.verification_documents
language plpgsql set search_path = '' as $$
declare
  reviewed public.verification_documents;
begin
  perform private.refuse_unless(private.is_admin(), 'Only Admins can review ID verifications');
  update public.verification_documents set status = verdict, rejection_reason = reason,
    reviewed_by = (select auth.uid()), reviewed_at = now()
  where id = document and status = 'pending' and user_id <> (select auth.uid()) and document_url = coalesce(seen, document_url)
  returning * into reviewed;
  if reviewed.id is null then
    raise exception 'This document is not waiting for your review.' using errcode = '22023';
  end if;
  return reviewed;
end $$;

create function public.approve_identity_document(document uuid, seen text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  reviewed public.verification_documents := private.review_document(document, 'approved', null, seen);
begin
  update public.users set id_verified = true where id = reviewed.user_id;
  perform private.notify(reviewed.user_id, 'verification_attempt', 'ID Verification Approved',
    'Your identity has been verified successfully.');
end $$;

create function public.reject_identity_document(document uuid, reason text, seen text default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  reviewed public.verification_documents;
begin
  if coalesce(btrim(reason), '') = '' then
    raise exception 'Please provide a reason for rejection' using errcode = '22023';
  end if;
  reviewed := private.review_document(document, 'rejected', btrim(reason), seen);
  perform private.notify(reviewed.user_id, 'verification_attempt', 'ID Verification Rejected',
    'Please review the reason and resubmit with a new document.');
end $$;

revoke execute on function public.approve_identity_document, public.reject_identity_document from public, anon;
grant execute on function public.approve_identity_document, public.reject_identity_document to authenticated;
