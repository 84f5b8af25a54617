import { reasonOf } from './failure'
import { settings } from './settings'

/** The product's web server sends and checks the account e-mails. Nothing here throws: failures are in the result. */

interface SendingResult {
  success: boolean
  message?: string
}

export interface TokenResult {
  ok: boolean
  error?: string
  /** The link is good, and its account was made on another device: is it the account of whoever opened the link? */
  ask?: boolean
}

interface Answer {
  isOk: boolean
  body: { success?: unknown; ok?: unknown; ask?: unknown; message?: string; error?: string }
}

export const getFunctionsBaseUrl = () => settings.webUrl.trim().replace(/\/$/, '')

async function request(path: string, init?: RequestInit): Promise<Answer> {
  const response = await fetch(getFunctionsBaseUrl() + path, init)
  return { isOk: response.ok, body: (await response.json().catch(() => null)) ?? {} }
}

function post(path: string, body: object, headers?: Record<string, string>) {
  return request(path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: JSON.stringify(body),
  })
}

const failureText = (failure: unknown) => reasonOf(failure, 'Something went wrong. Please try again.')

async function sending(answer: Promise<Answer>, refusal: string): Promise<SendingResult> {
  try {
    const { isOk, body } = await answer
    if (isOk) return { success: body.success === true, message: body.message }
    return { success: false, message: body.error || body.message || refusal }
  } catch (failure) {
    return { success: false, message: failureText(failure) }
  }
}

async function tokenCheck(answer: Promise<Answer>): Promise<TokenResult> {
  try {
    const { body } = await answer
    return { ok: body.ok === true, error: body.error, ...(body.ask === true && { ask: true }) }
  } catch (failure) {
    return { ok: false, error: failureText(failure) }
  }
}

const signedIn = (accessToken?: string | null) =>
  accessToken ? { Authorization: `Bearer ${accessToken}` } : undefined

/** `automatic` when nobody pressed for it: then a mail of the last hour is enough. */
export function sendVerificationEmail(
  accessToken?: string | null,
  email?: string | null,
  { automatic }: { automatic?: boolean } = {},
) {
  return sending(
    post('/api/auth/send-verification', { ...(email && { email }), automatic }, signedIn(accessToken)),
    'Failed to send verification email.',
  )
}

/** The session in which the account was made tells whose it is. */
export function verifyEmailToken(token: string, accessToken?: string | null) {
  const headers = signedIn(accessToken)
  return tokenCheck(
    request(`/api/auth/verify-email?token=${encodeURIComponent(token)}`, headers && { headers }),
  )
}

/** For a link that asks. Without its owner the account goes. */
export const answerVerification = (token: string, isOwn: boolean) =>
  tokenCheck(post('/api/auth/verify-email', { token, isOwn }))

export const requestPasswordReset = (email: string) =>
  sending(post('/api/auth/request-password-reset', { email }), 'Failed to send reset link.')

export const resetPasswordWithToken = (token: string, newPassword: string, accessToken?: string | null) =>
  tokenCheck(post('/api/auth/reset-password', { token, newPassword }, signedIn(accessToken)))
