/*
 * Drives the account screens of a running product in browser pages: signing up, confirming an
 * address, replacing a password, signing in and out, and accepting documents. One product is
 * opened before the tests and closed after them, so they share its database and work with
 * different accounts in it. Steps find their elements by role, label or text, and results are read
 * from the address and the screen, or from the database through product.pool. Links come from
 * product.mailTo or, in one test, from the backend's admin interface.
 */
import {
  becomes,
  forgive,
  type Journeys,
  openProduct,
  PASSWORD,
  seriousProblems,
  signIn,
  signUp,
} from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

test('sign up, open the mailed link, be welcomed, arrive at home', async () => {
  const page = await product.openPhone()
  await page.getByRole('button', { name: 'Get Started' }).click()
  const mia = { fullName: 'Mia Okafor', email: 'mia@example.com', phone: '+1 555 010 2222' }
  await signUp(page, mia)
  // The address on the screen shows that the sign-up got through and that this window now waits
  // for the confirmation.
  await page.getByText(mia.email).waitFor()
  expect(await seriousProblems(page)).toEqual([])

  const { link } = await product.mailTo(mia.email, /Confirm/)
  // A page of the same context shares cookies and storage with the first, as a second tab of the
  // same browser would.
  const mailed = await page.context().newPage()
  await mailed.goto(link)
  await mailed.waitForURL('**/onboarding')

  // The window that was left waiting goes on by itself.
  await page.waitForURL('**/onboarding')
  await mailed.close()
  // Steps 1 to 3 are left with Next, each after its own check; the location field stands on the
  // screen after them.
  for (let step = 1; step < 4; step += 1) {
    expect(await seriousProblems(page)).toEqual([])
    await page.getByRole('button', { name: 'Next' }).click()
  }
  // The spaces around the place must be trimmed, and Skip must not throw away what was typed: the
  // row read at the end holds 'Lagos, Nigeria'.
  await page.getByLabel('Your location').fill('  Lagos, Nigeria ')
  await page.getByRole('button', { name: 'Skip' }).click()
  // Without consent the button has to be disabled, so this is checked before the box is ticked.
  await becomes(() => page.getByRole('button', { name: 'Get Started' }).isDisabled(), true)
  await page.getByRole('checkbox', { name: 'I understand and consent' }).click()
  await page.getByRole('button', { name: 'Get Started' }).click()
  await page.waitForURL('**/home')
  await page.getByText('1 of 3 verified').waitFor()

  // The count is cast to int because the driver hands a bigint over as a string, and '2' would not
  // equal 2 below.
  const { rows } = await product.pool.query(
    `select phone_number, location_provided,
       (select count(*)::int from user_legal_acceptances a where a.user_id = id and context = 'signup') as accepted
     from users join user_onboarding_data on user_id = id where email = $1`,
    [mia.email],
  )
  // The number typed as '+1 555 010 2222' is stored without its spaces. Exactly one row also means
  // that the onboarding data was written once.
  expect(rows).toEqual([{ phone_number: '+15550102222', location_provided: 'Lagos, Nigeria', accepted: 2 }])
})

test('a link that is opened elsewhere asks whose account it is', async () => {
  const page = await product.openPhone()
  const noor = { fullName: 'Noor Haddad', email: 'noor@example.com', phone: '+1 555 010 2223' }
  await signUp(page, noor)
  const { link } = await product.mailTo(noor.email, /Confirm/)
  const elsewhere = await product.openDesktop(undefined, link)
  await elsewhere.getByRole('button', { name: 'Yes, that was me' }).waitFor()
  expect(await seriousProblems(elsewhere)).toEqual([])
  await elsewhere.getByRole('button', { name: "No, that wasn't me" }).click()
  await elsewhere.getByText('Account removed').waitFor()
  // PostgreSQL allows a select without columns. An account that was still there would give [{}],
  // so an empty list proves that it is gone.
  const { rows } = await product.pool.query('select from users where email = $1', [noor.email])
  expect(rows).toEqual([])
  // The first window still belongs to the account that was just removed, so its requests can be
  // answered with 401 or 403.
  forgive(page, /status of 40[13]/)
})

