/*
 * Follows reels and posts through moderation, from the author's upload to what other members,
 * staff and visitors get to see. The tests share one product and database, and each brings in its
 * own members and content. Where a page stays open while something changes elsewhere, the waits
 * show that it catches up without a reload. The database is read directly where the stored
 * decision matters and not just the message on the screen.
 */
import type { Page } from 'playwright-core'
import { answer, forgive, type Journeys, openProduct, PASSWORD, press, seriousProblems } from './browser'
import { film } from './film'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/**
 * Runs inside the page and is tried again until it holds; with no video there yet, it gets null
 * and goes on waiting. Not being paused is not enough, since a video can be in that state before
 * it has moved, so the time must have advanced too. Only the first video on the page is looked at.
 */
const isPlaying = (page: Page) =>
  page.waitForFunction(() => {
    const video = document.querySelector('video')
    return video && !video.paused && video.currentTime > 0
  })

test('a reel is posted, approved, watched, liked and rejected', async () => {
  const ana = await product.addMember('Ana Reyes')
  const ben = await product.addMember('Ben Okafor')
  const mo = await product.addMember('Mo Watcher', { user: { role: 'moderator' } })

  const author = await product.openPhone(ana, '/reels')
  await press(author, 'Create Your First Reel')
  const chooser = author.waitForEvent('filechooser')
  await press(author, 'Upload')
  await (await chooser).setFiles(await film(author))
  await author.getByLabel('Caption').fill('  First dance  ')
  expect(await seriousProblems(author)).toEqual([])
  await press(author, 'Post Reel')
  await author.getByText('Reel posted successfully!').waitFor()
  await press(author, 'OK')
  // Authors see and can play their own reel before it is approved, while the watcher below still
  // has an empty list.
  await author.getByText('First dance').waitFor()
  await isPlaying(author)

  const watcher = await product.openPhone(ben, '/reels')
  await watcher.getByText('No Reels Yet').waitFor()

  const staff = await product.openDesktop(mo, '/admin/reels-review')
  await staff.getByText('First dance').waitFor()
  expect(await seriousProblems(staff)).toEqual([])
  await press(staff, 'Approve: reel by Ana Reyes')
  await staff.getByText('Reel approved').waitFor()
  await press(staff, 'OK')
  await staff.getByText('No reels to review').waitFor()

  // The watcher's page has been open since before the approval and is not reloaded, so the reel
  // has to arrive by itself.
  await watcher.getByText('First dance').waitFor()
  await isPlaying(watcher)
  expect(await seriousProblems(watcher)).toEqual([])
  // Set up before the press, so that a quick response is not missed. It shows that the server
  // accepted the like, which the button's new label alone would not prove.
  const stored = watcher.waitForResponse(/reel_likes/)
  await press(watcher, 'Like, 0')
  expect((await stored).ok()).toBe(true)
  await watcher.getByRole('button', { name: 'Unlike, 1' }).waitFor()
  await press(watcher, 'Pause reel by Ana Reyes')
  await watcher.waitForFunction(() => document.querySelector('video')?.paused)

  // Brings approved reels into the list, where they can still be rejected. The 1 in the name
  // checks the count as well.
  await staff.getByRole('checkbox', { name: 'Approved: 1' }).click()
  await press(staff, 'Reject: reel by Ana Reyes')
  await staff.getByText('Reel rejected successfully').waitFor()
  await watcher.getByText('No Reels Yet').waitFor()
  // No reason was typed, so the stored one is the default text. The row also keeps who decided,
  // here the moderator.
  const { rows } = await product.pool.query(
    'select moderation_status, moderation_reason, moderated_by from reels',
  )
  expect(rows).toEqual([
    { moderation_status: 'rejected', moderation_reason: 'Rejected by admin', moderated_by: mo.id },
  ])
})

test('staff send a post back with a reason, which stays when it is approved later', async () => {
  const dario = await product.addMember('Dario Conti')
  const mo = await product.addMember('Mo Watcher', { user: { role: 'moderator' } })
  await product.service.from('posts').insert({ user_id: dario.id, content: 'Look at this' })
  // Reads the table without a filter, so it relies on this test's post being the only one.
  const decided = async () =>
    (await product.pool.query('select moderation_status as status, moderation_reason as reason from posts'))
      .rows[0]

  const page = await product.openPhone(mo, '/admin/posts-review')
  await page.getByLabel('Rejection reason for Dario Conti').fill('Too dark')
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Resubmit: post by Dario Conti')
  await page.getByText('Post marked for resubmission').waitFor()
  await press(page, 'OK')
  expect(await decided()).toEqual({ status: 'resubmit', reason: 'Too dark' })

  await page.getByRole('checkbox', { name: 'Resubmit: 1' }).click()
  await page.getByText('Too dark').waitFor()

  // What the author has changed meanwhile is not approved unseen.
  await product.pool.query(`update posts set content = 'Look at that', updated_at = now()`)
  forgive(page, /has changed since/)
  await press(page, 'Approve: post by Dario Conti')
  await answer(page, 'Error')
  // The refused approval must leave the status as it was. The page then shows the new text, and
  // only the second press, made with that text in view, goes through.
  expect(await decided()).toMatchObject({ status: 'resubmit' })
  await page.getByText('Look at that').waitFor()
  await press(page, 'Approve: post by Dario Conti')
  await page.getByText('Post approved').waitFor()
  expect(await decided()).toEqual({ status: 'approved', reason: 'Too dark' })
})

test('a shared reel opens for a visitor, who is asked in before they act', async () => {
  const cleo = await product.addMember('Cleo Tan')
  // Put in directly and not yet approved, which is why the page first says that it is not found.
  // The address leads to an icon and not to a film; that is enough here, as this test does not
  // check playing.
  const { data: reel } = await product.service
    .from('reels')
    .insert({ user_id: cleo.id, video_url: `${product.url}/favicon.ico`, caption: 'Our first year' })
    .select('id')
    .single()
  const page = await product.openDesktop(undefined, `/reel/${reel?.id}`)
  await page.getByText('Reel not found').waitFor()

  await product.service
    .from('reels')
    .update({ moderation_status: 'approved' })
    .eq('id', reel?.id ?? '')
  // Tried again by itself.
  await page.getByText('Our first year').waitFor()
  await page.getByText('Cleo Tan').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Like, 0')
  await press(page, 'Log in')
  await page.getByLabel('Email').fill(cleo.email)
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.keyboard.press('Enter')
  // Signed in, they are back where they came from.
  await press(page, 'Like, 0')
  // The like before it still read "Like, 0" after signing in, so the visitor's first press had not
  // been counted. Taking the like back shows that the button works both ways.
  await press(page, 'Unlike, 1')
  await press(page, 'Comments, 0')
  await page.waitForURL('**/reels')
  await page.getByText('Our first year').waitFor()
})
