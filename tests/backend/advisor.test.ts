/*
 * Keeps a table of catalogue queries, one for each rule, and runs them in two settings. On the
 * migrated schema every rule must come back empty, apart from objects whose comment names the
 * rule. Inside a transaction full of deliberately careless objects every rule must find something,
 * since a query that can't match would pass the first check forever. Both go through complaints,
 * which takes the connection to ask.
 */
import type pg from 'pg'
import { startTestBackend, type TestBackend } from '../backend'

/**
 * What the hosted service's database advisor would complain about, asked of a freshly migrated database.
 *
 * A complaint that is wrong is answered beside its object, with the name of the rule:
 *   comment on view public.accounts is 'security_definer_view: shows members their own row only.';
 */

let backend: TestBackend

beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

/**
 * These three pieces are pasted into the rules as text. This one follows a namespace column and
 * limits a rule to the two schemas named.
 */
const OURS = `in ('public'::regnamespace, 'private'::regnamespace)`
/**
 * Gives one row for each role, so a rule that joins it sees an object twice if both roles qualify
 * and has to use distinct or group.
 */
const CLIENTS = `unnest(array['anon', 'authenticated']) client`
/**
 * Here condition is the USING part and written the WITH CHECK part, and either is null when the
 * policy lacks it. Rules join them with concat, which skips nulls, where || would make the whole
 * text null and hide the policy. In polroles a 0 stands for PUBLIC, and in polcmd a '*' stands for
 * all commands, so rules that compare roles or commands must accept these as well.
 */
const POLICIES = `(
  select polrelid::regclass as table_name, polname, polcmd, polpermissive, polroles,
    pg_get_expr(polqual, polrelid) as condition, pg_get_expr(polwithcheck, polrelid) as written
  from pg_policy join pg_class c on c.oid = polrelid
  where relnamespace ${OURS} or polrelid = 'storage.objects'::regclass
) policy`

/** Each answers the object's id, the catalogue that it is in, and what to read in a failure. */
const RULES: Record<string, string> = {
  unindexed_foreign_keys: `
    select conrelid as id, 'pg_class' as catalog, conrelid::regclass || ': ' || conname as what
    from pg_constraint
    where contype = 'f' and connamespace ${OURS} and not exists (
      select from pg_index
      where indrelid = conrelid and indisvalid
        and (string_to_array(indkey::text, ' ')::int2[])[:cardinality(conkey)] @> conkey
    )`,

  // Also our own questions about the caller: asked once a statement, they cost nothing.
  auth_rls_initplan: `
    select table_name::oid as id, 'pg_class' as catalog, table_name || ': ' || polname as what
    from ${POLICIES}
    where regexp_replace(concat(condition, ' ', written),
      'SELECT (auth|private)\\.\\w+\\(\\)', '', 'g') ~ '(auth\\.\\w+|current_setting|private\\.(is_\\w+|my_\\w+))\\(\\)'`,

  no_primary_key: `
    select oid as id, 'pg_class' as catalog, oid::regclass::text as what
    from pg_class c
    where relkind = 'r' and relnamespace ${OURS}
      and not exists (select from pg_index where indrelid = c.oid and indisprimary)`,

  multiple_permissive_policies: `
    select table_name::oid as id, 'pg_class' as catalog,
      table_name || ': ' || string_agg(polname, ', ' order by polname) as what
    from ${POLICIES}, unnest(array['anon', 'authenticated']::regrole[]) client, unnest(array['r', 'a', 'w', 'd']) command
    where table_name <> 'storage.objects'::regclass and polpermissive
      and polcmd::text in (command, '*') and polroles && array[0, client::oid]
    group by table_name, client, command having count(*) > 1`,

  rls_disabled: `
    select oid as id, 'pg_class' as catalog, oid::regclass::text as what
    from pg_class c
    where relkind in ('r', 'p') and relnamespace = 'public'::regnamespace and not relrowsecurity`,

  rls_enabled_no_policy: `
    select oid as id, 'pg_class' as catalog, oid::regclass::text as what
    from pg_class c
    where relkind in ('r', 'p') and relnamespace ${OURS} and relrowsecurity
      and not exists (select from pg_policy where polrelid = c.oid)`,

  duplicate_index: `
    select indrelid as id, 'pg_class' as catalog, indrelid::regclass || ': ' || string_agg(relname, ', ') as what
    from pg_index join pg_class c on c.oid = indexrelid
    where relnamespace ${OURS}
    group by indrelid, replace(replace(pg_get_indexdef(indexrelid), relname, ''), 'UNIQUE ', '') having count(*) > 1`,

  security_definer_view: `
    select distinct oid as id, 'pg_class' as catalog, oid::regclass::text as what
    from pg_class, ${CLIENTS}
    where relkind in ('v', 'm', 'f') and relnamespace ${OURS} and has_table_privilege(client, oid, 'select')
      and not coalesce(reloptions, '{}') && array['security_invoker=true', 'security_invoker=on']`,

  function_search_path_mutable: `
    select oid as id, 'pg_proc' as catalog, oid::regprocedure::text as what
    from pg_proc
    where pronamespace ${OURS} and not coalesce(proconfig, '{}') && array['search_path=""']`,

  extension_in_public: `
    select oid as id, 'pg_extension' as catalog, extname as what
    from pg_extension where extnamespace = 'public'::regnamespace`,

  // Members write their own metadata.
  rls_references_user_metadata: `
    select table_name::oid as id, 'pg_class' as catalog, table_name || ': ' || polname as what
    from ${POLICIES} where concat(condition, written) like '%user_metadata%'`,

  rls_policy_always_true: `
    select table_name::oid as id, 'pg_class' as catalog, table_name || ': ' || polname as what
    from ${POLICIES}
    where polpermissive and polcmd <> 'r' and 'true' in (condition, written)`,

  public_bucket_allows_listing: `
    select table_name::oid as id, 'pg_class' as catalog, polname::text as what
    from ${POLICIES}
    where table_name = 'storage.objects'::regclass and polcmd in ('r', '*')
      and (condition = 'true' or condition ~ '^\\(bucket_id = ''[^'']*''::text\\)$')`,

  anon_security_definer_function_executable: `
    select oid as id, 'pg_proc' as catalog, oid::regprocedure::text as what
    from pg_proc
    where pronamespace = 'public'::regnamespace and prosecdef and has_function_privilege('anon', oid, 'execute')`,
}

