-- How advertisements are paid for: outside the app, with a proof that an admin checks. And what their events cost.

/* Payment methods ------------------------------------------------------------------------------------------ */

create table public.payment_methods (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> '' and length(name) <= 200),
  description text check (length(description) <= 1000),
  payment_type text not null default 'other'
    check (payment_type in ('bank_transfer', 'mobile_money', 'cash', 'crypto', 'other')),
  -- Not `jsonb`: members read the lines in the order in which they were written.
  account_details json check (length(account_details::text) <= 10000),
  instructions text check (length(instructions) <= 5000),
  display_order int not null default 0,
  icon_emoji text check (length(icon_emoji) <= 20),
  is_active boolean not null default true
);
alter table public.payment_methods enable row level security;
revoke all on public.payment_methods from public, anon, authenticated;
grant select, insert, update, delete on public.payment_methods to authenticated, service_role;
-- Nobody pays into an account that was closed.
create policy "members read where to pay, admins every method" on public.payment_methods for select to authenticated
  using (is_active or (select private.is_admin()));
create policy "admins add payment methods" on public.payment_methods for insert to authenticated
  with check ((select private.is_admin()));
create policy "admins change payment methods" on public.payment_methods for update to authenticated
  using ((select private.is_admin()));
create policy "admins delete payment methods" on public.payment_methods for delete to authenticated
  using ((select private.is_admin()));
create trigger refuse_unless_admin before update or delete on public.payment_methods
  for each statement execute function private.refuse_unless_admin();

/* Payments and receipts ------------------------------------------------------------------------------------ */

-- They are the books: they stay when the ad, the method or the member goes.
create table public.payment_submissions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid constraint payment_submissions_user_id_fkey references public.users (id) on delete set null,
  advertisement_id uuid constraint payment_submissions_advertisement_id_fkey
    references public.advertisements (id) on delete set null,
  payment_method_id uuid constraint payment_submissions_payment_method_id_fkey
    references public.payment_methods (id) on delete set null,
  amount numeric not null check (amount > 0),
  currency text not null default 'USD' check (length(currency) <= 10),
  -- The proof's name in the bucket `payment-proofs`.
  payment_proof_url text not null check (length(payment_proof_url) <= 500),
  transaction_reference text check (length(transaction_reference) <= 500),
  payment_date date not null default (now() at time zone 'utc')::date,
  notes text check (length(notes) <= 2000),
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  verified_by uuid references public.users (id) on delete set null,
  verified_at timestamptz,
  rejection_reason text check (length(rejection_reason) <= 2000),
  created_at timestamptz not null default now()
);
create index payment_submissions_user_id_idx on public.payment_submissions (user_id);
create index payment_submissions_advertisement_id_idx on public.payment_submissions (advertisement_id);
create index payment_submissions_payment_method_id_idx on public.payment_submissions (payment_method_id);
create index payment_submissions_verified_by_idx on public.payment_submissions (verified_by);
create index payment_submissions_proof_idx on public.payment_submissions (payment_proof_url);
create index payment_submissions_status_idx on public.payment_submissions (status, created_at desc);

create table public.ad_payment_receipts (
  id uuid primary key default gen_random_uuid(),
  advertisement_id uuid constraint ad_payment_receipts_advertisement_id_fkey
    references public.advertisements (id) on delete set null,
  payment_submission_id uuid not null references public.payment_submissions (id),
  user_id uuid references public.users (id) on delete set null,
  amount numeric not null,
  currency text not null default 'USD',
  receipt_number text not null unique,
  issued_at timestamptz not null default now()
);
create index ad_payment_receipts_advertisement_id_idx on public.ad_payment_receipts (advertisement_id);
create index ad_payment_receipts_payment_submission_id_idx on public.ad_payment_receipts (payment_submission_id);
create index ad_payment_receipts_user_id_idx on public.ad_payment_receipts (user_id, issued_at desc);

