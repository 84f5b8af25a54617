-- Every change of a published table is written down in the transaction that makes it, so that none is lost
-- while nobody listens, and told to listeners by the server, which then deletes it.

create schema if not exists realtime;

create table if not exists realtime.changes (
  id bigint generated always as identity primary key,
  relation oid not null,
  type text not null,
  record jsonb,
  old_record jsonb,
  happened_at timestamptz not null default now()
);

create or replace function realtime.capture() returns trigger
language plpgsql security definer set search_path = '' set timezone = 'UTC' as $$
begin
  insert into realtime.changes (relation, type, record, old_record)
  values (tg_relid, tg_op, to_jsonb(new), to_jsonb(old));
  -- A notification holds 8,000 bytes at most, so it only wakes the server. One a transaction is sent.
  perform pg_notify('realtime', 'changes');
  return null;
end $$;

-- Puts the trigger on tables that are published and takes it from those that no longer are.
create or replace function realtime.watch_published_tables() returns void
language plpgsql set search_path = '' as $$
declare
  watched regclass;
begin
  for watched in
    select published.relid from pg_catalog.pg_get_publication_tables('supabase_realtime') published
    where not exists (
      select from pg_catalog.pg_trigger where tgrelid = published.relid and tgname = '0_realtime'
    )
  loop
    -- Triggers run by name: a digit puts it before those whose own changes must be told later.
    execute pg_catalog.format(
      'create trigger "0_realtime" after insert or update or delete on %s
       for each row execute function realtime.capture()', watched);
  end loop;

  for watched in
    select tgrelid from pg_catalog.pg_trigger
    where tgname = '0_realtime' and not tgisinternal and tgparentid = 0 and tgrelid not in (
      select relid from pg_catalog.pg_get_publication_tables('supabase_realtime')
    )
  loop
    execute pg_catalog.format('drop trigger "0_realtime" on %s', watched);
  end loop;
end $$;

create or replace function realtime.follow_schema() returns event_trigger
language plpgsql set search_path = '' as $$
begin
  if tg_tag like '%PUBLICATION' then
    perform realtime.watch_published_tables();
  end if;
  perform pg_catalog.pg_notify('realtime', 'schema');
end $$;

drop event trigger if exists realtime_follow_schema;
create event trigger realtime_follow_schema on ddl_command_end
  when tag in ('CREATE PUBLICATION', 'ALTER PUBLICATION', 'ALTER TABLE', 'GRANT', 'REVOKE')
  execute function realtime.follow_schema();

select realtime.watch_published_tables();

-- Which rows each member may read: one call for all members. `lookup` is a prepared statement that takes the
-- keys of rows and answers with the numbers of those it finds; row-level security hides the others.
create or replace function realtime.readable(lookup text, member_role text, claims text[], keys jsonb[])
returns table (member int, numbers int[])
language plpgsql as $$
begin
  for i in 1 .. cardinality(claims) loop
    begin
      perform set_config('request.jwt.claims', claims[i], true), set_config('role', member_role, true);
      execute format('execute %I (%L)', lookup, keys[i]) into numbers;
      member := i;
      return next;
    exception when others then
      -- A policy that fails for one member must not silence the others.
      raise warning 'Realtime could not check a member''s rights: %', sqlerrm;
    end;
  end loop;
  perform set_config('role', 'none', true);
end $$;
revoke all on function realtime.readable from public;
