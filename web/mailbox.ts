import { randomBytes, timingSafeEqual } from 'node:crypto'
import { Hono } from 'hono'
import { html, raw } from 'hono/html'
import { z } from 'zod'
import type { Mail } from './mail'

const delivery = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('mail'),
    to: z.string(),
    subject: z.string(),
    text: z.string(),
    html: z.string().optional(),
  }),
  z.object({ kind: z.literal('sms'), to: z.string(), text: z.string() }),
])

export type Delivery = z.infer<typeof delivery>
type Delivered = Delivery & { id: number; at: string }

const MOST_MESSAGES = 500

/** Where mails and texts land while nothing is set up that would carry them: for local use only. */
export class Mailbox {
  /** Newest first. */
  readonly messages: Delivered[] = []
  private count = 0

  /** Opens the page, as `?key=`, and lets server functions deliver, as their bearer token. */
  constructor(readonly key = randomBytes(24).toString('base64url')) {}

  deliver(message: Delivery) {
    this.count++
    this.messages.unshift({ ...message, id: this.count, at: new Date().toISOString() })
    this.messages.length = Math.min(this.messages.length, MOST_MESSAGES)
  }

  sendMail = async (mail: Mail) => this.deliver({ kind: 'mail', ...mail })
}

/**
 * The page, and the same as JSON at `/mailbox.json`, of everybody or `?to=` one address. Codes and links that sign people
 * in stand here, so it opens only with its key.
 */
export function mailboxPages(mailbox: Mailbox, webUrl: string): Hono {
  const app = new Hono()
  const messagesFor = (url: string) => {
    const { origin } = new URL(url)
    // A phone reaches this machine under another name than the one in mailed links.
    const here = (text: string) => text.replaceAll(webUrl, origin)
    return mailbox.messages.map(message => ({
      ...message,
      text: here(message.text),
      ...(message.kind === 'mail' && message.html && { html: here(message.html) }),
    }))
  }

  const isKey = (text = '') => {
    const [given, expected] = [Buffer.from(text), Buffer.from(mailbox.key)]
    return given.length === expected.length && timingSafeEqual(given, expected)
  }
  app.on('GET', ['/mailbox.json', '/mailbox/:id?'], async (c, next) => {
    if (!isKey(c.req.query('key')))
      return c.text('Open the mailbox at the address that the start printed.', 403)
    c.header('Cache-Control', 'no-store')
    return next()
  })

  app.post('/mailbox', async c => {
    if (!isKey(c.req.header('Authorization')?.replace(/^Bearer /, ''))) {
      return c.json({ error: 'This mailbox takes deliveries from the backend only.' }, 403)
    }
    const message = delivery.safeParse(await c.req.json().catch(() => undefined))
    if (!message.success) return c.json({ error: z.prettifyError(message.error) }, 400)
    mailbox.deliver(message.data)
    return c.json({ success: true }, 201)
  })

  app.get('/mailbox.json', c => {
    const to = c.req.query('to')
    const messages = messagesFor(c.req.url)
    return c.json(to ? messages.filter(message => message.to === to) : messages)
  })

  app.get('/mailbox', c => {
    c.header('Content-Security-Policy', "default-src 'none'; style-src 'unsafe-inline'")
    c.header('Referrer-Policy', 'no-referrer')
    return c.html(page(messagesFor(c.req.url), mailbox.key))
  })

  // The mail as its reader sees it. It may hold what anybody wrote, so nothing in it runs.
  app.get('/mailbox/:id', c => {
    const message = messagesFor(c.req.url).find(({ id }) => String(id) === c.req.param('id'))
    if (message?.kind !== 'mail' || !message.html) return c.notFound()
    c.header(
      'Content-Security-Policy',
      "default-src 'none'; style-src 'unsafe-inline'; img-src https: data:; sandbox allow-top-navigation allow-popups allow-popups-to-escape-sandbox",
    )
    c.header('Referrer-Policy', 'no-referrer')
    return c.html(message.html)
  })

  return app
}

function page(messages: Delivered[], key: string) {
  return html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
${messages.length === 0 && raw('<meta http-equiv="refresh" content="3">')}
<title>Mailbox</title>
<style>
:root { color-scheme: light dark }
body { max-width: 44rem; margin: 0 auto; padding: 2rem 1rem; font: 1rem/1.5 system-ui, sans-serif;
  background: light-dark(#F8F9FA, #121212); color: light-dark(#1F1F1F, #E8EAED) }
h1 { margin: 0 }
h2 { margin: 0; font-size: 1.125rem }
article { margin: 1rem 0; padding: 1.25rem; border-radius: 1rem; background: light-dark(#fff, #1F1F1F) }
.about { color: light-dark(#5F6368, #9AA0A6) }
.about, article p { margin: .25rem 0 }
.text { margin: .75rem 0; white-space: pre-wrap; overflow-wrap: anywhere }
a { color: light-dark(#1557B0, #8AB4F8) }
</style>
</head>
<body>
<h1>Mailbox</h1>
<p class="about">Mails and texts that would leave this machine if it had a way to send them.</p>
<main>${messages.length === 0 ? html`<p>Nothing yet.</p>` : messages.map(message => entry(message, key))}</main>
</body>
</html>`
}

function entry(message: Delivered, key: string) {
  return html`<article>
<h2>${message.kind === 'mail' ? message.subject : 'Text message'}</h2>
<p class="about">To ${message.to}, <time datetime="${message.at}">${message.at.slice(0, 19).replace('T', ' ')} UTC</time></p>
<p class="text">${linkified(message.text)}</p>
${message.kind === 'mail' && message.html && html`<p><a href="/mailbox/${message.id}?key=${key}">Show with its design</a></p>`}
</article>`
}

/** Splitting on a captured pattern puts what matched at the odd places. */
function linkified(text: string) {
  return text
    .split(/(https?:\/\/[^\s<>"]+)/)
    .map((part, index) => (index % 2 ? html`<a href="${part}">${part}</a>` : part))
}
