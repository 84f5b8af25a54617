import { z } from 'zod'
import { CannotStart } from '../local/cannotStart'

const url = z.url({ protocol: /^https?$/ }).transform(text => text.replace(/\/$/, ''))
const text = z.string().min(1)

const schema = z.object({
  PORT: z.coerce.number().int().min(1).max(65535).default(8080),
  DATA_DIR: text.default('.data'),
  /** A small community in a new local installation. */
  SAMPLES: z.enum(['on', 'off']).default('on'),
  /** Another PostgreSQL than the one that comes along. */
  DATABASE_URL: z.url({ protocol: /^postgres(ql)?$/ }).optional(),

  /** The built app. */
  DIST_DIR: text.default('dist'),
  /** Takes the app from a running bundler instead; `npm run dev` sets it. */
  BUNDLER_URL: url.optional(),

  /** A hosted project in place of the local backend: both or none. */
  SUPABASE_URL: url.optional(),
  SUPABASE_PUBLISHABLE_KEY: text.min(20).optional(),
  /** Lets this server confirm addresses and reset passwords in a hosted project. */
  SUPABASE_SERVICE_ROLE_KEY: text.min(20).optional(),

  /** Where people reach the product; stands in mailed and shared links. */
  WEB_URL: url.optional(),
  /** Where people get the app. */
  DOWNLOAD_URL: url.optional(),
  /** Fingerprints of the keys that sign the Android app, so that the product's links open it; several with commas. */
  ANDROID_CERTIFICATES: z
    .string()
    .regex(
      /^([0-9A-F]{2}:){31}[0-9A-F]{2}(\s*,\s*([0-9A-F]{2}:){31}[0-9A-F]{2})*$/i,
      'it takes SHA-256 fingerprints such as "AB:CD:…"',
    )
    .transform(given => given.toUpperCase().split(/\s*,\s*/))
    .optional(),
  /** Whom members write to when something doesn't work. */
  SUPPORT_EMAIL: z.email().optional(),

  /** The header in which a proxy in front of this server names the client. */
  PROXY_HEADER: text.optional(),

  /** What callers of the face service prove themselves with, when it runs by itself. */
  FACES_KEY: text.min(20).optional(),

  SMTP_URL: z.url({ protocol: /^smtps?$/ }).optional(),
  MAIL_FROM: text.default('Tethervow <hello@localhost>'),

  TWILIO_ACCOUNT_SID: text.optional(),
  TWILIO_AUTH_TOKEN: text.optional(),
  TWILIO_FROM_NUMBER: text.optional(),
  RESEND_API_KEY: text.optional(),
  RESEND_FROM_EMAIL: text.optional(),
  RESEND_FROM_NAME: text.optional(),
  OPENAI_API_KEY: text.optional(),
  OPENAI_URL: url.optional(),
})

export type ServerSettings = z.infer<typeof schema>

/** Every setting that the servers know, read once. A wrong one ends the start with a sentence that names it. */
export function readSettings(environment: Record<string, string | undefined>): ServerSettings {
  const given = Object.fromEntries(Object.entries(environment).filter(([, value]) => value !== ''))
  const read = schema.safeParse(given)
  if (!read.success) {
    const [problem] = read.error.issues
    throw new WrongSetting(`The setting ${problem?.path.join('.')} is wrong: ${problem?.message}.`)
  }
  const { SUPABASE_URL, SUPABASE_PUBLISHABLE_KEY } = read.data
  if (SUPABASE_URL && !SUPABASE_PUBLISHABLE_KEY) {
    throw new WrongSetting('The setting SUPABASE_PUBLISHABLE_KEY is missing: SUPABASE_URL needs it.')
  }
  if (SUPABASE_PUBLISHABLE_KEY && !SUPABASE_URL) {
    throw new WrongSetting('The setting SUPABASE_URL is missing: SUPABASE_PUBLISHABLE_KEY belongs to it.')
  }
  return read.data
}

export class WrongSetting extends CannotStart {}
