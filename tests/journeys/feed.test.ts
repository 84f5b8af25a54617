/*
 * Plays the life of posts in the feed: written, uploaded, approved, liked, discussed, edited and
 * rejected, and also what visitors, banned and unconfirmed members meet there. Approval is played
 * by updates to `posts` in the database, because the staff's screen isn't the subject here. Many
 * waits are made in a window that nobody reloads, which is how live updates are checked. The tests
 * share one database, so they look for their own texts and filter by their own member.
 */
import sharp from 'sharp'
import { answer, forgive, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/** Staff approve in their own screen; here only the outcome matters. */
const publish = async (author: Person, text: string) => {
  const { rows } = await product.pool.query(
    `insert into posts (user_id, content, moderation_status) values ($1, $2, 'approved') returning id`,
    [author.id, text],
  )
  return rows[0].id as string
}

test('a post with a picture reaches another member live, who likes and discusses it with its author', async () => {
  const ana = await product.addMember('Ana Reyes')
  const ben = await product.addMember('Ben Okafor')
  const [hers, his] = await Promise.all([product.openPhone(ana, '/feed'), product.openDesktop(ben, '/feed')])
  // The feed is seen empty before the post exists, so what appears later has reached an open
  // window. It also means that this test must come before those that publish.
  await his.getByText('No Posts Yet').waitFor()

  await press(hers, 'Create Your First Post')
  await hers.getByPlaceholder("What's on your mind?").fill('  We said yes!  ')
  const chooser = hers.waitForEvent('filechooser')
  await press(hers, /^Add/)
  const picture = sharp({ create: { width: 640, height: 480, channels: 3, background: '#c58' } })
  const file = { name: 'us.png', mimeType: 'image/png', buffer: await picture.png().toBuffer() }
  await (await chooser).setFiles(file)
  await hers.getByRole('button', { name: 'Remove photo 1' }).waitFor()
  expect(await seriousProblems(hers)).toEqual([])
  forgive(hers, /ERR_FAILED/, /Failed to upload media item/, /Failed to create post/)
  // Breaks the first upload only, so that "Try Again" gets through. It has to be in place before
  // "Post" is pressed.
  await hers.route('**/storage/v1/object/media/**', route => route.abort(), { times: 1 })
  await hers.getByRole('banner').getByRole('button', { name: 'Post' }).click()
  const failure = hers.getByRole('alertdialog', { name: 'Error' })
  await failure.getByText('Your file could not be uploaded. Nothing has been posted yet.').waitFor()
  await failure.getByRole('button', { name: 'Try Again' }).click()
  await answer(hers, 'Success')
  await hers.getByText('We said yes!', { exact: true }).waitFor()

  // Until now only Ana sees her post. The approval alone must bring it into Ben's open feed.
  await product.pool.query(`update posts set moderation_status = 'approved' where user_id = $1`, [ana.id])
  await his.getByText('We said yes!').waitFor()
  // An image element alone proves little. `naturalWidth` stays 0 until the picture has loaded, and
  // 640 is the width it was made with.
  await his.waitForFunction(() =>
    Array.from(document.images).some(
      image => image.src.includes('/media/post_') && image.naturalWidth === 640,
    ),
  )
  const files = await product.pool.query(
    `select metadata ->> 'cacheControl' as kept from storage.objects where name like 'post_%'`,
  )
  // A single row shows that the failed attempt left no second file. Its copies may be kept for
  // 3600 seconds, one hour.
  expect(files.rows).toEqual([{ kept: 'max-age=3600' }])
  expect(await seriousProblems(his)).toEqual([])

  await press(his, 'Like, 0')
  // The button's name carries both state and count: "Like, 0" turns into "Unlike, 1".
  await his.getByRole('button', { name: 'Unlike, 1' }).waitFor()
  await press(his, 'Comments, 0')
  await his.getByText('No comments yet').waitFor()
  await his.getByLabel('Write a comment...').fill('Congratulations!')
  await his.keyboard.press('Enter')
  await his.getByRole('button', { name: 'Reply to Ben Okafor' }).waitFor()

  // Matched by its beginning, so it makes no difference whether her window has counted Ben's
  // comment yet.
  await press(hers, /^Comments/)
  await hers.getByText('Congratulations!', { exact: true }).waitFor()
  await press(hers, 'Reply to Ben Okafor')
  await hers.getByLabel('Reply to Ben Okafor...').fill('Thank you')
  await press(hers, 'Send')
  await hers.getByText('Hide 1 reply').waitFor()
  await hers.getByText('Thank you', { exact: true }).waitFor()
  expect(await seriousProblems(hers)).toEqual([])

  // Closes the comments in both windows, so that the post beneath can be used again.
  await hers.keyboard.press('Escape')
  await his.keyboard.press('Escape')
  await press(hers, 'More actions')
  await press(hers, 'Edit')
  await hers.getByText('After a change, others see this again once it is approved.').waitFor()
  await hers.getByLabel('Your post').fill('We said yes, in the rain')
  await press(hers, 'Remove photo 1')
  await press(hers, 'Save')
  await answer(hers, 'Success')
  await hers.getByText('In review').waitFor()
  // The edit sends the post back to review. Ana keeps it, marked as such, while it leaves Ben's
  // open feed by itself.
  await his.getByText('We said yes!').waitFor({ state: 'detached' })

  // Changes all posts of Ana's, which is enough here as she has just one. A null reason clears the
  // earlier one.
  const review = (status: string, reason: string | null) =>
    product.pool.query('update posts set moderation_status = $2, moderation_reason = $3 where user_id = $1', [
      ana.id,
      status,
      reason,
    ])
  await review('rejected', 'Umbrella advertising')
  await hers.getByText('Not approved').waitFor()
  await hers.getByText(/^Umbrella advertising/).waitFor()
  expect(await seriousProblems(hers)).toEqual([])
  const { rows } = await product.pool.query('select id from posts where user_id = $1', [ana.id])
  // A new window, opened by the post's address, has to tell the author the reason just as her feed
  // does.
  const linked = await product.openPhone(ana, `/post/${rows[0].id}`)
  await linked.getByText(/^Umbrella advertising/).waitFor()
  await review('approved', null)
  await his.getByText('We said yes, in the rain').waitFor()
  await hers.getByText('Not approved').waitFor({ state: 'detached' })
  // Checked after the new text has arrived. A wait for something to be gone passes at once if it
  // was never there.
  await his.getByRole('button', { name: /^Photo/ }).waitFor({ state: 'detached' })
})

test('what a form says at its end is read, also by whoever opened it by its address', async () => {
  const kim = await product.addMember('Kim Aalto')
  const page = await product.openPhone(kim, '/feed')
  // Loads the form afresh by its address, so no screen inside the app led to it. The message must
  // still wait to be answered, and the feed must follow.
  await page.goto('/post/create')
  await page.getByPlaceholder("What's on your mind?").fill('Straight to the point')
  await page.getByRole('banner').getByRole('button', { name: 'Post' }).click()
  await answer(page, 'Success')
  await page.waitForURL('**/feed')
  await page.getByText('Straight to the point').waitFor()
})

test('new posts leave whoever rests at the top of the feed where they are', async () => {
  const [ida, leo] = [await product.addMember('Ida Holm'), await product.addMember('Leo Brandt')]
  for (let count = 1; count <= 6; count += 1) await publish(leo, `Older words, ${count}\n\n\n\n`)
  const page = await product.openPhone(ida, '/feed')
  await page.getByText('Older words, 6').waitFor()
  // Measured from the top of the window, so the number changes both when content is pushed down
  // and when the page scrolls.
  const place = async () => (await page.getByText("What's on your mind?").boundingBox())?.y
  const before = await place()
  await publish(leo, 'The newest words')
  await page.getByText('The newest words').waitFor()
  // Half a second for a late shift or scroll to happen before the place is measured again.
  await page.waitForTimeout(500)
  expect(await place()).toBe(before)
})

test('a visitor reads a shared post, and is asked in before liking it', async () => {
  const cleo = await product.addMember('Cleo Marsh')
  const id = await publish(cleo, 'Ten years today')
  await product.pool.query(
    `insert into comments (post_id, user_id, content) values ($1, $2, 'And ten more')`,
    [id, cleo.id],
  )
  // Without a person the window opens signed out.
  const page = await product.openPhone(undefined, `/post/${id}`)
  await page.getByText('Ten years today').waitFor()
  await page.getByText('And ten more').waitFor()
  await page.getByRole('button', { name: 'Comments, 1' }).waitFor()
  // The comments are on screen by now, so the missing field isn't merely late: a visitor reads but
  // gets nowhere to write.
  expect(await page.getByLabel('Write a comment...').count()).toBe(0)
  expect(await seriousProblems(page)).toEqual([])

  await press(page, 'Like, 0')
  await press(page, 'Log in')
  await page.waitForURL('**/auth?mode=signin')
})

test('a banned member who tries to post learns why, and appeals', async () => {
  const rik = await product.addMember('Rik Sol', {
    user: { banned_at: new Date().toISOString(), ban_reason: 'Spam in comments' },
  })
  // The ban doesn't close the form. It is the attempt to post that brings up the reason and the
  // appeal.
  const page = await product.openPhone(rik, '/post/create')
  await page.getByPlaceholder("What's on your mind?").fill('Buy my rings')
  await page.getByRole('banner').getByRole('button', { name: 'Post' }).click()
  const message = page.getByRole('alertdialog', { name: 'Account Suspended' })
  await message.getByText('Spam in comments').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await message.getByLabel('Your appeal').fill('That was not me.')
  await message.getByRole('button', { name: 'Submit Appeal' }).click()
  await answer(page, 'Appeal Submitted')
  await message.waitFor({ state: 'hidden' })

  const { rows } = await product.pool.query(
    'select appeal_type, reason, status from ban_appeals where user_id = $1',
    [rik.id],
  )
  expect(rows).toEqual([{ appeal_type: 'full_ban', reason: 'That was not me.', status: 'pending' }])
  // Postgres accepts a `select` without columns. The rows are empty but still counted, and none
  // may exist.
  expect((await product.pool.query('select from posts where user_id = $1', [rik.id])).rowCount).toBe(0)
})

test('a member whose address is no longer confirmed is told so, and led to confirm it', async () => {
  const [mia, eve] = [await product.addMember('Mia Holt'), await product.addMember('Eve Lund')]
  await publish(eve, 'Our first winter')
  const page = await product.openPhone(mia, '/feed')
  await page.getByText('Our first winter').waitFor()
  // Withdrawn behind the back of a window that is already open, so the page still offers the like
  // and the refusal has to come from the server.
  await product.pool.query('update profiles set is_verified = false where id = $1', [mia.id])

  // The server's rules for rows refuse the like with status 403, and the browser logs it.
  forgive(page, /403/, /row-level security/)
  const post = page.getByText('Our first winter')
  await post.scrollIntoViewIfNeeded()
  await page
    .getByRole('button', { name: /^Like, 0/ })
    .first()
    .click()
  const message = page.getByRole('alertdialog', { name: 'Confirm Your Email First' })
  await message.waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await message.getByRole('button', { name: 'Confirm Email' }).click()
  await page.waitForURL('**/verify-email')
  await page.getByText('Check your inbox and click the link').waitFor()
})
