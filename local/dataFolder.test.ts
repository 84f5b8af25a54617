/*
 * Starts whole backends on a temporary data folder and checks which folders are refused, and that
 * a refusal leaves their content alone. Each test begins with one migration file and no data
 * folder. Most of them start, stop, change the files and start again, since the record of applied
 * migrations lies in the database and outlives the stop.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import pg from 'pg'
import { startBackend } from './backend'
import { startPostgres } from './postgres'

const FIRST = 'create table public.notes (id int primary key);'

let folder: string
let dataDir: string
/**
 * The backend that afterEach has to stop; undefined when none runs.
 */
let running: Awaited<ReturnType<typeof startBackend>> | undefined

beforeEach(() => {
  // The folder serves as the project too, so the backend finds the migrations in it. The data
  // folder inside is only named here.
  folder = mkdtempSync(path.join(tmpdir(), 'data-folder-test-'))
  dataDir = path.join(folder, 'data')
  mkdirSync(path.join(folder, 'migrations'))
  writeMigration('0001_notes.sql', FIRST)
})
afterEach(async () => {
  await running?.stop()
  running = undefined
  rmSync(folder, { recursive: true, force: true })
})

const writeMigration = (name: string, text: string) =>
  writeFileSync(path.join(folder, 'migrations', name), text)
/**
 * Leaves `running` alone, so a start that is expected to fail gives afterEach nothing to stop.
 */
const open = () => startBackend({ dataDir, projectDir: folder, url: () => '' })
const start = async () => {
  running = await open()
  return running.platform.pool
}
const stop = async () => {
  await running?.stop()
  // Cleared so that afterEach doesn't stop the same backend twice.
  running = undefined
}

test('a start stops before anything runs when an applied file was changed', async () => {
  await start()
  await stop()
  // An SQL comment changes the text but not the schema, so the refusal must come from comparing
  // the files themselves.
  writeMigration('0001_notes.sql', `${FIRST} -- changed`)
  writeMigration('0002_more.sql', 'create table public.more (id int primary key);')
  await expect(open()).rejects.toThrow(
    /data folder .* was made with another 0001_notes\.sql than the one that is here now/,
  )

  // With the old text back the same folder opens, and the second migration is applied as usual.
  writeMigration('0001_notes.sql', FIRST)
  const pool = await start()
  const { rows } = await pool.query(
    `select version, name from supabase_migrations.schema_migrations where name like '%.sql' order by 1`,
  )
  expect(rows).toEqual([
    { version: '0001', name: '0001_notes.sql' },
    { version: '0002', name: '0002_more.sql' },
  ])
})

test('a database of before the schema was written anew is refused in one sentence, and stays as it is', async () => {
  writeMigration('0002_more.sql', 'create table public.more (id int primary key);')
  const before = await start()
  // Without the checksums and the platform's own entries, the record looks like that of an older
  // database.
  await before.query('alter table supabase_migrations.schema_migrations drop column checksum')
  await before.query(`delete from supabase_migrations.schema_migrations where version like 'platform-%'`)
  await stop()

  // The same two tables now come from one file, so the recorded 0002 no longer has a file.
  rmSync(path.join(folder, 'migrations', '0002_more.sql'))
  writeMigration('0001_notes.sql', `${FIRST} create table public.more (id int primary key);`)
  await expect(open()).rejects.toThrow(
    `The data folder ${dataDir} can't be used any more, because the schema was written anew before the first release: ` +
      'move it away or delete it to begin again.',
  )

  // Starts the database without the backend, so no migration runs and the record is read as the
  // refused start left it.
  const database = await startPostgres({ dataDir })
  const client = new pg.Client(database.connection)
  await client.connect()
  const { rows } = await client.query('select * from supabase_migrations.schema_migrations order by version')
  // The time of applying differs with each run, so it is taken out before comparing.
  expect(rows.map(({ applied_at, ...row }) => row)).toEqual([
    { version: '0001', name: '0001_notes.sql' },
    { version: '0002', name: '0002_more.sql' },
  ])
  await client.end()
  await database.stop()
})

test('a database of a newer version is not called an old one', async () => {
  writeMigration('0002_more.sql', 'create table public.more (id int primary key);')
  await start()
  await stop()
  // A recorded migration without a file is the sign of a newer version; here the checksums are
  // still in place, unlike in the test above.
  rmSync(path.join(folder, 'migrations', '0002_more.sql'))
  await expect(open()).rejects.toThrow(/was made by a newer version of this program/)
})

test('a second server on the same folder is refused, and the first one goes on', async () => {
  const pool = await start()
  // Both servers run in this process, yet the name that holds the folder can be taken only once in
  // the system.
  await expect(open()).rejects.toThrow(`Another server already uses the data folder ${dataDir}.`)
  expect((await pool.query('select 1 as one')).rows).toEqual([{ one: 1 }])
})

test('somebody else’s folder keeps what it holds', async () => {
  // The database's files belong in `db`, so the letter lies just where a new database would go.
  const letter = path.join(dataDir, 'db', 'letter.txt')
  mkdirSync(path.dirname(letter), { recursive: true })
  writeFileSync(letter, 'Dear Ana')
  await expect(open()).rejects.toThrow(/holds something else than a database/)
  expect(readFileSync(letter, 'utf8')).toBe('Dear Ana')
})

test('a database that dies is started again', async () => {
  // Keeps the output quiet and records the message that is checked at the end.
  const told = jest.spyOn(console, 'error').mockImplementation(() => {})
  const pool = await start()
  await pool.query('insert into notes values (1)')
  const pid = () => Number.parseInt(readFileSync(path.join(dataDir, 'db', 'postmaster.pid'), 'utf8'), 10)
  const before = pid()
  process.kill(before, 'SIGKILL')

  // Queries fail while the database is down, so this tries again every 50 ms until one succeeds.
  const read = async (): Promise<unknown[]> => {
    try {
      return (await pool.query('select id from notes')).rows
    } catch {
      await new Promise(resolve => setTimeout(resolve, 50))
      return read()
    }
  }
  // A new process id shows that another database process has taken over; reading earlier could
  // still meet the old one.
  while (pid() === before) await new Promise(resolve => setTimeout(resolve, 50))
  expect(await read()).toEqual([{ id: 1 }])
  expect(told).toHaveBeenCalledWith('The database ended by itself and is started again.')
  told.mockRestore()
})
