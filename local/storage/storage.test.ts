/*
 * Runs the storage routes against a real test backend, mostly through the Supabase client and with
 * bare HTTP where a request must break off, share a connection or keep an odd path. Two users,
 * Anna and Ben, show what policies let through. The tests share one backend and its folder of
 * files, so they compare the folder with its state at their own start instead of expecting it
 * empty. Jest runs them in order, and what they upload mostly stays.
 */
import { readdirSync } from 'node:fs'
import fs from 'node:fs/promises'
import http from 'node:http'
import path from 'node:path'
import { createClient } from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import { startTestBackend, type TestBackend } from '../../tests/backend'
import { receiveFile } from './receive'
import { UndecidedFiles } from './undecidedFiles'

/**
 * These ids become the `sub` of the tokens, and the tests put a user's files under a folder named
 * by the id.
 */
const ANNA = '00000000-0000-4000-8000-00000000000a'
const BEN = '00000000-0000-4000-8000-00000000000b'

let backend: TestBackend
let anna: ReturnType<typeof bucketsOf>
let ben: ReturnType<typeof bucketsOf>

/**
 * Signs with the backend's own secret, so it can be called only once `beforeAll` has started the
 * backend.
 */
const tokenFor = (sub: string) =>
  new SignJWT({ role: 'authenticated', sub })
    .setProtectedHeader({ alg: 'HS256' })
    .setExpirationTime('1h')
    .sign(backend.keys.jwtSecret)
/**
 * The token is passed on as it is, which lets a test send one that is no token at all.
 */
const bucketsOf = (token: string) =>
  createClient(backend.url, backend.keys.publishable, { accessToken: async () => token }).storage

/**
 * Lists the folder itself, so unfinished `.part` files and `.undecided` marks count as well.
 */
const storedFiles = () => readdirSync(backend.backend.platform.filesDir)

beforeAll(async () => {
  backend = await startTestBackend({ projectDir: path.resolve('local/fixture') })
  anna = bucketsOf(await tokenFor(ANNA))
  ben = bucketsOf(await tokenFor(BEN))
})
afterAll(() => backend.stop())

const text = (content: string, type = 'text/plain') => new Blob([content], { type })

/** A file of Anna's own, by whatever way a client sends it. */
const form = () => {
  const data = new FormData()
  data.append('file', text('as a form'), 'a.txt')
  return data
}

// The client sends a blob as a form too, and bytes as the bare body. That covers both ways through
// `receiveFile`, with the cache time and metadata in form fields or in headers.
test.each([
  ['a blob', text('as a blob'), 'as a blob'],
  ['a form', form(), 'as a form'],
  ['bytes', new TextEncoder().encode('as bytes'), 'as bytes'],
])('%s is stored for its owner only', async (name, body, content) => {
  const file = `${ANNA}/ways/${name}.txt`
  // The plain `60` must come back as `max-age=60`, the form in which `readCacheControl` stores it.
  const stored = await anna.from('private').upload(file, body, { cacheControl: '60', metadata: { width: 3 } })
  expect(stored).toMatchObject({ error: null, data: { path: file, fullPath: `private/${file}` } })

  const own = await anna.from('private').download(file)
  expect(await own.data?.text()).toBe(content)
  expect((await anna.from('private').info(file)).data).toMatchObject({
    id: stored.data?.id,
    size: content.length,
    cacheControl: 'max-age=60',
    metadata: { width: 3 },
  })
  expect((await anna.from('private').exists(file)).data).toBe(true)

  expect((await ben.from('private').download(file)).error).toBeTruthy()
  expect((await ben.from('private').exists(file)).data).toBe(false)
  // Signing is refused with the words for a missing object, so Ben doesn't learn that the file
  // exists.
  expect((await ben.from('private').createSignedUrl(file, 60)).error?.message).toBe('Object not found')
})

