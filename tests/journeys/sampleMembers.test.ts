/*
 * Adds the sample members from the admin's page, adds them again to show that nobody is doubled,
 * then deletes them and looks in the database for leftovers.
 */
import { answer, becomes, type Journeys, openProduct, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

test('an admin adds the sample members twice, finds each once, and deletes them', async () => {
  const page = await product.openPhone(
    await product.addMember('Ada Keeper', { user: { role: 'admin' } }),
    '/admin/users',
  )
  // The list must show 15 after either run, though the second adds none.
  const add = async (text: string) => {
    await press(page, 'Add All')
    await answer(page, 'Create Sample Dating Profiles', 'Create', '15 sample users')
    await answer(page, 'Success', 'OK', text)
    await page.getByText('Sample Dating Profiles (15)').waitFor()
  }
  await page.getByText('Sample Dating Profiles (0)').waitFor()
  await add('Sample members added: 15.')
  await add('Sample members added: 0. There already: 15.')
  await page.getByLabel('Search users').fill('Thabo Ndl')
  await page.getByText('Bongani Mpofu').waitFor({ state: 'detached' })
  // Counted only once a name that does not match has gone, so the filter is known to have been
  // applied.
  await becomes(() => page.getByText('Thabo Ndlovu', { exact: true }).count(), 1)
  expect(await seriousProblems(page)).toEqual([])

  await press(page, 'Delete All')
  await answer(page, 'Delete All Sample Dating Profiles', 'Delete All', '15 sample dating profiles')
  await answer(page, 'Success', 'OK', 'Sample members deleted: 15.')
  // The search for "Thabo Ndl" is still on, so the admin's own row is not listed either.
  await page.getByText('No users found').waitFor()
  // Cast to int because node-postgres returns a plain count, a bigint, as a string, which would
  // not equal 0.
  const { rows } = await product.pool.query(
    `select count(*)::int from auth.users where email like '%@samples.example.com'`,
  )
  expect(rows).toEqual([{ count: 0 }])
})
