import { callProcedure, type Env } from './databaseOnly.ts'

/** The provider of the language model. Its key never leaves the server functions. */

export interface ChatMessage {
  role: 'system' | 'user' | 'assistant'
  content: string
}

/** How much text one request may hold: the assistant's own instructions take about a third. */
const LONGEST_REQUEST = 60_000
const TIME_LIMIT_MS = 28_000
/** The provider's words for a picture that goes against its rules. */
const UNWANTED = ['content_policy_violation', 'moderation_blocked']
const WRONG_KEY = 'The provider does not accept the key.'

/** What the caller may read of a failure. */
export class Refusal extends Error {}

/** Asking again doesn't help. */
class NoModel extends Refusal {
  constructor() {
    super('No language model is set up.')
  }
}

/** One that is worded for members, whatever they asked for. */
export class RefusalForMembers extends Refusal {}

interface Limits {
  member: string
  /** What is counted together. */
  kind: string
  anHour: number
}

/** Refuses who has asked too often, or may not at all. Counts before the provider is asked, since that is what costs. */
export async function countRequest(env: Env, { member, kind, anHour }: Limits) {
  const refusal = await callProcedure(env, 'count_ai_request', { member, kind, most: anHour })
  if (refusal) throw new RefusalForMembers(refusal)
}

/** The messages of a request, if they are some and of a bearable length. */
export function readMessages(given: unknown): ChatMessage[] {
  const messages = Array.isArray(given) ? given : []
  const areMessages = messages.every(
    one => ['system', 'user', 'assistant'].includes(one?.role) && typeof one.content === 'string',
  )
  if (!messages.length || !areMessages) throw new Refusal('The request is not valid.')
  const kept: ChatMessage[] = messages.map(({ role, content }) => ({ role, content }))
  if (kept.reduce((sum, { content }) => sum + content.length, 0) > LONGEST_REQUEST) {
    throw new RefusalForMembers('The request is too long.')
  }
  return kept
}

/** `triedKey` is used in place of the stored one. */
export async function askProvider(env: Env, path: string, body: object, triedKey?: string) {
  const key =
    triedKey || (await callProcedure(env, 'get_app_settings', {})).openai_api_key || env.OPENAI_API_KEY
  if (!key) throw new NoModel()
  // Such a key can't be sent, and the failure to do so would quote it in the log.
  if (!/^[!-~]+$/.test(key)) throw new Refusal(WRONG_KEY)
  let response: Response
  try {
    response = await fetch(`${env.OPENAI_URL || 'https://api.openai.com/v1'}/${path}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${key}`, 'content-type': 'application/json' },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(path === 'images/generations' ? 3 * TIME_LIMIT_MS : TIME_LIMIT_MS),
    })
  } catch (error) {
    console.error('The language model could not be reached:', (error as Error).message)
    // The app tries again where it reads one of these two words.
    throw new Refusal((error as Error).name === 'TimeoutError' ? 'timeout' : 'network error')
  }
  const answer = await response.json().catch(() => null)
  if (response.ok && answer) return answer
  // May quote the key, or speak of bills.
  const reason = answer?.error?.code ?? answer?.error?.type
  console.error(`The language model answered ${response.status}:`, reason)
  if (UNWANTED.includes(reason)) {
    throw new RefusalForMembers('I may not draw that. Please describe a different picture.')
  }
  throw new Refusal(response.status === 401 ? WRONG_KEY : 'The language model gave no answer.')
}

/** What the model says to a conversation. */
export async function complete(
  env: Env,
  request: { model: string; messages: ChatMessage[]; temperature: number; max_tokens: number },
  triedKey?: string,
): Promise<string> {
  const answer = await askProvider(env, 'chat/completions', request, triedKey)
  return String(answer.choices?.[0]?.message?.content ?? '').trim()
}

/** Answers with what the work gives, or with the reason why it gave nothing. */
export async function answered(work: () => Promise<object>): Promise<object> {
  try {
    return { success: true, ...(await work()) }
  } catch (error) {
    if (error instanceof Refusal) {
      const isForMembers = error instanceof RefusalForMembers
      const hasNoModel = error instanceof NoModel
      return {
        success: false,
        error: error.message,
        ...(isForMembers && { isForMembers }),
        ...(hasNoModel && { hasNoModel }),
      }
    }
    throw error
  }
}

/** Between the least and the most; the most where there is no number. */
export const within = (value: unknown, least: number, most: number) =>
  typeof value === 'number' && value >= least ? Math.min(value, most) : most