/**
 * Takes a pool or a single client, because objects made in an open transaction are visible on that
 * connection alone. The rule has to be a key of RULES, as its query is pasted in.
 */
const complaints = async (from: Pick<pg.PoolClient, 'query'>, rule: string): Promise<string[]> => {
  // Drops a finding when the object's comment contains the rule's name and a colon, such as
  // 'security_definer_view:'. An object without a comment has a null description. Without coalesce
  // the condition would be null too, and the finding would vanish.
  const { rows } = await from.query(
    `select what from (${RULES[rule]}) found
     where not coalesce(obj_description(id, catalog), '') like '%' || $1 || ':%' order by 1`,
    [rule],
  )
  return rows.map(({ what }) => what)
}

// The tests come from the keys, so a new rule is checked without further work, but the careless
// objects below must then break it too.
test.each(Object.keys(RULES))('%s', async rule => {
  // Compared with an empty list and not by length, so that a failure prints the objects concerned.
  expect(await complaints(backend.pool, rule)).toEqual([])
})

test('a careless table, view and function are complained about', async () => {
  // One client for the whole test: begin, the checks and rollback must share a connection, which
  // the pool doesn't promise for separate queries.
  const client = await backend.pool.connect()
  try {
    // Several objects break more than one rule. The table careless has no primary key, no row
    // level security, no index for its foreign key and the same index twice. Its two select
    // policies overlap, one calls auth.uid() for each row and the other trusts user_metadata. The
    // function counts for anon because Postgres lets everybody execute a new function by default.
    await client.query(`
      begin;
      create table public.careless (owner_id uuid references public.users (id), note text);
      create index on public.careless (note);
      create index on public.careless (note);
      create policy "own" on public.careless for select to authenticated using (owner_id = auth.uid());
      create policy "staff" on public.careless for select to authenticated
        using (auth.jwt() -> 'user_metadata' ->> 'role' = 'staff');
      create policy "all" on public.careless for insert to authenticated with check (true);
      create policy "files" on storage.objects for select to authenticated using (bucket_id = 'media');
      create table public.forgotten (id int primary key);
      alter table public.forgotten enable row level security;
      create view public.everything as select * from public.careless;
      grant select on public.everything to authenticated;
      create function public.careless() returns int language sql security definer as 'select 1';
      create extension tablefunc schema public;`)
    // Collects the rules that found nothing, so a failure names all of them at once instead of
    // stopping at the first.
    const silent = []
    for (const rule of Object.keys(RULES))
      if ((await complaints(client, rule)).length === 0) silent.push(rule)
    expect(silent).toEqual([])
  } finally {
    // In finally, so the objects go away even when a statement or the expectation fails. It must
    // come before release, or the next user of this connection would land in the open transaction.
    await client.query('rollback')
    client.release()
  }
})
