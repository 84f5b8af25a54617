-- What one member can cause another: whose name a notice holds, and how often somebody is alarmed.

-- The name of `member` as a notice to `recipient` may hold it, beside what the member did: "Anna has cancelled ...".
-- Somebody who was blocked could write a threat into their name and send it by any act that stays open to them, so
-- across a block, whoever blocked whom, it is `otherwise`: a neutral word such as 'Someone' or 'Your partner'.
create function private.name_for(recipient uuid, member uuid, otherwise text default 'Someone') returns text
language sql stable security definer set search_path = '' as $$
  select case when private.is_block_between(recipient, member) then otherwise
    else coalesce((select nullif(btrim(full_name), '') from public.users where id = member), otherwise) end
$$;

-- Heads an act of the caller that alarms `recipient`, and refuses it when the caller did it `most` times within `per`.
-- `act` names what is counted together; acts that share a name share the limit. Limit what begins something (asking,
-- booking, moving), never what takes it back or answers: that must stay possible, and can't happen more often.
-- An act that fails later isn't counted. Simultaneous calls wait for one another.
create function private.refuse_if_too_often(
  recipient uuid, act text, most int, per interval,
  reason text default 'You have done this several times already. Please try again later.'
) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- There are `most` places. Each is free again when `per` has passed.
  for place in 1 .. most loop
    insert into private.told_acts (sender, recipient, type, about)
    values ((select auth.uid()), refuse_if_too_often.recipient, act, 'place ' || place)
    on conflict on constraint told_acts_pkey do update set told_at = now()
      where told_acts.told_at <= now() - per;
    if found then return; end if;
  end loop;
  raise exception '%', reason using errcode = '22023';
end $$;
revoke execute on function private.name_for, private.refuse_if_too_often from public, anon, authenticated;
