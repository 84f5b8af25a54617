import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import pg from 'pg'
import { CannotStart } from './cannotStart'

const PLATFORM_FILES = [
  'platform.sql',
  'rest/schema.sql',
  'auth/schema.sql',
  'storage/schema.sql',
  'jobs/schema.sql',
  'realtime/schema.sql',
]

/** Brings the database up to date: the platform's own schemas, then new migrations. */
export async function migrate(connection: pg.ClientConfig, projectDir: string): Promise<void> {
  const client = new pg.Client(connection)
  await client.connect()
  try {
    await client.query(`
      create schema if not exists supabase_migrations;
      create table if not exists supabase_migrations.schema_migrations
        (version text primary key, name text, applied_at timestamptz not null default now());
      alter table supabase_migrations.schema_migrations add column if not exists checksum text;`)
    await applyPlatform(client)

    const applied = new Map<string, string | null>(
      (await client.query('select version, checksum from supabase_migrations.schema_migrations')).rows.map(
        ({ version, checksum }) => [version, checksum],
      ),
    )
    const files = sqlFiles(path.join(projectDir, 'migrations')).map(name => {
      const text = readFileSync(path.join(projectDir, 'migrations', name), 'utf8')
      return { version: name.split('_')[0] ?? name, name, text }
    })
    // All are compared before the first new one runs.
    for (const { version, name, text } of files) {
      const before = applied.get(version)
      if (before && before !== checksumOf(text)) {
        throw new CannotStart(
          `The database has applied another ${name} than the one that is here now. ` +
            'Put the file back as it was, and make the change in a new file, numbered after the last.',
        )
      }
    }
    for (const file of files) {
      if (!applied.has(file.version)) await applyOnce(client, file)
      // Databases of earlier versions noted only that a file was applied.
      else if (!applied.get(file.version)) {
        await client.query(
          'update supabase_migrations.schema_migrations set checksum = $2 where version = $1',
          [file.version, checksumOf(file.text)],
        )
      }
    }
  } finally {
    await client.end()
  }
}

const checksumOf = (text: string) => createHash('sha256').update(text).digest('hex')

async function applyPlatform(client: pg.Client) {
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
    await client.query('set local search_path = public, extensions')
    await client.query(step.text)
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
  const { message, position, detail, where } = error as pg.DatabaseError
  const line = position ? step.text.slice(0, Number(position)).split('\n').length : undefined
  return new Error(
    [`${step.name}${line ? `:${line}` : ''}: ${message}`, detail, where].filter(Boolean).join('\n'),
  )
}

function sqlFiles(folder: string): string[] {
  if (!existsSync(folder)) return []
  return readdirSync(folder)
    .filter(file => file.endsWith('.sql'))
    .sort()
}
