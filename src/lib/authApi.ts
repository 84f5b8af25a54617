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
}

interface Answer {
  isOk: boolean
  body: { success?: unknown; ok?: unknown; message?: string; error?: string }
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
    return { ok: body.ok === true, error: body.error }
  } catch (failure) {
    return { ok: false, error: failureText(failure) }
  }
}

export function sendVerificationEmail(accessToken?: string | null, email?: string | null) {
  const headers = accessToken ? { Authorization: `Bearer ${accessToken}` } : undefined
  return sending(
    post('/api/auth/send-verification', email ? { email } : {}, headers),
    'Failed to send verification email.',
  )
}

export const verifyEmailToken = (token: string) =>
  tokenCheck(request(`/api/auth/verify-email?token=${encodeURIComponent(token)}`))

export const requestPasswordReset = (email: string) =>
  sending(post('/api/auth/request-password-reset', { email }), 'Failed to send reset link.')

export const resetPasswordWithToken = (token: string, newPassword: string) =>
  tokenCheck(post('/api/auth/reset-password', { token, newPassword }))
