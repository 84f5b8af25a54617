-- Advertisements: plain ones and promoted posts or reels, and what members did with them.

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
  impressions int not null default 0,
  clicks int not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index advertisements_created_at_idx on public.advertisements (created_at desc);
create index advertisements_running_idx on public.advertisements (created_at desc)
  where active and status = 'approved' and billing_status = 'paid';
create index advertisements_user_id_idx on public.advertisements (user_id, created_at desc);
create index advertisements_created_by_idx on public.advertisements (created_by);
create index advertisements_promoted_post_id_idx on public.advertisements (promoted_post_id);
create index advertisements_promoted_reel_id_idx on public.advertisements (promoted_reel_id);

alter table public.advertisements enable row level security;
revoke all on public.advertisements from anon, authenticated;
grant select, delete on public.advertisements to authenticated;
grant insert (title, description, image_url, link_url, type, placement, active, status, rejection_reason,
  billing_status, billing_provider, billing_txn_id, start_date, end_date, daily_budget, total_budget, spend,
  targeting, promoted_post_id, promoted_reel_id, cta_type, cta_phone, cta_message, cta_messenger_id, cta_url,
  sponsor_name, sponsor_verified, user_id, created_by) on public.advertisements to authenticated;
grant update (title, description, image_url, link_url, type, placement, active, status, rejection_reason,
  billing_status, billing_provider, billing_txn_id, start_date, end_date, daily_budget, total_budget, spend,
  targeting, cta_type, cta_phone, cta_message, cta_messenger_id, cta_url, sponsor_name, sponsor_verified)
  on public.advertisements to authenticated;

-- Running ads reach members through `running_ads()`, which leaves out what concerns only owner and staff.
create policy "owners and staff read ads" on public.advertisements for select to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_staff()));
create policy "members create ads of their own, admins any" on public.advertisements for insert to authenticated
  with check ((select private.is_admin()) or user_id = (select auth.uid()) and created_by = (select auth.uid()));
create policy "owners and staff change ads" on public.advertisements for update to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_staff()));
create policy "owners and staff delete ads" on public.advertisements for delete to authenticated
  using ((select auth.uid()) in (user_id, created_by) or (select private.is_staff()));

create function private.guard_ad_insert() returns trigger
language plpgsql set search_path = '' as $$
declare
  me uuid := (select auth.uid());
begin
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

create function private.guard_ad_update() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not private.is_client_write() then
    return new;
  end if;
  new.updated_at := now();
  if private.is_staff() then
    return new;
  end if;
  if new.status <> old.status and new.status not in ('pending', 'paused', 'draft') then
    perform private.refuse('Only staff can decide on an advertisement.');
  end if;
  if (new.active, new.rejection_reason, new.billing_status, new.billing_provider, new.billing_txn_id, new.spend,
      new.sponsor_name, new.sponsor_verified)
    is distinct from (old.active, old.rejection_reason, old.billing_status, old.billing_provider,
      old.billing_txn_id, old.spend, old.sponsor_name, old.sponsor_verified) then
    perform private.refuse('Only staff can change billing and sponsor.');
  end if;
  return new;
end $$;

create trigger guard_update before update on public.advertisements
  for each row execute function private.guard_ad_update();

create view private.running_ads as
  select * from public.advertisements
  where active and status = 'approved' and billing_status = 'paid'
    and coalesce(start_date, '-infinity') <= now() and coalesce(end_date, 'infinity') >= now();

/* What members did with them ------------------------------------------------------------------------------- */

-- These rows are what an advertiser pays for, so they stay, without the name, when a member leaves.
create table public.advertisement_impressions (
  id bigint generated always as identity primary key,
  advertisement_id uuid not null references public.advertisements (id) on delete cascade,
  user_id uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now()
);
create index advertisement_impressions_advertisement_id_idx on public.advertisement_impressions (advertisement_id);
create index advertisement_impressions_user_id_idx on public.advertisement_impressions (user_id, created_at);

create table public.advertisement_clicks (
  id bigint generated always as identity primary key,
  advertisement_id uuid not null references public.advertisements (id) on delete cascade,
  user_id uuid references public.users (id) on delete set null,
  created_at timestamptz not null default now()
);
create index advertisement_clicks_advertisement_id_idx on public.advertisement_clicks (advertisement_id);
create index advertisement_clicks_user_id_idx on public.advertisement_clicks (user_id);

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
create index ad_engagements_user_id_idx on public.ad_engagements (user_id);
create index ad_engagements_related_post_id_idx on public.ad_engagements (related_post_id);
create index ad_engagements_related_reel_id_idx on public.ad_engagements (related_reel_id);

alter table public.advertisement_impressions enable row level security;
alter table public.advertisement_clicks enable row level security;
alter table public.ad_engagements enable row level security;
revoke all on public.advertisement_impressions, public.advertisement_clicks, public.ad_engagements
  from anon, authenticated;
grant select on public.advertisement_impressions, public.advertisement_clicks, public.ad_engagements to authenticated;
grant insert (advertisement_id, user_id) on public.advertisement_impressions, public.advertisement_clicks
  to authenticated;
grant insert (advertisement_id, user_id, engagement_type, related_post_id, related_reel_id)
  on public.ad_engagements to authenticated;

-- An ad that shows, or one of the caller's own: owners try their links too.
create function private.may_open_ad(ad uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.running_ads where id = ad)
    or exists (select from public.advertisements where id = ad and (select auth.uid()) in (user_id, created_by))
$$;

-- Asked once a statement: the ads whose events the caller may read beside their own.
create function private.my_ads() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select id from public.advertisements where user_id = (select auth.uid())
  union select id from public.advertisements where created_by = (select auth.uid())
$$;

create policy "members read their own, owners those of their ads" on public.advertisement_impressions
  for select to authenticated using (
    user_id = (select auth.uid()) or (select private.is_staff())
    or advertisement_id in (select private.my_ads())
  );
create policy "members record what they saw" on public.advertisement_impressions for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_open_ad(advertisement_id));

create policy "members read their own, owners those of their ads" on public.advertisement_clicks
  for select to authenticated using (
    user_id = (select auth.uid()) or (select private.is_staff())
    or advertisement_id in (select private.my_ads())
  );
create policy "members record what they opened" on public.advertisement_clicks for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_open_ad(advertisement_id));

create policy "members read their own, owners those of their ads" on public.ad_engagements
  for select to authenticated using (
    user_id = (select auth.uid()) or (select private.is_staff())
    or advertisement_id in (select private.my_ads())
  );
create policy "members record what they did" on public.ad_engagements for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_open_ad(advertisement_id));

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

/* Choosing what to show ------------------------------------------------------------------------------------ */

-- The ads a member's device chooses from. When more than 100 run, each start draws others: every ad is paid for.
create function public.running_ads() returns setof public.advertisements
language sql volatile security definer set search_path = '' as $$
  select shown.*
  from (select * from private.running_ads order by random() limit 100) ad,
    jsonb_populate_record(ad::public.advertisements, '{
      "billing_provider": null, "billing_txn_id": null, "targeting": null, "rejection_reason": null,
      "daily_budget": null, "total_budget": null, "spend": 0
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
