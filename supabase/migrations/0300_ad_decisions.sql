-- What admins decide about an ad is the version that they saw, and a payment that is sent again is the same payment.

create or replace function public.submit_ad_payment(
  ad uuid, method uuid, proof text, reference text default null, new_id uuid default gen_random_uuid()
) returns public.payment_submissions
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  paid public.advertisements;
  stored public.payment_submissions;
  is_new boolean;
  staff uuid;
begin
  perform private.refuse_unless_active();
  select * into paid from public.advertisements where id = ad and me in (user_id, created_by) for update;
  if paid.id is null then perform private.refuse('This is not your advertisement.'); end if;
  select * into stored from public.payment_submissions where id = new_id and user_id = me and advertisement_id = ad;
  is_new := not found;
  if stored.status <> 'pending' then return stored; end if;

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

  if is_new then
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

drop function public.verify_ad_payment(uuid, text, text);

-- An admin's verdict, once for each payment: the payment, its ad, the receipt and the member's notice together. Who
-- edits an ad submits the same proof again: that gives no second receipt. `seen` is when the ad that the admin looked
-- at was last changed.
create function public.verify_ad_payment(
  submission uuid, verdict text, reason text default null, seen timestamptz default null
) returns public.payment_submissions
language plpgsql security definer set search_path = '' as $$
declare
  one public.payment_submissions;
  advertised public.advertisements;
  receipt public.ad_payment_receipts;
  why text := nullif(reason, '');
begin
  if not private.is_admin() then perform private.refuse('Only admins can verify payments.'); end if;
  if verdict is null or verdict not in ('approved', 'rejected') then
    raise exception 'A payment is approved or rejected.' using errcode = '22023';
  end if;
  select * into one from public.payment_submissions where id = submission;
  -- In the order in which a payment is submitted: first the ad, then the payment.
  select * into advertised from public.advertisements where id = one.advertisement_id for update;
  select * into one from public.payment_submissions where id = submission for update;
  if one.id is null or one.status <> 'pending' then
    raise exception 'This payment has already been decided.' using errcode = '22023';
  elsif advertised.updated_at <> seen then
    raise exception 'This advertisement has changed since you opened the list. Please look at it again.'
      using errcode = '22023';
  end if;
  -- Payments with the same proof wait for one another.
  perform pg_advisory_xact_lock(hashtextextended('proof ' || one.payment_proof_url, 0));

  update public.payment_submissions set status = verdict, verified_by = (select auth.uid()), verified_at = now(),
    rejection_reason = case when verdict = 'rejected' then why end
  where id = submission returning * into one;
  update public.advertisements set
    billing_status = case verdict when 'approved' then 'paid' else 'failed' end,
    status = verdict, active = verdict = 'approved',
    rejection_reason = case when verdict = 'rejected' then why end
  where id = one.advertisement_id;

  if verdict = 'approved' then
    select r.* into receipt from public.ad_payment_receipts r
    join public.payment_submissions s on s.id = r.payment_submission_id
    where s.payment_proof_url = one.payment_proof_url and s.payment_proof_url <> '';
    if not found then
      insert into public.ad_payment_receipts (advertisement_id, payment_submission_id, user_id, amount, currency, receipt_number)
      values (one.advertisement_id, one.id, one.user_id, one.amount, coalesce(nullif(one.currency, ''), 'USD'),
        private.new_receipt_number())
      returning * into receipt;
    end if;
  end if;
  -- An admin who decides about their own payment is told like everybody.
  perform private.store_notification(one.user_id, 'payment_' || verdict, 'Ad payment ' || verdict,
    case verdict when 'approved' then 'Your ad payment was approved. A receipt is now available.'
      else 'Your ad payment was rejected. Please check the rejection reason.' end,
    jsonb_strip_nulls(jsonb_build_object('advertisementId', one.advertisement_id,
      'receiptNumber', receipt.receipt_number, 'rejectionReason', case when verdict = 'rejected' then why end)));
  return one;
end $$;

-- For the head of the admins' list, which is read in pages.
create function public.ad_totals() returns table (ads int, active int, impressions bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  if not private.is_admin() then perform private.refuse('Only admins see the figures of all ads.'); end if;
  return query select count(*)::int, count(*) filter (where ad.active)::int, coalesce(sum(ad.impressions), 0)::bigint
  from public.advertisements ad;
end $$;

revoke execute on function public.verify_ad_payment, public.ad_totals from public, anon;
grant execute on function public.verify_ad_payment, public.ad_totals to authenticated, service_role;
