/*
 * Sends requests to a running backend and checks the status and error code of what it refuses:
 * unknown names, broken syntax, bad tokens, forbidden writes and slow queries. The later tests put
 * it under load and check that one caller's waiting does not hold up another. One backend serves
 * the whole file, so rows and functions made by a test stay for those after it.
 */
import { SignJWT } from 'jose'
import { startBlog } from './fixture'

let blog: Awaited<ReturnType<typeof startBlog>>

beforeAll(async () => {
  blog = await startBlog()
})
afterAll(() => blog.backend.stop())

/**
 * Calls with the service key unless told otherwise. The merged headers come after `...init`, which
 * would otherwise replace them and drop the key.
 */
const request = (path: string, init: RequestInit & { headers?: Record<string, string> } = {}) =>
  fetch(`${blog.backend.url}/rest/v1/${path}`, {
    ...init,
    headers: { apikey: blog.backend.keys.service, ...init.headers },
  })

// Codes that start with PGRST belong to the REST layer, the others are Postgres error codes. The
// 500 nested groups must end as an ordinary 400 and not exhaust the stack. `rename_post` gives
// 25006 because a GET runs its procedure read-only.
test.each<[string, number, string]>([
  ['nothing', 404, 'PGRST205'],
  ['posts?select=nothing', 400, '42703'],
  ['posts?nothing=eq.1', 400, '42703'],
  ['posts?order=nothing', 400, '42703'],
  ['posts?select=likes(nothing)', 400, '42703'],
  ['posts?select=nothing(id)', 400, 'PGRST200'],
  ['posts?select=people(name)', 300, 'PGRST201'],
  ['posts?comments.text=eq.x', 400, 'PGRST108'],
  ['posts?select=id::regclass_or_so', 400, '42704'],
  ['posts?select=id::text);drop', 400, 'PGRST100'],
  ['posts?select=id,(', 400, 'PGRST100'],
  ['posts?select=a%00b:id', 400, 'PGRST100'],
  ['posts?id=5', 400, 'PGRST100'],
  ['posts?id=is.five', 400, 'PGRST100'],
  ['posts?title=match.(.%2B)(.%2B)%5C1', 400, 'PGRST100'],
  ['posts?or=(title.imatch.a,id.eq.1)', 400, 'PGRST100'],
  ['posts?id=eq.five', 400, '22P02'],
  ['posts?title=eq.%00', 400, 'PGRST100'],
  ['posts?or=(id.eq.1', 400, 'PGRST100'],
  [`posts?or=${'(or'.repeat(500)}`, 400, 'PGRST100'],
  ['posts?limit=-1', 400, 'PGRST100'],
  ['rpc/nothing', 404, 'PGRST202'],
  ['rpc/add_up?a=1&c=2', 404, 'PGRST202'],
  ['rpc/rename_post?post_id=1&new_title=x', 405, '25006'],
])('GET %s: %i %s', async (path, status, code) => {
  const response = await request(path)
  expect([response.status, (await response.json()).code]).toEqual([status, code])
})

// Covers unknown columns, broken JSON, rows with differing keys, violated constraints (23502 not
// null, 23505 unique, 23503 foreign key), a procedure that refuses, and a body of 11 million
// characters, which is too large.
test.each<[string, string, number, string]>([
  ['posts', '{"nothing": 1}', 400, 'PGRST204'],
  ['posts', '{"title": ', 400, 'PGRST102'],
  ['posts', '[1]', 400, 'PGRST102'],
  ['posts', '[{"title": "a"}, {"tags": []}]', 400, 'PGRST102'],
  ['posts', '{"title": null}', 400, '23502'],
  ['people', '{"name": "Ann", "email": "ann@x"}', 409, '23505'],
  ['likes', '{"post_id": 99, "person_id": "00000000-0000-0000-0000-000000000000"}', 409, '23503'],
  ['rpc/refuse', '{}', 403, '42501'],
  ['posts', `{"title": "${'x'.repeat(11_000_000)}"}`, 413, 'PGRST102'],
])('POST %s %.60s: %i %s', async (path, body, status, code) => {
  const response = await request(path, { method: 'POST', body })
  expect([response.status, (await response.json()).code]).toEqual([status, code])
  // Checked after every case, so a refused insert that still left a post behind fails here.
  expect((await blog.backend.pool.query('select count(*)::int from posts')).rows).toEqual([{ count: 3 }])
})

test('forged, expired and missing tokens are refused', async () => {
  const { ann, backend } = blog
  const sign = (secret: Uint8Array, expires: number) =>
    new SignJWT({ role: 'service_role' })
      .setProtectedHeader({ alg: 'HS256' })
      .setExpirationTime(expires)
      .sign(secret)
  const soon = Math.floor(Date.now() / 1000) + 60
  // Each token has one flaw: a wrong secret, an expiry 60 seconds ago, a damaged signature, or no
  // token form at all. The service key is still sent as `apikey`, so a 401 also shows that a bad
  // token doesn't fall back to it.
  const tokens = [
    await sign(new TextEncoder().encode('guess'.repeat(8)), soon),
    await sign(backend.keys.jwtSecret, soon - 120),
    `${ann.token.slice(0, -4)}AAAA`,
    'no token',
  ]
  for (const token of tokens) {
    const response = await request('people', { headers: { authorization: `Bearer ${token}` } })
    expect([response.status, (await response.json()).code]).toEqual([401, expect.stringMatching(/^PGRST30/)])
  }
  expect((await fetch(`${backend.url}/rest/v1/people`)).status).toBe(401)
})

