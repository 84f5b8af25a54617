/*
 * Works through two lists from the request, batch by batch and never two batches at once. Messages
 * are sent, and the ids that come back are given to the database as tickets; tickets that the
 * database passes in are exchanged for receipts. Both paths pick out unknown devices with `gone`
 * and report with `settle`.
 */
import { callBackend, databaseOnly, type Env } from '../_shared/databaseOnly.ts'

/**
 * Sends pushes that the database asks for, and asks later what became of them. Devices that the push service no
 * longer knows are switched off.
 */

interface Message {
  to: string
  title: string
  body: string
}

interface Ticket {
  id: string
  token: string
}

interface Outcome {
  status: 'ok' | 'error'
  id?: string
  message?: string
  details?: { error?: string }
}

interface Work {
  messages?: Message[]
  tickets?: Ticket[]
}

const PUSH_SERVICE = 'https://exp.host/--/api/v2/push'
// What the push service takes in one request.
const MESSAGES_AT_ONCE = 100
const RECEIPTS_AT_ONCE = 1000
const RETRY_AFTER_MS = [1000, 4000]

export default databaseOnly<Work>(async ({ messages = [], tickets = [] }, env) => {
  const service = env.PUSH_SERVICE_URL ?? PUSH_SERVICE

  // 250 messages go out as 100, 100 and 50. Each batch is settled before the next is sent, so a
  // later failure doesn't lose its tickets.
  for (const batch of batches(messages, MESSAGES_AT_ONCE)) {
    const outcomes = await ask<Outcome[]>(`${service}/send`, batch)
    // One outcome a message, in the same order.
    const sent = outcomes.map((outcome, i) => ({ outcome, token: batch[i]?.to ?? '' }))
    // An outcome without an id has no receipt to ask for, so it makes no ticket.
    const taken = sent.flatMap(({ outcome, token }) => (outcome.id ? [{ id: outcome.id, token }] : []))
    await settle(env, taken, gone(sent))
  }

  for (const batch of batches(tickets, RECEIPTS_AT_ONCE)) {
    // Receipts are keyed by ticket id, not listed in order. A ticket without one gives an
    // undefined outcome, which `gone` skips.
    const receipts = await ask<Record<string, Outcome>>(`${service}/getReceipts`, {
      ids: batch.map(({ id }) => id),
    })
    await settle(env, [], gone(batch.map(({ id, token }) => ({ outcome: receipts[id], token }))))
  }
})

function gone(sent: { outcome?: Outcome; token: string }[]) {
  const tokens: string[] = []
  for (const { outcome, token } of sent) {
    if (outcome?.status !== 'error') continue
    // Only this error gives up a device; others are logged and leave its token alone.
    if (outcome.details?.error === 'DeviceNotRegistered') tokens.push(token)
    else console.warn('A push was not delivered:', outcome.details?.error ?? outcome.message)
  }
  return tokens
}

function* batches<Item>(items: Item[], size: number) {
  for (let start = 0; start < items.length; start += size) yield items.slice(start, start + size)
}

/** The push service asks to be tried again when it is busy or ill. */
async function ask<Answer>(url: string, body: unknown, retries = RETRY_AFTER_MS): Promise<Answer> {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json', accept: 'application/json' },
    body: JSON.stringify(body),
  })
  if (response.ok) return (await response.json()).data
  const [wait, ...rest] = retries
  // Waits 1000 ms, then 4000 ms, so the third failed answer throws. A status such as 400 throws at
  // once, since only 429 and 500 upwards are worth repeating.
  if (wait === undefined || (response.status !== 429 && response.status < 500)) {
    throw new Error(`The push service answered ${response.status}: ${await response.text()}`)
  }
  await new Promise(resolve => setTimeout(resolve, wait))
  return ask(url, body, rest)
}

async function settle(env: Env, tickets: Ticket[], goneTokens: string[]) {
  // Spares the database a call that would change nothing.
  if (tickets.length + goneTokens.length === 0) return
  await callBackend(env, 'POST', '/rest/v1/rpc/settle_pushes', { p_tickets: tickets, p_gone: goneTokens })
}
