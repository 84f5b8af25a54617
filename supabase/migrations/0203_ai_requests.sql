-- Whoever may not write to the assistant doesn't get past it to the provider either.
create or replace function public.count_ai_request(member uuid, kind text, most int) returns boolean
language sql security definer set search_path = '' as $$
  insert into private.ai_requests as counted (member, kind) values (count_ai_request.member, count_ai_request.kind)
  on conflict on constraint ai_requests_pkey do update set
    requests = case when counted.since > now() - interval '1 hour' then counted.requests + 1 else 1 end,
    since = case when counted.since > now() - interval '1 hour' then counted.since else now() end
  returning requests <= most and not private.is_restricted(count_ai_request.member, 'messages')
$$;
