import { readdirSync } from 'node:fs'
import { open, rm } from 'node:fs/promises'
import path from 'node:path'
import type pg from 'pg'

/** After this many milliseconds the database has ended a transaction whose connection broke. */
const SETTLED_AFTER = 1000

const MARK = '.undecided'

/**
 * Files whose objects are just being stored. When the database or this server dies in that moment, nobody knows whether
 * the object is there. So each such file has an empty one beside it as a mark, until the database can say.
 */
export class UndecidedFiles {
  /** Versions whose storing was interrupted, and when. */
  private readonly interrupted = new Map<string, number>()

  constructor(private readonly folder: string) {
    for (const name of readdirSync(folder)) {
      if (name.endsWith(MARK)) this.interrupted.set(name.slice(0, -MARK.length), 0)
    }
  }

  private readonly markOf = (version: string) => path.join(this.folder, version + MARK)

  async add(version: string) {
    await (await open(this.markOf(version), 'w', 0o600)).close()
  }

  async forget(version: string) {
    await rm(this.markOf(version), { force: true })
    this.interrupted.delete(version)
  }

  failed(version: string) {
    this.interrupted.set(version, Date.now())
  }

  /** Deletes the interrupted files that have no object. */
  async settle(pool: pg.Pool) {
    const due = [...this.interrupted].filter(([, since]) => Date.now() - since >= SETTLED_AFTER)
    if (due.length === 0) return
    const versions = due.map(([version]) => version)
    const { rows } = await pool.query('select version from storage.objects where version = any ($1)', [
      versions,
    ])
    const stored = new Set(rows.map(row => row.version))
    for (const version of versions) {
      if (!stored.has(version)) await rm(path.join(this.folder, version), { force: true })
      await this.forget(version)
    }
  }
}
