/*
 * Covers the ways a member gets verified: codes for phone and address, an identity document, a
 * couple's selfie, and the settings by which super admins have codes delivered. The tests share
 * one product instance, and each adds its own members. Members act through the pages, while staff
 * decisions and relationships are put straight into the database. Codes are read from the
 * product's mailbox, so codeSentTo must be called after the page has confirmed sending.
 */
import type { Page } from 'playwright-core'
import {
  answer,
  becomes,
  forgive,
  type Journeys,
  openProduct,
  type Person,
  press,
  seriousProblems,
} from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/** The code in the newest message, as a member reads it. */
const codeSentTo = (destination: string) => {
  // Takes the first match, so it relies on the mailbox listing the newest message first. Without a
  // message or six digits in a row it returns an empty string, and the later steps with that code
  // then fail.
  const newest = product.mailbox.messages.find(({ to }) => to === destination)
  return /\d{6}/.exec(newest?.text ?? '')?.[0] ?? ''
}

/** Chooses any picture where the page asks for one. */
const choosePicture = async (page: Page, button: string) => {
  // A screenshot of the page itself serves as the picture, which saves keeping an image file. It
  // is taken before the button is pressed, and the wait for the chooser also starts before the
  // press so that the event can't be missed.
  const picture = await page.screenshot()
  const chooser = page.waitForEvent('filechooser')
  await press(page, button)
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: picture })
}

test('codes prove a number and an address', async () => {
  const mia = await product.addMember('Mia Okafor')
  const page = await product.openPhone(mia, '/verification')
  await page.getByText('0 of 3 completed').waitFor()
  expect(await seriousProblems(page)).toEqual([])

  await page.getByRole('button', { name: /^Phone Number/ }).click()
  await page.getByLabel('Phone Number').fill('+1 (212) 555-0147')
  await press(page, 'Send Code')
  await answer(page, 'Code Sent', 'OK', 'Verification code sent to +1 (212) 555-0147')
  // The number was typed with spaces, brackets and a dash, but the message is addressed to the
  // bare form. The users row must hold that same bare form at the end.
  const code = codeSentTo('+12125550147')
  // Picks a wrong code that is certain to differ from the real one: normally 123456, or 654321 if
  // 123456 happens to be the code sent.
  await page.getByLabel('Verification Code').fill(code === '123456' ? '654321' : '123456')
  await press(page, 'Verify Code')
  await answer(page, 'Error', 'OK', 'Invalid or expired verification code')
  expect(await seriousProblems(page)).toEqual([])
  await page.getByLabel('Verification Code').fill(code)
  await page.keyboard.press('Enter')
  await answer(page, 'Success', 'OK', 'Phone number verified successfully!')
  await page.getByText('1 of 3 completed').waitFor()
  // A proven item is no longer offered as a button, so it can't be started again from here.
  expect(await page.getByRole('button', { name: /^Phone Number/ }).count()).toBe(0)

  await page.getByRole('button', { name: /^Email Address/ }).click()
  // A code goes only to the account's own address. The error leaves the form open, so the right
  // address can be filled in straight away.
  await page.getByLabel('Email Address').fill('somebody@example.com')
  await press(page, 'Send Code')
  await answer(page, 'Error', 'OK', `Codes are sent to your account's own address only: ${mia.email}`)
  await page.getByLabel('Email Address').fill(mia.email)
  await press(page, 'Send Code')
  await answer(page, 'Code Sent')
  await page.getByLabel('Verification Code').fill(codeSentTo(mia.email))
  await press(page, 'Verify Code')
  await answer(page, 'Success', 'OK', 'Email verified successfully!')
  await page.getByText('2 of 3 completed').waitFor()

  const { rows } = await product.pool.query(
    'select phone_number, phone_verified, email_verified from users where id = $1',
    [mia.id],
  )
  expect(rows).toEqual([{ phone_number: '+12125550147', phone_verified: true, email_verified: true }])
})

test('an identity is rejected, handed in again and approved', async () => {
  const [noa, ada] = await Promise.all([
    product.addMember('Noa Levi'),
    product.addMember('Ada Keeper', { user: { role: 'admin' } }),
  ])
  // Carries out a staff decision in the name of Ada. The claims are set with true as the last
  // argument, which limits them to the current transaction, so the setting and the verdict must
  // run on one connection between begin and commit. The verdict is spliced in as SQL, because a
  // function call can't be passed as a parameter, so pass fixed text only. It runs for every
  // document row Noa has.
  const review = async (verdict: string) => {
    const staff = await product.pool.connect()
    await staff.query('begin')
    await staff.query(`select set_config('request.jwt.claims', $1, true)`, [JSON.stringify({ sub: ada.id })])
    await staff.query(`select ${verdict} from verification_documents where user_id = $1`, [noa.id])
    await staff.query('commit')
    staff.release()
  }

  const page = await product.openPhone(noa, '/verification/id')
  await choosePicture(page, 'Upload ID Document Tap to select from your photos')
  await page.getByRole('img', { name: 'The new document' }).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Submit for Verification')
  await answer(page, 'Success')
  await page.getByText('Verification Pending').waitFor()
  await page.getByRole('img', { name: 'The submitted document' }).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  // While a document is pending there must be nothing to upload or submit, so a second one can't
  // be handed in meanwhile.
  expect(await page.getByRole('button', { name: /Upload|Submit/ }).count()).toBe(0)

  // The open screen follows.
  await review(`reject_identity_document(id, 'The name is blurred')`)
  await page.getByText('The name is blurred').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await choosePicture(page, 'Upload ID Document Tap to select from your photos')
  await press(page, 'Resubmit for Verification')
  await answer(page, 'Success')
  await page.getByText('Verification Pending').waitFor()

  // The desktop is opened before the approval and neither page is reloaded afterwards. Both have
  // to pick up the verdict by themselves, the count going from 0 to 1.
  const home = await product.openDesktop(noa)
  await home.getByText('0 of 3 verified').waitFor()
  await review('approve_identity_document(id)')
  await page.getByText('Verification Approved', { exact: true }).waitFor()
  await home.getByText('1 of 3 verified').waitFor()
})