test('what is missing or wrong is said before and after anything is sent', async () => {
  const page = await product.openPhone(undefined, '/signup')
  await page.waitForURL('**/auth?mode=signup')
  // Sends the form with Enter, expects a dialog with this title and closes it, which leaves the
  // form free for the next attempt.
  const hears = async (title: string) => {
    await page.getByLabel('Email').press('Enter')
    await page.getByRole('alertdialog', { name: title }).getByRole('button', { name: 'OK' }).click()
  }
  await page.getByLabel('Full Name').fill('Noa')
  await hears('Missing information')
  await page.getByLabel('Email').fill('noa@example.com')
  // The number stays '12' in every attempt. The first three messages are about other things, and
  // the last attempt must fail although everything else is filled in.
  await page.getByLabel('Phone Number').fill('12')
  // Five characters are too few and six are enough: '123456' gets past this check and on to the
  // legal documents.
  await page.getByLabel('Password', { exact: true }).fill('12345')
  await hears('Password too short')
  await page.getByLabel('Password', { exact: true }).fill('123456')
  await hears('Legal documents')

  // Reading a document loses nothing.
  await page.getByRole('checkbox').first().click()
  await page.getByRole('link', { name: 'View full document' }).first().click()
  await page.getByText('Document Content').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await page.goBack()
  // A count of one means that the first tick survived the way to the document and back, and that
  // the second box is still open.
  await becomes(() => page.getByRole('checkbox', { checked: true }).count(), 1)
  await page.getByRole('checkbox').last().click()
  await hears('Sign-in failed')

  forgive(page, /status of 400/)
  // None of the attempts above may have left an account behind, so the same address cannot sign
  // in.
  await signIn(page, 'noa@example.com')
  await page.getByRole('alertdialog', { name: 'Invalid credentials' }).waitFor()
})

test('a forgotten password is replaced, once a link', async () => {
  const lea = await product.addMember('Lea Forgetful')
  const page = await product.openDesktop(undefined, '/auth?mode=signin')
  await page.getByRole('button', { name: 'Forgot Password?' }).click()
  await page.getByLabel('Email').fill(lea.email)
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog', { name: 'Check your email' }).waitFor()

  const { link } = await product.mailTo(lea.email, /new password/)
  // Opens the same link on each call, so the second call comes with a link that was already used.
  const choose = async (password: string) => {
    await page.goto(link)
    await page.getByLabel('New password').fill(password)
    await page.getByLabel('Confirm password').fill(password)
    await page.getByRole('button', { name: 'Update password' }).click()
  }
  await choose('a better memory')
  expect(await seriousProblems(page)).toEqual([])
  await page.getByRole('alertdialog', { name: 'Password updated' }).getByRole('button').click()
  await page.waitForURL('**/auth?mode=signin')

  forgive(page, /status of 400/)
  await choose('somebody else')
  await page.getByRole('alertdialog', { name: "Couldn't update password" }).waitFor()

  // The first new password still works, so the refused attempt changed nothing.
  await signIn(page, lea.email, 'a better memory')
  await page.waitForURL('**/home')
})

test('a recovery link of the backend leads to the form too, and out of it again', async () => {
  const kim = await product.addMember('Kim Recovering')
  // Makes a new link for each window, since a recovery link works only once.
  const open = async () => {
    const { data, error } = await product.service.auth.admin.generateLink({
      type: 'recovery',
      email: kim.email,
      options: { redirectTo: `${product.url}/auth-callback` },
    })
    // The client returns an error instead of throwing it. Without this line a failure would show
    // up only later, when the link is read.
    if (error) throw error
    const page = await product.openPhone(undefined, data.properties.action_link)
    await page.waitForURL('**/reset-password')
    return page
  }
  const gaveUp = await open()
  // Leaving the form ends at home and not at the sign-in form, because the link has already signed
  // the member in.
  await gaveUp.getByRole('button', { name: 'Back' }).click()
  await gaveUp.waitForURL('**/home')

  const page = await open()
  await page.getByLabel('New password').fill('recovered')
  await page.getByLabel('Confirm password').fill('recovered')
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog', { name: 'Password updated' }).getByRole('button').click()
  await page.waitForURL('**/home')
  // Another window has to sign in with the new password, which proves that it was stored and not
  // just that the first session lives on.
  const again = await product.openPhone()
  await signIn(again, kim.email, 'recovered')
  await again.waitForURL('**/home')
})

test('the button for signing in opens its form, however early it is pressed', async () => {
  // A click that comes too early for the page does not fail every time, so three visits are made.
  for (let visit = 1; visit <= 3; visit += 1) {
    const page = await product.openPhone()
    await page.getByRole('button', { name: 'Sign In' }).click()
    await page.waitForURL('**/auth')
    await page.getByText('Forgot').waitFor()
    // Closing the context and not only the page drops its cookies and storage too.
    await page.context().close()
  }
})

