-- A banned member's like is refused, so the advertiser doesn't pay for it either.
create policy "only active members engage" on public.ad_engagements as restrictive for insert to authenticated
  with check ((select private.is_active()));
drop policy "only members with a confirmed address count" on public.ad_engagements;