test('a token that was good is refused once it has expired', async () => {
  const token = await new SignJWT({ role: 'anon' })
    .setProtectedHeader({ alg: 'HS256' })
    .setExpirationTime(Math.floor(Date.now() / 1000) + 2)
    .sign(blog.backend.keys.jwtSecret)
  const status = async () =>
    (await request('posts', { headers: { authorization: `Bearer ${token}` } })).status
  expect(await status()).toBe(200)
  await new Promise(resolve => setTimeout(resolve, 2100))
  expect(await status()).toBe(401)
})

test('what a visitor may not do is 401, what a member may not do 403', async () => {
  // The post names Ann as its author, so it is foreign to the visitor and to Bob alike. Both get
  // 42501; only the status tells them apart.
  const post = { author_id: blog.ann.id, title: 'Not mine' }
  const errors = [blog.backend.visitor(), blog.bob.client].map(client => client.from('posts').insert(post))
  expect((await Promise.all(errors)).map(({ status, error }) => [status, error?.code])).toEqual([
    [401, '42501'],
    [403, '42501'],
  ])
})

test('a query that takes too long is ended', async () => {
  // The sleep of 60 seconds is far beyond this test's ten, so it passes only if the backend
  // cancels the query, which Postgres reports as 57014.
  await blog.backend.pool.query(`create function nap() returns void language sql as 'select pg_sleep(60)'`)
  expect((await blog.backend.visitor().rpc('nap')).error?.code).toBe('57014')
}, 10_000)

test('pages of other origins may call, also when refused', async () => {
  const origin = { origin: 'https://elsewhere.example' }
  const asked = await request('posts', {
    method: 'OPTIONS',
    headers: {
      ...origin,
      'access-control-request-method': 'PATCH',
      'access-control-request-headers': 'prefer,apikey',
    },
  })
  expect([asked.status, asked.headers.get('access-control-allow-headers')]).toEqual([204, 'prefer,apikey'])
  expect(asked.headers.get('access-control-allow-methods')).toContain('PATCH')
  // A refused path is included because a browser hides an answer without these headers from the
  // page, error code and all.
  for (const path of ['posts', 'nothing']) {
    const { headers } = await request(path, { headers: origin })
    expect(headers.get('access-control-allow-origin')).toBe('*')
    expect(headers.get('access-control-expose-headers')).toContain('Content-Range')
  }
})

test('a project’s function before each request, and the time limit of a role', async () => {
  const closed = (who: typeof blog.ann.client) => who.rpc('closed')
  const visitor = blog.backend.visitor()
  expect(await closed(blog.ann.client)).toMatchObject({ status: 401, error: { code: 'PT401' } })
  expect((await closed(visitor)).data).toBe('open')

  const waiting = (who: typeof blog.ann.client) => who.rpc('wait', { seconds: 0.4 })
  // More of them than visitors have connections: members are answered all the same.
  const visitors = Promise.all(Array.from({ length: 30 }, () => waiting(visitor)))
  expect((await waiting(blog.ann.client)).error).toBeNull()
  // The set folds 30 results into one code; a single visitor who was not cut off would add
  // `undefined` and fail the comparison.
  expect(new Set((await visitors).map(({ error }) => error?.code))).toEqual(new Set(['57014']))
})

test('however much one member asks for, others are answered meanwhile', async () => {
  let answered = 0
  const many = Array.from({ length: 24 }, async () => {
    const { error } = await blog.bob.client.rpc('wait', { seconds: 0.6 })
    answered += 1
    return error
  })
  await new Promise(resolve => setTimeout(resolve, 100))
  expect((await blog.ann.client.from('posts').select('id')).error).toBeNull()
  // Had Ann's read queued behind Bob's 24 waits, nearly all of them would be answered by now. The
  // last check makes sure that his still succeed in the end.
  expect(answered).toBeLessThan(10)
  expect(new Set(await Promise.all(many))).toEqual(new Set([null]))
}, 15_000)

test('50 clients at once, with more kinds of statements than a connection keeps', async () => {
  const client = blog.ann.client
  const answers = await Promise.all(
    Array.from({ length: 50 }, async (_, worker) => {
      const failures: unknown[] = []
      for (let round = 0; round < 20; round++) {
        // 50 workers with 20 rounds make 1000 queries but only 700 different texts: worker 35
        // starts again at `x0`. So statements are both new and repeated, across many connections.
        const alias = `x${(worker * 20 + round) % 700}`
        const { data, error } = await client.from('posts').select(`${alias}:id`).eq('id', 1).single()
        if (error || (data as unknown as Record<string, number>)[alias] !== 1) failures.push(error ?? data)
        // A failing insert between the reads: the error must not spoil the connection for whoever
        // uses it next.
        const clash = await client.from('people').insert({ id: blog.ann.id, name: alias })
        if (clash.error?.code !== '23505') failures.push(clash)
      }
      return failures
    }),
  )
  expect(answers.flat()).toEqual([])
}, 20_000)
