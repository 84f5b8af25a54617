-- Who owns a phone number. It is whoever entered the code sent to it last: numbers are given to somebody else after a
-- while, and nobody tells us. Registrations meant for a number, its place in the search and the sight of couples who
-- show themselves to "verified" members only all follow this table. `users.phone_verified` is the badge that others
-- see. Staff can set it as well, and then it is that badge and nothing more.

create table private.proven_numbers (
  phone_number text primary key,
  member uuid not null unique references public.users (id) on delete cascade
);

insert into private.proven_numbers
select phone_number, id from public.users where phone_verified and phone_number <> '';
drop index public.users_proven_phone_key;
drop trigger take_over_number on public.users;
drop function private.take_over_number();

create function private.has_proven_number(member uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.proven_numbers where proven_numbers.member = has_proven_number.member)
$$;

create function private.keep_proof_of_number() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('owner of ' || new.phone_number, 0));
  -- Who had the number before loses the badge too, and with it the row here.
  update public.users set phone_verified = false
  where id = (select member from private.proven_numbers where phone_number = new.phone_number and member <> new.id);
  delete from private.proven_numbers where member = new.id and phone_number <> new.phone_number;
  insert into private.proven_numbers values (new.phone_number, new.id) on conflict (phone_number) do nothing;
  return null;
end $$;
-- Codes are checked by the backend. What clients write, staff among them, proves nothing.
create trigger keep_proof_of_number after insert or update of phone_number, phone_verified on public.users
  for each row when (new.phone_verified and new.phone_number <> '' and not private.is_client_write())
  execute function private.keep_proof_of_number();

create function private.end_proof_of_number() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.proven_numbers where member = new.id;
  return null;
end $$;
create trigger end_proof_of_number after update of phone_number, phone_verified on public.users
  for each row when (not new.phone_verified or new.phone_number = '') execute function private.end_proof_of_number();

-- The member whom somebody means with a phone number.
create or replace function private.find_partner(canonical text) returns uuid
language sql stable set search_path = '' as $$
  select member from private.proven_numbers
  where phone_number = canonical and member <> (select auth.uid())
    and not private.is_block_between(member, (select auth.uid()))
$$;

-- Asks whoever proved a number about the relationships that were registered with it. Also those that had asked its
-- former owner and got no answer.
create or replace function private.link_relationships(newcomer uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  number text := (select phone_number from private.proven_numbers where member = newcomer);
  shown_newcomer uuid := case when private.is_found_by_number(newcomer) then newcomer end;
  concerned uuid[];
  named public.relationships;
begin
  select array_agg(user_id) || array_agg(partner_user_id) into concerned from public.relationships r
  where partner_phone = number and status <> 'ended' and user_id <> newcomer
    and partner_user_id is distinct from newcomer and (partner_user_id is null or not private.is_confirmed(r));
  if concerned is null then return; end if;
  perform private.lock_members(variadic concerned || newcomer);

  for named in
    select * from public.relationships r
    where partner_phone = number and status <> 'ended' and user_id = any (concerned) and user_id <> newcomer
      and partner_user_id is distinct from newcomer and (partner_user_id is null or not private.is_confirmed(r))
    order by user_id, status desc, created_at
  loop
    update public.relationship_requests set status = 'rejected'
    where relationship_id = named.id and to_user_id <> newcomer and status = 'pending';
    update public.relationships set partner_user_id = null where id = named.id and partner_user_id is not null;

    continue when private.is_block_between(named.user_id, newcomer) or private.is_restricted(named.user_id, 'all')
      or exists (select from public.relationships
        where user_id = named.user_id and partner_user_id = newcomer and status <> 'ended')
      or exists (select from public.relationship_requests
        where from_user_id = named.user_id and to_user_id = newcomer and status = 'pending');
    update public.relationships set partner_user_id = shown_newcomer where id = named.id returning * into named;
    perform private.ask_partner(named, newcomer, named.type);
    perform private.notify(named.user_id, 'partner_registered', 'Partner Registered',
      'Your partner has registered and the relationship has been linked',
      jsonb_strip_nulls(jsonb_build_object('relationshipId', named.id, 'partnerUserId', shown_newcomer)));
  end loop;
end $$;

revoke execute on function private.has_proven_number, private.keep_proof_of_number, private.end_proof_of_number
  from public, anon, authenticated;
