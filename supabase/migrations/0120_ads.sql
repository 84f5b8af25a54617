-- Advertisements: plain ones and promoted posts or reels, what members did with them, and how they are paid for.
--
-- An ad runs while it is approved, paid and within its dates, and its advertiser isn't banned. It is paid outside the app, with a proof that an admin
-- checks. What was approved is what others see, so a change of it waits for review again. And an ad spends no more than
-- was paid for it: a higher budget waits until the difference is paid.

/* Advertisements ------------------------------------------------------------------------------------------- */

create table public.advertisements (
  id uuid primary key default gen_random_uuid(),
  title text check (length(title) <= 500),
  description text check (length(description) <= 5000),
  image_url text check (length(image_url) <= 2000),
  link_url text check (length(link_url) <= 2000),
  type text default 'card' check (type in ('banner', 'card', 'video')),
  placement text default 'feed' check (placement in ('feed', 'reels', 'messages', 'all')),
  active boolean not null default false,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected', 'paused', 'draft')),
  rejection_reason text,
  billing_status text not null default 'unpaid'
    check (billing_status in ('pending', 'unpaid', 'paid', 'failed', 'refunded')),
  billing_provider text check (length(billing_provider) <= 200),
  billing_txn_id text check (length(billing_txn_id) <= 500),
  start_date timestamptz,
  end_date timestamptz,
  daily_budget numeric,
  total_budget numeric,
  -- The highest total budget that payments cover. An ad whose budget is raised beyond it waits for the difference.
  paid_budget numeric not null default 0,
  spend numeric not null default 0,
  targeting jsonb check (length(targeting::text) <= 20000),
  promoted_post_id uuid references public.posts (id) on delete set null,
  promoted_reel_id uuid references public.reels (id) on delete set null,
  cta_type text check (cta_type in ('whatsapp', 'messenger', 'website')),
  cta_phone text check (length(cta_phone) <= 50),
  cta_message text check (length(cta_message) <= 2000),
  cta_messenger_id text check (length(cta_messenger_id) <= 200),
  cta_url text check (length(cta_url) <= 2000),
  sponsor_name text check (length(sponsor_name) <= 200),
  sponsor_verified boolean not null default false,
  user_id uuid references public.users (id) on delete cascade,
  created_by uuid references public.users (id) on delete set null,
  -- Counted as they come: nobody goes through a million rows to see a figure.
  impressions int not null default 0,
  clicks int not null default 0,
  likes int not null default 0,
  comments int not null default 0,
  shares int not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- "NaN" and "infinity" are valid to the database, and NaN counts as the greatest number. One such value would keep
  -- everybody from learning what ads cost.
  constraint advertisements_readable_budget
    check (total_budget between -1e12 and 1e12 and scale(total_budget) <= 20
      and daily_budget between -1e12 and 1e12 and scale(daily_budget) <= 20),
  constraint advertisements_readable_dates
    check (start_date between '1900-01-01Z' and '9999-01-01Z' and end_date between '1900-01-01Z' and '9999-01-01Z')
);
alter table public.advertisements enable row level security;
revoke all on public.advertisements from anon, authenticated;
grant select, delete on public.advertisements to authenticated;
-- The id is made on the device, so that sending a new ad again doesn't make a second one.
grant insert (id, title, description, image_url, link_url, type, placement, active, status, rejection_reason,
  billing_status, billing_provider, billing_txn_id, start_date, end_date, daily_budget, total_budget, spend,
  targeting, promoted_post_id, promoted_reel_id, cta_type, cta_phone, cta_message, cta_messenger_id, cta_url,
  sponsor_name, sponsor_verified, user_id, created_by)
on public.advertisements to authenticated;
grant update (title, description, image_url, link_url, type, placement, active, status, rejection_reason,
  billing_status, billing_provider, billing_txn_id, start_date, end_date, daily_budget, total_budget, spend,
  targeting, cta_type, cta_phone, cta_message, cta_messenger_id, cta_url, sponsor_name, sponsor_verified)
on public.advertisements to authenticated;

-- Running ads reach members through `running_ads()`, which leaves out what concerns only owner and staff.
create policy "owners and staff read ads" on public.advertisements for select to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_staff()));

