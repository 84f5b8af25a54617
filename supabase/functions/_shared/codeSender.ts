import { callProcedure, type Env } from './databaseOnly.ts'
import { isBackend } from './keys.ts'
import { memberOnly } from './memberOnly.ts'
import { isStaff } from './staffOnly.ts'

/** What codes are sent by: an account with a provider, as super admins or the environment name it. */
type Settings = Record<string, string | undefined>

/** One message, in the two forms it can leave in. */
interface Message {
  /** Asks the provider to send it; nothing when no account with a provider is set up. */
  request?: { url: string; authorization: string; body: string; type: string }
  /** What the mailbox of a local installation shows in its place. */
  local: object
}

interface Sender {
  /** The field of the request that holds the destination. */
  destination: string
  service: 'sms' | 'email'
  /** Is given the places that may hold an account; the first complete one counts. */
  write: (to: string, code: string, settings: Settings, config: Settings, env: Env) => Message
}

const TIME_LIMIT_MS = 15_000

/**
 * A function that sends a code of six digits. The backend calls it for members; super admins call it to try their
 * settings. Anybody else could send texts of their choice in the product's name.
 */
export function codeSender({ destination, service, write }: Sender) {
  const send = async (body: Record<string, unknown>, env: Env) => {
    const { [destination]: to, code } = body
    if (typeof to !== 'string' || !to.trim() || typeof code !== 'string' || !/^\d{6}$/.test(code)) {
      return { success: false, error: 'The request is not valid.' }
    }
    const [settings, stored] = await Promise.all([
      callProcedure(env, 'get_app_settings', {}),
      callProcedure(env, 'get_verification_service', { service }),
    ])
    const message = write(to.trim(), code, settings, stored?.config ?? {}, env)
    const error = await deliver(message, env)
    return error ? { success: false, error } : { success: true }
  }

  const forStaff = memberOnly(async (body, member, env) => {
    return (await isStaff(env, member, 'super_admin'))
      ? send(body, env)
      : { success: false, error: 'Only Super Admins can send test codes' }
  })

  return async (request: Request, env: Env): Promise<Response> => {
    return isBackend(request, env)
      ? Response.json(await send(await request.json(), env))
      : forStaff(request, env)
  }
}

/** What went wrong, or nothing. */
async function deliver({ request, local }: Message, env: Env): Promise<string | undefined> {
  if (!request && !env.MAILBOX_SECRET) return 'No provider is set up to send this.'
  const { url, authorization, body, type } = request ?? {
    url: `${env.WEB_URL}/mailbox`,
    authorization: `Bearer ${env.MAILBOX_SECRET}`,
    body: JSON.stringify(local),
    type: 'application/json',
  }
  try {
    const response = await fetch(url, {
      method: 'POST',
      headers: { authorization, 'content-type': type },
      body,
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    })
    if (response.ok) return undefined
    const { message = 'The provider refused to send this.' } = await response.json().catch(() => ({}))
    console.error(`${new URL(url).host} answered ${response.status}: ${message}`)
    return message
  } catch (error) {
    // Not the message: for a key with a line break in it, that would quote the key.
    console.error(`${new URL(url).host} could not be reached:`, (error as Error).name)
    return 'The provider could not be reached.'
  }
}

/** An account that lacks a part can't send. */
export const firstComplete = <Account extends Record<string, string | undefined>>(accounts: Account[]) =>
  accounts.find(account => Object.values(account).every(Boolean)) as Record<keyof Account, string> | undefined
