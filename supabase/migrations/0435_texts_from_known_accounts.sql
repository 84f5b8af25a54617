-- Accounts are made in a moment. Until their address is confirmed they have no texts sent to numbers of their choice,
-- and search no faces; nor do banned members have texts sent.

create or replace function public.make_verification_code(member uuid, verification_type text, destination text)
returns table (code text, sent_to text)
language plpgsql security definer set search_path = '' as $$
declare
  goes_to text := private.code_destination(member, verification_type, destination);
  six_digits text := 100000 + ('x' || encode(extensions.gen_random_bytes(7), 'hex'))::bit(56)::bigint % 900000;
begin
  if verification_type = 'phone' and not private.has_confirmed_email(member) then
    perform private.invalid('Please confirm your email address first.');
  elsif verification_type = 'phone' and private.is_banned(member) then
    perform private.invalid('Your account is banned.');
  end if;
  perform pg_advisory_xact_lock(hashtextextended('codes of ' || member, 0));
  perform pg_advisory_xact_lock(hashtextextended('codes to ' || goes_to, 0));
  if (select count(*) >= 10 from public.verification_codes
      where user_id = member and created_at > now() - interval '1 day')
    or (select count(*) >= 5 from public.verification_codes
      where coalesce(phone_number, email) = goes_to and created_at > now() - interval '1 hour') then
    raise exception 'Too many codes were requested. Please try again later.' using errcode = '22023';
  end if;

  insert into public.verification_codes (user_id, verification_type, code, phone_number, email)
  values (member, verification_type, extensions.crypt(six_digits, extensions.gen_salt('bf', 6)),
    case verification_type when 'phone' then goes_to end, case verification_type when 'email' then goes_to end);
  return query select six_digits, goes_to;
end $$;

create or replace function public.count_face_request(member uuid) returns boolean
language sql security definer set search_path = '' as $$
  insert into private.face_requests as counted (member) values (count_face_request.member)
  on conflict on constraint face_requests_pkey do update set
    requests = case when counted.since > now() - interval '1 hour' then counted.requests + 1 else 1 end,
    since = case when counted.since > now() - interval '1 hour' then counted.since else now() end
  returning private.has_confirmed_email(count_face_request.member)
    and (requests <= 60 or private.rank_of(count_face_request.member) >= 3)
$$;
