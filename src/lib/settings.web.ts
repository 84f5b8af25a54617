/*
 * Settings for the browser: defaults based on the page's own origin, overridden by what the page
 * holds in TETHERVOW_SETTINGS when this module loads.
 */
import type { Settings } from './settings'

declare global {
  // Written into the page by the web server.
  var TETHERVOW_SETTINGS: Partial<Settings> | undefined
}

/**
 * Empty where there is no location, as outside a browser.
 */
const origin = globalThis.location?.origin ?? ''

export const settings: Settings = {
  supabaseUrl: origin,
  supabaseKey: '',
  webUrl: origin,
  downloadUrl: origin,
  supportEmail: 'support@tethervow.app',
  pushProjectId: '',
  faceAccessUrl: 'https://aka.ms/facerecognition',
  whatsAppChatUrl: 'https://wa.me',
  messengerChatUrl: 'https://m.me',
  ...globalThis.TETHERVOW_SETTINGS,
}
