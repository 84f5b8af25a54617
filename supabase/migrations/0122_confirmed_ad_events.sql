-- Advertisers pay for what people see and open. An account without a confirmed address could be anybody's hundredth.
do $$
declare
  events text;
begin
  foreach events in array array['advertisement_impressions', 'advertisement_clicks', 'ad_engagements'] loop
    execute format('create policy "only members with a confirmed address count" on public.%I as restrictive
      for insert to authenticated with check ((select private.has_confirmed_email((select auth.uid()))))', events);
  end loop;
end $$;