test('uploads are refused for their place, name, type or size, and leave nothing behind', async () => {
  const before = storedFiles()
  // Gives the status inside the body, since the HTTP status is 400 for most refusals.
  const refusal = async (bucket: string, name: string, body: Blob) => {
    const { error } = await anna.from(bucket).upload(name, body)
    return [(error as { statusCode?: string } | null)?.statusCode, error?.message]
  }
  // This one is refused by the database, after the file has been received in full, so the
  // temporary file has to be deleted again. The table's name is cut from the message by
  // `asRefusal`.
  expect(await refusal('private', `${BEN}/x.txt`, text('x'))).toEqual([
    '403',
    'new row violates row-level security policy',
  ])
  expect(await refusal('nowhere', `${ANNA}/x.txt`, text('x'))).toEqual(['404', 'Bucket not found'])
  expect(await refusal('private', `${ANNA}/ü.txt`, text('x'))).toEqual(['400', `Invalid key: ${ANNA}/ü.txt`])
  expect(await refusal('private', `${ANNA}/x.html`, text('x', 'text/html'))).toEqual([
    '415',
    'mime type text/html is not supported',
  ])
  expect(await refusal('private', `${ANNA}/x.txt`, text('x'.repeat(1001)))).toEqual([
    '413',
    'The object exceeded the maximum allowed size',
  ])
  // 60,000,000 bytes are also more than the 52,428,800 that apply to a bucket without a limit of
  // its own.
  expect(await refusal('shared', `${ANNA}/big.mp4`, text('x'.repeat(60_000_000), 'video/mp4'))).toEqual([
    '413',
    'The object exceeded the maximum allowed size',
  ])
  expect(storedFiles()).toEqual(before)
})

// The form's part has its headers complete, so that its file is opened before the connection ends.
test.each([
  ['text/plain', 'begins'],
  [
    'multipart/form-data; boundary=x',
    '--x\r\nContent-Disposition: form-data; name=""; filename="a"\r\n\r\nbegins',
  ],
])('an upload that breaks off leaves nothing behind: %s', async (type, begin) => {
  const before = storedFiles()
  const request = http.request(`${backend.url}/storage/v1/object/private/${ANNA}/broken.txt`, {
    method: 'POST',
    headers: { authorization: `Bearer ${await tokenFor(ANNA)}`, 'content-type': type, 'content-length': 900 },
  })
  request.on('error', () => {})
  request.write(begin)
  // Waits for the `.part` file to appear. Without this the connection could close before there is
  // anything to clean up.
  await until(() => storedFiles().length === before.length + 1)
  request.destroy()
  await until(() => storedFiles().length === before.length)
})

test('a client that is gone before its file is open harms nobody', async () => {
  const before = storedFiles()
  // The stream fails before anything is read from it. `receiveFile` is called directly, as this
  // moment can't be hit reliably over a connection.
  const body = new ReadableStream({ start: stream => stream.error(new Error('aborted')) })
  const request = new Request('http://x', { method: 'POST', body, duplex: 'half' } as RequestInit)
  const bucket = { id: 'private', public: false, file_size_limit: null, allowed_mime_types: null }
  await expect(receiveFile(request, bucket, backend.backend.platform.filesDir)).rejects.toThrow('aborted')
  expect(storedFiles()).toEqual(before)
})

