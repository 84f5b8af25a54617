/*
 * Takes couples through the registry: registering a partner, confirming, taking back, declining
 * and ending. The helpers cover the wizard in two halves, since its start differs for a partner
 * with an account and one without, while the rest is the same. Each side has a page of its own,
 * and most steps by one person are followed by a wait on the other's page. Helpers pick up where
 * the last one left the page, so their order matters: finishRegistration ends on home, where
 * askToEnd has to begin.
 */
import type { Page } from 'playwright-core'
import { answer, type Journeys, openProduct, type Person, press, seriousProblems, signUp } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/** The wizard's first two steps, for a partner who is found. */
async function chooseMember(page: Page, partner: Person) {
  await page.getByRole('button', { name: 'Get Started: register' }).click()
  // The first five letters are enough to find the partner: "Benedict Okoye" is searched for as
  // "Bened".
  await page.getByLabel('Search Partner').fill(partner.fullName.slice(0, 5))
  await page.getByRole('button', { name: partner.fullName }).click()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Continue')
  // Both steps have a Continue button. Without this wait, the second press could still land on the
  // first step's button.
  await page.getByText('Step 2 of 5').waitFor()
  await press(page, 'Continue')
}

/** The same for a partner without an account. */
async function typePartner(page: Page, fullName: string, phone: string) {
  await page.getByRole('button', { name: 'Get Started: register' }).click()
  await page.getByLabel("Enter Partner's Full Name Manually").fill(fullName)
  await press(page, 'Continue')
  await page.getByPlaceholder('+1 (555) 000-0000').fill(phone)
  await press(page, 'Continue')
}

/** The rest of the wizard, and back to home. */
async function finishRegistration(page: Page) {
  // A screenshot is a handy source of a real PNG. It shows no face of the partner, and nothing
  // here depends on one.
  const picture = await page.screenshot()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Upload Face Photo' }).click()
  await (await chooser).setFiles({ name: 'face.png', mimeType: 'image/png', buffer: picture })
  await page.getByRole('button', { name: 'Remove photo' }).waitFor()
  await press(page, 'Use Calendar')
  // The field takes year, month, day, and the summary further down shows 05/07/1990, day first. As
  // 5 and 7 are both valid months, a swap would give no error by itself; the summary and the
  // stored month of 7 would reveal it.
  await page.getByRole('dialog').getByLabel('Date').fill('1990-07-05')
  await press(page, 'Choose Date')
  await press(page, 'Continue')

  await page.getByRole('radio', { name: 'Engaged' }).click()
  await press(page, 'Continue')
  await page.getByRole('dialog').getByText('05/07/1990').waitFor()
  await press(page, 'Looks Good, Continue')

  // Reading the document loses nothing.
  await page.getByRole('link', { name: 'View full document' }).click()
  await page.getByText('Document Content').waitFor()
  await page.goBack()
  // Ticked after coming back from the document. Had the wizard lost its state, there would be no
  // such checkbox at this point.
  await page.getByRole('checkbox', { name: 'I accept' }).click()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Register Relationship')
  await answer(page, 'Confirm Registration', 'Register')
  await answer(page, 'Success!')
  await page.waitForURL('**/home')
}

/** From home, in the settings. */
async function askToEnd(page: Page) {
  await press(page, 'Settings')
  await press(page, 'End Relationship')
  await answer(page, 'End Relationship', 'End Relationship')
  await answer(page, 'Request Sent')
  // The page stays in the settings, so callers go back one step in the history to reach home
  // again.
  await page.getByRole('button', { name: 'End Relationship Request Sent' }).waitFor()
}