alter table public.payment_submissions enable row level security;
alter table public.ad_payment_receipts enable row level security;
revoke all on public.payment_submissions, public.ad_payment_receipts from public, anon, authenticated;
grant select, insert, update, delete on public.payment_submissions, public.ad_payment_receipts to service_role;
-- Written by the procedures below alone.
grant select on public.payment_submissions, public.ad_payment_receipts to authenticated;
create policy "members read their own payments, admins all" on public.payment_submissions for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_admin()));
create policy "members read their own receipts, admins all" on public.ad_payment_receipts for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_admin()));

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('payment-proofs', 'payment-proofs', false, 10485760, array['image/jpeg']);
create policy "members add proofs of their payments" on storage.objects for insert to authenticated
  with check (bucket_id = 'payment-proofs' and starts_with(name, 'payment_proof_' || (select auth.uid()) || '_'));
create policy "members see proofs of their payments, admins all" on storage.objects for select to authenticated
  using (bucket_id = 'payment-proofs' and (owner_id = (select auth.uid())::text or (select private.is_admin())));

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own payment.
create function public.submit_ad_payment(
  ad uuid, method uuid, proof text, reference text default null, new_id uuid default gen_random_uuid()
) returns public.payment_submissions
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (select auth.uid());
  paid public.advertisements;
  stored public.payment_submissions;
begin
  perform private.refuse_unless_active();
  select * into paid from public.advertisements where id = ad and me in (user_id, created_by) for update;
  if paid.id is null then perform private.refuse('This is not your advertisement.'); end if;
  select * into stored from public.payment_submissions where id = new_id and user_id = me;
  if found then return stored; end if;

  if coalesce(paid.total_budget, 0) <= 0 then
    raise exception 'Set a daily and total budget.' using errcode = '22023';
  elsif not exists (select from public.payment_methods where id = method and is_active) then
    raise exception 'This payment method is no longer offered. Please choose another one.' using errcode = '22023';
  elsif not exists (select from storage.objects
    where bucket_id = 'payment-proofs' and name = proof and owner_id = me::text) then
    perform private.refuse('Upload proof of payment.');
  end if;

  insert into public.payment_submissions (id, user_id, advertisement_id, payment_method_id, amount, payment_proof_url,
    transaction_reference)
  values (new_id, me, ad, method, paid.total_budget, proof, nullif(btrim(reference), ''))
  returning * into stored;
  update public.advertisements set billing_status = 'pending' where id = ad and billing_status in ('failed', 'unpaid');
  perform private.notify(id, 'payment_submission', 'Ad Payment Submitted',
    (select full_name from public.users where id = me) || ' submitted ad payment proof for review.',
    jsonb_build_object('advertisementId', ad, 'submissionId', stored.id))
  from public.users where role <> 'user';
  return stored;
end $$;

create function private.new_receipt_number() returns text
language plpgsql volatile set search_path = '' as $$
declare
  signs constant text := '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ';
  number text;
begin
  loop
    select 'AD-' || to_char(now() at time zone 'utc', 'YYYYMMDD') || '-'
      || string_agg(substr(signs, 1 + floor(random() * 36)::int, 1), '') into number
    from generate_series(1, 6);
    exit when not exists (select from public.ad_payment_receipts where receipt_number = number);
  end loop;
  return number;
end $$;

-- An admin's verdict, once for each payment: the payment, its ad, the receipt and the member's notice together. Who
-- edits an ad submits the same proof again: that gives no second receipt.
create function public.verify_ad_payment(submission uuid, verdict text, reason text default null)
returns public.payment_submissions
language plpgsql security definer set search_path = '' as $$
declare
  one public.payment_submissions;
  receipt public.ad_payment_receipts;
  why text := nullif(btrim(reason), '');
