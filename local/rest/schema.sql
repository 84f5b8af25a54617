-- Tells the table protocol when its picture of the schema is out of date. The number belongs to the transaction
-- that changed something, so it is seen exactly when the change is.

create schema if not exists rest;

create table if not exists rest.schema_version (
  only_row boolean primary key default true check (only_row),
  version bigint not null
);
insert into rest.schema_version (version) values (0) on conflict do nothing;

create or replace function rest.note_schema_change() returns event_trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Procedures make temporary tables as they work; those are nobody else's business.
  if exists (select from pg_event_trigger_ddl_commands())
    and not exists (select from pg_event_trigger_ddl_commands() where schema_name is distinct from 'pg_temp') then
    return;
  end if;
  update rest.schema_version set version = pg_current_xact_id()::text::bigint
  where version <> pg_current_xact_id()::text::bigint;
end $$;

drop event trigger if exists note_schema_change;
create event trigger note_schema_change on ddl_command_end execute function rest.note_schema_change();
