/*
 * Words the account mails around a link from the caller, and leaves their layout to the shared
 * `letter`.
 */
import { codeLetter, type Letter, letter } from '../supabase/functions/_shared/letters.ts'

export { codeLetter }

/**
 * The 24 hours are only words here; whoever makes `link` must give it that lifetime.
 */
export function confirmationLetter(link: string): Letter {
  return letter({
    subject: 'Confirm your e-mail address',
    title: 'Welcome to Tethervow',
    opening: 'One tap confirms that this address is yours.',
    action: { label: 'Confirm my address', link },
    closing: 'The link works for 24 hours. If you didn’t sign up, you can ignore this mail.',
  })
}

/**
 * Likewise, `link` must work once and expire after an hour for this text to be true.
 */
export function passwordLetter(link: string): Letter {
  return letter({
    subject: 'Choose a new password',
    title: 'A new password',
    opening: 'Somebody, hopefully you, asked to set a new password for your Tethervow account.',
    action: { label: 'Choose a new password', link },
    closing:
      'The link works once, within the next hour. If this wasn’t you, ignore this mail: your password stays as it is.',
  })
}
