/*
 * Follows one member through the whole life of two-factor sign-in: setup, a sign-in with a backup
 * code, a challenge in an older session, a session ended from elsewhere, and switching it off.
 * Three pages stand for three sessions, and their order matters: the settings page and the desktop
 * are signed in before the feature is enabled, the phone after. The secret and a backup code are
 * read from the setup screen and used by the later steps.
 */
import { authenticatorCode } from '../totp'
import { answer, forgive, type Journeys, openProduct, press, seriousProblems, signIn } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/** What was under way is refused, and logged. */
const REFUSALS = [/428/, /two-factor code first/]

test('with two-factor on, signing in takes a code from the authenticator or a backup code', async () => {
  const ana = await product.addMember('Ana Reyes', { settings: { theme_preference: 'dark' } })
  const page = await product.openPhone(ana, '/settings/2fa')
  await press(page, 'Set Up 2FA')
  await answer(page, '2FA Setup')
  // Who leaves sees no codes that the next setup replaces.
  await page.reload()
  await page.getByRole('button', { name: 'Set Up 2FA' }).waitFor()
  expect(await page.getByText(/^[0-9A-Z]{8}$/).count()).toBe(0)
  await press(page, 'Set Up 2FA')
  await answer(page, '2FA Setup')
  const secret = await page.getByText(/^[A-Z2-7]{16}$/).innerText()
  // The codes have to be read now, since they are gone from the page once two-factor is enabled.
  const [backup = ''] = await page.getByText(/^[0-9A-Z]{8}$/).allInnerTexts()
  expect(await seriousProblems(page)).toEqual([])

  // This page is signed in before two-factor is enabled, so that its session later has to catch up
  // with a code.
  const desktop = await product.openDesktop(ana, '/messages')
  await desktop.getByText('No Messages Yet').waitFor()
  forgive(desktop, ...REFUSALS)

  const enable = async (code: string) => {
    await page.getByLabel('Enter Verification Code').fill(code)
    await press(page, 'Verify and Enable')
  }
  await enable('12345')
  await answer(page, 'Invalid Code')
  // As authenticators show it.
  await enable(authenticatorCode(secret).replace(/^.../, '$& '))
  await answer(page, 'Success', 'OK', 'Two-factor authentication has been enabled.')
  await page.getByText('Enabled', { exact: true }).waitFor()
  expect(await page.getByText(backup).count()).toBe(0)

  const phone = await product.openPhone()
  forgive(phone, ...REFUSALS)
  const entry = phone.getByRole('dialog', { name: 'Two-Factor Authentication' })
  const enter = async (code: string) => {
    await entry.getByLabel('Code', { exact: true }).fill(code)
    await phone.keyboard.press('Enter')
  }
  await signIn(phone, ana.email)
  // Has the eight-character form of a backup code without being the one shown at setup, so it must
  // be refused while the dialog stays open.
  await enter('ABCDEFGH')
  await entry.getByText(/was used before/).waitFor()
  expect(await seriousProblems(phone)).toEqual([])
  // Backup codes are shown in capitals, so typing one in lower case proves that case doesn't
  // matter.
  await enter(backup.toLowerCase())
  await entry.waitFor({ state: 'detached' })
  await phone.getByText('Ana', { exact: false }).first().waitFor()
  await phone.waitForFunction(() => document.documentElement.style.colorScheme === 'dark')
  await phone.reload()
  await phone.getByRole('tab', { name: 'Messages' }).or(phone.getByText('Messages')).first().waitFor()
  expect(await entry.count()).toBe(0)

  // Clears the record of the last time step used. Enabling may have spent the code of the current
  // step moments ago, and it would otherwise be refused here as already used.
  await product.pool.query('update private.two_factor_tries set last_step = 0')
  // Where she was signed in before, she is asked with the next thing she does.
  await desktop.getByLabel('Ask Tethervow AI').fill('Hello')
  await desktop.keyboard.press('Enter')
  const there = desktop.getByRole('dialog', { name: 'Two-Factor Authentication' })
  await there.getByLabel('Code', { exact: true }).fill(authenticatorCode(secret))
  await desktop.keyboard.press('Enter')
  await there.waitFor({ state: 'detached' })
  await desktop.getByText('No Messages Yet').waitFor()

  // Ended from elsewhere: no code brings that session back.
  forgive(phone, /401|403/, /session has ended/)
  // The phone signed in last, so the newest session is the phone's. The other two pages keep
  // theirs, and the settings page still needs its own for the final step.
  await product.pool.query(
    'delete from auth.sessions where id = (select id from auth.sessions order by created_at desc limit 1)',
  )
  await phone.getByRole('tab', { name: 'Messages' }).or(phone.getByText('Messages')).first().click()
  await phone.waitForURL('**/auth?mode=signin')
  expect(await entry.count()).toBe(0)

  await press(page, 'Disable 2FA')
  await answer(page, 'Disable 2FA', 'Disable')
  await answer(page, 'Success', 'OK', 'Two-factor authentication has been disabled.')
  await page.getByRole('button', { name: 'Set Up 2FA' }).waitFor()
})
