-- Refusing one payment of an ad leaves alone what another one paid for.

-- An admin's verdict, once for each payment: the payment, its ad, the receipt and the member's notice together. Who
-- edits an ad submits the same proof again: that gives no second receipt, and refusing the edit doesn't undo the
-- payment. `seen` is when the ad that the admin looked at was last changed.
create or replace function public.verify_ad_payment(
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
  select r.* into receipt from public.ad_payment_receipts r
  join public.payment_submissions s on s.id = r.payment_submission_id
  where s.payment_proof_url = one.payment_proof_url and s.payment_proof_url <> '';

  -- The ad goes by its last payment: an earlier one can still be refused without taking down what was paid for since.
  update public.advertisements set
    billing_status = case when verdict = 'approved' or receipt.advertisement_id = one.advertisement_id then 'paid'
      else 'failed' end,
    status = verdict, active = verdict = 'approved',
    rejection_reason = case when verdict = 'rejected' then why end
  where id = one.advertisement_id and (verdict = 'approved' or not exists (
    select from public.payment_submissions later
    where later.advertisement_id = one.advertisement_id and later.created_at > one.created_at
      and later.status <> 'rejected'));

  if verdict = 'approved' and receipt.id is null then
    insert into public.ad_payment_receipts (advertisement_id, payment_submission_id, user_id, amount, currency, receipt_number)
    values (one.advertisement_id, one.id, one.user_id, one.amount, coalesce(nullif(one.currency, ''), 'USD'),
      private.new_receipt_number())
    returning * into receipt;
  end if;
  -- An admin who decides about their own payment is told like everybody.
  perform private.store_notification(one.user_id, 'payment_' || verdict, 'Ad payment ' || verdict,
    case verdict when 'approved' then 'Your ad payment was approved. A receipt is now available.'
      else 'Your ad payment was rejected. Please check the rejection reason.' end,
    jsonb_strip_nulls(jsonb_build_object('advertisementId', one.advertisement_id,
      'receiptNumber', case when verdict = 'approved' then receipt.receipt_number end,
      'rejectionReason', case when verdict = 'rejected' then why end)));
  return one;
end $$;
