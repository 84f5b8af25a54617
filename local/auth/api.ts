/*
 * Builds the Hono app through which accounts are created, signed in to, refreshed, changed and
 * signed out of. A handler validates its input with readBody or finds its caller with memberOf,
 * and refuses by throwing an AuthError, which the error handler turns into the answer. Account
 * changes and new sessions run inside asAuthService, so each of them takes effect whole or not at
 * all. Passwords are hashed before that transaction starts, so no connection is held meanwhile.
 * The attempt counters live in memory, so a restart empties them.
 */
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { z } from 'zod'
import type { Platform } from '../platform'
import { adminApi } from './admin'
import { attemptLimit } from './attempts'
import { asAuthService } from './database'
import { AuthError, answerError } from './errors'
import { linkApi } from './linkApi'
import { spendCode } from './links'
import { hashPassword, passwordMatches } from './passwords'
import { deviceOf, memberOf, readBody } from './requests'
import { openSession, refreshSession } from './sessions'
import { checkedEmail, findUser, insertUser, publicUser, updateUser } from './users'

/**
 * Missing fields become empty strings and so reach the handlers' own checks: signup then names the
 * password, while sign-in fails like any wrong guess.
 */
const credentials = z.object({
  email: z.string().default(''),
  password: z.string().default(''),
  data: z.record(z.string(), z.unknown()).nullish(),
})

/**
 * Null and absent both mean that the value stays as it is.
 */
const accountChange = z.object({
  email: z.string().nullish(),
  password: z.string().nullish(),
  data: z.record(z.string(), z.unknown()).nullish(),
})

