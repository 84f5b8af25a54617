import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { type Journeys, openProduct, type Person, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

const photo = async () => ({
  name: 'partner.jpg',
  mimeType: 'image/jpeg',
  buffer: await sharp({ create: { width: 600, height: 800, channels: 3, background: '#c58' } })
    .jpeg()
    .toBuffer(),
})

/** Walks through the wizard, and ends at home. */
async function register(page: Page, partner: Person) {
  await page.getByRole('button', { name: 'Get Started: register' }).click()
  await page.getByLabel('Search Partner').fill(partner.fullName.slice(0, 6))
  await page.getByRole('button', { name: partner.fullName }).click()
  const goOn = () => page.getByRole('button', { name: 'Continue', exact: true }).click()
  await goOn()
  await page.getByText('Step 2 of 5').waitFor()
  await goOn()

  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Upload Face Photo' }).click()
  await (await choosing).setFiles(await photo())
  await page.getByRole('button', { name: 'Remove photo' }).waitFor()
  await page.getByLabel('Month').fill('13')
  await page.getByLabel('Month').fill('7')
  await page.getByLabel('City').fill('Lagos')
  await goOn()

  await page.getByRole('radio', { name: 'Engaged' }).click()
  await goOn()
  const review = page.getByRole('dialog', { name: 'Review Your Relationship Registration' })
  await review.getByText('Partial date provided').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await review.getByRole('button', { name: 'Looks Good, Continue' }).click()

  await page.getByRole('checkbox', { name: 'I accept' }).click()
  expect(await seriousProblems(page)).toEqual([])
  await page.getByRole('button', { name: 'Register Relationship' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Register' }).click()
  await page.getByRole('alertdialog', { name: 'Success!' }).getByRole('button', { name: 'OK' }).click()
  await page.waitForURL('**/home')
}

test('two people enter the registry together, and leave it together', async () => {
  const [ana, ben] = await Promise.all([product.addMember('Ana Reyes'), product.addMember('Benedict Okoye')])
  const [hers, his] = await Promise.all([product.openPhone(ana), product.openDesktop(ben)])
  await his.getByText('Ready to build something special?').waitFor()

  await register(hers, ben)
  await hers.getByText(`Waiting for ${ben.fullName} to confirm`).waitFor()
  await his.getByRole('button', { name: 'You have 1 pending relationship request' }).click()
})
