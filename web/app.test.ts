/*
 * Exercises the web server in memory: `serve` builds a new app over one temporary folder that
 * plays the built app, and requests go straight to that app without a port. The folder is filled
 * once before the tests, because `site` reads `index.html` as soon as an app is built, and removed
 * after them. Tests about mails make their own mailbox and hand it in, so no message carries over
 * from one test to another.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { gzipSync } from 'node:zlib'
import { webApp } from './app'
import { Mailbox } from './mailbox'

const distDir = mkdtempSync(path.join(tmpdir(), 'tethervow-web-'))
/**
 * Both the `_expo/static` folder and the 32 hex digits match the pattern by which `site` marks a
 * file as immutable.
 */
const script = '_expo/static/js/web/entry-0123456789abcdef0123456789abcdef.js'
const webUrl = 'http://localhost:8080'

beforeAll(() => {
  mkdirSync(path.join(distDir, path.dirname(script)), { recursive: true })
  writeFileSync(path.join(distDir, 'index.html'), '<html><head></head><body>The app</body></html>')
  writeFileSync(path.join(distDir, 'favicon.ico'), 'icon')
  writeFileSync(path.join(distDir, script), 'run()')
  // `serveStatic` looks for this sibling when a client accepts gzip. There is no `.br` one, so a
  // request that accepts both gets gzip.
  writeFileSync(path.join(distDir, `${script}.gz`), gzipSync('run()'))
})
afterAll(() => rmSync(distDir, { recursive: true }))

/**
 * `more` is spread last and so wins over the defaults. Left empty, it gives an app without mail,
 * mailbox or Android certificates.
 */
const serve = (more: Partial<Parameters<typeof webApp>[0]> = {}) =>
  webApp({ distDir, webUrl, backendUrl: 'http://127.0.0.1:9', pageSettings: {}, ...more })

test('every path of the app opens its page, which knows its surroundings', async () => {
  // `</script>` would end the inline script early, and `$&` in a replacement string would turn
  // into the matched `</head>`. Both must reach the page's settings unchanged.
  const downloadUrl = 'https://x.example/</script><script>alert(1)</script>$&'
  const app = serve({ pageSettings: { supabaseUrl: 'https://project.example', downloadUrl } })
  for (const address of ['/', '/profile/a.name', '/reset-password?token=x']) {
    const answer = await app.request(address)
    const html = await answer.text()
    expect(html).toContain('The app')
    const [, inline = ''] = html.match(/<script>(.*?)<\/script>/) ?? []
    const page: { TETHERVOW_SETTINGS?: unknown } = {}
    // `globalThis` is a parameter here, so the script writes its settings on `page` and leaves the
    // test's own globals alone.
    new Function('globalThis', inline)(page)
    expect(page.TETHERVOW_SETTINGS).toEqual({ supabaseUrl: 'https://project.example', downloadUrl })
    expect(html.match(/<script>/g)).toHaveLength(1)
    // The socket address comes from the same origin with `http` replaced by `ws`, which turns
    // `https` into `wss`.
    expect(answer.headers.get('content-security-policy')).toContain(
      'https://project.example wss://project.example',
    )
    expect(answer.headers.get('cache-control')).toBe('no-cache')
  }
})

test('files come compressed and stay cached; missing ones are missing', async () => {
  const app = serve()
  const answer = await app.request(`/${script}`, { headers: { 'Accept-Encoding': 'gzip, br' } })
  expect(answer.headers.get('content-encoding')).toBe('gzip')
  expect(answer.headers.get('content-type')).toContain('javascript')
  expect(answer.headers.get('cache-control')).toContain('immutable')
  // This name carries no hash, so it is cached for a day instead of for good.
  expect((await app.request('/favicon.ico')).headers.get('cache-control')).not.toContain('immutable')
  expect((await app.request('/_expo/static/js/web/gone.js')).status).toBe(404)
  // These climb out of the folder with encoded dots, slashes and backslashes. Whether the page or
  // a 404 comes back doesn't matter, as long as no password file does.
  for (const outside of ['/..%2f..%2fetc/passwd', '/%2e%2e/%2e%2e/etc/passwd', '/assets/..%5c..%5cx']) {
    expect(await (await app.request(outside)).text()).not.toContain('root:')
  }
})