describe('a couple', () => {
  // Adds two fresh members on every call, so a second couple in the same test has different ids
  // despite the same names. Each partner owns a relationship row that names the other, and the
  // tests open pages by the id of Ana's.
  const couple = async (status: string) => {
    const [ana, ben] = await Promise.all([
      product.addMember('Ana Silva'),
      product.addMember('Benjamin Okafor'),
    ])
    const ownRow = async (owner: Person, partner: Person) => {
      const { rows } = await product.pool.query(
        `insert into relationships (user_id, partner_user_id, partner_name, type, status, start_date)
         values ($1, $2, $3, 'serious', $4, now() - interval '100 days 1 hour') returning id`,
        [owner.id, partner.id, partner.fullName, status],
      )
      return rows[0].id as string
    }
    return { ana, ben, row: await ownRow(ana, ben), other: await ownRow(ben, ana) }
  }

  test('gets a certificate for a selfie', async () => {
    const { ana, row } = await couple('verified')
    const page = await product.openPhone(ana, `/certificates/${row}`)
    await press(page, 'Start Verification')
    await choosePicture(page, 'Take Couple Selfie')
    await page.getByRole('img', { name: 'The two of you' }).waitFor()
    expect(await seriousProblems(page)).toEqual([])
    forgive(page, /Failed to submit verification|ERR_INTERNET_DISCONNECTED|Failed to fetch|WebSocket/)
    // The failed attempt must not lose the chosen selfie: once the connection is back, the form is
    // submitted again without choosing another. The expected network errors have to be forgiven
    // before going offline.
    await page.context().setOffline(true)
    await press(page, 'Submit for Verification')
    await answer(page, 'Error', 'OK', 'Please check your internet connection')
    await page.context().setOffline(false)
    await press(page, 'Submit for Verification')
    await answer(page, 'Success')
    const certificate = page.getByRole('article', { name: 'Official Couple Certificate' })
    for (const text of ['Ana Silva', 'Benjamin Okafor', 'Serious Relationship']) {
      await certificate.getByText(text, { exact: true }).waitFor()
    }
    expect(await seriousProblems(page)).toEqual([])

    // Somebody else's relationship can't be certified.
    const { row: others } = await couple('verified')
    await page.goto(`/verification/couple-selfie?relationshipId=${others}`)
    await choosePicture(page, 'Take Couple Selfie')
    forgive(page, /Failed to submit verification/)
    await press(page, 'Submit for Verification')
    await answer(page, 'Error', 'OK', 'Verified relationship not found')
  })

  test('keeps its dates, and gets no certificate before it is verified', async () => {
    const { ana, row } = await couple('pending')
    const page = await product.openPhone(ana, `/certificates/${row}`)
    await page.getByText('Only verified relationships can generate certificates').waitFor()

    await page.goto(`/anniversary/${row}`)
    await page.getByText('Together for 100 days').waitFor()
    await press(page, 'Add')
    // The Swedish locale writes dates as year-month-day, which is the form a date field takes. It
    // is evaluated in the page so that today follows the browser's time zone, and the reminder
    // must then read Today.
    const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
    const sheet = page.getByRole('dialog', { name: 'Add Reminder' })
    await sheet.getByLabel('Date').fill(today)
    expect(await seriousProblems(page)).toEqual([])
    await sheet.getByRole('button', { name: 'Add Reminder' }).click()
    await answer(page, 'Success', 'OK', 'Anniversary reminder added!')
    await page.getByText('Today! 🎉').waitFor()
    expect(await seriousProblems(page)).toEqual([])
    await page.getByRole('button', { name: /^Delete/ }).click()
    await page.getByText('No Reminders Yet').waitFor()
  })
})

test('super admins set up how codes are delivered', async () => {
  const [root, admin] = await Promise.all([
    product.addMember('Root Keeper', { user: { role: 'super_admin' } }),
    product.addMember('Other Admin', { user: { role: 'admin' } }),
  ])
  const closed = await product.openPhone(admin, '/admin/verification-services')
  await closed.getByText('Only Super Admins can configure services').waitFor()

  const page = await product.openDesktop(root, '/admin/verification-services')
  await page.getByLabel('Account SID').fill('AC123')
  await page.getByLabel('Auth Token').fill('a secret')
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Save SMS Config')
  await answer(page, 'Success', 'OK', 'SMS service configuration saved')

  // Without knowing what is stored, a save changes only what was typed.
  await page.route('**/verification_service_configs?select*', route =>
    route.request().method() === 'GET' ? route.abort() : route.continue(),
  )
  forgive(page, /Failed to load/)
  await page.reload()
  await answer(page, 'Error', 'OK', 'Failed to load service configurations')
  await becomes(() => page.getByLabel('Auth Token').inputValue(), '')
  await page.getByLabel('Twilio Phone Number').fill('+12')
  await press(page, 'Save SMS Config')
  await answer(page, 'Success')
  const { data } = await product.service.rpc('get_verification_service', { service: 'sms' })
  // The first two values come from the first save and the number from the second. The token field
  // was empty at the second save, so an empty field must leave the stored value alone.
  expect(data).toEqual({
    provider: 'twilio',
    enabled: true,
    config: { account_sid: 'AC123', auth_token: 'a secret', phone_number: '+12' },
  })
})