test('two people enter the registry together, and leave it together', async () => {
  const [ana, ben] = await Promise.all([product.addMember('Ana Reyes'), product.addMember('Benedict Okoye')])
  const [hers, his] = await Promise.all([product.openPhone(ana), product.openDesktop(ben)])
  // His home page must be loaded before she registers, so that the request below reaches a page
  // that is already open.
  await his.getByText('Ready to build something special?').waitFor()

  await chooseMember(hers, ben)
  await finishRegistration(hers)
  await hers.getByText('Waiting for Benedict Okoye to confirm').waitFor()
  await his.getByRole('button', { name: 'You have 1 pending relationship request' }).waitFor()
  await press(hers, 'Take Back Registration')
  await answer(hers, 'Take Back Registration', 'Take Back')
  await answer(hers, 'Registration Taken Back')
  // Taking the registration back also clears the request on his page, and leaves her free to
  // register him anew.
  await his.getByText('You have 1 pending relationship request').waitFor({ state: 'detached' })

  await chooseMember(hers, ben)
  await finishRegistration(hers)
  // The photo's address is reduced to true or false, as it differs from run to run. She has
  // registered twice, so there can be more than one row; both times the wizard was filled in the
  // same way, so the last row will do.
  const { rows } = await product.pool.query(
    `select context, partner_date_of_birth_month as month, partner_face_photo like '%/partner-photos/%' as photo
     from user_legal_acceptances a join relationships r using (user_id)
     where user_id = $1 and context = 'relationship_registration'`,
    [ana.id],
  )
  expect(rows.at(-1)).toEqual({ context: 'relationship_registration', month: 7, photo: true })

  // Nobody reloads anything from here on.
  await his.getByRole('button', { name: 'You have 1 pending relationship request' }).click()
  await his.getByRole('radio', { name: 'Requests (1)' }).click()
  await his.getByText('Ana Reyes wants to register you as their partner in an engaged relationship').waitFor()
  expect(await seriousProblems(his)).toEqual([])
  await press(his, 'Accept')
  // He has just accepted on his own page; hers has to show the couple without any step of her own.
  for (const page of [his, hers]) {
    await page.getByText(/Ana Reyes & Benedict Okoye/).waitFor()
    expect(await seriousProblems(page)).toEqual([])
  }
  await press(his, 'Get Your Certificate')
  await his.getByText('No Certificate Yet').waitFor()
  // A look at the certificate does not use up the news: it is still there when he comes back. It
  // goes once he has opened home again and she has reloaded.
  await his.goBack()
  await his.getByText('It’s official').waitFor()
  await his.getByRole('link', { name: 'Home' }).click()
  await hers.reload()
  // Told once, and from then on as it is.
  for (const page of [his, hers]) {
    await page.getByText('You and').waitFor()
    // The wait before it makes sure that home has loaded, as a count does not wait. Only visible
    // matches count, so a copy kept hidden in the page does no harm.
    expect(await page.getByText('It’s official').filter({ visible: true }).count()).toBe(0)
  }
  // He stays on this page until the end, so both of her requests to end the relationship have to
  // turn up here by themselves.
  await his.getByRole('link', { name: /Notify/ }).click()
  await his.getByText('No Pending Requests').waitFor()

  await askToEnd(hers)
  await press(his, 'Reject')
  await answer(his, 'Reject End Request', 'Reject')
  await answer(his, 'Request Rejected')
  await his.getByText('No Pending Requests').waitFor()

  // She learns of it where she is, and can ask again.
  await hers.getByText('Benedict Okoye has declined').waitFor()
  // Exact, because "End Relationship Request Sent" contains the same words and would pass for the
  // button that lets her ask again.
  await hers.getByRole('button', { name: 'End Relationship', exact: true }).waitFor()
  await hers.goBack()
  await hers.getByText('Relationship Tools').waitFor()

  // This time he can't keep her.
  await askToEnd(hers)
  await his.getByText("This request can't be declined.").waitFor()
  // A request can be declined once. The second one offers no Reject, and the sentence awaited
  // above shows that it has loaded.
  expect(await his.getByRole('button', { name: 'Reject' }).count()).toBe(0)
  await press(his, 'Accept')
  await answer(his, 'Relationship Ended')
  await hers.goBack()
  await hers.getByText('Ready to build something special?').waitFor()
  const others = await product.openPhone(await product.addMember('Cleo Marsh'), '/search')
  await others.getByLabel('Search by name or phone number').fill('Benedict')
  await others.getByRole('button', { name: /Benedict Okoye/ }).waitFor()
  // Checked after his row has appeared. He can be found as before, but no longer with a
  // relationship beside his name.
  expect(await others.getByText(/relationship with/).count()).toBe(0)
})

test('somebody named by number joins, proves it and is asked; a stranger who typed it is not', async () => {
  const [ida, thief, cleo] = await Promise.all([
    product.addMember('Ida Holm'),
    product.addMember('Tom Thief'),
    product.addMember('Cleo Marsh'),
  ])
  const hers = await product.openPhone(ida)
  // The same number is written in several ways in this test: like this by her, with +1 and spaces
  // by the other two, and as +15550107788 when the code is looked up. They have to be taken as one
  // number for the request to find its way.
  await typePartner(hers, 'Jonas Berg', '(555) 010-7788')
  await finishRegistration(hers)
  await hers.getByText('They are asked once they have verified').waitFor()

  const others = await product.openPhone(cleo, '/search')
  const field = others.getByLabel('Search by name or phone number')
  // A partner who is only a typed name can't be found by others, while the one who registered him
  // is shown as waiting.
  await field.fill('Jonas Berg')
  await others.getByText('No Results Found').waitFor()
  await field.fill('Ida Holm')
  await others.getByText('Relationship awaiting confirmation').waitFor()

  const strangers = await product.openPhone(thief, '/settings')
  await press(strangers, 'Edit Profile')
  // The stranger enters the very number that was named but does not verify it. That difference is
  // what the end of this test is about.
  await strangers.getByLabel('Phone Number').fill('+1 555 010 7788')
  await press(strangers, 'Save Changes')
  await answer(strangers, 'Success')

  const his = await product.openPhone()
  const jonas = { fullName: 'Jonas Berg', email: 'jonas@example.com', phone: '+1 555 010 7788' }
  await signUp(his, jonas)
  const { link } = await product.mailTo(jonas.email, /Confirm/)
  await his.goto(link)
  await his.waitForURL('**/onboarding')
  // Three presses, for steps 1 to 3, and then Skip on what follows.
  for (let step = 1; step < 4; step += 1) await press(his, 'Next')
  await press(his, 'Skip')
  await his.getByRole('checkbox', { name: 'I understand and consent' }).click()
  await press(his, 'Get Started')
  await his.getByText('Ready to build something special?').waitFor()
  await his.goto('/verification')
  await his.getByRole('button', { name: /^Phone Number/ }).click()
  await press(his, 'Send Code')
  await answer(his, 'Code Sent')
  await his.getByLabel('Verification Code').fill(product.codeSentTo('+15550107788'))
  await press(his, 'Verify Code')
  await answer(his, 'Success')

  // The stranger's home is opened before the request is accepted, but checked last. By then the
  // relationship exists, so a request that wrongly went to him would have had time to show.
  for (const page of [strangers, his]) await page.goto('/home')
  await his.getByRole('button', { name: 'You have 1 pending relationship request' }).click()
  await his.getByRole('radio', { name: 'Requests (1)' }).click()
  await his.getByText('Ida Holm wants to register you').waitFor()
  await press(his, 'Accept')
  await hers.getByText('Relationship Tools').waitFor()
  await strangers.getByText('Ready to build something special?').waitFor()
  expect(await strangers.getByText('pending relationship').count()).toBe(0)
})