begin
  if not private.is_admin() then perform private.refuse('Only admins can verify payments.'); end if;
  if verdict is null or verdict not in ('approved', 'rejected') then
    raise exception 'A payment is approved or rejected.' using errcode = '22023';
  end if;
  -- Payments with the same proof wait for one another.
  select * into one from public.payment_submissions where id = submission;
  perform pg_advisory_xact_lock(hashtextextended('proof ' || one.payment_proof_url, 0));
  select * into one from public.payment_submissions where id = submission for update;
  if one.id is null or one.status <> 'pending' then
    raise exception 'This payment has already been decided.' using errcode = '22023';
  end if;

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
    where s.payment_proof_url = one.payment_proof_url;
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

/* Who changes an ad ---------------------------------------------------------------------------------------- */

-- Approval, billing, spend and bids are the admins'. Moderators see all ads and change their own, like anybody.
drop policy "owners and staff change ads" on public.advertisements;
create policy "owners and admins change ads" on public.advertisements for update to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_admin()));
drop policy "owners and staff delete ads" on public.advertisements;
create policy "owners and admins delete ads" on public.advertisements for delete to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_admin()));
-- Made on the device, so that sending a new ad again doesn't make a second one.
grant insert (id) on public.advertisements to authenticated;

-- What the public and the price of an ad depend on, and an admin approved.
create function private.approved_part(ad public.advertisements) returns jsonb
language sql immutable set search_path = '' as $$
  select to_jsonb(ad) - array['status', 'active', 'rejection_reason', 'billing_status', 'billing_provider',
      'billing_txn_id', 'spend', 'impressions', 'clicks', 'likes', 'comments', 'shares', 'updated_at', 'targeting']
    || jsonb_build_object('targeting',
      coalesce(ad.targeting, '{}') - array['bidding', 'paymentMethod', 'paymentProofUrl'])
$$;

create or replace function private.guard_ad_update() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not private.is_client_write() then
    return new;
  end if;
  new.updated_at := now();
  if private.is_admin() then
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
  if new.status in ('approved', 'rejected') and private.approved_part(new) <> private.approved_part(old) then
    new.status := 'pending';
  end if;
  return new;
end $$;

create function private.leave_bids_to_admins() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() and not private.is_admin() then
    new.targeting := new.targeting - 'bidding';
  end if;
  return new;
end $$;
create trigger leave_bids_to_admins before insert on public.advertisements
  for each row when (new.targeting ? 'bidding') execute function private.leave_bids_to_admins();

/* What events cost ----------------------------------------------------------------------------------------- */

-- Counted as they come, like impressions and clicks: nobody goes through a million rows to see a figure.
alter table public.advertisements
  add column likes int not null default 0,
  add column comments int not null default 0,
  add column shares int not null default 0;

-- With the new columns: its rows count as rows of the table.
create or replace view private.running_ads as
  select * from public.advertisements
  where active and status = 'approved' and billing_status = 'paid'
    and coalesce(start_date, '-infinity') <= now() and coalesce(end_date, 'infinity') >= now();

create function private.count_ad_engagements() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.advertisements ad set likes = ad.likes + added.likes, comments = ad.comments + added.comments,
    shares = ad.shares + added.shares
  from (
    select advertisement_id, count(*) filter (where engagement_type = 'like')::int as likes,
      count(*) filter (where engagement_type = 'comment')::int as comments,
      count(*) filter (where engagement_type = 'share')::int as shares
    from added_events group by 1
  ) added
  where ad.id = added.advertisement_id;
  return null;
end $$;
create trigger count_added after insert on public.ad_engagements referencing new table as added_events
  for each statement execute function private.count_ad_engagements();

update public.advertisements ad set
  likes = (select count(*) from public.ad_engagements where advertisement_id = ad.id and engagement_type = 'like'),
  comments = (select count(*) from public.ad_engagements where advertisement_id = ad.id and engagement_type = 'comment'),
  shares = (select count(*) from public.ad_engagements where advertisement_id = ad.id and engagement_type = 'share');

