import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { callerOf } from '../caller'
import type { Platform } from '../platform'

/**
 * A server function lives in `functions/<name>/handler.ts` and is written for both places that run it:
 *
 *     export default async function hello(request: Request, env: Record<string, string>): Promise<Response> {
 *       return Response.json({ greeting: `Hello ${(await request.json()).name}` })
 *     }
 *
 * Here it is loaded when it is first called. The hosted service runs `index.ts` beside it:
 *
 *     import hello from './handler.ts'
 *     Deno.serve(request => hello(request, Deno.env.toObject()))
 *
 * Callers need a valid key or token. A function that checks its callers itself says so in `config.toml`:
 *
 *     [functions.hello]
 *     verify_jwt = false
 */
type Handler = (request: Request, env: Record<string, string>) => Promise<Response>

const LARGEST_BODY = 10 * 1024 * 1024
const TIME_LIMIT_MS = 150_000

export function functionsApi(platform: Platform, timeLimit = TIME_LIMIT_MS): Hono {
  const app = new Hono()
  const refuse = (status: number, message: string) => Response.json({ code: status, message }, { status })

  app.use(bodyLimit({ maxSize: LARGEST_BODY, onError: () => refuse(413, 'Request body too large') }))

  const call = async (name: string, request: Request) => {
    const file = path.join(platform.projectDir, 'functions', name, 'handler.ts')
    if (!/^[\w-]+$/.test(name) || !existsSync(file)) return refuse(404, 'Requested function was not found')
    // A browser asks for permission without a token.
    if (request.method !== 'OPTIONS' && verifiesCallers(platform.projectDir, name)) {
      try {
        await callerOf(request.headers, platform.keys)
      } catch (error) {
        return refuse(401, (error as Error).message)
      }
    }
    try {
      const handler: Handler = require(file).default
      return await within(timeLimit, handler(request, platform.functionEnv()))
    } catch (error) {
      console.error(`Function ${name}:`, error)
      if (error instanceof TimeUp) return refuse(504, 'The function took too long')
      return refuse(500, 'Internal Server Error')
    }
  }
  app.all('/:name', c => call(c.req.param('name'), c.req.raw))
  app.all('/:name/*', c => call(c.req.param('name'), c.req.raw))
  return app
}

class TimeUp extends Error {}

async function within<T>(milliseconds: number, work: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new TimeUp('Stopped waiting for its answer')), milliseconds)
  })
  return Promise.race([work, limit]).finally(() => clearTimeout(timer))
}

function verifiesCallers(projectDir: string, name: string): boolean {
  const file = path.join(projectDir, 'config.toml')
  if (!existsSync(file)) return true
  const sections = readFileSync(file, 'utf8').split(/^\[/m)
  const own = sections.find(section => section.startsWith(`functions.${name}]`))
  return !/^\s*verify_jwt\s*=\s*false\b/m.test(own ?? '')
}
