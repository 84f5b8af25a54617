/*
 * Checks what holds across screens: history, messages, notifications, links, lost connections and
 * screens that fail. The tests share one product, and mostly add members of their own, prepare
 * rows through the service client or the pool, and then watch one or two pages react. Network
 * trouble is staged in the page by going offline or by routes that answer in the backend's place.
 * Because the data stays for the whole run, a later test can meet rows of an earlier one, and the
 * last test counts on that.
 */
import { becomes, forgive, type Journeys, openProduct, press, seriousProblems, signIn } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

test('going back finds a screen as it was left', async () => {
  const page = await product.openPhone()
  const last = page.getByRole('button', { name: 'Start Your Journey' })
  await last.click()
  await page.waitForURL('**/auth')
  await page.goBack()
  await last.waitFor()
  const box = await last.boundingBox()
  // The position is measured from the top of the window, so a button that was not scrolled back
  // into view lies further down and fails. Without a box the value is undefined, which fails too.
  expect(box?.y).toBeLessThan(844)
  await page.goForward()
  await page.getByLabel('Full Name').waitFor()
})

test('a message outlasts the second half of a double click, and Enter answers it', async () => {
  const page = await product.openDesktop(undefined, '/auth?mode=signup')
  await page.getByRole('checkbox').first().waitFor()
  // A locator is looked up anew at each use, so it can be made before the message exists.
  const message = page.getByRole('alertdialog')
  await page.getByRole('button', { name: 'Create Account' }).dblclick()
  // It would be gone by then.
  await page.waitForTimeout(500)
  expect(await message.count()).toBe(1)
  await page.keyboard.press('Enter')
  await message.waitFor({ state: 'detached' })
})

test('a search is still there however often somebody goes back and forth', async () => {
  const [ana, ben] = [await product.addMember('Ana Seeker'), await product.addMember('Benedict Found')]
  const page = await product.openPhone(ana, '/search')
  const field = page.getByLabel('Search by name or phone number')
  await field.fill('Benedict F')
  const found = page.getByRole('button', { name: /Benedict Found/ })
  // Waiting for the result here means that the list has to come back without the name being typed
  // again.
  const goBack = async () => {
    await page.goBack()
    await found.waitFor()
  }
  for (let visit = 0; visit < 2; visit++) {
    await found.click()
    await page.waitForURL(`**/profile/${ben.id}`)
    await goBack()
  }
  await page.goForward()
  // Going back before the profile has replaced the list would prove nothing, as the result would
  // still be on screen from before.
  await found.waitFor({ state: 'hidden' })
  await goBack()
  expect(await field.inputValue()).toBe('Benedict F')
})

test('a post that somebody came for opens once they are in', async () => {
  const ida = await product.addMember('Ida Curious')
  // No member is passed, so the page starts signed out.
  const page = await product.openPhone(undefined, '/post/0a0b')
  await page.getByRole('main').waitFor()
  // The address must still be that of the post while signed out, or the way back to it would be
  // lost.
  expect(new URL(page.url()).pathname).toBe('/post/0a0b')
  await signIn(page, ida.email)
  await page.waitForURL('**/post/0a0b')
  // No post with this id was added, so the not-found text is what the post screen has to show. It
  // is enough to tell that the screen opened.
  await page.getByText('Post not found').waitFor()
  await page.goBack()
  // One step back has to reach home, not the sign-in that was passed on the way.
  await page.waitForURL('**/home')
})

test('a screen that a lost connection keeps away comes when it is back', async () => {
  const leo = await product.addMember('Leo Tunnel')
  const page = await product.openPhone(leo)
  forgive(page, /ERR_INTERNET_DISCONNECTED|Failed to fetch/)
  const tabs = page.getByRole('navigation')
  await tabs.waitFor()
  await page.context().setOffline(true)
  await tabs.getByText('Feed').click()
  // Seeing the loading state first makes sure that the screen was asked for while offline. After
  // the connection returns nothing is clicked or reloaded, so it has to come by itself.
  await page.getByLabel('Loading').first().waitFor()
  await page.context().setOffline(false)
  await page.getByRole('button', { name: 'Create Your First Post' }).waitFor()
})

test('who is banned hears why, and not that it failed too', async () => {
  const max = await product.addMember('Max Barred', { user: { banned_at: '2026-01-05', ban_reason: 'Spam' } })
  const page = await product.openPhone(max, '/post/create')
  await page.getByLabel('Your post').fill('Buy this')
  await page.getByRole('banner').getByRole('button', { name: 'Post' }).click()
  const message = page.getByRole('alertdialog')
  await message.getByText('Spam').waitFor()
  await page.keyboard.press('Escape')
  // The locator fits whichever alert dialog is open, so a second message about the failed post
  // would keep this wait from ending.
  await message.waitFor({ state: 'detached' })
})

