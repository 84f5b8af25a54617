import { type Env, publishableKey } from './keys.ts'

const FROM_BROWSERS = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': 'authorization, x-client-info, apikey, content-type',
}

export type Work = (
  body: Record<string, unknown>,
  memberId: string,
  env: Env,
  /** The member's own, for what is done with their rights. */
  authorization: string,
) => Promise<object>

/** Why a member may not call a function, if they may not. */
type Refuse = (memberId: string, env: Env) => Promise<string | undefined>

/** A function for signed-in members. Sends back what `work` answers, as JSON. */
export const memberOnly =
  (work: Work, refuse?: Refuse) =>
  async (request: Request, env: Env): Promise<Response> => {
    const reply = (answer: object, status = 200) => Response.json(answer, { status, headers: FROM_BROWSERS })
    if (request.method === 'OPTIONS') return reply({})

    const authorization = request.headers.get('authorization') ?? ''
    const memberId = await memberOf(authorization, env)
    if (!memberId) return reply({ success: false, error: 'Please sign in again.' }, 401)
    const refusal = await refuse?.(memberId, env)
    if (refusal) return reply({ success: false, error: refusal }, 403)
    const body = await request.json().catch(() => null)
    if (typeof body !== 'object' || body === null) {
      return reply({ success: false, error: 'The request is not valid.' }, 400)
    }
    return reply(await work(body, memberId, env, authorization))
  }

/** Asked with the member's own token: an ended session is refused, and one that still owes its two-factor code. */
async function memberOf(authorization: string, env: Env): Promise<string | undefined> {
  const response = await fetch(`${env.SUPABASE_URL}/rest/v1/rpc/signed_in_member`, {
    method: 'POST',
    headers: { apikey: publishableKey(env), authorization },
  })
  return response.ok ? ((await response.json()) ?? undefined) : undefined
}
