import type pg from 'pg'
import type { Role } from '../platform'

/** A table whose changes are published, as its listeners may see it. */
export interface PublishedTable {
  oid: number
  schema: string
  name: string
  columns: Column[]
  /** Row-level security decides who receives a change. */
  secured: boolean
  /** Changes carry the whole old row, not only its key. */
  fullIdentity: boolean
}

export interface Column {
  name: string
  /** The short name that clients convert values by, such as `int4`. */
  type: string
  /** The name that SQL casts to, such as `integer`. */
  sqlType: string
  inKey: boolean
  readers: Role[]
}

export async function loadPublishedTables(pool: pg.Pool): Promise<PublishedTable[]> {
  const { rows } = await pool.query<PublishedTable>(`
    select c.oid, n.nspname as schema, c.relname as name, c.relrowsecurity as secured,
      c.relreplident = 'f' as "fullIdentity",
      (
        select json_agg(json_build_object(
          'name', a.attname, 'type', t.typname, 'sqlType', format_type(a.atttypid, null),
          'inKey', coalesce(a.attnum = any (i.indkey), false),
          'readers', array(
            select role from unnest(array['anon', 'authenticated', 'service_role']) as role
            where has_schema_privilege(role, n.oid, 'usage')
              and has_column_privilege(role, c.oid, a.attnum, 'select')
          )
        ) order by a.attnum)
        from pg_attribute a join pg_type t on t.oid = a.atttypid
        where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      ) as columns
    from pg_get_publication_tables('supabase_realtime') published
    join pg_class c on c.oid = published.relid
    join pg_namespace n on n.oid = c.relnamespace
    left join pg_index i on i.indrelid = c.oid and i.indisprimary`)
  return rows
}
