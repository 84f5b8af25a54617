/*
 * Opens sessions, renews them and builds the answer that clients keep. Refresh tokens are not
 * stored: each is the session's id, its place in the row of refreshes and a signature, so the
 * counter in the session row is enough to tell the current token from an old one. openSession and
 * refreshSession both end in sessionAnswer and rely on the caller's transaction to undo or keep
 * their writes.
 */
import { createHmac, timingSafeEqual } from 'node:crypto'
import { SignJWT } from 'jose'
import type pg from 'pg'
import type { Platform } from '../platform'
import { AuthError } from './errors'
import { publicUser, type UserRow } from './users'

const TOKEN_SECONDS = 3600
/** Two tabs, or a lost answer, send the same refresh token twice within moments. */
const REUSE_GRACE_SECONDS = 10

/**
 * refreshes counts the trades so far and equals the place of the token that is currently valid.
 */
interface SessionRow {
  id: string
  user_id: string
  refreshes: number
  method: string
  created_at: Date
}

export interface Device {
  ip: string
  userAgent?: string
}

/** Opens a session and answers what the client stores of it. */
export async function openSession(
  platform: Platform,
  client: pg.ClientBase,
  userId: string,
  how: { method: 'password' | 'otp' | 'recovery'; device: Device },
) {
  const user = await client.query<UserRow>(
    'update auth.users set last_sign_in_at = now(), updated_at = now() where id = $1 returning *',
    [userId],
  )
  if (!user.rows[0]) throw new AuthError(404, 'user_not_found', 'User not found')
  // Runs after the update, but throwing rolls the caller's transaction back, so a banned user's
  // sign-in time doesn't change.
  refuseBanned(user.rows[0])
  const session = await client.query<SessionRow>(
    'insert into auth.sessions (user_id, method, ip, user_agent) values ($1, $2, $3, $4) returning *',
    [userId, how.method, how.device.ip, how.device.userAgent],
  )
  return sessionAnswer(platform, user.rows[0], session.rows[0] as SessionRow)
}

/**
 * Trades a refresh token for the next one. An old token that turns up again was copied: nobody can tell which of
 * the two holders is the member, so the session ends for both.
 */
export async function refreshSession(platform: Platform, client: pg.ClientBase, token: string) {
  const { sessionId, place } = readRefreshToken(platform, token)
  // The row is locked until the transaction ends. Two refreshes at once would otherwise both read
  // the same count; now the second waits and sees the raised one.
  const found = await client.query<SessionRow & { in_grace: boolean }>(
    `select *, refreshed_at > now() - make_interval(secs => $2) as in_grace
     from auth.sessions where id = $1 for update`,
    [sessionId, REUSE_GRACE_SECONDS],
  )
  let session: SessionRow | undefined = found.rows[0]
  if (!session) throw unknownToken()

  // With refreshes at 3, token 3 raises it to 4 and the answer carries token 4. Token 3 sent again
  // within ten seconds gets token 4 once more, without another step; after that, or with token 2,
  // the session is deleted.
  if (place === session.refreshes) {
    const next = await client.query<SessionRow>(
      `update auth.sessions set refreshes = refreshes + 1, refreshed_at = now(), updated_at = now()
       where id = $1 returning *`,
      [sessionId],
    )
    session = next.rows[0] as SessionRow
  } else if (place !== session.refreshes - 1 || !found.rows[0]?.in_grace) {
    await client.query('delete from auth.sessions where id = $1', [sessionId])
    // Returned and not thrown, because an error would roll back the deletion and leave the session
    // alive.
    return 'reused' as const
  }

  // Read afresh, so that a changed role, changed metadata or a ban takes effect at the next
  // refresh.
  const user = await client.query<UserRow>('select * from auth.users where id = $1', [session.user_id])
  if (!user.rows[0]) throw unknownToken()
  refuseBanned(user.rows[0])
  return sessionAnswer(platform, user.rows[0], session)
}

function refuseBanned(user: UserRow) {
  // A ban that lies in the past no longer counts, so it ends without anybody lifting it.
  if (user.banned_until && user.banned_until > new Date()) {
    throw new AuthError(400, 'user_banned', 'User is banned')
  }
}

async function sessionAnswer(platform: Platform, user: UserRow, session: SessionRow) {
  // JWT times are in whole seconds. One reading serves both the token and the answer, so
  // expires_at equals the token's own expiry.
  const now = Math.floor(Date.now() / 1000)
  const accessToken = await new SignJWT({
    email: user.email ?? '',
    phone: user.phone ?? '',
    app_metadata: user.raw_app_meta_data,
    user_metadata: user.raw_user_meta_data,
    role: user.role,
    aal: 'aal1',
    amr: [{ method: session.method, timestamp: Math.floor(session.created_at.getTime() / 1000) }],
    session_id: session.id,
    is_anonymous: false,
  })
    .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
    .setIssuer(`${platform.url()}/auth/v1`)
    .setSubject(user.id)
    .setAudience(user.aud)
    .setIssuedAt(now)
    .setExpirationTime(now + TOKEN_SECONDS)
    .sign(platform.keys.jwtSecret)
  return {
    access_token: accessToken,
    token_type: 'bearer',
    expires_in: TOKEN_SECONDS,
    expires_at: now + TOKEN_SECONDS,
    refresh_token: refreshToken(platform, session.id, session.refreshes),
    user: publicUser(user),
  }
}

function refreshToken(platform: Platform, sessionId: string, place: number): string {
  // The same session and place give the same token, which is what lets a repeated request within
  // the grace time receive an identical one.
  return `${sessionId}.${place}.${signature(platform, `${sessionId}.${place}`)}`
}

function readRefreshToken(platform: Platform, token: string) {
  const [sessionId = '', place = '', signed = ''] = token.split('.')
  const expected = Buffer.from(signature(platform, `${sessionId}.${place}`))
  const given = Buffer.from(signed)
  // timingSafeEqual throws on different lengths, hence the comparison before it. Missing parts
  // have become empty strings and fail here as well.
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) throw unknownToken()
  return { sessionId, place: Number(place) }
}

function signature(platform: Platform, text: string): string {
  // The prefix keeps these signatures apart from those of the access tokens, which are made with
  // the same secret.
  return createHmac('sha256', platform.keys.jwtSecret).update(`refresh:${text}`).digest('base64url')
}

/**
 * One answer for a bad signature, a vanished session and a vanished user, so the caller can't tell
 * them apart.
 */
function unknownToken() {
  return new AuthError(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found')
}
