import { createHash, randomBytes, timingSafeEqual } from 'node:crypto'
import { createClient } from '@supabase/supabase-js'
import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import WebSocket from 'ws'
import { z } from 'zod'
import type { Database } from '../src/lib/database.types'
import { clientAddress } from './clientAddress'
import { codeLetter, confirmationLetter, passwordLetter } from './letters'
import type { Mail, SendMail } from './mail'

export interface AccountApiOptions {
  /** The web address in mailed links. Never taken from a request, or a stranger could choose where links lead. */
  webUrl: string
  backend: { url: string; serviceKey: string }
  sendMail: SendMail
  /** How many account mails an hour one address may be sent, and one network address may ask for. */
  mailsPerHour?: { address: number; origin: number }
  /** The header in which a proxy in front of this server names the client, such as "x-forwarded-for". */
  proxyHeader?: string
}

const PURPOSES = {
  verify_email: { path: 'verify-email', minutes: 24 * 60, letter: confirmationLetter },
  reset_password: { path: 'reset-password', minutes: 60, letter: passwordLetter },
}

const email = z.email('Enter a valid e-mail address.').max(255)
const token = z.string().min(16).max(200)
const verificationRequest = z.object({ email: email.optional(), automatic: z.boolean().optional() })
const linkAnswer = z.object({ token, isOwn: z.boolean() })
const resetRequest = z.object({ email })
const newPassword = z.object({
  token,
  newPassword: z
    .string()
    .min(6, 'Password must be at least 6 characters.')
    .max(72, 'Password must be at most 72 characters.'),
})
const codeRequest = z.object({ email, code: z.string().regex(/^\d{6}$/, 'The code must have six digits.') })

const INVALID_LINK = 'This link has expired or was already used. Please request a new one.'