create policy "members create ads of their own, admins any" on public.advertisements for insert to authenticated
  with check ((select private.is_admin()) or user_id = (select auth.uid()) and created_by = (select auth.uid()));

create policy "only active members advertise" on public.advertisements as restrictive for insert to authenticated
  with check ((select private.is_active()));

-- Approval, billing, spend and bids are the admins'. Moderators see all ads and change their own, like anybody.
create policy "owners and admins change ads" on public.advertisements for update to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_admin()));

create policy "only active members change ads" on public.advertisements as restrictive for update to authenticated
  using (true) with check ((select private.is_active()));

create policy "owners and admins delete ads" on public.advertisements for delete to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_admin()));

create index advertisements_created_at_idx on public.advertisements (created_at desc);
create index advertisements_running_idx on public.advertisements (created_at desc)
  where active and status = 'approved' and billing_status = 'paid';
create index advertisements_user_id_idx on public.advertisements (user_id, created_at desc);
create index advertisements_created_by_idx on public.advertisements (created_by);
create index advertisements_promoted_post_id_idx on public.advertisements (promoted_post_id);
create index advertisements_promoted_reel_id_idx on public.advertisements (promoted_reel_id);
create index advertisements_file_idx on public.advertisements (private.stored_file(image_url));

create function private.guard_ad_insert() returns trigger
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

create trigger guard_insert before insert on public.advertisements
  for each row execute function private.guard_ad_insert();

create function private.leave_bids_to_admins() returns trigger
language plpgsql set search_path = '' as $$
begin
  if private.is_client_write() and not private.is_admin() then
    new.targeting := new.targeting - 'bidding';
  end if;
  return new;
end $$;
revoke execute on function private.leave_bids_to_admins from public, anon;

create trigger leave_bids_to_admins before insert on public.advertisements
  for each row when (new.targeting ? 'bidding') execute function private.leave_bids_to_admins();

-- What the public and the price of an ad depend on, and an admin approved.
create function private.approved_part(ad public.advertisements) returns jsonb
language sql immutable set search_path = '' as $$
  select to_jsonb(ad) - array['status', 'active', 'rejection_reason', 'billing_status', 'billing_provider',
      'billing_txn_id', 'spend', 'paid_budget', 'impressions', 'clicks', 'likes', 'comments', 'shares', 'updated_at',
      'targeting']
    || jsonb_build_object('targeting',
      coalesce(ad.targeting, '{}') - array['bidding', 'paymentMethod', 'paymentProofUrl'])
$$;
revoke execute on function private.approved_part from public, anon;
grant execute on function private.approved_part to authenticated, service_role;

-- An owner's change of what was approved waits for review again. Admins decide about their own ads too.
create function private.guard_ad_update() returns trigger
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

create trigger guard_update before update on public.advertisements
  for each row execute function private.guard_ad_update();

-- An ad that its owner paused waits for review again when it goes on. No payment tells staff of it, so this does: once
-- while the notice is unread, and at most once an hour.
create function private.tell_of_resumed_ad() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(u.id, 'ad_review', 'Ad Waiting for Review',
    private.name_for(u.id, owner.id, 'A member') || ' resumed an ad. It runs again once it is approved.',
    jsonb_build_object('advertisementId', new.id, 'userId', owner.id))
  from public.users owner, private.staff_members() u (id)
  where owner.id = (select auth.uid()) and not exists (
    select from public.notifications n where n.user_id = u.id and n.type = 'ad_review'
      and n.data ->> 'advertisementId' = new.id::text and (not n.read or n.created_at > now() - interval '1 hour'));
  return null;
end $$;
revoke execute on function private.tell_of_resumed_ad from public, anon, authenticated;

create trigger tell_of_resumed_ad after update of status on public.advertisements for each row
  when (old.status = 'paused' and new.status = 'pending' and new.billing_status = 'paid' and private.is_client_write())
  execute function private.tell_of_resumed_ad();

-- The ads that show. With every column: its rows count as rows of the table.
create view private.running_ads as
  select * from public.advertisements
  where active and status = 'approved' and billing_status = 'paid'
    and coalesce(start_date, '-infinity') <= now() and coalesce(end_date, 'infinity') >= now()
    and not private.is_banned(user_id);

/* What members did with them ------------------------------------------------------------------------------- */

