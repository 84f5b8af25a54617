-- An ad spends no more than was paid for it, its pictures don't vanish, and staff hear of what waits for them.

/* What was paid ---------------------------------------------------------------------------------------------- */

-- The highest total budget that payments cover. An ad whose budget is raised beyond it waits for the difference.
alter table public.advertisements add column paid_budget numeric not null default 0;
update public.advertisements set paid_budget = coalesce(total_budget, 0) where billing_status = 'paid';

-- With the new column: its rows count as rows of the table.
create or replace view private.running_ads as
  select * from public.advertisements
  where active and status = 'approved' and billing_status = 'paid'
    and coalesce(start_date, '-infinity') <= now() and coalesce(end_date, 'infinity') >= now();

create or replace function public.running_ads() returns setof public.advertisements
language sql volatile security definer set search_path = '' as $$
  select shown.*
  from (select * from private.running_ads order by random() limit 100) ad,
    jsonb_populate_record(ad::public.advertisements, '{
      "billing_provider": null, "billing_txn_id": null, "targeting": null, "rejection_reason": null,
      "daily_budget": null, "total_budget": null, "spend": 0, "paid_budget": 0
    }') shown
$$;

-- What the public and the price of an ad depend on, and an admin approved.
create or replace function private.approved_part(ad public.advertisements) returns jsonb
language sql immutable set search_path = '' as $$
  select to_jsonb(ad) - array['status', 'active', 'rejection_reason', 'billing_status', 'billing_provider',
      'billing_txn_id', 'spend', 'paid_budget', 'impressions', 'clicks', 'likes', 'comments', 'shares', 'updated_at',
      'targeting']
    || jsonb_build_object('targeting',
      coalesce(ad.targeting, '{}') - array['bidding', 'paymentMethod', 'paymentProofUrl'])
$$;

create or replace function private.guard_ad_insert() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
  if new.billing_status = 'paid' then
    new.paid_budget := coalesce(new.total_budget, 0);
  end if;
  if not private.is_client_write() or private.is_admin() then
    return new;
  end if;
  if new.status <> 'pending' or new.billing_status not in ('pending', 'unpaid') or new.spend <> 0
    or new.rejection_reason <> '' or new.sponsor_verified then
    perform private.refuse('A new advertisement waits for review and payment.');
  end if;
  if new.sponsor_name <> ''
    and new.sponsor_name is distinct from (select full_name from public.users where id = me) then
    perform private.refuse('You can only sponsor in your own name.');
  end if;
  if new.promoted_post_id is not null
      and not exists (select from public.posts where id = new.promoted_post_id and user_id = me)
    or new.promoted_reel_id is not null
      and not exists (select from public.reels where id = new.promoted_reel_id and user_id = me) then
    perform private.refuse('You can only promote what you published.');
  end if;
  return new;
end $$;

create or replace function private.guard_ad_update() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not private.is_client_write() then
    return new;
  end if;
  new.updated_at := now();
  if private.is_admin() then
    -- Whoever marks an ad as paid vouches for its whole budget. Marked unpaid, it has to be paid anew; one that is
    -- rejected was paid all the same.
    if new.billing_status = 'paid' then
      new.paid_budget := greatest(new.paid_budget, new.total_budget);
    elsif old.billing_status = 'paid' and new.status <> 'rejected' then
      new.paid_budget := 0;
    end if;
    return new;
  end if;
  if new.status <> old.status and new.status not in ('pending', 'paused', 'draft') then
    perform private.refuse('Only admins can decide on an advertisement.');
  end if;
  if (new.active, new.rejection_reason, new.billing_status, new.billing_provider, new.billing_txn_id, new.spend,
      new.sponsor_name, new.sponsor_verified)
    is distinct from (old.active, old.rejection_reason, old.billing_status, old.billing_provider,
      old.billing_txn_id, old.spend, old.sponsor_name, old.sponsor_verified) then
    perform private.refuse('Only admins can change billing and sponsor.');
  end if;
  if new.targeting -> 'bidding' is distinct from old.targeting -> 'bidding' then
    new.targeting := coalesce(new.targeting, '{}') - 'bidding'
      || case when old.targeting ? 'bidding' then jsonb_build_object('bidding', old.targeting -> 'bidding') else '{}' end;
  end if;
  -- Without a budget, an ad would spend without end.
  if new.total_budget is distinct from old.total_budget and (old.billing_status = 'paid' or old.paid_budget > 0) then
    new.billing_status := case when new.total_budget > 0 and new.total_budget <= new.paid_budget then 'paid'
      else 'unpaid' end;
  end if;
  if new.status in ('approved', 'rejected') and private.approved_part(new) <> private.approved_part(old) then
    new.status := 'pending';
  end if;
  return new;
