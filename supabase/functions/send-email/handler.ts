/*
 * Turns a code into a letter and a request to Resend, leaving the sending to `codeSender`.
 */
import { codeSender, firstComplete } from '../_shared/codeSender.ts'
import { codeLetter } from '../_shared/letters.ts'

/** Mails a code: `{ email, code }`. */
export default codeSender({
  destination: 'email',
  service: 'email',
  write: (to, code, settings, config, env) => {
    const letter = codeLetter(code)
    // Each key stands with the sender of its own source, so the two are never mixed.
    const account = firstComplete([
      { key: settings.resend_api_key, from: settings.resend_from_email },
      { key: config.api_key, from: config.from_email },
      { key: env.RESEND_API_KEY, from: env.RESEND_FROM_EMAIL },
    ])
    const name = settings.resend_from_name || config.from_name || env.RESEND_FROM_NAME || 'Tethervow'
    // Without an account `request` is empty and only `local` is filled. Quotes and backslashes are
    // cut from the name because they would break the quoted sender.
    return {
      request: account && {
        url: 'https://api.resend.com/emails',
        authorization: `Bearer ${account.key}`,
        type: 'application/json',
        body: JSON.stringify({ from: `"${name.replace(/["\\]/g, '')}" <${account.from}>`, to, ...letter }),
      },
      local: { kind: 'mail', to, ...letter },
    }
  },
})
