-- Whoever advertises learns how many saw the ad, not who did and when: that would tell when a member is here.
do $$
declare
  events text;
begin
  foreach events in array array['advertisement_impressions', 'advertisement_clicks', 'ad_engagements'] loop
    execute format('drop policy "members read their own, owners those of their ads" on public.%I', events);
    execute format('create policy "members read their own, staff all" on public.%I for select to authenticated
      using (user_id = (select auth.uid()) or (select private.is_staff()))', events);
  end loop;
end $$;
drop function private.my_ads();
