/*
 * Walks one member through a series of pages for each combination of colour preference and visual
 * theme, and expects no serious problems on any of them. Rows in the database are switched along
 * the way to reach pages meant for unverified or newly joined members, then switched back before
 * the walk goes on. It ends with logging out, since the public pages are checked too.
 */
import { type Journeys, openProduct, type Person, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

describe('every theme can be read by everybody', () => {
  // Two preferences times three themes give six cases, each with a member of its own.
  const looks = ['light', 'dark'].flatMap(theme_preference =>
    ['default', 'colorful', 'minimal'].map(visual_theme => ({ theme_preference, visual_theme })),
  )
  test.each(looks)('$theme_preference, $visual_theme', async settings => {
    const name = `${settings.theme_preference} ${settings.visual_theme}`
    const person: Person = await product.addMember(name, { settings, user: { role: 'admin' } })
    const page = await product.openPhone(person, '/admin/legal-policies')
    const look = async (address: string, text: string) => {
      await page.goto(address)
      await page.getByText(text).first().waitFor()
      // The address is put into both lists so that a failure names the page it happened on, next
      // to the problems found.
      expect([address, ...(await seriousProblems(page))]).toEqual([address])
    }
    await look('/home', 'Welcome back')
    await look('/admin/legal-policies', 'Display Locations:')
    await look('/legal/privacy-policy', 'Document Content')
    await product.pool.query('update profiles set is_verified = false where id = $1', [person.id])
    await look('/verify-email', 'What to do next:')
    await product.pool.query('update profiles set is_verified = true where id = $1', [person.id])
    await product.pool.query(
      'update user_onboarding_data set has_completed_onboarding = false where user_id = $1',
      [person.id],
    )
    await look('/onboarding', 'Welcome to Tethervow')
    await product.pool.query(
      'update user_onboarding_data set has_completed_onboarding = true where user_id = $1',
      [person.id],
    )

    // The next visitor on this device still sees the member's colours.
    await page.goto('/profile')
    // The first press only opens the confirmation. The second is looked up inside the alertdialog,
    // because both buttons have the same name.
    await page.getByRole('button', { name: 'Log Out' }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Log Out' }).click()
    await page.getByText('How It Works').waitFor()
    expect(await seriousProblems(page)).toEqual([])
    await page.getByRole('button', { name: 'Get Started' }).click()
    await page.getByLabel('Full Name').waitFor()
    expect(await seriousProblems(page)).toEqual([])
  })
})