-- These rows are what an advertiser pays for. So they stay, without the name, when a member leaves, and those that no
-- person can make are not stored. Whoever advertises learns how many saw the ad, not who did and when: that would tell
-- when a member is here.

-- An ad that shows, or one of the caller's own: owners try their links too.
create function private.may_open_ad(ad uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.running_ads where id = ad)
    or exists (select from public.advertisements where id = ad and (select auth.uid()) in (user_id, created_by))
$$;

create table public.advertisement_impressions (
  id bigint generated always as identity primary key,
  advertisement_id uuid not null references public.advertisements (id) on delete cascade,
  user_id uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now()
);
alter table public.advertisement_impressions enable row level security;
revoke all on public.advertisement_impressions from anon, authenticated;
grant select on public.advertisement_impressions to authenticated;
grant insert (advertisement_id, user_id) on public.advertisement_impressions to authenticated;

create policy "members read their own, staff all" on public.advertisement_impressions for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create policy "members record what they saw" on public.advertisement_impressions for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_open_ad(advertisement_id));

-- An account without a confirmed address could be anybody's hundredth.
create policy "only members with a confirmed address count" on public.advertisement_impressions as restrictive
  for insert to authenticated with check ((select private.has_confirmed_email((select auth.uid()))));

create index advertisement_impressions_advertisement_id_idx on public.advertisement_impressions (advertisement_id);
create index advertisement_impressions_user_id_idx on public.advertisement_impressions (user_id, created_at);

create table public.advertisement_clicks (
  id bigint generated always as identity primary key,
  advertisement_id uuid not null references public.advertisements (id) on delete cascade,
  user_id uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now()
);
alter table public.advertisement_clicks enable row level security;
revoke all on public.advertisement_clicks from anon, authenticated;
grant select on public.advertisement_clicks to authenticated;
grant insert (advertisement_id, user_id) on public.advertisement_clicks to authenticated;

create policy "members read their own, staff all" on public.advertisement_clicks for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create policy "members record what they opened" on public.advertisement_clicks for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_open_ad(advertisement_id));

create policy "only members with a confirmed address count" on public.advertisement_clicks as restrictive
  for insert to authenticated with check ((select private.has_confirmed_email((select auth.uid()))));

create index advertisement_clicks_advertisement_id_idx on public.advertisement_clicks (advertisement_id);
create index advertisement_clicks_user_id_idx on public.advertisement_clicks (user_id, created_at);

create table public.ad_engagements (
  id bigint generated always as identity primary key,
  advertisement_id uuid not null references public.advertisements (id) on delete cascade,
  user_id uuid references public.users (id) on delete set null,
  engagement_type text not null check (engagement_type in ('like', 'comment', 'share')),
  related_post_id uuid references public.posts (id) on delete set null,
  related_reel_id uuid references public.reels (id) on delete set null,
  created_at timestamptz not null default now(),
  -- Liking, taking it back and liking again is one engagement.
  unique (advertisement_id, user_id, engagement_type)
);
alter table public.ad_engagements enable row level security;
revoke all on public.ad_engagements from anon, authenticated;
grant select on public.ad_engagements to authenticated;
grant insert (advertisement_id, user_id, engagement_type, related_post_id, related_reel_id)
on public.ad_engagements to authenticated;

create policy "members read their own, staff all" on public.ad_engagements for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_staff()));

create policy "members record what they did" on public.ad_engagements for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_open_ad(advertisement_id));

-- A banned member's like is refused, so the advertiser doesn't pay for it either.
create policy "only active members engage" on public.ad_engagements as restrictive for insert to authenticated
  with check ((select private.is_active()));

create index ad_engagements_user_id_idx on public.ad_engagements (user_id);
create index ad_engagements_related_post_id_idx on public.ad_engagements (related_post_id);
create index ad_engagements_related_reel_id_idx on public.ad_engagements (related_reel_id);

-- Takes the most events that one member can cause with one ad in a minute and in a day. What is beyond is left out
-- without an error: the app has nothing to mend.
create function private.leave_out_excess_ad_event() returns trigger
language plpgsql set search_path = '' as $$
declare
  in_minute int;
  in_day int;
