import type pg from 'pg'
import type { Turns } from './turns'

/** What every protocol of the stand-in is given. */
export interface Platform {
  /** Connections that may do everything; requests narrow them to their caller. */
  pool: pg.Pool
  /** A few more, for requests of visitors: however many they are, members keep theirs. */
  visitorPool: pg.Pool
  turns: Turns
  connection: pg.ClientConfig
  keys: Keys
  /** Where uploaded files live. */
  filesDir: string
  /** The folder with migrations and functions. */
  projectDir: string
  /** Where the stand-in is reached, without a trailing slash. Known once it listens. */
  url: () => string
  /** Where mailed links may lead, beside the stand-in's own address: origins, and schemes such as `app:`. */
  landingPlaces: string[]
  /** The header in which a proxy in front names the client. */
  proxyHeader?: string
  /** What server functions find in their environment. */
  functionEnv: () => Record<string, string>
  /** Carries the mails that accounts ask the backend itself for; without it none are sent. */
  sendMail?: (mail: { to: string; subject: string; text: string }) => Promise<void>
}

export interface Keys {
  jwtSecret: Uint8Array
  /** Sent with every call of the app; no secret. */
  publishable: string
  /** Passes row-level security; never leaves the server. */
  service: string
}

export type Role = 'anon' | 'authenticated' | 'service_role'

export interface Caller {
  role: Role
  claims: Record<string, unknown> & { sub?: string; session_id?: string }
}
