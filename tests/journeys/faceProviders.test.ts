/*
 * Walks an admin through the whole life of a face-matching provider: adding it, putting it in use
 * and deleting it while it is in use. The screen is checked at each step, and the database once,
 * to see what was stored and what is active. A moderator then opens the same address and is turned
 * away.
 */
import { answer, type Journeys, openProduct, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

test('an admin adds a face-matching provider, puts it in use and takes it away; a moderator sees none', async () => {
  const admin = await product.addMember('Ada Keeper', { user: { role: 'admin' } })
  const page = await product.openPhone(admin, '/admin/face-matching')

  await page.getByText('Tethervow face matching').waitFor()
  await press(page, 'Regenerate Embeddings')
  await answer(page, 'Regenerate Face Embeddings', 'Regenerate', 'This may take several minutes')
  // Nobody has uploaded a photo to this database, so the run succeeds with nothing to do.
  await answer(page, 'Regeneration Complete', 'OK', 'Success: 0')

  await press(page, 'Add Provider')
  await page.getByLabel('Provider Name *').fill('Azure')
  await page.getByRole('radio', { name: 'Azure Face API' }).click()
  await page.getByLabel('Azure Endpoint *').fill('https://azure.example')
  // Saved without the key on purpose. The form must refuse and stay open with its entries, as only
  // the key is added afterwards.
  await press(page, 'Save')
  await answer(page, 'Error', 'OK', 'Please enter Azure Endpoint and Subscription Key')
  await page.getByLabel('Azure Subscription Key *').fill('secret')
  await page.getByLabel('Similarity Threshold').fill('')
  // Typed key by key, so the field passes through unfinished values such as "0." and must not drop
  // the point. The list then shows 0.85 as 85%.
  await page.getByLabel('Similarity Threshold').pressSequentially('0.85')
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Save')
  await answer(page, 'Success', 'OK', 'Provider created successfully')
  await page.getByText('85%').waitFor()

  await press(page, 'Activate: Azure')
  await answer(page, 'Success', 'OK', 'Provider activated successfully')
  // The built-in provider offers "Activate" again, which shows that it went out of use when Azure
  // came in.
  await page.getByRole('button', { name: 'Activate: Tethervow face matching' }).waitFor()
  const { rows } = await product.pool.query(
    'select name, azure_subscription_key from face_matching_providers where is_active',
  )
  // The query asks for all active rows, so this also proves that there is exactly one.
  expect(rows).toEqual([{ name: 'Azure', azure_subscription_key: 'secret' }])

  await press(page, 'Delete: Azure')
  await answer(page, 'Delete Provider', 'Delete', 'Are you sure')
  await answer(page, 'Success', 'OK', 'Provider deleted successfully')
  // Nothing is in use now.
  await page.getByRole('button', { name: 'Regenerate Embeddings' }).waitFor({ state: 'detached' })

  const moderator = await product.addMember('Mo Watcher', { user: { role: 'moderator' } })
  const refused = await product.openPhone(moderator, '/admin/face-matching')
  await refused.getByText('Only Admins can manage face matching providers').waitFor()
})
