/*
 * Issues single-use links and turns a followed link into a session. A request by mail and the
 * admin route both store a token through makeLinkToken; the verify routes spend it and open the
 * session in the same transaction. If the request carried a code challenge, following the link
 * yields a short-lived code instead, which the app trades at the token route with its verifier.
 * Redirect targets pass through landingPage, both when a link is made and again when it is
 * followed.
 */
import { Hono } from 'hono'
import { z } from 'zod'
import type { Platform } from '../platform'
import { attemptLimit } from './attempts'
import { asAuthService } from './database'
import { AuthError } from './errors'
import { type LinkType, makeCode, makeLinkToken, spendLinkToken } from './links'
import { deviceOf, readBody, requireServiceKey } from './requests'
import { openSession } from './sessions'
import { checkedEmail, findUser, publicUser } from './users'

/**
 * The challenge fields are optional; without them the followed link leads straight to a session.
 */
const linkRequest = z.object({
  email: z.string(),
  code_challenge: z.string().nullish(),
  code_challenge_method: z.string().nullish(),
})

/**
 * The keys match the values of LinkType, so a new type needs a subject here.
 */
const SUBJECTS = { recovery: 'Reset your password', magiclink: 'Your sign-in link' }

/** Links that open a session: mailed on request, or made for a server function that mails them itself. */
export function linkApi(platform: Platform): Hono {
  const app = new Hono()
  // Counted by recipient, not by sender: after ten requests for one mailbox within five minutes
  // the next is refused, wherever it comes from.
  const mails = attemptLimit(10)

  // URLSearchParams escapes the redirect address, whose own query would otherwise run into the
  // parameters of this link.
  const linkTo = (token: string, type: LinkType, redirectTo: string) =>
    `${platform.url()}/auth/v1/verify?${new URLSearchParams({ token, type, redirect_to: redirectTo })}`

  // Returns the handler's working part for one type of link; both variants share the counter
  // above, so recovery and sign-in mails add up.
  const mailLink = (type: LinkType) => async (request: z.output<typeof linkRequest>, redirectTo: string) => {
    const email = checkedEmail(request.email)
    mails.check(email)
    // Counted before the lookup, so that the limit too behaves alike for known and unknown
    // addresses.
    mails.count(email)
    const user = await findUser(platform.pool, { email })
    // The answer is the same for an unknown address, so that nobody learns who has an account.
    if (!user || !platform.sendMail) return
    const token = await asAuthService(platform.pool, client =>
      makeLinkToken(client, user.id, type, {
        challenge: request.code_challenge,
        method: request.code_challenge_method,
      }),
    )
    const subject = SUBJECTS[type]
    const text = `Follow this link within an hour:\n\n${linkTo(token, type, redirectTo)}`
    // Not awaited: the answer doesn't wait for the mail to go out, and a failed delivery shows
    // only in the log.
    platform
      .sendMail({ to: email, subject, text })
      .catch(error => console.error('A sign-in link could not be mailed:', error))
  }
  const mailRecovery = mailLink('recovery')
  const mailSignIn = mailLink('magiclink')

  app.post('/recover', async c => {
    await mailRecovery(await readBody(c, linkRequest), landingPage(platform, c.req.query('redirect_to')))
    return c.json({})
  })
  app.post('/otp', async c => {
    await mailSignIn(await readBody(c, linkRequest), landingPage(platform, c.req.query('redirect_to')))
    return c.json({})
  })

  // Followed from a mail: the outcome travels in the address of the page that the link leads to.
  app.get('/verify', async c => {
    // Checked again although linkTo wrote a checked address, because whoever follows the link can
    // alter its query.
    const target = new URL(landingPage(platform, c.req.query('redirect_to')))
    const type = linkType(c.req.query('type'))
    // Three outcomes: undefined for a token that can't be spent, a code when the link was asked
    // for with a challenge, otherwise a full session.
    const outcome = await asAuthService(platform.pool, async client => {
      const spent = await spendLinkToken(client, c.req.query('token') ?? '', type)
      if (!spent) return undefined
      if (spent.proof.challenge) return { code: await makeCode(client, spent.userId, spent.proof) }
      return openSession(platform, client, spent.userId, { method: 'otp', device: deviceOf(c, platform) })
    })
    if (!outcome) {
      // The failure is put in the fragment rather than thrown, so that the reader lands on the
      // product's page and not on a JSON error.
      target.hash = new URLSearchParams({
        error: 'access_denied',
        error_code: 'otp_expired',
        error_description: 'Email link is invalid or has expired',
      }).toString()
    } else if ('code' in outcome) {
      // Goes into the query, where the page's server can read it too; without the verifier the
      // code opens nothing.
      target.searchParams.set('code', outcome.code)
    } else {
      const { access_token, refresh_token, expires_in, expires_at, token_type } = outcome
      // Browsers don't send the fragment to the server, which keeps the tokens out of request
      // logs. Setting it replaces any fragment the target had.
      target.hash = new URLSearchParams({
        access_token,
        refresh_token,
        token_type,
        type,
        expires_in: String(expires_in),
        expires_at: String(expires_at),
      }).toString()
    }
    return c.redirect(target.toString(), 303)
  })

  // For callers that handle the token themselves and want the session as JSON instead of a
  // redirect. The token_hash is the value given out as hashed_token, and spendLinkToken hashes it
  // for the lookup.
  app.post('/verify', async c => {
    const body = await readBody(c, z.object({ token_hash: z.string(), type: z.string() }))
    const session = await asAuthService(platform.pool, async client => {
      const spent = await spendLinkToken(client, body.token_hash, linkType(body.type))
      return (
        spent && openSession(platform, client, spent.userId, { method: 'otp', device: deviceOf(c, platform) })
      )
    })
    if (!session) throw new AuthError(403, 'otp_expired', 'Email link is invalid or has expired')
    return c.json(session)
  })

  app.post('/admin/generate_link', async c => {
    // Comes before the body is read and the user looked up, since the answers below tell whether
    // an account exists.
    await requireServiceKey(c, platform)
    const body = await readBody(
      c,
      z.object({ email: z.string(), type: z.string(), redirect_to: z.string().nullish() }),
    )
    const type = linkType(body.type)
    const user = await findUser(platform.pool, { email: checkedEmail(body.email) })
    if (!user) throw new AuthError(404, 'user_not_found', 'User with this email not found')
    // The body wins over the query; either way landingPage decides whether the address is used.
    const redirectTo = landingPage(platform, body.redirect_to ?? c.req.query('redirect_to'))
    // No proof is passed, so following this link gives a session and not a code.
    const token = await asAuthService(platform.pool, client => makeLinkToken(client, user.id, type))
    return c.json({
      ...publicUser(user),
      action_link: linkTo(token, type, redirectTo),
      email_otp: '',
      hashed_token: token,
      redirect_to: redirectTo,
      verification_type: type,
    })
  })

  return app
}

/**
 * Clients may say "email" for a sign-in link; it is stored and looked up as magiclink, since a
 * token is found only under the purpose it was made with.
 */
function linkType(text: string | undefined): LinkType {
  if (text === 'recovery' || text === 'magiclink') return text
  if (text === 'email') return 'magiclink'
  throw new AuthError(400, 'validation_failed', `Unsupported link type "${text}"`)
}

/** Where a link leads: a session in its address must reach nobody but the product itself. */
function landingPage(platform: Platform, wanted: string | undefined): string {
  const home = new URL(platform.url()).toString()
  // A missing or malformed address leads home without an error, and the result can be parsed as a
  // URL in either case.
  if (!wanted || !URL.canParse(wanted)) return home
  return [home, ...platform.landingPlaces].map(placeOf).includes(placeOf(wanted)) ? wanted : home
}

/** An app on the phone is known by its scheme, a site by its origin. This machine has two names for itself. */
function placeOf(address: string): string {
  // An app's own scheme has no usable origin: URL gives the text "null" for it, which would make
  // different apps look the same.
  const { protocol, origin } = new URL(address)
  return /^https?:$/.test(protocol) ? origin.replace('//localhost', '//127.0.0.1') : protocol
}
