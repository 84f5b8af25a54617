/*
 * Type-checks the served functions in one Deno run, then starts each in a process of its own and
 * sends it two requests. The one without credentials must get 401; the one with the caller's
 * headers must get the status and answer listed in `CALLS`. That table is also the expected list
 * of functions, so a new folder with an `index.ts` fails the first test until it has a row. The
 * processes share one test backend, which stops only after they are killed.
 */
import { type ChildProcess, execFile, spawn } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { createServer } from 'node:net'
import path from 'node:path'
import { promisify } from 'node:util'
import { type Member, startTestBackend, type TestBackend } from '../../tests/backend'

/** Runs the functions as the hosted service does: with Deno, by their `index.ts`, and without this project's packages. */

const FUNCTIONS = __dirname
/**
 * Resolved from the working directory, so the tests have to be started at the project's root.
 */
const DENO = path.resolve('node_modules/.bin/deno')
const SECRET = 'between the database and its functions'
const alone = { ...process.env, DENO_NO_PACKAGE_JSON: '1', DENO_NO_UPDATE_CHECK: '1', NO_COLOR: '1' }

let backend: TestBackend
let ana: Member
const running: ChildProcess[] = []

beforeAll(async () => {
  backend = await startTestBackend()
  ana = await backend.member('Ana Silva')
})
afterAll(async () => {
  for (const one of running) one.kill()
  await backend.stop()
})

test('every function passes the type check', async () => {
  const files = readdirSync(FUNCTIONS, { recursive: true, encoding: 'utf8' })
  const served = files.filter(file => file.endsWith('/index.ts'))
  // `push/index.ts` becomes `push`, which must be a key of `CALLS`; a row without a folder fails
  // as well.
  expect(served.map(path.dirname).sort()).toEqual(Object.keys(CALLS).sort())
  await promisify(execFile)(DENO, ['check', '--no-lock', ...served], { cwd: FUNCTIONS, env: alone })
}, 60_000)

/**
 * The caller is a function because the table is built while the file loads, before `beforeAll` has
 * set `backend` and `ana`. An answer of `undefined` means an empty body.
 */
type Call = [caller: () => Record<string, string>, body: object, status: number, answer: unknown]

const forAdmins = (what: string) => ({ success: false, error: `Only admins can ${what}.` })
const asDatabase = () => ({ 'x-functions-secret': SECRET })
const asBackend = () => ({ apikey: backend.keys.service })
const asAna = () => ({ authorization: `Bearer ${ana.token}` })
const notValid = { success: false, error: 'The request is not valid.' }
const noProvider = { success: false, error: 'No provider is set up to send this.' }

const CALLS: Record<string, Call> = {
  'admin-delete-user': [
    asAna,
    { userId: 'x' },
    403,
    { success: false, error: 'Only super admins can delete accounts.' },
  ],
  'ai-chat': [asAna, {}, 200, notValid],
  'ai-traits': [asAna, {}, 200, notValid],
  'openai-chat': [asAna, {}, 200, notValid],
  'openai-image': [asAna, {}, 200, notValid],
  'face-match': [
    asAna,
    { action: 'detect', image: '' },
    200,
    { success: false, error: 'No active face matching provider configured' },
  ],
  push: [asDatabase, { messages: [] }, 204, undefined],
  'remove-files': [asDatabase, { files: { avatars: ['gone.jpg'] } }, 204, undefined],
  'send-email': [asBackend, { email: 'ana@example.com', code: '482913' }, 200, noProvider],
  'send-sms': [asBackend, { phoneNumber: '+12125550147', code: '482913' }, 200, noProvider],
  'verification-code': [
    asAna,
    { type: 'phone', destination: '12' },
    200,
    { success: false, error: expect.stringContaining('phone number') },
  ],
  'create-sample-users': [asAna, {}, 403, forAdmins('add sample members')],
  'delete-sample-users': [asAna, {}, 403, forAdmins('delete sample members')],
  'ai-suggest-prompts': [asAna, {}, 403, { success: false, error: 'Only Super Admins can change settings' }],
}

test.each(Object.entries(CALLS))('%s answers', async (name, [caller, body, status, answer]) => {
  const url = await serve(name)
  const call = (headers: Record<string, string>) =>
    fetch(url, { method: 'POST', headers, body: JSON.stringify(body) })
  // Shows that the headers of the second request are what lets it in.
  expect((await call({})).status).toBe(401)

  const response = await call(caller())
  const text = await response.text()
  // An empty text is not valid JSON, so it is not parsed. Status and answer are compared together
  // to show both when one differs.
  expect([response.status, text ? JSON.parse(text) : undefined]).toEqual([status, answer])
})

/**
 * Resolves with the address once the process says that it listens. The `index.ts` files name no
 * port, so `DENO_SERVE_ADDRESS` decides it.
 */
async function serve(name: string): Promise<string> {
  const port = await freePort()
  const child = spawn(DENO, ['run', '--no-lock', '--no-check', '--allow-all', `${name}/index.ts`], {
    cwd: FUNCTIONS,
    env: {
      ...alone,
      DENO_SERVE_ADDRESS: `tcp:127.0.0.1:${port}`,
      FUNCTIONS_SECRET: SECRET,
      SUPABASE_URL: backend.url,
      SUPABASE_PUBLISHABLE_KEYS: JSON.stringify({ default: backend.keys.publishable }),
      SUPABASE_SECRET_KEYS: JSON.stringify({ default: backend.keys.service }),
    },
  })
  running.push(child)
  // Output is collected because a chunk may end in the middle of the phrase, and because it
  // explains an early exit.
  let said = ''
  return new Promise((resolve, reject) => {
    const hear = (chunk: Buffer) => {
      said += chunk
      if (said.includes('Listening on')) resolve(`http://127.0.0.1:${port}`)
    }
    child.stdout.on('data', hear)
    child.stderr.on('data', hear)
    // Fails the test at once if the function can't start. After the promise has resolved, an exit
    // changes nothing here.
    child.once('exit', () => reject(new Error(said)))
  })
}

/**
 * Port 0 lets the system choose. The probe is closed before the number is handed on, or Deno could
 * not bind to it.
 */
async function freePort(): Promise<number> {
  return new Promise(resolve => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as { port: number }
      probe.close(() => resolve(port))
    })
  })
}