end $$;

-- The total budget that the ad is paid for with this payment.
alter table public.payment_submissions add column covers_budget numeric;

-- Staff hear of an ad's payments when the first one waits for them, and not again until it is decided.
-- Once something was paid, `amount` is the difference to a higher budget.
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
  due numeric;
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
  due := paid.total_budget;
  if paid.paid_budget > 0 and paid.total_budget > paid.paid_budget then
    due := paid.total_budget - paid.paid_budget;
    if exists (select from public.payment_submissions
      where advertisement_id = ad and payment_proof_url = proof and status = 'approved') then
      raise exception 'Your budget is higher than what you paid. Please pay the difference and upload its proof.'
        using errcode = '22023';
    end if;
  end if;

  if is_new then
    insert into public.payment_submissions (id, user_id, advertisement_id, payment_method_id, amount,
      covers_budget, payment_proof_url, transaction_reference)
    values (new_id, me, ad, method, due, paid.total_budget, proof, nullif(btrim(reference), ''))
    returning * into stored;
  elsif (stored.payment_method_id, stored.amount, stored.payment_proof_url, stored.transaction_reference)
    is distinct from (method, due, proof, nullif(btrim(reference), '')) then
    -- The answer to the first try got lost, and something was mended before the second.
    update public.payment_submissions set payment_method_id = method, amount = due,
      covers_budget = paid.total_budget, payment_proof_url = proof, transaction_reference = nullif(btrim(reference), '')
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
  paid_up_to numeric;
  is_covered boolean;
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

  paid_up_to := greatest(advertised.paid_budget,
    case verdict when 'approved' then coalesce(one.covers_budget, one.amount) end);
  is_covered := coalesce(advertised.total_budget, 0) <= paid_up_to and paid_up_to > 0;
  -- The ad goes by its last payment: an earlier one can still be refused without taking down what was paid for since.
  update public.advertisements set paid_budget = paid_up_to,
    billing_status = case when is_covered then 'paid' when verdict = 'approved' then 'unpaid' else 'failed' end,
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
    case when verdict = 'approved' and is_covered then 'Your ad payment was approved. A receipt is now available.'
      when verdict = 'approved' then 'Your ad payment was approved. The ad''s budget is higher by now: it runs once you '
        || 'have paid the difference, or lowered the budget.'
      else 'Your ad payment was rejected. Please check the rejection reason.' end,
    jsonb_strip_nulls(jsonb_build_object('advertisementId', one.advertisement_id,
      'receiptNumber', case when verdict = 'approved' then receipt.receipt_number end,
      'rejectionReason', case when verdict = 'rejected' then why end)));
  return one;
end $$;

/* What waits for staff ---------------------------------------------------------------------------------------- */

-- An ad that its owner paused waits for review again when it goes on. No payment tells staff of it, so this does: once
-- while the notice is unread, and at most once an hour.
create function private.tell_of_resumed_ad() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(u.id, 'ad_review', 'Ad Waiting for Review',
    coalesce(nullif(owner.full_name, ''), 'A member') || ' resumed an ad. It runs again once it is approved.',
    jsonb_build_object('advertisementId', new.id, 'userId', owner.id))
  from public.users owner, public.users u
  where owner.id = (select auth.uid()) and u.role <> 'user' and not exists (
    select from public.notifications n where n.user_id = u.id and n.type = 'ad_review'
      and n.data ->> 'advertisementId' = new.id::text and (not n.read or n.created_at > now() - interval '1 hour'));
  return null;
end $$;
revoke execute on function private.tell_of_resumed_ad from public, anon, authenticated;
create trigger tell_of_resumed_ad after update of status on public.advertisements for each row
  when (old.status = 'paused' and new.status = 'pending' and new.billing_status = 'paid' and private.is_client_write())
  execute function private.tell_of_resumed_ad();