create table public.ad_system_settings (
  id text primary key default 'default' check (id = 'default'),
  settings jsonb not null default '{}' check (length(settings::text) <= 10000)
);
alter table public.ad_system_settings enable row level security;
revoke all on public.ad_system_settings from public, anon, authenticated;
grant select, insert, update on public.ad_system_settings to authenticated;
grant select, insert, update, delete on public.ad_system_settings to service_role;
create policy "staff read the prices of ads" on public.ad_system_settings for select to authenticated
  using ((select private.is_staff()));
create policy "admins set the prices of ads" on public.ad_system_settings for insert to authenticated
  with check ((select private.is_admin()));
create policy "admins change the prices of ads" on public.ad_system_settings for update to authenticated
  using ((select private.is_admin()));
create trigger refuse_unless_admin before update on public.ad_system_settings
  for each statement execute function private.refuse_unless_admin();

-- Computes what every ad has cost so far, at the prices and the competition of this moment, and stores it.
create function public.compute_ad_spend() returns table (
  advertisement_id uuid, competitors int, bid_multiplier float, effective_cpm float, effective_cpc float,
  effective_cpe float, spend float
)
language plpgsql security definer set search_path = '' as $$
#variable_conflict use_column
begin
  if not private.is_admin() then perform private.refuse('Only admins can compute what ads cost.'); end if;
  return query
  with defaults as (
    select coalesce((bidding ->> 'defaultCpm')::float, 0.5) as cpm, coalesce((bidding ->> 'defaultCpc')::float, 0.05) as cpc,
      coalesce((bidding ->> 'defaultCpe')::float, 0.1) as cpe,
      coalesce((bidding ->> 'defaultMaxMultiplier')::float, 2) as highest,
      coalesce((bidding ->> 'competitorStep')::float, 0.1) as step
    from (select (select settings -> 'bidding' from public.ad_system_settings where id = 'default') as bidding) stored
  ),
  ads as (
    select ad.*, coalesce(nullif(placement, ''), 'feed') || ':'
        || coalesce(nullif(targeting -> 'bidding' ->> 'niche', ''), 'general') as rivals,
      active and status = 'approved' and billing_status = 'paid' as is_running, targeting -> 'bidding' as own
    from public.advertisements ad
  ),
  compared as (
    select ads.*, greatest(count(*) filter (where is_running) over (partition by rivals) - 1, 0)::int as competitors
    from ads
  ),
  priced as (
    select c.*, coalesce(nullif((own ->> 'cpm')::float, 0), d.cpm) as cpm, coalesce(nullif((own ->> 'cpc')::float, 0), d.cpc) as cpc,
      coalesce(nullif((own ->> 'cpe')::float, 0), d.cpe) as cpe,
      least(1 + competitors * d.step, coalesce(nullif((own ->> 'maxMultiplier')::float, 0), d.highest)) as multiplier
    from compared c, defaults d
  ),
  computed as (
    select p.id, p.competitors, multiplier, cpm * multiplier as cpm, cpc * multiplier as cpc, cpe * multiplier as cpe,
      least(impressions * (cpm * multiplier / 1000) + clicks * cpc * multiplier
        + (likes + comments + shares) * cpe * multiplier, coalesce(nullif(total_budget, 0)::float, 'infinity')) as cost
    from priced p
  ),
  stored as (
    update public.advertisements ad set spend = cost::numeric from computed
    where ad.id = computed.id and ad.spend <> cost::numeric
  )
  select id, competitors, multiplier, cpm, cpc, cpe, cost from computed;
end $$;

revoke execute on function private.new_receipt_number, private.approved_part, private.leave_bids_to_admins,
  private.count_ad_engagements from public, anon;
grant execute on function private.approved_part to authenticated, service_role;
revoke execute on function public.submit_ad_payment, public.verify_ad_payment, public.compute_ad_spend from public, anon;
grant execute on function public.submit_ad_payment, public.verify_ad_payment, public.compute_ad_spend
  to authenticated, service_role;