test('while the disk is full, uploads are refused with the reason and the connection stays good', async () => {
  const before = storedFiles()
  // Kept before the spy is set, or the mock would call itself.
  const open = fs.open
  const full = Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' })
  // The file is really opened and only writing to it fails, so the test also shows that the empty
  // file is deleted.
  const opening = jest.spyOn(fs, 'open').mockImplementation(async (...args) => {
    const file = await open(...args)
    file.writeFile = () => Promise.reject(full)
    return file
  })
  const logged = jest.spyOn(console, 'error').mockImplementation()
  // One socket at most, so the next upload has to use the same connection if that is still usable.
  const agent = new http.Agent({ keepAlive: true, maxSockets: 1 })
  const authorization = `Bearer ${await tokenFor(ANNA)}`
  const upload = (type: string, body: string) =>
    new Promise<{ port: number | undefined; answer: string }>((resolve, reject) => {
      const request = http.request(
        `${backend.url}/storage/v1/object/shared/full.txt`,
        { agent, method: 'POST', headers: { authorization, 'content-type': type } },
        async response => {
          // The client's port identifies the connection: a new one would get another port.
          const { localPort: port } = response.socket
          resolve({ port, answer: Buffer.concat(await response.toArray()).toString() })
        },
      )
      request.on('error', reject)
      request.end(body)
    })
  try {
    // Large enough to arrive in many chunks, so that the first write fails while the client is
    // still sending.
    const content = 'x'.repeat(8_000_000)
    const part = `--x\r\nContent-Disposition: form-data; name=""; filename="a"\r\n\r\n${content}\r\n--x--\r\n`
    const answers = [
      await upload('text/plain', content),
      await upload('multipart/form-data; boundary=x', part),
      await upload('text/plain', content),
    ]
    expect(answers.map(({ answer }) => JSON.parse(answer).statusCode)).toEqual(['507', '507', '507'])
    // One port for three answers means that no refusal cost the connection.
    expect(new Set(answers.map(({ port }) => port)).size).toBe(1)
  } finally {
    opening.mockRestore()
    logged.mockRestore()
    agent.destroy()
  }
  expect(storedFiles()).toEqual(before)
})

test('a file whose object was lost with the database leaves with the next upload, one that was stored stays', async () => {
  const { pool } = backend
  const { filesDir } = backend.backend.platform
  // The trigger is deferred, so it runs at commit and ends its own connection there. The server
  // has renamed the file by then and can't tell from the error whether the row was stored.
  await pool.query(`
    create function storage.lose() returns trigger language plpgsql as $$
    begin perform pg_terminate_backend(pg_backend_pid()); return null; end $$;
    create constraint trigger lose after insert on storage.objects deferrable initially deferred
      for each row when (new.name like '%/lost.txt') execute function storage.lose()`)
  const own = anna.from('private')
  const before = storedFiles().length
  const logged = jest.spyOn(console, 'error').mockImplementation()
  expect((await own.upload(`${ANNA}/lost.txt`, text('x'))).error).not.toBeNull()
  logged.mockRestore()
  // The file and its mark are both still there, as the failed upload leaves the decision for
  // later.
  expect(storedFiles()).toHaveLength(before + 2)
  await new Promise(resolve => setTimeout(resolve, 1100))
  await own.upload(`${ANNA}/kept.txt`, text('kept'))
  // The lost file and its mark are gone, and `kept.txt` has been added.
  expect(storedFiles()).toHaveLength(before + 1)

  // As another server finds them that was killed right after the database had stored the object.
  const { rows } = await pool.query(`select version from storage.objects where name = '${ANNA}/kept.txt'`)
  // Two cases: a mark beside a file whose row exists, and a file `gone` with its mark but no row.
  // Settling must remove the first mark alone, but both files named `gone`.
  for (const name of [`${rows[0].version}.undecided`, 'gone', 'gone.undecided']) {
    await fs.writeFile(path.join(filesDir, name), '')
  }
  // A new instance, so that it has to learn of the marks from the folder and not from memory.
  await new UndecidedFiles(filesDir).settle(pool)
  expect(storedFiles()).toHaveLength(before + 1)
  expect(await (await own.download(`${ANNA}/kept.txt`)).data?.text()).toBe('kept')
})

async function until(condition: () => boolean) {
  // Counts the pauses, not the clock, so on a busy machine it may wait longer than 15 seconds
  // before it gives up.
  for (let waited = 0; !condition(); waited += 5) {
    if (waited > 15_000) throw new Error(`Waited in vain: ${condition}`)
    await new Promise(resolve => setTimeout(resolve, 5))
  }
}

