/** What a build must know of its surroundings. In the browser the server that serves the page says it. */
export const settings = {
  supabaseUrl: process.env.EXPO_PUBLIC_SUPABASE_URL ?? '',
  supabaseKey: process.env.EXPO_PUBLIC_SUPABASE_KEY ?? '',
  /** The product's web address: account e-mails, shared links. */
  webUrl: process.env.EXPO_PUBLIC_WEB_URL ?? process.env.EXPO_PUBLIC_SUPABASE_URL ?? '',
  /** Where people get the app; quoted in shared texts. */
  downloadUrl: process.env.EXPO_PUBLIC_DOWNLOAD_URL ?? process.env.EXPO_PUBLIC_WEB_URL ?? '',
  /** Whom members write to when something doesn't work. */
  supportEmail: process.env.EXPO_PUBLIC_SUPPORT_EMAIL ?? 'support@tethervow.app',
  pushProjectId: process.env.EXPO_PUBLIC_PUSH_PROJECT_ID ?? '',
  /** Where staff ask Azure to let them compare faces. */
  faceAccessUrl: process.env.EXPO_PUBLIC_FACE_ACCESS_URL ?? 'https://aka.ms/facerecognition',
  /** Where a chat with an advertiser opens; the number or name follows. */
  whatsAppChatUrl: process.env.EXPO_PUBLIC_WHATSAPP_CHAT_URL ?? 'https://wa.me',
  messengerChatUrl: process.env.EXPO_PUBLIC_MESSENGER_CHAT_URL ?? 'https://m.me',
}

export type Settings = typeof settings
