import { Hono } from 'hono'
import { type AccountApiOptions, accountApi } from './accountApi'
import { health } from './health'
import type { SendMail } from './mail'
import { type Mailbox, mailboxPages } from './mailbox'
import { type SiteOptions, site } from './site'

interface WebOptions extends Omit<SiteOptions, 'distDir'>, Omit<AccountApiOptions, 'backend' | 'sendMail'> {
  backendUrl: string
  /** Without the backend's service key or a way to send mail, account mails are refused with a clear answer. */
  backend?: { url: string; serviceKey: string }
  sendMail?: SendMail
  /** The built app; without it this server answers the rest only. */
  distDir?: string
  /** Fingerprints of the keys that the Android app is signed with. */
  androidCertificates?: string[]
  /** Local mode: a page that shows what would have been sent. */
  mailbox?: Mailbox
}

/** The product's web server: the app, the account mails and, in local mode, the mailbox. */
export function webApp(options: WebOptions): Hono {
  const { backend, mailbox } = options
  const sendMail = options.sendMail ?? mailbox?.sendMail
  const app = new Hono()
  app.route('/', health(options.backendUrl, options.pageSettings.supabaseKey ?? ''))
  // The backend then mails its codes itself, through the provider that staff have set up.
  if (!options.sendMail) app.post('/api/auth/send-verification-code', c => c.json({ success: false }))
  if (backend && sendMail) {
    app.route('/api/auth', accountApi({ ...options, backend, sendMail }))
  } else {
    const error = 'This server is not set up to send account e-mails.'
    app.all('/api/auth/*', c => c.json({ success: false, ok: false, error }, 503))
  }
  if (options.androidCertificates) {
    const links = openedByApp(options.androidCertificates)
    app.get('/.well-known/assetlinks.json', c => c.json(links))
  }
  if (mailbox) app.route('/', mailboxPages(mailbox, options.webUrl))
  if (options.distDir) app.route('/', site({ ...options, distDir: options.distDir }))
  return app
}

/** Android asks for this before it opens the product's links in the app instead of the browser. */
const openedByApp = (sha256_cert_fingerprints: string[]) => [
  {
    relation: ['delegate_permission/common.handle_all_urls'],
    target: { namespace: 'android_app', package_name: 'app.tethervow', sha256_cert_fingerprints },
  },
]