/** Accounts and sessions, in the hosted service's protocol. Addresses count as confirmed from the start. */
export function authApi(platform: Platform): Hono {
  const app = new Hono()
  // Counted by where they come from: who guesses has to wait, and the owner still signs in from elsewhere.
  const attemptsOnAccount = attemptLimit(20)
  // After 200 counted attempts the next one is refused until five minutes have passed since the
  // first; later attempts don't extend that time.
  const attemptsFromAddress = attemptLimit(200)
  const signUpsFromAddress = attemptLimit(30)

  // Unexpected errors are logged here and reach the client as a plain 500 without their message.
  // Apps mounted below that set no handler of their own, such as linkApi, end up here too.
  app.onError((error, c) => {
    if (error instanceof AuthError) return answerError(c, error)
    console.error('Auth request failed:', error)
    return answerError(c, new AuthError(500, 'unexpected_failure', 'Unexpected failure'))
  })
  // Has to come before the routes, because Hono runs handlers in the order of their registration.
  // The ceiling is 262,144 bytes.
  app.use(
    bodyLimit({
      maxSize: 256 * 1024,
      onError: c => answerError(c, new AuthError(413, 'request_too_large', 'Request body too large')),
    }),
  )

  app.get('/health', c => c.json({ name: 'auth', description: 'Accounts and sessions' }))
  // A fixed answer; mailer_autoconfirm has to agree with the confirmed flag that signup sets.
  app.get('/settings', c =>
    c.json({ external: { email: true, phone: false }, disable_signup: false, mailer_autoconfirm: true }),
  )

  // True when the session stands at aal1 although its user has a verified factor. The select names
  // no columns, as only the presence of a row matters.
  const needsFactor = async (sessionId: string) => {
    const { rows } = await platform.pool.query(
      `select from auth.sessions s join auth.mfa_factors f using (user_id)
       where s.id = $1 and s.aal = 'aal1' and f.status = 'verified' limit 1`,
      [sessionId],
    )
    return rows.length > 0
  }

  app.post('/signup', async c => {
    const { email: typed, password, data } = await readBody(c, credentials)
    if (!password) throw new AuthError(400, 'validation_failed', 'Signup requires a valid password')
    const email = checkedEmail(typed)
    const device = deviceOf(c, platform)
    // A taken address shows up in two places, in the lookup below or as a broken unique constraint
    // that asAuthService reports as email_exists. Both give this same answer.
    const taken = () => new AuthError(422, 'user_already_exists', 'User already registered')
    if (await findUser(platform.pool, { email })) throw taken()
    // Reached only for an address that is still free, so the refusals above use up none of the 30.
    signUpsFromAddress.check(device.ip)
    signUpsFromAddress.count(device.ip)
    const passwordHash = await hashPassword(password)
    try {
      // Account and first session share a transaction: if the session can't be opened, no
      // half-finished account stays behind.
      const session = await asAuthService(platform.pool, async client => {
        const user = await insertUser(client, {
          email,
          passwordHash,
          confirmed: true,
          userMetadata: data ?? {},
        })
        return openSession(platform, client, user.id, { method: 'password', device })
      })
      return c.json(session)
    } catch (error) {
      // Somebody signed up with the same address a moment earlier.
      throw error instanceof AuthError && error.code === 'email_exists' ? taken() : error
    }
  })

  app.post('/token', async c => {
    const grant = c.req.query('grant_type')
    if (grant === 'password') {
      const { email: typed, password } = await readBody(c, credentials)
      const email = typed.trim().toLowerCase()
      const device = deviceOf(c, platform)
      const address = device.ip
      const accountFromAddress = `${address} ${email}`
      // Both limits are checked before either counts, so an attempt refused by one doesn't use up
      // the other.
      attemptsOnAccount.check(accountFromAddress)
      attemptsFromAddress.check(address)
      // Counted before the slow check, or many guesses at once would all pass.
      attemptsOnAccount.count(accountFromAddress)
      attemptsFromAddress.count(address)
      const user = await findUser(platform.pool, { email })
      // The password check comes first even without a user: it then works through a dummy hash.
      // Testing for the user first would make unknown addresses answer faster.
      if (!(await passwordMatches(password, user?.encrypted_password)) || !user) {
        throw new AuthError(400, 'invalid_credentials', 'Invalid login credentials')
      }
      // Told only to someone who knows the password. The attempt stays counted, since the counters
      // are eased further down.
      if (!user.email_confirmed_at) throw new AuthError(400, 'email_not_confirmed', 'Email not confirmed')
      // A success clears the pair but takes back only itself for the address. After five failures
      // and a success, the pair is at 0 and the address at 5, so one good account doesn't wipe out
      // guesses at others.
      attemptsOnAccount.forget(accountFromAddress)
      attemptsFromAddress.forgive(address)
      const session = await asAuthService(platform.pool, client =>
        openSession(platform, client, user.id, { method: 'password', device }),
      )
      return c.json(session)
    }
    if (grant === 'refresh_token') {
      const { refresh_token: token } = await readBody(c, z.object({ refresh_token: z.string() }))
      const session = await asAuthService(platform.pool, client => refreshSession(platform, client, token))
      // Raised only now, after the transaction has ended, so that the removal of the session stays
      // in force.
      if (session === 'reused') {
        throw new AuthError(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used')
      }
      return c.json(session)
    }
    if (grant === 'pkce') {
      const schema = z.object({ auth_code: z.string(), code_verifier: z.string() })
      const { auth_code: code, code_verifier: verifier } = await readBody(c, schema)
      // Spending the code and opening the session belong together: if the user turns out to be
      // banned, the code's deletion is undone as well.
      const session = await asAuthService(platform.pool, async client => {
        const userId = await spendCode(client, code, verifier)
        return openSession(platform, client, userId, { method: 'otp', device: deviceOf(c, platform) })
      })
      return c.json(session)
    }
    throw new AuthError(400, 'invalid_credentials', 'unsupported_grant_type')
  })

  app.post('/logout', async c => {
    const { userId, sessionId } = await memberOf(c, platform)
    const scope = c.req.query('scope') ?? 'global'
    // The default, global, ends this session along with the member's others; local ends just this
    // one, and others spares it.
    const condition = { global: 'true', local: 'id = $2', others: 'id <> $2' }[scope]
    if (!condition) throw new AuthError(400, 'validation_failed', `Unsupported logout scope "${scope}"`)
    // $2 is named in every case, so that its type is always known.
    await platform.pool.query(
      `delete from auth.sessions where user_id = $1 and $2::uuid is not null and ${condition}`,
      [userId, sessionId],
    )
    return c.body(null, 204)
  })

  app.get('/user', async c => {
    const user = await findUser(platform.pool, { id: (await memberOf(c, platform)).userId })
    if (!user) throw new AuthError(403, 'user_not_found', 'User from sub claim in JWT does not exist')
    return c.json(publicUser(user))
  })

  app.put('/user', async c => {
    const { userId, sessionId } = await memberOf(c, platform)
    const { email, password, data } = await readBody(c, accountChange)
    // A change of data alone skips this test. An empty email or password counts as no change, here
    // and in the update below.
    if ((email || password) && (await needsFactor(sessionId))) {
      const message = 'AAL2 session is required to update email or password when MFA is enabled.'
      throw new AuthError(401, 'insufficient_aal', message)
    }
    if (password) {
      const user = await findUser(platform.pool, { id: userId })
      // An account without a password matches nothing, so its first one passes.
      if (await passwordMatches(password, user?.encrypted_password)) {
        throw new AuthError(422, 'same_password', 'New password should be different from the old password.')
      }
    }
    const passwordHash = password ? await hashPassword(password) : undefined
    const changed = await asAuthService(platform.pool, client =>
      updateUser(
        client,
        userId,
        { email: email || undefined, passwordHash, userMetadata: data ?? undefined },
        sessionId,
      ),
    )
    return c.json(publicUser(changed))
  })

  // Mounted before adminApi, so /admin/generate_link is met by linkApi's handler first.
  app.route('/', linkApi(platform))
  app.route('/admin', adminApi(platform))
  return app
}
