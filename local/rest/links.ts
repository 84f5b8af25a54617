/*
 * Finds the relationship by which one relation can be embedded in another. Candidates are gathered
 * from direct foreign keys and from tables between the two, and exactly one must remain: none
 * gives a 400, several give a 300 that lists how to name each. Nothing here asks the database; it
 * all rests on the links of the schema passed in.
 */
import { RestError } from './errors'
import type { Embed } from './query'
import type { Link, Relation, Schema } from './schema'

/** How an embedded relation hangs on the one around it. */
export type Join =
  | { kind: 'direct'; link: Link }
  /** Many to many: both foreign keys live in a table between the two. */
  | { kind: 'through'; near: Link; far: Link }

export const targetOf = (join: Join): Relation => (join.kind === 'direct' ? join.link.to : join.far.to)
/**
 * A join through a table between the two yields a list in every case, whatever its single links
 * say.
 */
export const isToOne = (join: Join): boolean => join.kind === 'direct' && join.link.toOne

export function findJoin(schema: Schema, from: Relation, embed: Embed): Join {
  const found = [...directJoins(schema, from, embed), ...joinsThrough(schema, from, embed)]
  const [join] = found
  if (!join) throw noRelationship(from, embed)
  if (found.length > 1) throw ambiguous(from, embed, found)
  return join
}

function directJoins(schema: Schema, from: Relation, { target, hint }: Embed): Join[] {
  const links = (schema.links.get(from) ?? []).filter(link => {
    // A hint may be the name of the constraint or of the single column at either end of it. Keys
    // of several columns can only be hinted at by constraint.
    if (hint !== undefined && hint !== link.constraint && !isKeyColumn(link, hint)) return false
    // Of a table that refers to itself, its name means the rows that refer here; the column, the row referred to.
    if (link.to.name === target) return link.to !== link.from || !link.holdsKey
    // Here the target is no table name but a constraint or a column of `from`, as in
    // `author_id(name)`. On a table that refers to itself, the constraint name means the side that
    // holds the key, so that one link remains of the two.
    return link.constraint === target ? link.to !== link.from || link.holdsKey : isOwnColumn(link, target)
  })
  // A key also leads to the views on its table, but whoever names only the key means the table.
  const tables = links.filter(link => !link.to.isView)
  // Views stay when the target names a linked relation or when nothing but views was found.
  // Otherwise `author_id` would match both `people` and a view on it, and be ambiguous.
  const chosen = links.some(link => link.to.name === target) || tables.length === 0 ? links : tables
  return chosen.map(link => ({ kind: 'direct', link }))
}

const isOwnColumn = (link: Link, name: string) =>
  link.holdsKey && link.fromColumns.length === 1 && link.fromColumns[0] === name

function isKeyColumn(link: Link, name: string): boolean {
  return [link.fromColumns, link.toColumns].some(columns => columns.length === 1 && columns[0] === name)
}

function joinsThrough(schema: Schema, from: Relation, { target, hint }: Embed): Join[] {
  const joins: Join[] = []
  for (const near of schema.links.get(from) ?? []) {
    const between = near.to
    // The table between must hold the key that points back to `from`, so links whose key lies in
    // `from` are passed over. A hint means the name of that table here.
    if (near.holdsKey || between.isView || (hint !== undefined && hint !== between.name)) continue
    for (const far of schema.links.get(between) ?? []) {
      // Leaving by the constraint one came in by would only lead back to the start.
      if (!far.holdsKey || far.to.name !== target || far.constraint === near.constraint) continue
      const keys = [...near.toColumns, ...far.fromColumns]
      // Both keys must be part of the primary key. A table with an `id` of its own and two foreign
      // keys is thus not taken for a mere connection, which would make many plain embeds
      // ambiguous.
      if (keys.every(column => between.primaryKey.includes(column)))
        joins.push({ kind: 'through', near, far })
    }
  }
  return joins
}

const noRelationship = (from: Relation, { target, hint }: Embed) =>
  new RestError(
    400,
    'PGRST200',
    `Could not find a relationship between '${from.name}' and '${target}' in the schema cache`,
    `Searched for a foreign key relationship between '${from.name}' and '${target}'${
      hint ? ` using the hint '${hint}'` : ''
    } in the schema 'public', but no matches were found.`,
  )

function ambiguous(from: Relation, { target }: Embed, joins: Join[]) {
  // Each name can be pasted into `select` as it is: `people!posts_author_id_fkey` for a direct
  // link, `people!likes` for one through a table. These are the hints that the two searches
  // accept.
  const names = joins.map(
    join => `'${target}!${join.kind === 'direct' ? join.link.constraint : join.near.to.name}'`,
  )
  return new RestError(
    300,
    'PGRST201',
    `Could not embed because more than one relationship was found for '${from.name}' and '${target}'`,
    names.join(', '),
    `Try changing '${target}' to one of the following: ${names.join(', ')}. Find the desired relationship in the 'details' key.`,
  )
}