begin
  if not private.is_client_write() then
    return new;
  end if;
  -- Many at the same moment are counted one after another.
  perform pg_advisory_xact_lock(hashtextextended('ad events of ' || auth.uid(), 0));
  execute format(
    'select count(*) filter (where created_at > now() - interval ''1 minute''), count(*) from public.%I
     where user_id = $1 and advertisement_id = $2 and created_at > now() - interval ''1 day''',
    tg_table_name) into in_minute, in_day using new.user_id, new.advertisement_id;
  return case when in_minute < tg_argv[0]::int and in_day < tg_argv[1]::int then new end;
end $$;
revoke execute on function private.leave_out_excess_ad_event from public, anon, authenticated;

-- A screen shows an ad anew every half minute, and there are three that show ads.
create trigger leave_out_excess before insert on public.advertisement_impressions
  for each row execute function private.leave_out_excess_ad_event(6, 500);

create trigger leave_out_excess before insert on public.advertisement_clicks
  for each row execute function private.leave_out_excess_ad_event(3, 20);

-- Keeps the total named by the argument.
create function private.count_ad_events() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format(
    'update public.advertisements ad set %1$I = ad.%1$I + added.number
     from (select advertisement_id, count(*)::int as number from added_events group by 1) added
     where ad.id = added.advertisement_id',
    tg_argv[0]);
  return null;
end $$;

create trigger count_added after insert on public.advertisement_impressions referencing new table as added_events
  for each statement execute function private.count_ad_events('impressions');

create trigger count_added after insert on public.advertisement_clicks referencing new table as added_events
  for each statement execute function private.count_ad_events('clicks');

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
revoke execute on function private.count_ad_engagements from public, anon;

create trigger count_added after insert on public.ad_engagements referencing new table as added_events
  for each statement execute function private.count_ad_engagements();

/* Choosing what to show ------------------------------------------------------------------------------------ */

-- The ads a member's device chooses from. When more than 100 run, each start draws others: every ad is paid for.
create function public.running_ads() returns setof public.advertisements
language sql volatile security definer set search_path = '' as $$
  select shown.*
  from (select * from private.running_ads order by random() limit 100) ad,
    jsonb_populate_record(ad::public.advertisements, '{
      "billing_provider": null, "billing_txn_id": null, "targeting": null, "rejection_reason": null,
      "daily_budget": null, "total_budget": null, "spend": 0, "paid_budget": 0
    }') shown
$$;

-- What ranking needs to know of ads: whether the house made them, and how often the caller saw them in a day.
create function public.ad_standing(of_ads uuid[])
returns table (advertisement_id uuid, by_staff boolean, seen int)
language sql stable security definer set search_path = '' as $$
  select a.id,
    exists (select from public.users u where u.id = a.created_by and u.role <> 'user'),
    coalesce(s.times, 0)
  from public.advertisements a left join (
    select i.advertisement_id, count(*)::int as times from public.advertisement_impressions i
    where i.user_id = (select auth.uid()) and i.created_at >= now() - interval '24 hours'
    group by 1
  ) s on s.advertisement_id = a.id
  where a.id = any (of_ads)
$$;

revoke execute on function public.running_ads, public.ad_standing from public, anon;
grant execute on function public.running_ads, public.ad_standing to authenticated;

/* What events cost ----------------------------------------------------------------------------------------- */

create table public.ad_system_settings (
  id text primary key default 'default' check (id = 'default'),
  -- `bidding`: the prices of ads that have none of their own, and how far competitors raise them.
  settings jsonb not null default '{}' check (length(settings::text) <= 10000)
);
alter table public.ad_system_settings enable row level security;
revoke all on public.ad_system_settings from anon, authenticated;
grant select, insert, update on public.ad_system_settings to authenticated;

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
      active and status = 'approved' and billing_status = 'paid' and not private.is_banned(user_id) as is_running, targeting -> 'bidding' as own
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

-- For the head of the admins' list, which is read in pages.
create function public.ad_totals() returns table (ads int, active int, impressions bigint)
language plpgsql stable security definer set search_path = '' as $$
begin
  if not private.is_admin() then perform private.refuse('Only admins see the figures of all ads.'); end if;
  return query select count(*)::int, count(*) filter (where ad.active)::int, coalesce(sum(ad.impressions), 0)::bigint
  from public.advertisements ad;
end $$;

revoke execute on function public.compute_ad_spend, public.ad_totals from public, anon;
grant execute on function public.compute_ad_spend, public.ad_totals to authenticated;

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
revoke all on public.payment_methods from anon, authenticated;
grant select, insert, update, delete on public.payment_methods to authenticated;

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

-- They are the books: they stay when the ad, the method or the member goes. Written by the procedures below alone.
create table public.payment_submissions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid references public.users (id) on delete set null,
  advertisement_id uuid references public.advertisements (id) on delete set null,
  payment_method_id uuid references public.payment_methods (id) on delete set null,
  amount numeric not null check (amount > 0),
  currency text not null default 'USD' check (length(currency) <= 10),
  -- The total budget that the ad is paid for with this payment.
  covers_budget numeric,
  -- The proof's name in the bucket `payment-proofs`.
  payment_proof_url text not null check (length(payment_proof_url) <= 500),
  -- The storage's checksum of the proof: a picture that is uploaded twice is one proof.
  proof_checksum text,
  transaction_reference text check (length(transaction_reference) <= 500),
  payment_date date not null default (now() at time zone 'utc')::date,
  notes text check (length(notes) <= 2000),
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  verified_by uuid references public.users (id) on delete set null,
  verified_at timestamptz,
  rejection_reason text check (length(rejection_reason) <= 2000),
  created_at timestamptz not null default now()
);
alter table public.payment_submissions enable row level security;
revoke all on public.payment_submissions from anon, authenticated;
grant select on public.payment_submissions to authenticated;

create policy "members read their own payments, admins all" on public.payment_submissions for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_admin()));

create index payment_submissions_user_id_idx on public.payment_submissions (user_id);
create index payment_submissions_advertisement_id_idx on public.payment_submissions (advertisement_id);
create index payment_submissions_payment_method_id_idx on public.payment_submissions (payment_method_id);
create index payment_submissions_verified_by_idx on public.payment_submissions (verified_by);
create index payment_submissions_proof_checksum_idx on public.payment_submissions (proof_checksum);
create index payment_submissions_status_idx on public.payment_submissions (status, created_at desc);

create table public.ad_payment_receipts (
  id uuid primary key default gen_random_uuid(),
  advertisement_id uuid references public.advertisements (id) on delete set null,
  payment_submission_id uuid not null references public.payment_submissions (id),
  user_id uuid references public.users (id) on delete set null,
  amount numeric not null,
  currency text not null default 'USD',
  receipt_number text not null unique,
  issued_at timestamptz not null default now()
);
alter table public.ad_payment_receipts enable row level security;
revoke all on public.ad_payment_receipts from anon, authenticated;
grant select on public.ad_payment_receipts to authenticated;

create policy "members read their own receipts, admins all" on public.ad_payment_receipts for select to authenticated
  using (user_id = (select auth.uid()) or (select private.is_admin()));

create index ad_payment_receipts_advertisement_id_idx on public.ad_payment_receipts (advertisement_id);
create index ad_payment_receipts_payment_submission_id_idx on public.ad_payment_receipts (payment_submission_id);
create index ad_payment_receipts_user_id_idx on public.ad_payment_receipts (user_id, issued_at desc);

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('payment-proofs', 'payment-proofs', false, 10485760, array['image/jpeg']);

create policy "members add proofs of their payments" on storage.objects for insert to authenticated
  with check (bucket_id = 'payment-proofs' and starts_with(name, 'payment_proof_' || (select auth.uid()) || '_'));

create policy "members see proofs of their payments, admins all" on storage.objects for select to authenticated
  using (bucket_id = 'payment-proofs' and (owner_id = (select auth.uid())::text or (select private.is_admin())));

-- A proof pays once. Only for the ad that it paid for it can be handed in again, as long as nothing more is owed. For
-- procedures that hold the ad's lock; those who come with the same proof for different ads wait for one another.
create function private.refuse_spent_proof(checksum text, ad public.advertisements, budget numeric) returns void
language plpgsql set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('proof ' || checksum, 0));
  if exists (select from public.payment_submissions where proof_checksum = checksum and status = 'approved'
    and (advertisement_id is distinct from ad.id or budget > ad.paid_budget)) then
    raise exception 'This proof has already paid for an ad. Each payment needs a proof of its own.' using errcode = '22023';
  end if;
end $$;
revoke execute on function private.refuse_spent_proof from public, anon, authenticated;

-- `new_id` is made on the device: a call that is repeated because its answer got lost finds its own payment. Once
-- something was paid, `amount` is the difference to a higher budget. Staff hear of an ad's payments when the first one
-- waits for them, and not again until it is decided.
create function public.submit_ad_payment(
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
  checksum text;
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
  end if;
  select coalesce(metadata ->> 'eTag', name) into checksum from storage.objects
  where bucket_id = 'payment-proofs' and name = proof and owner_id = me::text;
  if checksum is null then perform private.refuse('Upload proof of payment.'); end if;
  due := paid.total_budget;
  if paid.paid_budget > 0 and paid.total_budget > paid.paid_budget then
    due := paid.total_budget - paid.paid_budget;
    if exists (select from public.payment_submissions
      where advertisement_id = ad and proof_checksum = checksum and status = 'approved') then
      raise exception 'Your budget is higher than what you paid. Please pay the difference and upload its proof.'
        using errcode = '22023';
    end if;
  end if;
  perform private.refuse_spent_proof(checksum, paid, paid.total_budget);
  if exists (select from public.payment_submissions
    where proof_checksum = checksum and status = 'pending' and advertisement_id <> ad) then
    raise exception 'This proof was handed in for another ad already. Each payment needs a proof of its own.'
      using errcode = '22023';
  end if;

  if is_new then
    -- Each one calls staff.
    perform private.refuse_if_too_often(me, 'ad payment', 20, '1 day');
    insert into public.payment_submissions (id, user_id, advertisement_id, payment_method_id, amount,
      covers_budget, payment_proof_url, proof_checksum, transaction_reference)
    values (new_id, me, ad, method, due, paid.total_budget, proof, checksum, nullif(btrim(reference), ''))
    returning * into stored;
  elsif (stored.payment_method_id, stored.amount, stored.payment_proof_url, stored.transaction_reference)
    is distinct from (method, due, proof, nullif(btrim(reference), '')) then
    -- The answer to the first try got lost, and something was mended before the second.
    update public.payment_submissions set payment_method_id = method, amount = due,
      covers_budget = paid.total_budget, payment_proof_url = proof, proof_checksum = checksum,
      transaction_reference = nullif(btrim(reference), '')
    where id = new_id returning * into stored;
    update public.advertisements set updated_at = clock_timestamp() where id = ad;
  end if;
  -- A rejected ad that is paid for again waits for another decision.
  update public.advertisements set
    billing_status = case when billing_status in ('failed', 'unpaid') then 'pending' else billing_status end,
    status = case status when 'rejected' then 'pending' else status end
  where id = ad and (billing_status in ('failed', 'unpaid') or status = 'rejected');

  if not is_known then
    for staff in select private.staff_members() loop
      begin
        perform private.notify(staff, 'payment_submission', 'Ad Payment Submitted',
          private.name_for(staff, me, 'A member') || ' submitted ad payment proof for review.',
          jsonb_build_object('advertisementId', ad, 'submissionId', stored.id));
      exception when others then
        raise warning 'A notice of payment % was not stored: %', stored.id, sqlerrm;
      end;
    end loop;
  end if;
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
revoke execute on function private.new_receipt_number from public, anon;

-- An admin's verdict, once for each payment: the payment, its ad, the receipt and the member's notice together. Who
-- edits an ad submits the same proof again: that gives no second receipt, and refusing the edit doesn't undo the
-- payment. `seen` is when the ad that the admin looked at was last changed: what they decide about is what they saw.
create function public.verify_ad_payment(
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
  if verdict = 'approved' then
    perform private.refuse_spent_proof(one.proof_checksum, advertised, coalesce(one.covers_budget, one.amount));
  end if;

  update public.payment_submissions set status = verdict, verified_by = (select auth.uid()), verified_at = now(),
    rejection_reason = case when verdict = 'rejected' then why end
  where id = submission returning * into one;
  select r.* into receipt from public.ad_payment_receipts r
  join public.payment_submissions s on s.id = r.payment_submission_id
  where s.proof_checksum = one.proof_checksum;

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

revoke execute on function public.submit_ad_payment, public.verify_ad_payment from public, anon;
grant execute on function public.submit_ad_payment, public.verify_ad_payment to authenticated;
