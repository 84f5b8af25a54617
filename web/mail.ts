/*
 * Makes a mail sender around one pooled SMTP transport, which the returned function reuses for
 * each mail.
 */
import { createTransport } from 'nodemailer'

export interface Mail {
  to: string
  subject: string
  text: string
  html?: string
}

export type SendMail = (mail: Mail) => Promise<void>

/** Sends through an SMTP server, `smtp(s)://user:password@host:port`. */
export function smtpMail(url: string, from: string): SendMail {
  const transport = createTransport(
    { url, pool: true, connectionTimeout: 10_000, greetingTimeout: 10_000, socketTimeout: 20_000 },
    { from },
  )
  return async mail => {
    // A failed delivery rejects, so the caller learns of it.
    await transport.sendMail(mail)
  }
}
