/*
 * Compares the SQL files of the project with what the database has noted as applied, and refuses a
 * database that doesn't fit before it changes anything. Then it applies the platform's schemas, if
 * their text is new to this database, and after them each migration not yet applied. Every step
 * runs in a transaction together with the row that records it, so a failed start can be repeated
 * and goes on where it stopped.
 */
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import pg from 'pg'
import { CannotStart } from './cannotStart'

/**
 * Joined in this order into one text, so a later file can use what an earlier one made.
 */
const PLATFORM_FILES = [
  'platform.sql',
  'rest/schema.sql',
  'auth/schema.sql',
  'storage/schema.sql',
  'jobs/schema.sql',
  'realtime/schema.sql',
]

/**
 * PostgreSQL's code for insufficient privilege.
 */
const LACKS_RIGHTS = '42501'

interface Migration {
  version: string
  name: string
  text: string
}

/** Brings the database up to date: the platform's own schemas, then new migrations. */
export async function migrate(
  connection: pg.ClientConfig,
  projectDir: string,
  dataDir: string,
): Promise<void> {
  const client = new pg.Client(connection)
  client.on('error', () => {})
  await client.connect()
  try {
    const folder = path.join(projectDir, 'migrations')
    // The version is what stands before the first underscore: '0007_notes.sql' gives '0007'. It
    // must be unique, since it is the primary key of the table of applied migrations.
    const migrations = sqlFiles(folder).map(name => {
      const text = readFileSync(path.join(folder, name), 'utf8')
      return { version: name.split('_')[0] ?? name, name, text }
    })
    // Before anything is written: a database that is refused stays as it is.
    const applied = await readApplied(client)
    refuseForeign(applied, migrations, await whereabouts(client, connection, dataDir))
    await client.query(`
      create schema if not exists supabase_migrations;
      create table if not exists supabase_migrations.schema_migrations
        (version text primary key, name text, applied_at timestamptz not null default now(), checksum text);`)
    // Before the migrations, which may build on the platform's schemas.
    await applyPlatform(client)
    for (const migration of migrations) {
      if (!applied.has(migration.version)) await applyOnce(client, migration)
    }
  } catch (error) {
    // `describe` copies the code onto the error it makes, so missing rights are recognised here
    // for a failed step too.
    if ((error as pg.DatabaseError).code !== LACKS_RIGHTS) throw error
    throw new CannotStart(
      `The role that DATABASE_URL signs in as lacks rights (${(error as Error).message}). It must be a superuser, ` +
        'as the first start makes roles, extensions and event triggers.',
    )
  } finally {
    await client.end()
  }
}

/** The checksum of each migration that the database has applied, by version. */
async function readApplied(client: pg.Client): Promise<Map<string, string | null>> {
  const there = await client.query(
    `select from pg_tables where schemaname = 'supabase_migrations' and tablename = 'schema_migrations'`,
  )
  // The catalog is asked first because selecting from a missing table would fail. No table means
  // that nothing has been applied.
  if (!there.rowCount) return new Map()
  // The very first databases noted no checksum.
  const { rows } = await client.query(
    `select version, to_jsonb(m) ->> 'checksum' as checksum from supabase_migrations.schema_migrations m
     where version not like 'platform-%'`,
  )
  // Read through `to_jsonb`, a missing checksum column gives null instead of an error. Platform
  // entries are left out, or they would look like migrations whose file is gone.
  return new Map(rows.map(({ version, checksum }) => [version, checksum]))
}

/** Refuses a database that was built from other migrations than those that are here now. */
function refuseForeign(applied: Map<string, string | null>, migrations: Migration[], database: Whereabouts) {
  // A version without a noted checksum, or not applied at all, doesn't count as unchanged.
  const isUnchanged = ({ version, text }: Migration) => applied.get(version) === checksumOf(text)
  const versions = new Set(migrations.map(({ version }) => version))
  // The database knows a version that has no file here. If it has 1, 2 and 3, and the files 1 and
  // 2 are both applied unchanged, it is merely ahead; if one of them differs or isn't applied, the
  // histories have parted.
  if ([...applied.keys()].some(version => !versions.has(version))) {
    throw new CannotStart(
      migrations.every(isUnchanged)
        ? `${database.name} was made by a newer version of this program: start that one.`
        : `${database.name} can't be used any more, because the schema was written anew before the first release: ` +
            `${database.beginAgain} to begin again.`,
    )
  }
  // Migrations that aren't applied yet are passed over: they are new, not changed.
  const changed = migrations.find(migration => applied.has(migration.version) && !isUnchanged(migration))
  if (changed) {
    throw new CannotStart(
      `${database.name} was made with another ${changed.name} than the one that is here now. Before the first release, ` +
        `${database.beginAgain} to begin again. After it, put the file back as it was, and make the change in a new ` +
        'file, numbered after the last.',
    )
  }
}

interface Whereabouts {
  name: string
  beginAgain: string
}

/** How to speak of the database to whoever started the program. An address can hold a password. */
async function whereabouts(
  client: pg.Client,
  connection: pg.ClientConfig,
  dataDir: string,
): Promise<Whereabouts> {
  // Without a connection string the database is the program's own, so it is named by its folder.
  if (!connection.connectionString) {
    const folder = path.resolve(dataDir)
    return { name: `The data folder ${folder}`, beginAgain: 'move it away or delete it' }
  }
  const { rows } = await client.query('select current_database() as name')
  return {
    name: `The database "${rows[0].name}" of DATABASE_URL`,
    beginAgain: 'name an empty one',
  }
}

/**
 * Taken over the exact text, so even a changed blank or comment in an applied migration counts as
 * a change.
 */
const checksumOf = (text: string) => createHash('sha256').update(text).digest('hex')

async function applyPlatform(client: pg.Client) {
  // A change in one file gives a new version, and all the files run again over what is already
  // there. Their statements must therefore bear being repeated.
  const text = PLATFORM_FILES.map(file => readFileSync(path.join(__dirname, file), 'utf8')).join('\n')
  const version = `platform-${checksumOf(text).slice(0, 16)}`
  const known = await client.query('select from supabase_migrations.schema_migrations where version = $1', [
    version,
  ])
  if (known.rowCount === 0) await applyOnce(client, { version, name: 'platform', text })
}

async function applyOnce(client: pg.Client, step: { version: string; name: string; text: string }) {
  try {
    await client.query('begin')
    // `local` ends the setting with the transaction, so it doesn't reach the next step. New
    // objects without a schema name land in `public`.
    await client.query('set local search_path = public, extensions')
    await client.query(step.text)
    // In the same transaction as the step, so neither can be there without the other.
    await client.query(
      'insert into supabase_migrations.schema_migrations (version, name, checksum) values ($1, $2, $3)',
      [step.version, step.name, checksumOf(step.text)],
    )
    await client.query('commit')
  } catch (error) {
    await client.query('rollback')
    throw describe(error, step)
  }
}

function describe(error: unknown, step: { name: string; text: string }): Error {
  const { code, message, position, detail, where } = error as pg.DatabaseError
  const line = position ? step.text.slice(0, Number(position)).split('\n').length : undefined
  const text = [`${step.name}${line ? `:${line}` : ''}: ${message}`, detail, where].filter(Boolean).join('\n')
  return Object.assign(new Error(text), { code })
}

function sqlFiles(folder: string): string[] {
  if (!existsSync(folder)) return []
  // Sorted as text, which is the order of applying: '10_a.sql' comes before '2_b.sql', so numbers
  // need leading zeros.
  return readdirSync(folder)
    .filter(file => file.endsWith('.sql'))
    .sort()
}
