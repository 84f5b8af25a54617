import { asBackend, type Env } from './keys.ts'

export type { Env }

/** A function that only the database may call: it knows the secret of the installation. */
export const databaseOnly =
  <Body>(work: (body: Body, env: Env) => Promise<void>) =>
  async (request: Request, env: Env): Promise<Response> => {
    const secret = env.FUNCTIONS_SECRET
    if (!secret || request.headers.get('x-functions-secret') !== secret) {
      return new Response('Only the database may ask for this.', { status: 401 })
    }
    await work(await request.json(), env)
    return new Response(null, { status: 204 })
  }

/** Calls the backend's own interface past row-level security. */
export async function callBackend(env: Env, method: 'GET' | 'POST' | 'DELETE', path: string, body?: unknown) {
  const response = await fetch(`${env.SUPABASE_URL}${path}`, {
    method,
    headers: asBackend(env),
    body: JSON.stringify(body),
  })
  if (!response.ok) throw new Error(`${path} answered ${response.status}: ${await response.text()}`)
  return response
}

/** What a procedure of the database answers. */
export const callProcedure = async (env: Env, name: string, args: object) =>
  (await callBackend(env, 'POST', `/rest/v1/rpc/${name}`, args)).json()
