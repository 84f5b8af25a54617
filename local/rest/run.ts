import type pg from 'pg'
import { inTransaction } from '../transaction'
import type { Request } from './requests'
import type { Schema } from './schema'
import { quote, type Statement } from './statement'

/** What a statement answers: JSON as the database wrote it, and how many rows. */
export interface Answer {
  body: string | null
  /** Rows in the body, or changed rows where none are returned. */
  rows: number
  /** Rows without the page's limits, where asked for. */
  total: number | null
  schemaVersion: string
}

/** Statements that a connection keeps prepared; the one unused for longest makes room. */
const KEPT_STATEMENTS = 200

const BECOME_CALLER = `select
  set_config('role', $1, true),
  set_config('request.jwt.claims', $2, true),
  set_config('transaction_read_only', $3, true),
  set_config('statement_timeout', $4, true),
  set_config('request.path', $5, true),
  (select version from rest.schema_version)`

/** The messages of the database's extended protocol, as `pg` offers them to query classes. */
interface Wire {
  stream: { cork(): void; uncork(): void }
  parse(message: { name: string; text: string }): void
  bind(message: { statement: string; values: string[] }): void
  execute(message: Record<string, never>): void
  close(message: { type: 'S'; name: string }): void
  sync(): void
}

class Prepared {
  private readonly names = new Map<string, string>()
  private readonly discarded: string[] = []
  private made = 0

  send(wire: Wire, text: string, values: string[]) {
    let name = this.names.get(text)
    if (name) this.names.delete(text)
    else {
      name = `rest_${this.made++}`
      wire.parse({ name, text })
    }
    this.names.set(text, name)
    wire.bind({ statement: name, values })
    wire.execute({})
  }

  /** After a failure nobody knows whether the database kept the statement. */
  forget(text: string) {
    const name = this.names.get(text)
    if (!name) return
    this.names.delete(text)
    this.discarded.push(name)
  }

  tidy(wire: Wire) {
    for (const [text] of this.names) {
      if (this.names.size <= KEPT_STATEMENTS) break
      this.forget(text)
    }
    for (const name of this.discarded.splice(0)) wire.close({ type: 'S', name })
  }
}

const prepared = new WeakMap<pg.Connection, Prepared>()

/**
 * Becomes the caller and runs the statement in one message to the database. Messages up to the closing `sync`
 * are one transaction: any error undoes it.
 */
class Submission implements pg.Submittable {
  private readonly results: (string | null)[][] = []
  private changed = 0
  /** Answers one row. */
  private readonly preRequest?: string
  private kept?: Prepared
  callback: (error: Error | null) => void = () => {}

  constructor(
    private readonly schema: Schema,
    private readonly request: Pick<Request, 'caller' | 'path'>,
    private readonly statement: Statement,
    private readonly readOnly: boolean,
  ) {
    const { preRequest } = schema.settings
    if (preRequest) this.preRequest = `select ${preRequest.split('.').map(quote).join('.')}()`
  }

  submit(connection: pg.Connection) {
    const wire = connection as unknown as Wire
    const kept = prepared.get(connection) ?? new Prepared()
    prepared.set(connection, kept)
    this.kept = kept
    const { caller, path } = this.request
    const { timeLimits } = this.schema.settings
    wire.stream.cork()
    kept.tidy(wire)
    kept.send(wire, BECOME_CALLER, [
      caller.role,
      JSON.stringify(caller.claims),
      this.readOnly ? 'on' : 'off',
      timeLimits[caller.role] ?? '0',
      path,
    ])
    if (this.preRequest) kept.send(wire, this.preRequest, [])
    kept.send(wire, this.statement.text, this.statement.values)
    wire.sync()
    wire.stream.uncork()
  }

  handleDataRow({ fields }: { fields: (string | null)[] }) {
    this.results.push(fields)
  }

  handleCommandComplete({ text }: { text: string }) {
    this.changed = Number(text.split(' ').at(-1)) || 0
  }

  handleError(error: Error) {
    for (const text of [BECOME_CALLER, this.preRequest, this.statement.text])
      if (text) this.kept?.forget(text)
    this.callback(error)
  }

  handleReadyForQuery() {
    this.callback(null)
  }

  handleRowDescription() {}
  handleEmptyQuery() {}
  handlePortalSuspended() {}

  get answer(): Answer {
    const [identity, ...others] = this.results
    const result = others[this.preRequest ? 1 : 0]
    return {
      body: result?.[0] ?? null,
      rows: result ? Number(result[1]) : this.changed,
      total: result?.[2] == null ? null : Number(result[2]),
      schemaVersion: identity?.[5] ?? '',
    }
  }
}

interface Options {
  readOnly: boolean
  /** Judges the answer before it becomes permanent; what it throws undoes the change. */
  accept?: (answer: Answer) => void
}

export async function run(
  schema: Schema,
  { pool, caller, path }: Pick<Request, 'pool' | 'caller' | 'path'>,
  statement: Statement,
  { readOnly, accept }: Options,
): Promise<Answer> {
  const submission = new Submission(schema, { caller, path }, statement, readOnly)
  if (accept) {
    return inTransaction(pool, 'begin', async client => {
      const answer = await send(client, submission)
      accept(answer)
      return answer
    })
  }
  const client = await pool.connect()
  try {
    return await send(client, submission)
  } finally {
    client.release()
  }
}

function send(client: pg.PoolClient, submission: Submission): Promise<Answer> {
  return new Promise((resolve, reject) => {
    submission.callback = error => (error ? reject(error) : resolve(submission.answer))
    client.query(submission)
  })
}
