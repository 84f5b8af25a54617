/*
 * Walks through the life of a professional in real browser pages: applying, being rejected and
 * approved, being booked, and being reviewed. The tests share one running product and its
 * database, so rows left by one are still there for the next. The first test earns its approved
 * profile through the screens, while the later two insert one directly. Several people's pages
 * stay open side by side, and many waits check that what one person does shows up on another's
 * page. The order of steps therefore matters: a page has to be open before the change that it is
 * meant to receive.
 */
import type { Page } from 'playwright-core'
import { answer, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())
// Three minutes for a test, because the first one leads three people through a long chain of
// steps, one after another.
jest.setTimeout(180_000)

/**
 * Puts in a profile that is approved already, without the application. The role's id is looked up
 * by name inside the insert: if there were no 'Counselor' role, the select would give no row,
 * nothing would be inserted, and reading rows[0].id would throw. The id returned is that of the
 * profile, not of the user, and it is what a review refers to.
 */
const addProfessional = async (who: Person) => {
  const { rows } = await product.pool.query(
    `insert into professional_profiles (user_id, role_id, full_name, approval_status)
     select $1, id, $2, 'approved' from professional_roles where name = 'Counselor' returning id`,
    [who.id, who.fullName],
  )
  return rows[0].id as string
}

/** Opens the notice from the list of notifications. */
const follow = async (page: Page, notice: string | RegExp) => {
  // Loads the list afresh, so a notice that came in a moment ago is there. Several notices can
  // match, as when the client has booked twice, and Playwright refuses to click a locator with
  // more than one match; hence first().
  await page.goto('/notifications')
  await page.getByText(notice).first().click()
}

/**
 * Expects the page to be on the role choice already. The first test runs it twice, as a new
 * applicant and again after the rejection, so it has to work from both starting points.
 */
const apply = async (page: Page) => {
  await page.getByRole('radio', { name: /Counselor/ }).click()
  await press(page, 'Continue')
  await press(page, 'Continue')
  await page.getByLabel('Professional Bio *').fill('Ten years with couples.')
  await press(page, 'Continue')
  // The wait starts before the click and is awaited only afterwards. Started after the click, it
  // could miss the event and hang until it timed out.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: /^Upload Credential Document/ }).click()
  await (await chooser).setFiles({
    name: 'licence.pdf',
    mimeType: 'application/pdf',
    buffer: Buffer.from('%PDF-1.4'),
  })
  await answer(page, 'Success', 'OK', 'Document uploaded successfully')
  // The document has to be listed before the page is checked and the application sent.
  await page.getByText('PDF Document').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Submit Application')
  await answer(page, 'Success', 'OK', 'Application submitted successfully')
}

/**
 * Needs an approved Counselor whose name matches Paula Pro, and only one of them, since a radio
 * locator with two matches would throw.
 */
const book = async (page: Page, day: string, location: string, address?: string) => {
  await page.goto('/bookings')
  await press(page, 'Book')
  await page.getByRole('radio', { name: 'Counselor' }).click()
  await page.getByRole('radio', { name: /Paula Pro/ }).click()
  await page.getByLabel('Date', { exact: true }).fill(day)
  // The hour is the same for each booking and is read in the page's own time zone, which the time
  // zone test builds on.
  await page.getByLabel('Time', { exact: true }).fill('15:00')
  await page.getByRole('radio', { name: location }).click()
  if (address) await page.getByLabel('Address').fill(address)
  await press(page, 'Create Booking')
  await answer(page, 'Booking Created', 'OK', 'Your booking with Paula Pro has been created.')
}

/**
 * Keeps the booked days in the future whenever the tests run: in 2030 the first booking would be
 * for 2031-06-10.
 */
const nextYear = new Date().getFullYear() + 1

