import type { Caller } from '../platform'
import type { Filter } from './filter'

export type ChangeType = 'INSERT' | 'UPDATE' | 'DELETE'

/** One `on('postgres_changes', …)` of a client. */
export interface Listener {
  id: number
  event: ChangeType | '*'
  schema: string
  /** Without one, every table of the schema. */
  table?: string
  filter?: Filter
}

/** What a client subscribed to under one name, with the rights it has there. */
export interface Channel {
  topic: string
  caller: Caller
  listeners: Listener[]
  /** Takes the payload as JSON, because many channels are sent the same one. */
  push: (event: string, payload: string) => void
}
