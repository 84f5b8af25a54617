-- Staff hear of an ad's payments when the first one waits for them, and not again until it is decided.
create or replace function public.submit_ad_payment(
  ad uuid, method uuid, proof text, reference text default null, new_id uuid default gen_random_uuid()
) returns public.payment_submissions
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  paid public.advertisements;
  stored public.payment_submissions;
  is_new boolean;
  is_known boolean;
  staff uuid;
begin
  perform private.refuse_unless_active();
  select * into paid from public.advertisements where id = ad and me in (user_id, created_by) for update;
  if paid.id is null then perform private.refuse('This is not your advertisement.'); end if;
  select * into stored from public.payment_submissions where id = new_id and user_id = me and advertisement_id = ad;
  is_new := not found;
  if stored.status <> 'pending' then return stored; end if;
  is_known := exists (select from public.payment_submissions where advertisement_id = ad and status = 'pending');

  if coalesce(paid.total_budget, 0) <= 0 then
    raise exception 'Set a daily and total budget.' using errcode = '22023';
  elsif not exists (select from public.payment_methods where id = method and is_active) then
    raise exception 'This payment method is no longer offered. Please choose another one.' using errcode = '22023';
  elsif not exists (select from storage.objects
    where bucket_id = 'payment-proofs' and name = proof and owner_id = me::text) then
    perform private.refuse('Upload proof of payment.');
  end if;

  if is_new then
    insert into public.payment_submissions (id, user_id, advertisement_id, payment_method_id, amount,
      payment_proof_url, transaction_reference)
    values (new_id, me, ad, method, paid.total_budget, proof, nullif(btrim(reference), ''))
    returning * into stored;
  elsif (stored.payment_method_id, stored.amount, stored.payment_proof_url, stored.transaction_reference)
    is distinct from (method, paid.total_budget, proof, nullif(btrim(reference), '')) then
    -- The answer to the first try got lost, and something was mended before the second.
    update public.payment_submissions set payment_method_id = method, amount = paid.total_budget,
      payment_proof_url = proof, transaction_reference = nullif(btrim(reference), '')
    where id = new_id returning * into stored;
    update public.advertisements set updated_at = clock_timestamp() where id = ad;
  end if;
  -- A rejected ad that is paid for again waits for another decision.
  update public.advertisements set
    billing_status = case when billing_status in ('failed', 'unpaid') then 'pending' else billing_status end,
    status = case status when 'rejected' then 'pending' else status end
  where id = ad and (billing_status in ('failed', 'unpaid') or status = 'rejected');

  if not is_known then
    for staff in select id from public.users where role <> 'user' loop
      begin
        perform private.notify(staff, 'payment_submission', 'Ad Payment Submitted',
          (select full_name from public.users where id = me) || ' submitted ad payment proof for review.',
          jsonb_build_object('advertisementId', ad, 'submissionId', stored.id));
      exception when others then
        raise warning 'A notice of payment % was not stored: %', stored.id, sqlerrm;
      end;
    end loop;
  end if;
  return stored;
end $$;