test('a member becomes a professional, and is booked, moved and cancelled with both sides knowing', async () => {
  const [paula, carl, mo] = await Promise.all([
    product.addMember('Paula Pro'),
    product.addMember('Carl Client'),
    product.addMember('Mo Keeper', { user: { role: 'moderator' } }),
  ])

  const pro = await product.openPhone(paula, '/profile')
  await pro.getByRole('button', { name: 'Become a Professional' }).click()
  await apply(pro)

  const staff = await product.openDesktop(mo, '/admin/professional-profiles')
  // A function, because the same button is pressed again after the reload. Its name includes
  // "pending", so the second press also proves that the new application has put the rejected
  // profile back in the queue.
  const openApplication = () => staff.getByRole('button', { name: 'Paula Pro, Counselor, pending' }).click()
  await openApplication()
  const document = await staff.getByRole('link', { name: 'Open PDF Document' }).getAttribute('href')
  // The file is fetched from the test process, without the staff page's session, so the link must
  // work by itself and give back exactly the text that was uploaded.
  expect(await (await fetch(document ?? '')).text()).toBe('%PDF-1.4')
  expect(await seriousProblems(staff)).toEqual([])
  await press(staff, 'Reject')
  await staff.getByRole('alertdialog').getByRole('textbox').fill('The licence has expired')
  await answer(staff, 'Reject Application', 'Reject')
  await answer(staff, 'Success', 'OK', 'Application rejected')

  // The reason typed by staff is part of the notice, and clicking the notice leads back to the
  // application form.
  await follow(pro, /The licence has expired/)
  await pro.waitForURL('**/settings/become-professional')
  await apply(pro)
  // While the second application is pending, the profile still offers the application. This page
  // is then left open, so that the approval can be seen to change its menu.
  await pro.goto('/profile')
  await pro.getByRole('button', { name: 'Become a Professional' }).waitFor()
  await staff.reload()
  await openApplication()
  await press(staff, 'Approve')
  await answer(staff, 'Approve Application', 'Approve', 'Approve Paula Pro for Counselor?')
  await answer(staff, 'Success')
  // The menu follows by itself.
  await pro.getByRole('button', { name: 'My Reviews' }).waitFor()

  const client = await product.openPhone(carl)
  // The two bookings differ in day and place, so that later steps can tell them apart by "Jun 10"
  // and "Jun 12" in the button names and by the address.
  await book(client, `${nextYear}-06-10`, 'Video Call')
  await book(client, `${nextYear}-06-12`, 'In-Person', '12 Baker Street')
  await client.getByText('In-Person • 12 Baker Street').waitFor()
  expect(await seriousProblems(client)).toEqual([])

  await follow(pro, /Carl Client has booked a session with you/)
  await pro.waitForURL('**/professional/bookings?*')
  await press(pro, /^Confirm: .* Jun 10/)
  await answer(pro, 'Success', 'OK', 'Booking confirmed')
  // Complete appears once the booking is confirmed. Waiting for it makes sure that the list has
  // caught up before Reschedule is pressed.
  await pro.getByRole('button', { name: /^Complete: .* Jun 10/ }).waitFor()
  await pro.getByRole('button', { name: /^Reschedule: .* Jun 10/ }).click()
  await pro.getByLabel('Time', { exact: true }).fill('17:30')
  await pro.getByText('Reason (Optional)').waitFor()
  await pro.getByLabel('Reason (Optional)').fill('A training day')
  expect(await seriousProblems(pro)).toEqual([])
  await press(pro, 'Reschedule Booking')
  await answer(pro, 'Success', 'OK', 'Booking rescheduled successfully')
  // The pattern leaves the year open, as it depends on the day of the run. The 17:30 typed above
  // is shown as 5:30 PM.
  await pro.getByText(/Jun 10, \d+, 5:30 PM/).waitFor()

  await follow(client, /Paula Pro has moved your booking to another time: A training day/)
  await client.waitForURL('**/bookings?*')
  await client.getByText(/Jun 10, \d+, 5:30 PM/).waitFor()
  // The second press does nothing, and brings up no error.
  await client.getByRole('button', { name: /^Cancel: .* Jun 12/ }).dblclick()
  // The cancelled booking leaves the list that is shown by default; it is found again further down
  // under "All".
  await client.getByText('In-Person • 12 Baker Street').waitFor({ state: 'detached' })
  // The professional is looking at the list.
  await pro.getByText('In-Person • 12 Baker Street').waitFor({ state: 'detached' })

  // The notice shows the booking that it speaks of, cancelled as it is.
  await follow(pro, /Carl Client has cancelled their booking with you/)
  await pro.waitForURL('**/professional/bookings?*')
  // By default getByText ignores case and matches parts of a text, so a sentence with "has
  // cancelled" would do as well. With exact, only the status itself counts.
  await pro.getByText('Cancelled', { exact: true }).waitFor()
  await press(pro, /^Complete: .* Jun 10/)
  await answer(pro, 'Complete Booking', 'Complete')
  await answer(pro, 'Success', 'OK', 'Booking marked as completed')
  await pro.getByText('Completed', { exact: true }).waitFor()

  await follow(client, /Paula Pro has marked your booking as completed/)
  await client.getByText('Completed', { exact: true }).waitFor()
  // The completed booking was opened from its notice. "All" widens the list, and the cancelled one
  // is then there too.
  await client.getByRole('radio', { name: 'All' }).click()
  await client.getByText('Cancelled', { exact: true }).waitFor()

  // The chat was deleted since: the two get another one.
  await product.pool.query('delete from conversations')
  // The page is loaded again so that it no longer goes by the chat it knew before the delete.
  await client.reload()
  await press(client, /^Message: .* Jun 10/)
  await client.waitForURL('**/messages/*')
  await client.getByText('This is the beginning of your conversation with Paula Pro.').waitFor()
})

