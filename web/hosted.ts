/*
 * Turns settings into the options of `webApp` for a hosted project, and returns the app with the
 * settings its page receives. Those are written into the page for every visitor to read, so the
 * service key goes into `backend` only.
 */
import { webApp } from './app'
import { smtpMail } from './mail'
import type { ServerSettings } from './settings'

type HostedSettings = ServerSettings & { SUPABASE_URL: string }

interface Extras {
  mailsPerHour?: { address: number; origin: number }
}

/** The web server in front of a hosted project. */
export function hostedSite(settings: HostedSettings, distDir?: string, extras: Extras = {}) {
  const { SUPABASE_URL: url, SUPABASE_SERVICE_ROLE_KEY: serviceKey } = settings
  const pageSettings = {
    supabaseUrl: url,
    supabaseKey: settings.SUPABASE_PUBLISHABLE_KEY,
    ...publicAddresses(settings),
  }
  // A missing SMTP_URL or service key leaves its option undefined, and `webApp` then refuses
  // account mails.
  const app = webApp({
    distDir,
    webUrl: settings.WEB_URL ?? `http://localhost:${settings.PORT}`,
    mailsPerHour: extras.mailsPerHour,
    proxyHeader: settings.PROXY_HEADER,
    sendMail: settings.SMTP_URL ? smtpMail(settings.SMTP_URL, settings.MAIL_FROM) : undefined,
    backendUrl: url,
    backend: serviceKey ? { url, serviceKey } : undefined,
    androidCertificates: settings.ANDROID_CERTIFICATES,
    pageSettings,
  })
  return { app, pageSettings }
}

/**
 * Spreading an unset value adds no key, so with WEB_URL alone the result is just `{ webUrl }`.
 */
export const publicAddresses = ({ WEB_URL, DOWNLOAD_URL, SUPPORT_EMAIL }: ServerSettings) => ({
  ...(WEB_URL && { webUrl: WEB_URL }),
  ...(DOWNLOAD_URL && { downloadUrl: DOWNLOAD_URL }),
  ...(SUPPORT_EMAIL && { supportEmail: SUPPORT_EMAIL }),
})
