/*
 * Takes requests from a queue table, sends them with `fetch` and writes each outcome to a response
 * table. Each wake-up adds a worker, up to the limit, and a worker takes one row after another
 * until it finds none. The workers share one abort signal, through which `stop` cuts short what is
 * under way before it waits for them.
 */
import type pg from 'pg'

const WORKERS = 20

interface QueuedRequest {
  id: string
  method: string
  url: string
  params: Record<string, string>
  headers: Record<string, string>
  body: Buffer | null
  timeout_milliseconds: number
}

/** Sends what SQL asked for. Each request is tried once, and its outcome is stored. */
export function requestSender(pool: pg.Pool) {
  const workers = new Set<Promise<void>>()
  const stopping = new AbortController()
  let calledMeanwhile = false

  async function work() {
    for (;;) {
      // The row is deleted before the request goes out, so a crash can't lead to a second sending.
      // `skip locked` lets workers take different rows without waiting for each other.
      const { rows } = await pool.query<QueuedRequest>(`
        delete from net.http_request_queue where id = (
          select id from net.http_request_queue order by id limit 1 for update skip locked
        ) returning *`)
      const [request] = rows
      if (!request) return
      await store(pool, request.id, await send(request, stopping.signal))
    }
  }

  function sendWaiting() {
    if (stopping.signal.aborted) return
    // With all 20 busy, the call is only noted. A worker may just have found the queue empty,
    // before the new row was there, so the first one to end starts another look.
    calledMeanwhile = workers.size === WORKERS
    if (calledMeanwhile) return
    const worker = work()
      .catch(error => console.error('Could not send a request of the database:', error.message))
      .finally(() => {
        workers.delete(worker)
        if (calledMeanwhile) sendWaiting()
      })
    workers.add(worker)
  }

  return {
    /** To be called for each new request. */
    sendWaiting,
    stop: async () => {
      stopping.abort(new Error('The server stopped'))
      await Promise.all(workers)
    },
  }
}

/**
 * Either an answer with its status, or a `problem` with none.
 */
interface Outcome {
  status?: number
  type?: string | null
  headers?: Record<string, string>
  content?: string
  timedOut: boolean
  problem?: string
}

async function send(request: QueuedRequest, stopping: AbortSignal): Promise<Outcome> {
  try {
    const url = new URL(request.url)
    for (const [name, value] of Object.entries(request.params)) url.searchParams.append(name, value)
    const response = await fetch(url, {
      method: request.method,
      headers: request.headers,
      body: request.body && new Uint8Array(request.body),
      signal: AbortSignal.any([stopping, AbortSignal.timeout(request.timeout_milliseconds)]),
    })
    // Any status counts as an answer, 500 included. The body is read under the same signal, so a
    // timeout can still strike here.
    return {
      status: response.status,
      type: response.headers.get('content-type'),
      headers: Object.fromEntries(response.headers),
      content: await response.text(),
      timedOut: false,
    }
  } catch (error) {
    // The message of a failed `fetch` is general and the reason sits in `cause`, so both are kept.
    // `AbortSignal.timeout` gives an error named TimeoutError; the one from `stop` has another
    // name and doesn't count as a timeout.
    const { name, message, cause } = error as Error
    const problem = cause instanceof Error ? `${message}: ${cause.message}` : message
    return { timedOut: name === 'TimeoutError', problem }
  }
}

async function store(pool: pg.Pool, id: string, outcome: Outcome) {
  const { status, type, headers, content, timedOut, problem } = outcome
  // Each new outcome also clears those older than six hours, so no separate cleaning is needed.
  // Null characters are removed because PostgreSQL text can't hold them.
  await pool.query(
    `with old as (delete from net._http_response where created < now() - interval '6 hours')
     insert into net._http_response (id, status_code, content_type, headers, content, timed_out, error_msg)
     values ($1, $2, $3, $4, $5, $6, $7)`,
    [id, status, type, headers, content?.replaceAll('\0', ''), timedOut, problem],
  )
}
