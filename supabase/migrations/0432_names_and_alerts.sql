-- A name is read in notices, beside what somebody did.

-- "luckywin.click" is an address as well: new endings come every year. "Dr.Smith" stays a name.
create or replace function private.holds_web_address(text text) returns boolean
language sql immutable set search_path = '' as $$
  select text ~* '://|\mwww\.|[[:alnum:]]{3}\.[a-z]{2,}\M|[[:alnum:]]\.(com|net|org|info|biz|app|dev|xyz|shop|site|online|link|live|club|top)\M|\m(t|wa|fb)\.(me|co)\M'
$$;

create or replace function private.guard_name() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    -- Refused here, the whole sign-up would fail without a word.
    new.full_name := case when private.holds_web_address(new.full_name)
      then regexp_replace(new.full_name, '[.:/]+', ' ', 'g') else new.full_name end;
  elsif private.is_client_write() and new.full_name is distinct from old.full_name then
    -- Some characters are there and can't be seen.
    if new.full_name !~ '[^\s\u00a0\u00ad\u034f\u061c\u115f\u1160\u180b-\u180e\u2000-\u200f\u2028-\u202f\u205f-\u206f\u2800\u3000\u3164\ufeff\uffa0]' then
      perform private.refuse('Please enter your name.');
    elsif private.holds_web_address(new.full_name) then
      perform private.refuse('A name can''t hold a web address.');
    end if;
  end if;
  return new;
end $$;

-- Who registers somebody again and again alarms that member's partner once a day.
create or replace function private.alert_present_partner(member uuid, new_partner uuid, culprit_did text, notice text)
returns void language plpgsql set search_path = '' as $$
declare
  present public.relationships;
begin
  select * into present from public.relationships
  where user_id = member and status <> 'ended' and partner_user_id is distinct from new_partner
    and partner_user_id <> (select auth.uid())
  order by status desc, created_at limit 1;
  if present.id is null or private.is_block_between(present.partner_user_id, (select auth.uid()))
    or not private.is_news(present.partner_user_id, 'cheating_alert', concat_ws(' ', member, new_partner, current_date)) then
    return;
  end if;

  insert into public.cheating_alerts (user_id, partner_user_id, alert_type, description)
  values (present.partner_user_id, member, 'duplicate_registration',
    culprit_did || ' while already in a ' || present.status || ' relationship.');
  perform private.notify(present.partner_user_id, 'cheating_alert', 'Suspicious Activity Detected', notice,
    jsonb_build_object('relationshipId', present.id));
end $$;
