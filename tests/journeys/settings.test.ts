/*
 * Drives the settings screens in browser pages and checks that what a member does there lasts.
 * Both tests share one product, opened before them and closed after, and each adds a member of its
 * own. The first changes profile and preferences, then reloads to see them kept. The second holds
 * two sessions of one account, ends one from the other, and at last looks in the database for the
 * deleted user.
 */
import {
  answer,
  forgive,
  type Journeys,
  openProduct,
  PASSWORD,
  press,
  seriousProblems,
  signIn,
} from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

test('a member settles in, and what they chose is still there after a reload', async () => {
  const ana = await product.addMember('Ana Reyes')
  const page = await product.openPhone(ana)
  await press(page, 'Settings')
  expect(await seriousProblems(page)).toEqual([])

  await press(page, 'Edit Profile')
  await page.getByLabel('Full Name').fill('Ana Reyes Silva')
  // February 30 has the shape YYYY-MM-DD but is no real day, so a check of the pattern alone would
  // let it through. The 28th is accepted below.
  await page.getByLabel('Date of Birth').fill('1991-02-30')
  await press(page, 'Save Changes')
  await page.getByText('Please enter a date as YYYY-MM-DD').waitFor()
  await page.getByLabel('Date of Birth').fill('1991-02-28')
  await press(page, 'Save Changes')
  await answer(page, 'Success')

  await page.getByRole('switch', { name: 'Cheating Alerts' }).click()
  await page.getByRole('switch', { name: 'Dark Mode' }).click()
  await page.getByRole('button', { name: 'Theme' }).click()
  await page.getByRole('radio', { name: 'Colorful' }).click()
  await page.getByRole('button', { name: 'Language' }).click()
  await page.getByRole('radio', { name: 'French' }).click()
  // The French heading shows that the language has taken effect before the reload, so the labels
  // after it are looked up in French.
  await page.getByRole('heading', { name: 'Paramètres' }).first().waitFor()

  await page.reload()
  await page.getByRole('switch', { name: 'Mode Sombre', checked: true }).waitFor()
  await page.getByRole('switch', { name: 'Alertes de Tromperie', checked: false }).waitFor()
  await page.getByRole('button', { name: 'Thème Coloré' }).waitFor()
  await page.getByText('Ana Reyes Silva').waitFor()
  await page.getByText('February 28, 1991').waitFor()
  expect(await seriousProblems(page)).toEqual([])
})

test('a member signs another device out, sets a new password, and leaves for good', async () => {
  const ben = await product.addMember('Ben Okafor')
  const [phone, laptop] = await Promise.all([product.openPhone(ben, '/settings'), product.openDesktop(ben)])
  await laptop.getByText('Welcome back').waitFor()
  // What a session that has been ended already is told.
  forgive(phone, /403.*\/logout/)
  forgive(laptop, /40[13]/, /session has ended/)

  await phone.getByRole('button', { name: 'Active Sessions' }).click()
  await phone.getByText('Active Sessions (2)').waitFor()
  expect(await seriousProblems(phone)).toEqual([])
  await phone.getByRole('button', { name: /^End Session/ }).click()
  await answer(phone, 'End Session', 'End Session')
  await answer(phone, 'Success')
  await phone.getByText('Active Sessions (1)').waitFor()
  await laptop.getByRole('navigation').getByText('Search').click()
  // Opening the screen may have led to the sign-in already.
  const field = laptop.getByLabel('Search by name or phone number')
  // The field may be gone already, so a failed fill is ignored after three seconds. The sign-in
  // address awaited next decides the outcome.
  await field.fill('Somebody', { timeout: 3000 }).catch(() => {})
  await laptop.waitForURL('**/auth?mode=signin')
  await laptop.getByLabel('Password', { exact: true }).waitFor()
  // count() does not wait, so it is asked once the password field is there.
  expect(await laptop.getByRole('alertdialog').count()).toBe(0)

  await phone.goBack()
  await press(phone, 'Change Password')
  await phone.getByLabel('New Password', { exact: true }).fill(`${PASSWORD}!`)
  await phone.getByLabel('Confirm New Password').fill(`${PASSWORD}!`)
  await phone.keyboard.press('Enter')
  await answer(phone, 'Success')
  // Signing in on the other device shows that the new password holds for the account, not just for
  // the phone's session.
  await signIn(laptop, ben.email, `${PASSWORD}!`)
  await laptop.getByText('Welcome back').waitFor()

  await press(phone, 'Delete Account')
  await answer(phone, 'Delete Account', 'Delete My Account')
  await answer(phone, 'Final Confirmation', 'Yes, Delete Forever')
  await answer(phone, 'Account Deleted')
  await phone.waitForURL('**/auth')
  const { data } = await product.service.from('users').select('id').eq('id', ben.id)
  expect(data).toEqual([])
})
