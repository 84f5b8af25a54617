import type pg from 'pg'
import { readSchema, type Schema } from './schema'

/** The schema as it was last read. Requests notice when it has changed, and ask for a new one. */
export class SchemaCache {
  private known?: Promise<Schema>

  constructor(private readonly pool: pg.Pool) {}

  current(): Promise<Schema> {
    if (!this.known) {
      const reading = readSchema(this.pool)
      this.known = reading
      reading.catch(() => {
        if (this.known === reading) this.known = undefined
      })
    }
    return this.known
  }

  /** Lets go of this schema when the database has another by now. */
  async isOutdated(schema: Schema, version?: string): Promise<boolean> {
    const latest =
      version ?? (await this.pool.query('select version from rest.schema_version')).rows[0]?.version
    if (String(latest) === schema.version) return false
    if ((await this.known) === schema) this.known = undefined
    return true
  }
}