test('both see the right hour, across time zones and the change to summer time', async () => {
  const [paula, carl] = await Promise.all([product.addMember('Paula Pro'), product.addMember('Carl Client')])
  // The first test has left an approved Paula Pro behind. With two of them, the radio in book
  // would match twice and the click would fail.
  await product.pool.query('delete from professional_profiles')
  await addProfessional(paula)
  // Changes the time zone of this one page through the DevTools protocol, which Playwright offers
  // for Chromium only. Both callers load a page after it, so the dates are worked out in the new
  // zone from the start.
  const liveIn = async (page: Page, timezoneId: string) => {
    const session = await page.context().newCDPSession(page)
    await session.send('Emulation.setTimezoneOverride', { timezoneId })
  }
  const client = await product.openPhone(carl)
  await liveIn(client, 'America/New_York')
  // New York has summer time by then, London not yet.
  await book(client, `${nextYear}-03-20`, 'Phone Call')
  await client.getByText(/Mar 20, \d+, 3:00 PM/).waitFor()
  const pro = await product.openDesktop(paula)
  await liveIn(pro, 'Europe/London')
  await pro.goto('/professional/bookings')
  // New York is four hours behind UTC on 20 March and London is level with it, so 15:00 there is
  // 19:00 here. In winter or in full summer the gap would be five hours, and a fixed offset would
  // show 8:00 PM.
  await pro.getByText(/Mar 20, \d+, 7:00 PM/).waitFor()
})

test('reviews reach the professional through staff, anonymous ones without a name', async () => {
  const [paula, carl, mo] = await Promise.all([
    product.addMember('Paula Pro'),
    product.addMember('Carl Client'),
    product.addMember('Mo Keeper', { user: { role: 'moderator' } }),
  ])
  const profile = await addProfessional(paula)
  // No status is given, so the review starts out unapproved, which the empty list below confirms.
  // The row does hold Carl's id, so his name has to be kept back when the review is shown.
  await product.pool.query(
    `insert into professional_reviews (professional_id, user_id, rating, review_text, is_anonymous)
     values ($1, $2, 4, 'Helped me a lot', true)`,
    [profile, carl.id],
  )
  const pro = await product.openPhone(paula, '/professional/reviews')
  await pro.getByText('No reviews yet').waitFor()

  const staff = await product.openPhone(mo, '/admin/professional-reviews')
  await staff.getByText('Helped me a lot').waitFor()
  expect(await seriousProblems(staff)).toEqual([])
  await press(staff, 'Approve: review of Paula Pro')
  // Looked up inside the dialog, because the button on the page behind it also starts with
  // "Approve".
  await staff.getByRole('dialog').getByRole('button', { name: 'Approve', exact: true }).click()
  await answer(staff, 'Success', 'OK', 'Review approved successfully')
  await staff.getByText('APPROVED', { exact: true }).waitFor()

  await pro.reload()
  await pro.getByText('Helped me a lot').waitFor()
  await pro.getByText('4.0').waitFor()
  await pro.getByText('Anonymous').waitFor()
  // Matches any text with "Carl" in it. A count does not wait, so it must come after the waits
  // that prove the review is on the page; on a page still loading it would be 0 for the wrong
  // reason.
  expect(await pro.getByText('Carl').count()).toBe(0)

  // Figures, roles and rules are for admins.
  for (const path of ['professional-analytics', 'professional-roles', 'escalation-rules']) {
    await staff.goto(`/admin/${path}`)
    await staff.getByText('Access Denied').waitFor()
  }
  // The professional is an ordinary member, so even the list of profiles, which the moderator may
  // open, is closed to them.
  await pro.goto('/admin/professional-profiles')
  await pro.getByText('Access Denied').waitFor()
})
