/*
 * Turns a code into a text message and a request to Twilio, which `codeSender` gets back along
 * with a `local` form of the same message.
 */
import { codeSender, firstComplete } from '../_shared/codeSender.ts'

/** "+1 (555) 123-4567" as providers take it. A sender may also be a name. */
const plain = (number: string) => (/^[+\d\s().-]+$/.test(number) ? number.replace(/[^+\d]/g, '') : number)

/** Texts a code: `{ phoneNumber, code }`. */
export default codeSender({
  destination: 'phoneNumber',
  service: 'sms',
  write: (to, code, settings, config, env) => {
    const text = `${code} is your Tethervow code. Don't share it with anyone.`
    // Id, token and sender are offered as a set for each source, so one account's token is never
    // used with another's number.
    const account = firstComplete([
      {
        id: settings.twilio_account_sid,
        token: settings.twilio_auth_token,
        from: settings.twilio_from_number,
      },
      { id: config.account_sid, token: config.auth_token, from: config.phone_number },
      { id: env.TWILIO_ACCOUNT_SID, token: env.TWILIO_AUTH_TOKEN, from: env.TWILIO_FROM_NUMBER },
    ])
    // `URLSearchParams` writes the leading + of a number as %2B; left bare, it would be read as a
    // space.
    return {
      request: account && {
        url: `https://api.twilio.com/2010-04-01/Accounts/${encodeURIComponent(account.id)}/Messages.json`,
        authorization: `Basic ${btoa(`${account.id}:${account.token}`)}`,
        type: 'application/x-www-form-urlencoded',
        body: new URLSearchParams({ To: plain(to), From: plain(account.from), Body: text }).toString(),
      },
      local: { kind: 'sms', to, text },
    }
  },
})