test('an address that is not confirmed yet keeps nobody from signing out', async () => {
  const una = await product.addMember('Una Unconfirmed')
  // The flag is cleared before the window opens, so the member arrives signed in but unconfirmed.
  await product.pool.query('update profiles set is_verified = false where id = $1', [una.id])
  const page = await product.openPhone(una)
  await page.getByText(una.email).waitFor()
  await page.getByRole('button', { name: 'Back' }).click()
  await page.getByRole('button', { name: 'Sign Out' }).click()
  await page.getByRole('button', { name: 'Get Started' }).waitFor()
})

test('whoever signs in next sees nothing of the one before', async () => {
  const [ana, ben] = await Promise.all([
    product.addMember('Ana Before', { settings: { theme_preference: 'dark' } }),
    product.addMember('Ben After'),
  ])
  const page = await product.openPhone()
  await signIn(page, ana.email)
  await page.waitForURL('**/home')
  await page.getByRole('link', { name: 'Profile' }).click()
  await page.getByText('Ana Before').first().waitFor()
  await page.getByRole('button', { name: 'Log Out' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Log Out' }).click()
  await page.getByRole('button', { name: 'Get Started' }).waitFor()

  // In the same window, without a reload that would empty it.
  await page.getByRole('button', { name: 'Sign In' }).click()
  await page.waitForURL('**/auth')
  await page.getByLabel('Email').fill(ben.email)
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.keyboard.press('Enter')
  await page.waitForURL('**/home')
  await page.getByRole('link', { name: 'Profile' }).click()
  await page.getByText('Ben After').first().waitFor()
  expect(await page.content()).not.toMatch(/Ana Before|ana\.before/)
  // Turning the whole storage into text covers its keys as well as its values, so an id inside a
  // key is found too.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain(ana.id)
})

test('a link that cannot work keeps nobody', async () => {
  // A token as short as this gets no form at all, only the way back.
  const page = await product.openPhone(undefined, '/reset-password?token=short')
  await page.getByRole('button', { name: 'Back to Sign In' }).click()
  await page.waitForURL('**/auth?mode=signin')
  // A longer token gets the form, though it is worth nothing either. Opening the start page
  // afterwards must not lead back to the form.
  await page.goto('/reset-password?token=0123456789abcdef')
  await page.getByLabel('New password').waitFor()
  await page.goto('/')
  await page.getByRole('button', { name: 'Get Started' }).waitFor()

  forgive(page, /status of 400/)
  // Here the visit alone has the token tried, without a button, and the answer is a refusal.
  await page.goto('/verify-email?token=0123456789abcdef')
  await page.getByText('Link invalid or expired').waitFor()
})

test('a new version of a required document is asked for while somebody is signed in', async () => {
  const [ada, ben] = await Promise.all([
    product.addMember('Ada Keeper', { user: { role: 'admin' } }),
    product.addMember('Ben Reader'),
  ])
  const member = await product.openPhone(ben, '/legal/terms-of-service')
  await member.getByText('v1.0.0').waitFor()
  const staff = await product.openDesktop(ada, '/admin/legal-policies')
  expect(await seriousProblems(staff)).toEqual([])
  await staff.getByRole('button', { name: 'Edit Terms of Service' }).click()
  await staff.getByLabel('Version *').fill('2.0.0')
  await staff.getByRole('button', { name: 'Save Document' }).click()
  // Either kind of dialog may report the result. first() keeps the locator from failing when both
  // match.
  await staff.getByRole('dialog', { name: 'Success' }).or(staff.getByRole('alertdialog')).first().waitFor()

  // The member was signed in before the new version was saved and meets it on the next load.
  await member.goto('/home')
  const sheet = member.getByRole('dialog', { name: 'Legal Documents' })
  await sheet.getByText('Version 2.0.0').waitFor()
  await sheet.getByRole('checkbox').click()
  await sheet.getByRole('button', { name: 'Continue' }).click()
  await sheet.waitFor({ state: 'detached' })
  await member.reload()
  // That something stays away cannot be waited for. Without this pause the count could be 0 just
  // because the sheet had not opened yet.
  await member.waitForTimeout(1500)
  expect(await sheet.count()).toBe(0)
})

test('staff screens stay closed to members', async () => {
  // The address is opened directly, so the screen itself has to refuse; a hidden menu entry would
  // not be enough.
  const page = await product.openPhone(await product.addMember('Cleo Curious'), '/admin/legal-policies')
  await page.getByText("You don't have admin permissions").waitFor()
})