test("Android learns which app may open the product's links, and nothing where none is named", async () => {
  const answer = await serve({ androidCertificates: ['AB:CD'] }).request('/.well-known/assetlinks.json')
  expect(await answer.json()).toEqual([
    expect.objectContaining({
      target: {
        namespace: 'android_app',
        package_name: 'app.tethervow',
        sha256_cert_fingerprints: ['AB:CD'],
      },
    }),
  ])
  // Without certificates the route isn't registered, so the address falls through to the app's
  // HTML page.
  const none = await serve().request('/.well-known/assetlinks.json')
  expect(none.headers.get('content-type')).not.toContain('json')
})

test('without a way to send mail, account mails are refused clearly', async () => {
  const answer = await serve().request('/api/auth/request-password-reset', { method: 'POST' })
  expect([answer.status, (await answer.json()).success]).toEqual([503, false])
  // Of codes it says so in a way that sends the backend to its own provider.
  const code = await serve({ mailbox: new Mailbox() }).request('/api/auth/send-verification-code', {
    method: 'POST',
  })
  expect([code.status, await code.json()]).toEqual([200, { success: false }])
})

describe('the mailbox', () => {
  test('shows what was sent, newest first, safely and with links that work from here', async () => {
    const mailbox = new Mailbox()
    const app = serve({ mailbox })
    await mailbox.sendMail({
      to: 'ann@example.com',
      subject: 'Hello',
      text: `Open ${webUrl}/verify-email?token=t`,
    })
    // Delivered second, so it must come first on the page. A text has no subject and gets the
    // heading "Text message" instead.
    mailbox.deliver({ kind: 'sms', to: '+15550100', text: '<img src=x onerror=alert(1)>' })

    // The host differs from `webUrl` on purpose: links in messages are rewritten to the origin of
    // the request.
    const html = await (await app.request(`http://192.168.1.5:8080/mailbox?key=${mailbox.key}`)).text()
    expect(html).toContain('<a href="http://192.168.1.5:8080/verify-email?token=t">')
    expect(html).not.toContain('<img')
    expect(html.indexOf('Text message')).toBeLessThan(html.indexOf('Hello'))
    const list = await (await app.request(`/mailbox.json?to=ann@example.com&key=${mailbox.key}`)).json()
    expect(list).toMatchObject([{ kind: 'mail', subject: 'Hello' }])
  })

  test('opens only with its key', async () => {
    const mailbox = new Mailbox()
    // The HTML part is needed for `/mailbox/1` below, which answers 404 for a mail without one,
    // even with the right key.
    await mailbox.sendMail({ to: 'ann@example.com', subject: 'Hello', text: 'Secret', html: '<p>Secret</p>' })
    const read = async (path: string) => (await serve({ mailbox }).request(path)).status
    for (const path of ['/mailbox', '/mailbox.json', '/mailbox/1']) {
      // A missing key counts as an empty text, which fails on its length; a wrong one gets the
      // same 403.
      expect([await read(path), await read(`${path}?key=guess`)]).toEqual([403, 403])
      expect(await read(`${path}?key=${mailbox.key}`)).toBe(200)
    }
  })

  test('takes deliveries from the backend only', async () => {
    const mailbox = new Mailbox()
    const post = async (secret: string, body: object) =>
      (
        await serve({ mailbox }).request('/mailbox', {
          method: 'POST',
          headers: { Authorization: `Bearer ${secret}` },
          body: JSON.stringify(body),
        })
      ).status
    const text = { kind: 'sms', to: '+15550100', text: '123456' }
    // The key is checked before the body, so even a well-formed message is refused here.
    expect(await post('guess', text)).toBe(403)
    expect(await post(mailbox.key, { kind: 'pigeon' })).toBe(400)
    expect(await post(mailbox.key, text)).toBe(201)
    expect(mailbox.messages).toMatchObject([text])
  })

  test('does not exist outside local mode', async () => {
    expect(await (await serve().request('/mailbox')).text()).toContain('The app')
    // The site registers handlers for GET only, so a POST finds none.
    expect((await serve().request('/mailbox', { method: 'POST' })).status).toBe(404)
  })
})
