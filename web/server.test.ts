/*
 * Builds the server into one file, then runs that file as a separate process and judges it by its
 * output and its HTTP answers. The bundle is made once, since the tests only read it, while `run`
 * starts a new process for each test and keeps it in `server` for the cleanup to stop.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { bundleServer } from './bundle'

const folder = mkdtempSync(path.join(tmpdir(), 'built-server-test-'))
const file = path.join(folder, 'server.js')
let server: ChildProcess | undefined

beforeAll(async () => {
  // Without DIST_DIR the server looks for the app in `app` beside its own file.
  mkdirSync(path.join(folder, 'app'))
  writeFileSync(path.join(folder, 'app', 'index.html'), '<html><head></head><body>The app</body></html>')
  await bundleServer(file)
})
afterEach(() => {
  server?.kill()
})
afterAll(() => rmSync(folder, { recursive: true }))

/**
 * Port 0 lets the system choose a free port. The probe must be closed fully before the server can
 * take that port.
 */
async function freePort(): Promise<number> {
  const probe = createServer().listen(0)
  await once(probe, 'listening')
  const { port } = probe.address() as { port: number }
  await new Promise(resolve => probe.close(resolve))
  return port
}

/** Runs it as on a machine that has Node.js and nothing else. */
function run(settings: Record<string, string>): ChildProcess {
  // `env` replaces the inherited environment, so settings of the machine that runs the tests can't
  // leak in.
  server = spawn(process.execPath, [file], { cwd: folder, env: settings as NodeJS.ProcessEnv })
  return server
}

test('the built server is one small file that serves the app beside it', async () => {
  expect(statSync(file).size).toBeLessThan(3_000_000)
  const port = await freePort()
  const { stdout } = run({
    PORT: String(port),
    SUPABASE_URL: 'https://project.invalid',
    SUPABASE_PUBLISHABLE_KEY: 'sb_publishable_0123456789',
    SUPABASE_SERVICE_ROLE_KEY: 'sb_secret_0123456789abcdef',
    SMTP_URL: 'smtp://localhost:9',
  })
  // The server prints its first line once it listens; fetching earlier could find the port still
  // closed.
  if (stdout) await once(stdout, 'data')
  const page = await (await fetch(`http://127.0.0.1:${port}/profile/ana`)).text()
  expect(page).toContain('The app')
  expect(page).toContain('https://project.invalid')
  // The service key is set above, so this shows that it stays out of the page.
  expect(page).not.toContain('sb_secret_')
  const health = await fetch(`http://127.0.0.1:${port}/health`)
  // Names under `.invalid` never resolve, so the health check's request fails and counts as
  // silence.
  expect([health.status, await health.json()]).toEqual([503, { database: 'is silent' }])
})

test('a port in use is named in one sentence', async () => {
  // Stays open during the test, so the port is taken when the server asks for it.
  const other = createServer().listen(0)
  await once(other, 'listening')
  const { port } = other.address() as { port: number }
  const { stderr } = run({
    PORT: String(port),
    SUPABASE_URL: 'https://project.invalid',
    SUPABASE_PUBLISHABLE_KEY: 'sb_publishable_0123456789',
  })
  const [said] = stderr ? await once(stderr, 'data') : []
  expect(String(said)).toBe(
    `Port ${port} is in use by another program. Stop that one, or choose another port with PORT.\n`,
  )
  other.close()
})

test('without a hosted project it says what is missing', async () => {
  // An empty environment passes the schema through its defaults; the start itself then insists on
  // SUPABASE_URL.
  const { stderr } = run({})
  const [said] = stderr ? await once(stderr, 'data') : []
  expect(String(said)).toBe('The setting SUPABASE_URL is missing: this server needs a hosted project.\n')
})