test('a name is overwritten only on request, and the old content is deleted', async () => {
  const file = `${ANNA}/again.txt`
  const own = anna.from('private')
  const count = storedFiles().length
  // An update matches no row here, `writeObject` answers false, and the upload becomes a 404.
  expect((await own.update(file, text('0'))).error?.message).toBe('Object not found')
  await own.upload(file, text('1'))
  expect((await own.upload(file, text('2'))).error).toMatchObject({
    statusCode: '409',
    message: 'The resource already exists',
  })
  expect((await own.upload(file, text('3'), { upsert: true })).error).toBeNull()
  expect(await (await own.download(file)).data?.text()).toBe('3')
  expect((await own.update(file, text('4'))).error).toBeNull()
  expect(await (await own.download(file)).data?.text()).toBe('4')
  // Three contents were stored under one name, and just the last one's file is left.
  expect(storedFiles()).toHaveLength(count + 1)

  // Removing what one may not remove is no error, it just deletes nothing. The last count would
  // not tell this apart, so the empty result is checked.
  expect((await ben.from('private').remove([file])).data).toEqual([])
  expect((await own.remove([file, 'no such file'])).data).toMatchObject([{ name: file }])
  expect((await own.download(file)).error).toBeTruthy()
  expect(storedFiles()).toHaveLength(count)
})

test('signed addresses open one private file for a while', async () => {
  const [first, second] = [`${ANNA}/signed 1.txt`, `${ANNA}/signed-2.txt`]
  const own = anna.from('private')
  for (const name of [first, second]) await own.upload(name, text(name))

  const { data } = await own.createSignedUrl(first, 60, { download: 'for you.txt' })
  // A bare `fetch` without a key or token: the address alone must be enough.
  const signed = await fetch(data?.signedUrl ?? '')
  expect(await signed.text()).toBe(first)
  expect(signed.headers.get('content-disposition')).toBe("attachment; filename*=UTF-8''for%20you.txt")
  // The path now names the second file, but the token still holds the first one's, so the two
  // don't match.
  expect((await fetch((data?.signedUrl ?? '').replace('signed%201', 'signed-2'))).status).toBe(400)

  const many = await own.createSignedUrls([second, 'missing'], 60)
  expect(await (await fetch(many.data?.[0]?.signedUrl ?? '')).text()).toBe(second)
  // A missing name gets its own error while the other one is signed.
  expect(many.data?.[1]).toMatchObject({ path: 'missing', signedUrl: null, error: expect.any(String) })

  const short = await own.createSignedUrl(first, 1)
  // The expiry is in whole seconds, rounded down before the second is added, so 1.1 seconds are
  // enough to pass it.
  await new Promise(resolve => setTimeout(resolve, 1100))
  expect((await fetch(short.data?.signedUrl ?? '')).status).toBe(400)
})

test('a public video is served in ranges and from caches', async () => {
  const file = `${ANNA}/clip.mp4`
  await anna.from('shared').upload(file, text('0123456789', 'video/mp4'))
  const { publicUrl } = anna.from('shared').getPublicUrl(file).data
  const get = async (headers: Record<string, string>) => {
    const response = await fetch(publicUrl, { headers })
    return [response.status, response.headers.get('content-range'), await response.text()]
  }

  const whole = await fetch(publicUrl)
  expect(await whole.text()).toBe('0123456789')
  expect(Object.fromEntries(whole.headers)).toMatchObject({
    'content-type': 'video/mp4',
    'content-length': '10',
    'accept-ranges': 'bytes',
    'cache-control': 'public, max-age=3600',
    'x-content-type-options': 'nosniff',
  })
  const etag = whole.headers.get('etag') ?? ''
  // The file's bytes equal their positions, so `2-4` must give `234`, with the end included.
  expect(await get({ range: 'bytes=2-4' })).toEqual([206, 'bytes 2-4/10', '234'])
  expect(await get({ range: 'bytes=7-' })).toEqual([206, 'bytes 7-9/10', '789'])
  expect(await get({ range: 'bytes=-2' })).toEqual([206, 'bytes 8-9/10', '89'])
  expect(await get({ range: 'bytes=10-' })).toEqual([416, 'bytes */10', ''])
  // The tag is another one, so the range is ignored and the whole file comes with a 200.
  expect(await get({ range: 'bytes=0-1', 'if-range': '"other"' })).toEqual([200, null, '0123456789'])
  expect(await get({ 'if-none-match': etag })).toEqual([304, null, ''])
  // The public address refuses a private bucket as if it didn't exist: 400 outside, 404 in the
  // body.
  expect((await fetch(publicUrl.replace('/shared/', '/private/'))).status).toBe(400)
})

