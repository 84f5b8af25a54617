-- Advertisers pay for impressions and clicks, so those that no person can make are not stored.

drop index public.advertisement_clicks_user_id_idx;
create index advertisement_clicks_user_id_idx on public.advertisement_clicks (user_id, created_at);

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
revoke all on function private.leave_out_excess_ad_event from public, anon, authenticated;

-- A screen shows an ad anew every half minute, and there are three that show ads.
create trigger leave_out_excess before insert on public.advertisement_impressions
  for each row execute function private.leave_out_excess_ad_event(6, 500);
create trigger leave_out_excess before insert on public.advertisement_clicks
  for each row execute function private.leave_out_excess_ad_event(3, 20);