test('a link for another account asks before it signs anybody out', async () => {
  const [ana, ben] = await Promise.all([product.addMember('Ana Here'), product.addMember('Ben Linked')])
  // Returns the link instead of mailing it, so the test can open it directly in a page where the
  // other member is signed in.
  const { data, error } = await product.service.auth.admin.generateLink({
    type: 'magiclink',
    email: ben.email,
    options: { redirectTo: `${product.url}/auth-callback` },
  })
  if (error) throw error
  const page = await product.openPhone(ana, data.properties.action_link)
  const question = page.getByRole('alertdialog', { name: 'Switch account?' })
  await question.waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await question.getByRole('button', { name: 'Stay signed in' }).click()
  await page.waitForURL('**/home')
  // The whole storage is taken as one string, so the ids are found under whatever key a session is
  // kept.
  const stored = await page.evaluate(() => JSON.stringify(localStorage))
  expect(stored).toContain(ana.id)
  expect(stored).not.toContain(ben.id)
})

test('something new is told on every screen, and counted until it is read', async () => {
  const kai = await product.addMember('Kai Liked')
  const page = await product.openPhone(kai)
  await page.getByRole('navigation').waitFor()
  // The insert is awaited before the locator is handed back, hence the double await at the calls:
  // the inner one for the row, the outer one for the card.
  const tell = async (message: string) => {
    await product.service
      .from('notifications')
      .insert({ user_id: kai.id, type: 'post_like', title: 'New like', message })
      .throwOnError()
    return page.getByRole('alert').getByText(message)
  }
  await (await tell('Ida liked your post')).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  // Looking for problems can outlast a card.
  await (await tell('Leo liked your post')).click()
  await page.waitForURL('**/notifications')
  // Two notifications were inserted and one was opened by its card, so one is left.
  await page.getByLabel('1 unread').waitFor()
})

test('a card is shown once, leads to what was liked, and what is read here is read on every device', async () => {
  const [lea, max] = [await product.addMember('Lea Author'), await product.addMember('Max Reader')]
  // Gives "Post number 1." to "Post number 12.". The full stop keeps the first from matching
  // inside 10, 11 and 12.
  const texts = Array.from({ length: 12 }, (_, index) => `Post number ${index + 1}.`)
  const { data: posts } = await product.service
    .from('posts')
    .insert(texts.map(content => ({ user_id: lea.id, content, moderation_status: 'approved' })))
    .select('id, content')
    .throwOnError()
  // The outer array lists the parameters and the inner one is the single value for $1, an array of
  // both ids.
  const { rows } = await product.pool.query(
    'insert into conversations (participant_ids) values ($1) returning id',
    [[lea.id, max.id]],
  )
  const conversationId: string = rows[0].id
  const [phone, desktop] = await Promise.all([product.openPhone(lea), product.openDesktop(lea)])
  await desktop.getByRole('navigation').waitFor()
  await phone.getByRole('navigation').waitFor()

  const tell = (type: string, title: string, data: object) =>
    product.service
      .from('notifications')
      .insert({ user_id: lea.id, type, title, message: 'Max Reader did', data: data as never })
      .throwOnError()
  await tell('message', 'New Message', { conversationId, senderId: max.id })
  const card = phone.getByRole('alert').filter({ hasText: 'New Message' })
  await card.waitFor()
  await desktop.getByLabel('1 unread').waitFor()
  await phone.reload()
  await phone.getByLabel('1 unread').waitFor()
  // count() looks just once, so a card that wrongly came again gets a second to appear before it
  // is asked.
  await phone.waitForTimeout(1000)
  expect(await card.count()).toBe(0)

  // Reading the chat on one device is enough.
  await phone.goto(`/messages/${conversationId}`)
  // The desktop has not been touched since it showed the count, so the change must reach it from
  // the phone's reading.
  await desktop.getByLabel('1 unread').waitFor({ state: 'detached' })

  const first = posts?.find(({ content }) => content === 'Post number 1.')
  await tell('post_like', 'New Like', { postId: first?.id })
  await desktop.goto('/notifications')
  await desktop
    .getByRole('button', { name: /^New Like/ })
    .first()
    .click()
  await desktop.waitForURL('**/feed')
  // The oldest of them, so the feed has gone there.
  const liked = desktop.getByText('Post number 1.', { exact: true })
  // Without a box y becomes -1 and counts as out of sight. A post at 450 is in sight, one at 1200
  // has yet to be scrolled to. The function itself is passed on below, so the position can be
  // measured again while the feed moves.
  const isInSight = async () => {
    const y = (await liked.boundingBox())?.y ?? -1
    return y > 0 && y < 900
  }
  await becomes(isInSight, true)
})

