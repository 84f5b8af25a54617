import { type Journeys, openProduct, PASSWORD, seriousProblems, signIn, signUp } from './browser'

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
  await page.getByText('mia@example.com').waitFor()

  const { link } = await product.mailTo(mia.email, /Confirm/)
  const mailed = await page.context().newPage()
  await mailed.goto(link)
  await mailed.waitForURL('**/onboarding')

  // The window that was left waiting goes on by itself.
  await page.waitForURL('**/onboarding')
  for (let step = 1; step < 4; step += 1) await page.getByRole('button', { name: 'Next' }).click()
  await page.getByLabel('Your location').fill('  Lagos, Nigeria ')
  await page.getByRole('button', { name: 'Skip' }).click()
  expect(await page.getByRole('button', { name: 'Get Started' }).isDisabled()).toBe(true)
  await page.getByRole('checkbox', { name: 'I understand and consent' }).click()
  await page.getByRole('button', { name: 'Get Started' }).click()
  await page.waitForURL('**/home')

  const { data: member } = await product.service
    .from('users')
    .select('id, phone_number, user_legal_acceptances!user_legal_acceptances_user_id_fkey(context)')
    .eq('email', mia.email)
    .single()
    .throwOnError()
  expect(member.phone_number).toBe('+15550102222')
  expect(member.user_legal_acceptances).toEqual([{ context: 'signup' }, { context: 'signup' }])
  const { data: welcome } = await product.service
    .from('user_onboarding_data')
    .select('location_provided')
    .eq('user_id', member.id)
    .single()
    .throwOnError()
  expect(welcome.location_provided).toBe('Lagos, Nigeria')
})
