-- The types of a relationship begin with different sounds: "a serious relationship", "an engaged one".
create or replace function private.ask_partner(one public.relationships, partner uuid, relationship_type text)
returns void language plpgsql set search_path = '' as $$
declare
  registrant text := (select full_name from public.users where id = one.user_id);
begin
  if exists (select from public.relationship_requests r where relationship_id = one.id and to_user_id = partner
    and status = 'pending' and r.relationship_type = ask_partner.relationship_type) then
    return;
  end if;
  update public.relationship_requests set status = 'rejected'
  where from_user_id = one.user_id and to_user_id = partner and status = 'pending';
  insert into public.relationship_requests (from_user_id, from_user_name, to_user_id, relationship_type, relationship_id)
  values (one.user_id, registrant, partner, ask_partner.relationship_type, one.id);
  perform private.notify(partner, 'relationship_request', 'New Relationship Request',
    registrant || ' sent you ' || case when ask_partner.relationship_type ~* '^[aeiou]' then 'an ' else 'a ' end
      || ask_partner.relationship_type || ' relationship request',
    jsonb_build_object('relationshipId', one.id, 'fromUserId', one.user_id));
end $$;
