import { asBackend, type Env } from '../_shared/keys.ts'
import { memberOnly } from '../_shared/memberOnly.ts'

/**
 * Sends a member a code that proves a phone number or an e-mail address: `{ type: 'phone' | 'email', destination }`.
 * The database makes the code and later checks it; it never reaches the client other than by the message.
 */

interface Delivery {
  success: boolean
  error?: string
  /** No new code went out: the newest one that arrived is still good. */
  isKnown?: boolean
}

interface Service {
  provider: string
  enabled: boolean
}

const INVALID = '22023'

const failed = (error: string): Delivery => ({ success: false, error })

export default memberOnly(async ({ type, destination }, member, env) => {
  if ((type !== 'phone' && type !== 'email') || typeof destination !== 'string') {
    return failed('The request is not valid.')
  }
  const isPhone = type === 'phone'
  const service: Service | null = await callProcedure(env, 'get_verification_service', {
    service: isPhone ? 'sms' : 'email',
  })
  if (!service?.enabled) {
    return failed(`${isPhone ? 'SMS' : 'Email'} service is not configured or enabled`)
  }
  const made = await callProcedure(env, 'make_verification_code', {
    member,
    verification_type: type,
    destination,
  })
  // Said to the member: the number is mistyped, or there were too many codes.
  if (made.code === INVALID) return failed(made.message)
  const [{ code, sent_to: to }] = made
  if (!code) return { success: true, isKnown: true }
  return isPhone ? sendText(env, service.provider, to, code) : sendMail(env, service.provider, to, code)
})

async function callProcedure(env: Env, name: string, args: object) {
  const called = await post(env, `${env.SUPABASE_URL}/rest/v1/rpc/${name}`, args)
  if (!called) throw new Error('The database could not be reached')
  return called.answer
}

function sendText(
  env: Env,
  provider: string,
  phoneNumber: string,
  code: string,
): Promise<Delivery> | Delivery {
  if (provider !== 'twilio') return failed('Unsupported SMS provider')
  return callFunction(env, 'send-sms', { phoneNumber, code }, 'SMS service not available.')
}

/** The product's web server mails codes; the server function stands in where it doesn't. */
async function sendMail(env: Env, provider: string, email: string, code: string): Promise<Delivery> {
  if (provider !== 'resend' && provider !== 'supabase') return failed('Unsupported email provider')
  if (env.WEB_URL) {
    const sent = await post(env, `${env.WEB_URL}/api/auth/send-verification-code`, { email, code })
    if (!sent) return failed('Email service not available.')
    if (!sent.ok) return failed(sent.answer.error ?? 'Failed to send verification email.')
    if (sent.answer.success) return { success: true }
  }
  return callFunction(env, 'send-email', { email, code }, 'Email service not available.')
}

async function callFunction(env: Env, name: string, body: object, ifUnreachable: string): Promise<Delivery> {
  const sent = await post(env, `${env.SUPABASE_URL}/functions/v1/${name}`, body)
  if (!sent?.ok) return failed(sent?.answer.error ?? ifUnreachable)
  return sent.answer.success ? { success: true } : failed(sent.answer.error ?? ifUnreachable)
}

/** Calls as the backend itself. Nothing when there is no answer. */
async function post(env: Env, url: string, body: object) {
  try {
    const response = await fetch(url, {
      method: 'POST',
      headers: asBackend(env),
      body: JSON.stringify(body),
    })
    const answer = await response.json().catch(() => ({}))
    // 400 is a refusal that the member is told.
    if (!response.ok && response.status !== 400)
      console.error(`${new URL(url).pathname} answered ${response.status}`)
    return { ok: response.ok, answer }
  } catch (error) {
    console.error(`${new URL(url).pathname} could not be reached:`, (error as Error).message)
    return undefined
  }
}