/** The mails with which people confirm their address and choose a new password. */
export function accountApi(options: AccountApiOptions): Hono {
  const { webUrl, backend, sendMail, mailsPerHour = { address: 6, origin: 100 } } = options
  const service = createClient<Database>(backend.url, backend.serviceKey, {
    auth: { persistSession: false, autoRefreshToken: false },
    realtime: { transport: WebSocket as unknown as typeof globalThis.WebSocket },
  })

  /** Makes a link and its mail; nothing when no account has this address, or has just been sent one. */
  async function prepare(
    c: Context,
    purpose: keyof typeof PURPOSES,
    to: string,
    automatic = false,
  ): Promise<Mail | undefined> {
    const { path, minutes, letter } = PURPOSES[purpose]
    const secret = randomBytes(32).toString('base64url')
    const { data: outcome, error } = await service.rpc('request_account_mail', {
      p_purpose: purpose,
      p_email: to,
      p_origin: clientAddress(c, options.proxyHeader),
      p_token_hash: hashed(secret),
      p_valid_minutes: minutes,
      p_most_for_email: mailsPerHour.address,
      p_most_for_origin: mailsPerHour.origin,
      p_automatic: automatic,
    })
    if (error) throw error
    if (outcome === 'limited') {
      throw new Refusal(429, 'Email rate limit reached. Please wait a few minutes before trying again.')
    }
    return outcome === 'send' ? { to, ...letter(`${webUrl}/${path}?token=${secret}`) } : undefined
  }

  /** Without waiting: how long the answer takes must not tell whether there is an account. */
  const sendLater = (mail: Mail | undefined) => {
    if (mail) sendMail(mail).catch(error => console.error('An account mail could not be sent:', error))
  }

  const app = new Hono()
  app.use(async (c, next) => {
    await next()
    c.header('Cache-Control', 'no-store')
  })
  app.use(bodyLimit({ maxSize: 16 * 1024, onError: c => refuse(c, new Refusal(413, 'Request too large.')) }))
  app.onError((error, c) => {
    if (error instanceof Refusal) return refuse(c, error)
    console.error('An account request failed:', error)
    return refuse(c, new Refusal(500, 'Something went wrong. Please try again.'))
  })

  app.post('/send-verification', async c => {
    const typed = await read(c, verificationRequest)
    const own = (await userOfSession(c))?.email
    const to = own ?? typed.email
    if (!to) throw new Refusal(401, 'Please sign in again.')
    const mail = await prepare(c, 'verify_email', to, typed.automatic)
    if (own && mail) await sendMail(mail)
    else sendLater(mail)
    return c.json({ success: true, message: 'Verification email sent.' })
  })

  /** `ask` when the link is good, and whoever opened it has still to say whether the account is theirs. */
  const openLink = async (c: Context, secret: string, isOwn?: boolean) => {
    const { data: outcome, error } = await service.rpc('open_confirmation_link', {
      p_token_hash: hashed(secret),
      p_signed_in: await memberWithPassword(c),
      p_is_own: isOwn,
    })
    if (error) throw error
    if (outcome === 'invalid') throw new Refusal(400, INVALID_LINK)
    return c.json(outcome === 'ask' ? { ok: false, ask: true } : { ok: true })
  }

  app.get('/verify-email', async c => {
    const given = token.safeParse(c.req.query('token'))
    if (!given.success) throw new Refusal(400, INVALID_LINK)
    return openLink(c, given.data)
  })

  app.post('/verify-email', async c => {
    const answer = await read(c, linkAnswer)
    return openLink(c, answer.token, answer.isOwn)
  })

  app.post('/request-password-reset', async c => {
    const { email: to } = await read(c, resetRequest)
    sendLater(await prepare(c, 'reset_password', to))
    return c.json({ success: true, message: 'If an account has this address, a reset link is on its way.' })
  })

  app.post('/reset-password', async c => {
    const { token: secret, newPassword: password } = await read(c, newPassword)
    const tokenHash = hashed(secret)
    const { data: userId, error } = await service.rpc('take_reset_token', { p_token_hash: tokenHash })
    if (error) throw error
    if (!userId) throw new Refusal(400, INVALID_LINK)

    // Asked now: the new password ends every session.
    const signedIn = await memberWithPassword(c)
    const { error: refused } = await service.auth.admin.updateUserById(userId, { password })
    if (refused) {
      await service.from('account_mails').update({ used_at: null }).eq('token_hash', tokenHash)
      if (refused.status && refused.status < 500) throw new Refusal(400, refused.message)
      throw refused
    }
    await service.rpc('finish_password_reset', { p_member: userId, p_signed_in: signedIn }).throwOnError()
    return c.json({ ok: true })
  })

  // Codes are made and stored by the backend. If anybody could name one, anybody could mail texts of their choice.
  app.post('/send-verification-code', async c => {
    if (!sameText(bearer(c) || (c.req.header('apikey') ?? ''), backend.serviceKey)) {
      throw new Refusal(403, 'Codes are sent by the backend only.')
    }
    const { email: to, code } = await read(c, codeRequest)
    await sendMail({ to, ...codeLetter(code) })
    return c.json({ success: true })
  })

  app.all('*', c => refuse(c, new Refusal(404, 'No such address.')))

  /** The signed-in member's account as it is now; an old session counts as none. */
  async function userOfSession(c: Context) {
    const accessToken = bearer(c)
    if (!accessToken) return undefined
    const { data } = await service.auth.getUser(accessToken)
    return data.user ?? undefined
  }

  /** Who is signed in, if they knew the password. A mailed link opens a session for whoever reads the mails. */
  async function memberWithPassword(c: Context) {
    const user = await userOfSession(c)
    const [, claims = ''] = bearer(c).split('.')
    const isByPassword =
      user &&
      JSON.parse(Buffer.from(claims, 'base64url').toString()).amr?.some(
        ({ method }: { method?: string }) => method === 'password',
      )
    return isByPassword ? user.id : undefined
  }

  return app
}

class Refusal extends Error {
  constructor(
    readonly status: 400 | 401 | 403 | 404 | 413 | 429 | 500,
    message: string,
  ) {
    super(message)
  }
}

/** `success` is what the sending requests look at, `ok` what the requests with a token do. */
function refuse(c: Context, { status, message }: Refusal) {
  return c.json({ success: false, ok: false, error: message }, status)
}

async function read<T extends z.ZodType>(c: Context, schema: T): Promise<z.output<T>> {
  const parsed = schema.safeParse(await c.req.json().catch(() => undefined))
  if (parsed.success) return parsed.data
  throw new Refusal(400, parsed.error.issues[0]?.message ?? 'Invalid request.')
}

const bearer = (c: Context) => c.req.header('Authorization')?.match(/^Bearer\s+(\S+)$/i)?.[1] ?? ''
const hashed = (text: string) => createHash('sha256').update(text).digest('hex')
const sameText = (one: string, other: string) =>
  timingSafeEqual(Buffer.from(hashed(one)), Buffer.from(hashed(other)))
