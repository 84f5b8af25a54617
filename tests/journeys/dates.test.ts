/*
 * Follows one date from the request through a change to its acceptance, then a suspension, with a
 * window for each person involved. Profiles and likes are written straight to the database, and
 * the rest happens on screen. Her window and his stay open side by side, so the test also covers
 * what one shows after the other has acted: his goes stale on purpose, hers has to catch up
 * without a reload. The steps build on each other and can't be reordered.
 */
import type { Page } from 'playwright-core'
import { answer, forgive, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/**
 * Calls the database function as the liker. `set_config` stands in `from`, so the claims are in
 * place before the function runs. Its last argument, `true`, limits them to the transaction, here
 * this one statement, so the pooled connection doesn't keep the identity.
 */
const like = (liker: Person, liked: Person) =>
  product.pool.query(
    `select public.like_dating_profile($2) from set_config('request.jwt.claims', json_build_object('sub', $1::text)::text, true)`,
    [liker.id, liked.id],
  )

/** Opens the newest notice with this text from the list of notifications. */
const follow = async (page: Page, notice: string) => {
  await page.goto('/notifications')
  await page.getByText(notice).first().click()
  await page.waitForURL('**/dating/date-requests')
}

const closeGreeting = (page: Page) =>
  page.getByRole('dialog', { name: "It's a match" }).getByRole('button', { name: 'Close' }).click()

/**
 * Keeps June 10 in the future on whatever day the test runs: a run in 2030 plans for 2031-06-10.
 */
const nextYear = new Date().getFullYear() + 1

test('two matched members plan a date, change it and accept it; an admin suspends one, whom discovery then leaves out', async () => {
  const [ana, ben, cleo, ada] = await Promise.all([
    product.addMember('Ana Reyes'),
    product.addMember('Ben Okafor'),
    product.addMember('Cleo Marsh'),
    product.addMember('Ada Keeper', { user: { role: 'admin' } }),
  ])
  // The ages decide what Cleo sees at the end. Her range starts at 32, so Ben at 35 is shown to
  // her and Ana at 30 is not. Once Ben is suspended, nobody is left.
  await product.service
    .from('dating_profiles')
    .insert([
      { user_id: ana.id, age: 30 },
      { user_id: ben.id, age: 35 },
      { user_id: cleo.id, age: 33, age_range_min: 32 },
    ])
    .throwOnError()
  await like(ana, ben)
  // The second like completes the match before either window opens, so both of them start with the
  // greeting, which has to be closed first.
  await like(ben, ana)

  const hers = await product.openPhone(ana, '/dating/matches')
  await closeGreeting(hers)
  await press(hers, 'Plan a date with Ben Okafor')
  await hers.getByLabel('Date Title *').fill('Dinner by the harbour')
  await hers.getByLabel('Location *').fill('Pier 4')
  await hers.getByLabel('Date', { exact: true }).fill(`${nextYear}-06-10`)
  await hers.getByLabel('Time', { exact: true }).fill('18:30')
  await press(hers, 'Picnic')
  // Not added, and still meant.
  await hers.getByLabel('Suggested Activities (optional)').fill('Dancing')
  await hers.getByRole('checkbox', { name: 'Smart Casual' }).click()
  await hers.getByRole('radio', { name: "I'll Pay" }).click()
  expect(await seriousProblems(hers)).toEqual([])
  await press(hers, 'Send Date Request')
  await answer(hers, 'Success', 'OK', 'Date request sent!')

  const his = await product.openDesktop(ben)
  await closeGreeting(his)
  await follow(his, 'Ana Reyes sent you a date request!')
  // The time was entered as 18:30 and is read here in the 12-hour form of the browser's en-US
  // locale.
  await his.getByText(/June 10, \d+ at 6:30 PM/).waitFor()
  for (const activity of ['Picnic', 'Dancing']) await his.getByText(activity, { exact: true }).waitFor()
  expect(await seriousProblems(his)).toEqual([])

  await hers.goto('/dating/date-requests')
  await hers.getByRole('radio', { name: 'Sent (1)' }).click()
  await press(hers, 'Edit: Dinner by the harbour')
  await hers.getByLabel('Location *').fill('Pier 7')
  // A second click takes back the choice made when the request was written.
  await hers.getByRole('checkbox', { name: 'Smart Casual' }).click()
  await press(hers, 'Save Changes')
  await answer(hers, 'Success', 'OK', 'Date request updated!')
  await hers.getByText('Pier 7').waitFor()
  // Reliable only after "Pier 7" has appeared, because `count()` reads the list as it is at that
  // moment.
  expect(await hers.getByText('Smart Casual').count()).toBe(0)
  expect(await seriousProblems(hers)).toEqual([])

  // He still reads the old place, and agrees to the new one only once he has seen it.
  forgive(his, /400/)
  // His window still holds the request with Pier 4. The server refuses it with status 400, which
  // the browser logs as an error.
  await press(his, 'Accept: Dinner by the harbour')
  await answer(his, 'Accept Date Request', 'Accept')
  await answer(his, 'Error', 'OK', 'This date request has changed. Please look at it again.')
  // The test doesn't reload his window: the refusal itself must bring the new place.
  await his.getByText('Pier 7').waitFor()
  await press(his, 'Accept: Dinner by the harbour')
  await answer(his, 'Accept Date Request', 'Accept')
  await answer(his, 'Success', 'OK', 'Date request accepted')
  // Her list, still open, follows by itself.
  await hers.getByText('Accepted', { exact: true }).waitFor()

  const theirs = await product.openPhone(cleo, '/dating')
  // Ben has to be seen here first, or his absence at the end would prove nothing about the
  // suspension.
  await theirs.getByRole('button', { name: "Open Ben Okafor's profile" }).waitFor()
  const staff = await product.openDesktop(ada, '/admin/dating')
  await press(staff, 'Suspend: Ben Okafor')
  await staff.getByLabel('Reason (optional):').fill('Asked for money')
  expect(await seriousProblems(staff)).toEqual([])
  // `press` matches the whole name, so this is the button that confirms and not "Suspend: Ben
  // Okafor" in the list.
  await press(staff, 'Suspend')
  await answer(staff, 'Success', 'OK', 'Profile suspended')
  await staff.getByRole('button', { name: 'Unsuspend: Ben Okafor' }).waitFor()
  await theirs.reload()
  await theirs.getByText("You're All Caught Up!").waitFor()
})