// SVG keeps its type so that it can still be shown as an image, and the sandbox alone has to hold
// its scripts.
test.each([
  ['text/html', 'text/plain'],
  ['image/svg+xml', 'image/svg+xml'],
  ['application/xhtml+xml', 'text/plain'],
])('%s cannot run as a page of the app', async (type, servedAs) => {
  const file = `${ANNA}/page-${type.replace('/', '-')}`
  await anna.from('shared').upload(file, text('<script>alert(1)</script>', type))
  const response = await fetch(anna.from('shared').getPublicUrl(file).data.publicUrl)
  expect(response.headers.get('content-type')).toBe(servedAs)
  expect(response.headers.get('content-security-policy')).toMatch(/^sandbox;/)
})

test('a folder lists its files and folders, as far as the member may see them', async () => {
  const own = anna.from('private')
  // Uploaded out of order, so that the sorted result can't come from the order of insertion. The
  // two files in `inner` must appear as one folder.
  for (const name of ['b.txt', 'a.txt', 'inner/c.txt', 'inner/d.txt']) {
    await own.upload(`${ANNA}/list/${name}`, text(name))
  }
  const names = async (...args: Parameters<typeof own.list>) =>
    (await own.list(...args)).data?.map(({ name }) => name)
  expect(await names(`${ANNA}/list`)).toEqual(['a.txt', 'b.txt', 'inner'])
  // Descending gives `inner`, `b.txt`, `a.txt`, and skipping one leaves `b.txt` first. The slash
  // at the end of the prefix makes no difference.
  expect(
    await names(`${ANNA}/list/`, { limit: 1, offset: 1, sortBy: { column: 'name', order: 'desc' } }),
  ).toEqual(['b.txt'])
  expect(await names(`${ANNA}/list`, { search: 'B' })).toEqual(['b.txt'])
  // The policies filter rows, so Ben gets an empty list and no error.
  expect((await ben.from('private').list(`${ANNA}/list`)).data).toEqual([])
})

// The dots come bare, encoded, and with encoded slashes, followed by a null byte and a byte that
// is no valid UTF-8.
test.each([
  '/object/public/shared/../../jwt-secret',
  '/object/public/shared/%2e%2e/%2e%2e/jwt-secret',
  '/object/public/shared/..%2f..%2fjwt-secret',
  '/object/public/shared/%00',
  '/object/public/shared/%ff',
])('no path leaves its folder: %s', async address => {
  // `fetch` would tidy the path up before it sends it.
  const status = await new Promise(resolve => {
    http.get(backend.url, { path: `/storage/v1${address}` }, response => resolve(response.statusCode))
  })
  // Either status will do: the path may match no route or fail the check of its name.
  expect([400, 404]).toContain(status)
})

test('without a valid key nothing is read or written', async () => {
  // Not even shaped like a token, so it is refused before any policy is asked, for writing and for
  // listing alike.
  const stranger = bucketsOf('forged')
  expect((await stranger.from('shared').upload(`${ANNA}/x.txt`, text('x'))).error?.message).toBe(
    'Invalid JWT',
  )
  expect((await stranger.from('shared').list()).error?.message).toBe('Invalid JWT')
})