test('terms can be put off, and leave the way back in reach', async () => {
  const uma = await product.addMember('Uma Later')
  // With the acceptances removed, the member is asked for them again on opening the app.
  await product.service.from('user_legal_acceptances').delete().eq('user_id', uma.id).throwOnError()
  const page = await product.openPhone(uma)
  const sheet = page.getByRole('dialog', { name: 'Legal Documents' })
  await sheet.getByRole('link', { name: 'View full document' }).first().click()
  await page.waitForURL('**/legal/*')
  await page.getByRole('button', { name: 'Back to accept' }).click()
  await sheet.waitFor()
  expect(await seriousProblems(page)).toEqual([])
  // Escape puts the sheet off without accepting, and the reminder then has to offer the way back
  // to it.
  await page.keyboard.press('Escape')
  const reminder = page.getByRole('button', { name: 'Review and accept required legal documents' })
  await reminder.waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await reminder.click()
  for (const box of await sheet.getByRole('checkbox').all()) await box.click()
  await sheet.getByRole('button', { name: 'Continue' }).click()
  await sheet.waitFor({ state: 'detached' })
  expect(await reminder.count()).toBe(0)
})

test('a screen that breaks leaves the rest usable, and opens when tried again', async () => {
  const [ana, ben] = await Promise.all([product.addMember('Ana Steady'), product.addMember('Ben Garbled')])
  const page = await product.openPhone(ana, `/home`)
  forgive(page, /null|toLocaleString|ErrorBoundary/)
  // A profile row with nothing but id and name. The other fields are missing, which is what makes
  // the screen break.
  const broken = [{ id: ben.id, full_name: ben.fullName }]
  await page.route('**/rpc/get_profile*', route => route.fulfill({ json: broken }))
  await page.goto(`/profile/${ben.id}`)
  await page.getByText("This page can't be shown").waitFor()
  // The route has to go before the retry, or the same broken row would be served again.
  await page.unroute('**/rpc/get_profile*')
  await press(page, 'Try again')
  await page.getByRole('heading', { name: ben.fullName }).waitFor()
})

test('in a wide window the ways to the tabs stay, and "back" closes a sheet before it leaves the page', async () => {
  const [ida, oda] = await Promise.all([product.addMember('Ida Wide'), product.addMember('Oda Wide')])
  await product.service
    .from('posts')
    .insert({ user_id: oda.id, content: 'Good morning', moderation_status: 'approved' })
    .throwOnError()
  const page = await product.openDesktop(ida, `/profile/${oda.id}`)
  await page.getByRole('navigation').getByText('Feed').click()
  await page.waitForURL('**/feed')
  await page
    .getByRole('button', { name: /^Comments/ })
    .first()
    .click()
  const sheet = page.getByRole('dialog', { name: 'Comments' })
  await sheet.waitFor()
  // The open sheet takes one step of the history, so going back removes it and the path stays at
  // the feed.
  await page.goBack()
  await sheet.waitFor({ state: 'detached' })
  expect(new URL(page.url()).pathname).toBe('/feed')
})

test('who comes while the backend is away can try again, and whose session it has lost can sign in', async () => {
  const page = await product.openPhone(await product.addMember('Ina Berg'))
  await page.getByText('Welcome back,').waitFor()
  // The pattern fits any message with at least one character, as the failures staged below are of
  // several kinds.
  forgive(page, /./)

  const rows = /\/rest\/v1\//
  // Aborted requests get no answer at all, unlike the status 500 further down, and the two cases
  // have different texts on screen.
  await page.route(rows, route => route.abort())
  await page.goto('/feed')
  await page.getByText("Tethervow can't be reached").waitFor()
  await page.unroute(rows)
  await press(page, 'Try again')
  await page.getByText("What's on your mind?").waitFor()

  const posts = /\/rest\/v1\/feed_posts/
  await page.route(posts, route => route.fulfill({ status: 500, json: { message: 'Out of order' } }))
  await page.reload()
  await page.getByText("This didn't load").waitFor()
  await page.unroute(posts)
  await press(page, 'Try again')
  // This text belongs to the post that the test before inserted, so this test needs that one to
  // have run in the same product.
  await page.getByText('Good morning').waitFor()

  await page.evaluate(() => {
    const key = 'sb-localhost-auth-token'
    const session = JSON.parse(localStorage.getItem(key) ?? '{}')
    // The token has three parts divided by dots. Head and claims are kept and the signature is
    // replaced, so it still reads as this member's but no longer verifies. The refresh token is
    // replaced as well, so the session cannot be renewed and sign-in is the way left.
    const [head, claims] = session.access_token.split('.')
    const lost = {
      ...session,
      access_token: `${head}.${claims}.c2lnbmVkIGJ5IG5vYm9keQ`,
      refresh_token: 'lost',
    }
    localStorage.setItem(key, JSON.stringify(lost))
  })
  await page.reload()
  await page.waitForURL('**/auth?mode=signin')
})
