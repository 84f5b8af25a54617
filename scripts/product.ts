/*
 * Starts the whole product on one port and returns its address with a way to stop it. With
 * SUPABASE_URL set, it serves only the site in front of that hosted backend. Otherwise it starts a
 * local backend, joins it with the face service and the site in one Hono app, and begins to
 * listen. Only then does it store in the database the addresses at which the parts reach each
 * other. Both ways end in the same listening step, which can pass unanswered requests to a
 * bundler.
 */
import { hostname } from 'node:os'
import path from 'node:path'
import { Hono } from 'hono'
import { expo } from '../app.json'
import { faceService } from '../faces/service'
import { type Backend, startBackend } from '../local/backend'
import { listen } from '../local/http'
import { keptSecret } from '../local/keys'
import type { Settings } from '../src/lib/settings'
import { webApp } from '../web/app'
import { hostedSite, publicAddresses } from '../web/hosted'
import { smtpMail } from '../web/mail'
import { Mailbox } from '../web/mailbox'
import type { ServerSettings } from '../web/settings'
import { bundlerSite, bundlerSocket } from './bundler'
import { rememberFaceService } from './faceProvider'

const root = path.resolve(__dirname, '..')

interface Extras {
  /** Off for throw-away data only. */
  durable?: boolean
  /** How many account mails an hour; tests ask for many, all from one address. */
  mailsPerHour?: { address: number; origin: number }
}

/** Everything on one origin: the app, the backend and the account mails. */
export async function startProduct(settings: ServerSettings, extras: Extras = {}) {
  const port = settings.PORT
  // The product's own parts call each other here; webUrl is the address for people, and the two
  // can differ.
  const localUrl = `http://127.0.0.1:${port}`
  const webUrl = settings.WEB_URL ?? `http://localhost:${port}`
  // Undefined without SMTP_URL; account mails then go to the mailbox below.
  const sendMail = settings.SMTP_URL ? smtpMail(settings.SMTP_URL, settings.MAIL_FROM) : undefined
  // With a bundler running, no built app is handed to the site.
  const distDir = settings.BUNDLER_URL ? undefined : settings.DIST_DIR

  // This way out starts no local backend, so the result has no `local`, and the upgrade handler
  // turns down every socket.
  if (settings.SUPABASE_URL) {
    // Naming SUPABASE_URL again carries the check above into the type of the object.
    const { app, pageSettings } = hostedSite(
      { ...settings, SUPABASE_URL: settings.SUPABASE_URL },
      distDir,
      extras,
    )
    const server = await serve(app, () => false, pageSettings, settings)
    return { url: webUrl, port, stop: server.stop }
  }

  const mailbox = new Mailbox(keptSecret(settings.DATA_DIR, 'mailbox-key'))
  const functionsSecret = keptSecret(settings.DATA_DIR, 'functions-secret')
  // Gets the mailbox key among the function variables only when no SMTP server is set.
  const backend = await startBackend({
    dataDir: settings.DATA_DIR,
    databaseUrl: settings.DATABASE_URL,
    durable: extras.durable,
    projectDir: path.join(root, 'supabase'),
    url: () => localUrl,
    sendMail: sendMail ?? mailbox.sendMail,
    landingPlaces: [webUrl, `${expo.scheme}:`],
    proxyHeader: settings.PROXY_HEADER,
    functionEnv: {
      ...functionSettings(settings),
      FUNCTIONS_SECRET: functionsSecret,
      WEB_URL: localUrl,
      ...(!sendMail && { MAILBOX_SECRET: mailbox.key }),
    },
  })
  const pageSettings = { supabaseKey: backend.platform.keys.publishable, ...publicAddresses(settings) }
  const site = webApp({
    distDir,
    webUrl,
    mailsPerHour: extras.mailsPerHour,
    proxyHeader: settings.PROXY_HEADER,
    sendMail,
    mailbox,
    backendUrl: localUrl,
    backend: { url: localUrl, serviceKey: backend.platform.keys.service },
    pageSettings,
  })
  const facesKey = keptSecret(settings.DATA_DIR, 'faces-key')
  const faces = faceService(facesKey)
  // Hono tries routes in the order they were added: faces has its own prefix, and the backend
  // comes before the site because both sit at the root.
  const app = new Hono().route('/faces', faces.app).route('/', backend.app).route('/', site)
  const server = await serve(app, backend.upgrade, pageSettings, settings)
  await rememberAddresses(backend, localUrl, functionsSecret, [
    ...(settings.WEB_URL ? [settings.WEB_URL] : []),
    ...[hostname(), `${hostname()}.local`].map(name => `http://${name}:${port}`),
  ])
  await rememberFaceService(backend, `${localUrl}/faces`, facesKey)

  return {
    url: webUrl,
    port,
    local: { backend, mailbox },
    // Closes the server first, so that no new request meets a backend that is already stopping.
    stop: async () => {
      await server.stop()
      faces.stop()
      await backend.stop()
    },
  }
}

/** Listens; what the app doesn't answer goes to the bundler, if one runs. */
function serve(
  app: Hono,
  upgrade: Backend['upgrade'],
  pageSettings: Partial<Settings>,
  { PORT, BUNDLER_URL: bundler }: ServerSettings,
) {
  if (!bundler) return listen(app, { upgrade }, PORT)
  // Added after the app's other routes, so it sees only what they leave unanswered.
  app.route('/', bundlerSite(bundler, pageSettings))
  // The app has first say on a socket; the bundler takes it when upgrade returns false. The result
  // is true either way, since somebody has taken the socket.
  const upgradeAny: Backend['upgrade'] = (request, socket, head) => {
    if (!upgrade(request, socket, head)) bundlerSocket(bundler, request, socket, head)
    return true
  }
  return listen(app, { upgrade: upgradeAny }, PORT)
}

/**
 * Only settings named here reach the server functions from the environment; a new one must be
 * added to this list.
 */
const FOR_FUNCTIONS = [
  'TWILIO_ACCOUNT_SID',
  'TWILIO_AUTH_TOKEN',
  'TWILIO_FROM_NUMBER',
  'RESEND_API_KEY',
  'RESEND_FROM_EMAIL',
  'RESEND_FROM_NAME',
  'OPENAI_API_KEY',
  'OPENAI_URL',
] as const

/**
 * Leaves out unset and empty settings, so a function finds no variable at all instead of an empty
 * one.
 */
const functionSettings = (settings: ServerSettings) =>
  Object.fromEntries(FOR_FUNCTIONS.flatMap(name => (settings[name] ? [[name, settings[name]]] : [])))

/** Tells the database where its triggers and jobs reach the server functions, and by which addresses people come. */
async function rememberAddresses(backend: Backend, url: string, secret: string, servedAt: string[]) {
  // Overwrites existing rows, so a start with another port or secret replaces the old values.
  // served_at is one text with spaces between the addresses.
  await backend.platform.pool.query(
    `insert into private.settings (name, value)
     values ('functions_url', $1), ('functions_secret', $2), ('served_at', $3)
     on conflict (name) do update set value = excluded.value`,
    [`${url}/functions/v1`, secret, servedAt.join(' ')],
  )
}
