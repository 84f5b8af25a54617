/*
 * Takes members through dating in the browser, from making a profile to a match and the first
 * message. The first test does it all by hand, with uploads, drags and typing, and keeps a blocked
 * third member out. The second writes profiles and likes to the database and checks where the
 * links lead and when the greeting stays away. Both rely on a match arising once two members have
 * liked each other, so the order of the likes matters.
 */
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { answer, becomes, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/** Fills in the form as somebody would who has only a minute. */
async function makeProfile(page: Page, { age, bio, color }: { age: string; bio: string; color: string }) {
  await press(page, 'Get Started')
  // The wait begins before the press and is awaited after it. Begun later, it could miss the
  // event.
  const chooser = page.waitForEvent('filechooser')
  await press(page, 'Add photo')
  const picture = sharp({ create: { width: 800, height: 1000, channels: 3, background: color } })
  const file = { name: 'me.png', mimeType: 'image/png', buffer: await picture.png().toBuffer() }
  await (await chooser).setFiles(file)
  await answer(page, 'Success', 'OK', 'Photo uploaded successfully!')
  await page.getByText('Primary').waitFor()
  await page.getByLabel('Age', { exact: true }).fill(age)
  await page.getByLabel('Bio', { exact: true }).fill(bio)
}

async function saveProfile(page: Page) {
  await press(page, 'Save Profile')
  await answer(page, 'Success', 'OK', 'Profile updated successfully!')
}

const card = (page: Page, { fullName }: Person) =>
  page.getByRole('button', { name: `Open ${fullName}'s profile` })

/** Drags the top card with the mouse, in steps as a hand would. */
async function swipe(page: Page, person: Person, distance: number) {
  // The box is null when the card isn't visible. The card is gripped at its middle, a third of the
  // way down: one at x 100 and 400 wide is taken at 300, and a distance of 180 lets it go at 480.
  const box = await card(page, person).boundingBox()
  if (!box) throw new Error('There is no such card.')
  const x = box.x + box.width / 2
  const y = box.y + box.height / 3
  await page.mouse.move(x, y)
  await page.mouse.down()
  // Twelve steps send twelve moves. A single jump would give the page no path to follow.
  await page.mouse.move(x + distance, y + 10, { steps: 12 })
  await page.mouse.up()
}

test('two members make profiles, find and like each other, and write; whom both have blocked sees neither', async () => {
  const ana = await product.addMember('Ana Reyes')
  const ben = await product.addMember('Ben Okafor')
  const cleo = await product.addMember('Cleo Marsh')
  // Ana and Ben each block Cleo, while she blocks nobody. The end of the test shows that a block
  // also hides the blocker from the blocked.
  await product.service
    .from('blocked_users')
    .insert([ana, ben].map(({ id }) => ({ blocker_id: id, blocked_id: cleo.id })))
    .throwOnError()

  const hers = await product.openPhone(ana, '/dating')
  await makeProfile(hers, { age: '29', bio: 'Up every hill', color: '#c58' })
  // A look at the preview costs nothing that was typed.
  await hers.getByRole('banner').getByRole('button', { name: 'Preview' }).click()
  await hers.getByText('Photos (1)').waitFor()
  await hers.goBack()
  // Limited to what is visible, because the page may hold more than one field with this label
  // after going back.
  await hers.getByLabel('Bio', { exact: true }).and(hers.locator(':visible')).waitFor()
  await becomes(() => hers.getByLabel('Bio', { exact: true }).inputValue(), 'Up every hill')
  expect(await seriousProblems(hers)).toEqual([])
  await saveProfile(hers)
  // Nobody can be shown yet: Ben has no profile, and Cleo is blocked.
  await hers.getByText("You're All Caught Up!").waitFor()

  const his = await product.openDesktop(ben, '/dating')
  await makeProfile(his, { age: '31', bio: 'Cooks for eight', color: '#58c' })
  await saveProfile(his)
  await card(his, ana).waitFor()
  expect(await seriousProblems(his)).toEqual([])

  // A drag opens nothing, a click does, and the way back leads to the same card.
  await swipe(his, ana, 15)
  await card(his, ana).click()
  await his.getByText('Basic Info').waitFor()
  await his.goBack()
  // 180 pixels to the right count as a like. The match further down depends on it, since Ana's
  // like alone wouldn't make one.
  await swipe(his, ana, 180)
  await his.getByText("You're All Caught Up!").waitFor()

  // Her page was loaded before Ben had a profile.
  await hers.reload()
  await card(hers, ben).waitFor()
  await press(hers, 'Like')
  // She has just pressed the button, but his window must open the greeting without being touched.
  for (const page of [hers, his]) await page.getByRole('dialog', { name: "It's a match" }).waitFor()
  await his.getByText('You matched with Ana Reyes').waitFor()
  expect(await seriousProblems(his)).toEqual([])
  await his.getByPlaceholder('Say something nice').fill('Soup on Sunday?')
  await press(his, 'SEND')
  await his.getByRole('dialog').waitFor({ state: 'detached' })
  await hers.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await hers.getByText("You're All Caught Up!").waitFor()
  await hers.goto('/messages')
  await hers.getByText('Soup on Sunday?').first().waitFor()
  // Read after the message has appeared, so the page has had time to greet her again and didn't.
  expect(await hers.getByRole('dialog').count()).toBe(0)

  const theirs = await product.openPhone(cleo, '/dating')
  await makeProfile(theirs, { age: '30', bio: 'Hello', color: '#5c8' })
  await saveProfile(theirs)
  await theirs.getByText("You're All Caught Up!").waitFor()
  // Opening the profile by its address must not get round the block that already empties her
  // cards.
  await theirs.goto(`/dating/user-profile?userId=${ana.id}`)
  await theirs.getByText('Profile not found').waitFor()
})

test('the heart beside a like leads to that card, and a match to their chat without another greeting', async () => {
  const ana = await product.addMember('Ana Reyes')
  const others = []
  for (const name of ['Ben Okafor', 'Dan Moss', 'Finn Hale']) others.push(await product.addMember(name))
  await product.service
    .from('dating_profiles')
    .insert([ana, ...others].map(({ id }) => ({ user_id: id, age: 30 })))
    .throwOnError()
  // The claims make the call run as the liker and last for this one statement, so several people
  // can like in turn over the same pool.
  const like = (liker: Person, liked: Person) =>
    product.pool.query(
      `select public.like_dating_profile($2)
       from set_config('request.jwt.claims', json_build_object('sub', $1::text)::text, true)`,
      [liker.id, liked.id],
    )
  // These likes go one way only, so no match exists yet and all three wait on Ana's list.
  for (const other of others) await like(other, ana)

  const page = await product.openPhone(ana, '/dating/likes-received')
  // With three people, at most one card could be on top by chance. Each heart has to bring its own
  // person there, and going back returns to the list for the next.
  for (const { fullName } of others) {
    await press(page, `Like ${fullName} back in the dating tab`)
    const top = page.getByRole('button', { name: /^Open .*'s profile$/ }).first()
    // Read repeatedly, since the right card may reach the top a moment after the tab opens.
    await becomes(() => top.getAttribute('aria-label'), `Open ${fullName}'s profile`)
    await page.goBack()
  }

  // The match is made by a like from elsewhere, and the chat is opened before the greeting.
  const [ben] = others as [Person]
  // Ben already likes Ana, so this completes the match without a press in her window.
  await like(ana, ben)
  await page.goto(`/dating/user-profile?userId=${ben.id}`)
  await page.getByRole('button', { name: 'Plan a date with Ben Okafor' }).waitFor()
  // A dispatched event skips Playwright's check that nothing covers the button, so a greeting that
  // opens at this moment can't hold it up.
  await page.getByRole('button', { name: 'Message Ben Okafor' }).dispatchEvent('click')
  await page.waitForURL('**/messages/*')
  // A real click, unlike the one above: it would not get through if a dialog lay over the field.
  await page.getByPlaceholder('Type a message...').click()
  expect(await page.getByRole('dialog').count()).toBe(0)
  await page.goto('/home')
  // Opening the chat must also have marked the notice of the match as read. The mark may be
  // written a little later, hence the repeated query.
  await becomes(async () => {
    const { rows } = await product.pool.query(
      `select read from notifications where type = 'dating_match' and user_id = $1`,
      [ana.id],
    )
    return rows[0].read
  }, true)
})
