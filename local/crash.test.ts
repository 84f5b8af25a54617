/*
 * Kills a real server process, its database or both during writes, and checks that what was
 * acknowledged is still there. The server runs as a child process, so that a SIGKILL hits it and
 * not the test. All tests share one data folder, so each start opens what the one before left
 * behind.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { createClient } from '@supabase/supabase-js'
import WebSocket from 'ws'

globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket

const dataDir = mkdtempSync(path.join(tmpdir(), 'crash-test-'))
let server: ChildProcess

/**
 * The first line of the server's output is JSON with its address and key, and reading stops there.
 * Output that ends without a line means that the start failed.
 */
async function start() {
  server = spawn(process.execPath, ['--require', 'tsx/cjs', 'local/fixture/serve.ts', dataDir], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  if (!server.stdout) throw new Error('No output')
  for await (const line of createInterface(server.stdout)) {
    const { url, key } = JSON.parse(line)
    return createClient(url, key)
  }
  throw new Error('The server did not start')
}

async function end(signal: NodeJS.Signals) {
  // A process that is already gone emits no second 'exit', so waiting for one would hang.
  if (server.exitCode !== null || server.signalCode !== null) return
  // Listening begins before the signal is sent, so the exit can't be missed.
  const gone = once(server, 'exit')
  server.kill(signal)
  await gone
}

afterEach(() => end('SIGTERM'))
afterAll(() => rmSync(dataDir, { recursive: true, force: true }))

/** Writes until the server is gone, and notes what the server said it had stored. */
function write(client: Awaited<ReturnType<typeof start>>) {
  const rows: string[] = []
  const files: string[] = []
  const writeRows = async () => {
    for (;;) {
      const id = randomUUID()
      const { error } = await client.from('notes').insert({ id, owner_id: id, body: 'kept' })
      if (error) return
      // Noted only after an answer without error. A write cut off midway may be stored or not, and
      // the test claims nothing about it.
      rows.push(id)
    }
  }
  const writeFiles = async () => {
    for (;;) {
      const name = `${randomUUID()}.txt`
      const { error } = await client.storage.from('shared').upload(name, new Blob([name.repeat(500)]))
      if (error) return
      files.push(name)
    }
  }
  // Eight loops write rows and two write files side by side. `done` resolves once each has met its
  // first error.
  const done = Promise.all([...Array.from({ length: 8 }, writeRows), writeFiles(), writeFiles()])
  return { rows, files, done }
}

const killDatabase = () =>
  process.kill(
    Number.parseInt(readFileSync(path.join(dataDir, 'db', 'postmaster.pid'), 'utf8'), 10),
    'SIGKILL',
  )

test('the server outlives its database, also in the middle of writing', async () => {
  const client = await start()
  const { rows, done } = write(client)
  while (rows.length < 200) await new Promise(resolve => setTimeout(resolve, 20))
  killDatabase()
  await done
  const insert = () => client.from('notes').insert({ owner_id: randomUUID() })
  // Inserts fail until the database is back. The loop also ends when the server has exited, so the
  // check below fails at once instead of running into the time limit.
  while ((await insert()).error && server.exitCode === null) {
    await new Promise(resolve => setTimeout(resolve, 50))
  }
  expect(server.exitCode).toBeNull()
}, 60_000)

test.each(['the server', 'the server and its database'])(
  'every acknowledged write outlives the death of %s',
  async killed => {
    const { rows, files, done } = write(await start())
    while (rows.length < 200 || files.length < 10) await new Promise(resolve => setTimeout(resolve, 20))
    if (killed.includes('database')) killDatabase()
    await end('SIGKILL')
    // The lists are final only when all writers have stopped.
    await done

    const client = await start()
    // The ids travel in the request's address, so they are asked for in parts: 250 rows make parts
    // of 100, 100 and 50.
    for (let i = 0; i < rows.length; i += 100) {
      const part = rows.slice(i, i + 100)
      const { data, error } = await client.from('notes').select('id').in('id', part)
      expect(error).toBeNull()
      expect(data).toHaveLength(part.length)
    }
    for (const name of files) {
      const { data } = await client.storage.from('shared').download(name)
      expect(await data?.text()).toBe(name.repeat(500))
    }
    expect((await client.from('notes').insert({ owner_id: randomUUID() })).error).toBeNull()
  },
  60_000,
)
