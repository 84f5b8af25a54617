/*
 * Checks how members find each other, by name, number or face, and what privacy settings, blocks
 * and ended sessions do to that. Couples and settings are mostly written straight into the
 * database, and the pages then have to reflect them. The tests share one product, so each brings
 * in members under names of its own to keep the searches apart. Images are made or cut with sharp
 * while the tests run.
 */
import sharp from 'sharp'
import { answer, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/** Two rows, one a partner, as the registry keeps a couple. */
async function pair(one: Person, other: Person, photo?: string) {
  // The photo is kept on the first person's row and shows the second, as the partner: with
  // pair(dora, ela, photo), Dora's row holds Ela's face and Ela's row holds none.
  const rows = [
    [one, other, photo],
    [other, one, null],
  ] as const
  for (const [owner, partner, face] of rows) {
    await product.pool.query(
      `insert into relationships (user_id, partner_user_id, partner_name, partner_face_photo, type, status,
         start_date, verified_date) values ($1, $2, $3, $4, 'engaged', 'verified', '2024-03-05', '2024-03-06')`,
      [owner.id, partner.id, partner.fullName, face],
    )
  }
}

/**
 * Promise.all keeps the order of the names, whichever member is ready first, so callers can take
 * the result apart by position.
 */
const add = (...names: string[]) => Promise.all(names.map(name => product.addMember(name)))

test('a third member finds a couple by name and by number, and their profile says the same', async () => {
  const [ana, ben, cleo, hidden] = (await add(
    'Ana Reyes',
    'Benedict Okoye',
    'Cleo Marsh',
    'Anatol Hidden',
  )) as [Person, Person, Person, Person]
  await pair(ana, ben)
  // His name also begins with "Ana", so the search for "ana" would bring him up if his setting
  // were ignored.
  await product.pool.query(
    `update user_settings set privacy_settings = '{"searchVisibility": false}' where user_id = $1`,
    [hidden.id],
  )
  const page = await product.openPhone(cleo, '/search')
  // Collects the body of each search call. The three letters are typed 30 milliseconds apart, yet
  // just one call, with the whole word, is expected: typing must not send a search for each
  // letter.
  const searches: string[] = []
  page.on('request', request => {
    if (request.url().endsWith('/rpc/search_users')) searches.push(request.postData() ?? '')
  })
  const field = page.getByLabel('Search by name or phone number')
  await page.getByText('Search for People').waitFor()
  await field.pressSequentially('ana', { delay: 30 })
  const found = page.getByRole('button', { name: /Ana Reyes/ })
  await found.getByText('In an engaged relationship with Benedict Okoye').waitFor()
  await found.getByText('Verified Relationship').waitFor()
  expect(searches).toEqual(['{"search_query":"ana"}'])
  expect(await page.getByText('Anatol Hidden').count()).toBe(0)
  expect(await seriousProblems(page)).toEqual([])

  const { rows } = await product.pool.query('select phone_number from users where id = $1', [ben.id])
  // Turns the stored number into the way people write it: +15550107788 would become (555)
  // 010-7788. The search has to see through the brackets, the dash and the missing country code.
  await field.fill(rows[0].phone_number.replace(/^\+1(...)(...)/, '($1) $2-'))
  await page.getByText('In an engaged relationship with Ana Reyes').waitFor()
  await field.fill('Anatol Hidden')
  await page.getByText('No Results Found').waitFor()

  await field.fill('Benedict')
  await press(page, /Benedict Okoye/)
  await page.waitForURL(`**/profile/${ben.id}`)
  await page.getByRole('heading', { name: 'Verified Relationship' }).waitFor()
  await page.getByText('In an engaged relationship', { exact: true }).waitFor()
  await page.getByText('March 5, 2024').waitFor()
  expect(await seriousProblems(page)).toEqual([])

  // One partner's wish holds for both.
  const his = await product.openPhone(ben, '/settings')
  await press(his, /^Who Can See My Relationship/)
  await his.getByRole('dialog').getByRole('radio', { name: 'Private' }).click()
  // The button shows the new value once it has been taken over. Only then is the other page
  // reloaded, or it might still read the old setting.
  await his.getByRole('button', { name: 'Who Can See My Relationship? Private' }).waitFor()
  await page.reload()
  await page.getByText('Relationship status is private').waitFor()
  // Ana has changed nothing herself; her profile is closed because of her partner's choice.
  await page.goto(`/profile/${ana.id}`)
  await page.getByText('Relationship status is private').waitFor()
  await page.goto('/search')
  for (const name of ['Ana Reyes', 'Benedict Okoye']) {
    await field.fill(name)
    await page
      .getByRole('button', { name: new RegExp(name) })
      .getByText('Relationship status is private')
      .waitFor()
  }
  // Neither name may give the other away. The text looked for is the one that the first search had
  // shown in front of the partner's name.
  expect(await page.getByText(/relationship with/).count()).toBe(0)
  expect(await seriousProblems(page)).toEqual([])
})

test('a face finds the relationship, and a stranger finds none', async () => {
  const [dora, ela, finn] = (await add('Dora Lind', 'Ela Santos', 'Finn Berg')) as [Person, Person, Person]
  const group = sharp(require.resolve('@vladmandic/face-api/demo/sample6.jpg'))
  // Cuts one person out of a group picture: the cut at 120 serves as Ela and the one at 600 as
  // somebody unknown to the registry. Cloning lets each cut start from the whole picture.
  const face = (left: number) => group.clone().extract({ left, top: 200, width: 460, height: 640 })
  const jpeg = (buffer: Buffer) => ({ name: 'face.jpg', mimeType: 'image/jpeg', buffer })

  const path = `partner-photos/${ela.id}.jpg`
  const avatars = product.service.storage.from('avatars')
  await avatars.upload(path, await face(120).jpeg().toBuffer(), { contentType: 'image/jpeg' })
  await pair(dora, ela, avatars.getPublicUrl(path).data.publicUrl)

  const page = await product.openDesktop(finn, '/search')
  const choose = async (button: string | RegExp, buffer: Buffer) => {
    const choosing = page.waitForEvent('filechooser')
    await press(page, button)
    await (await choosing).setFiles(jpeg(buffer))
  }
  await page.getByRole('radio', { name: 'Face Search' }).click()
  // Mirrored and darkened, so the picture differs from the stored one in its bytes and its pixels.
  // A match has to come from the face itself.
  await choose(
    /^Upload Photo to Search/,
    await face(120).flop().modulate({ brightness: 0.85 }).jpeg().toBuffer(),
  )
  // Searches by face are given up to a minute, as they take much longer than an ordinary page
  // change.
  await page.getByText('In an engaged relationship with Dora Lind').waitFor({ timeout: 60_000 })
  await page.getByText(/^Match: \d+%$/).waitFor()
  expect(await seriousProblems(page)).toEqual([])

  await choose('Search Again', await face(600).jpeg().toBuffer())
  await page.getByText('No Face Matches Found').waitFor({ timeout: 60_000 })

  // The setting is Ela's, while the row with her picture belongs to Dora. The search below uses
  // the very cut that is stored, so only the setting can keep it from matching.
  await product.pool.query(
    `update user_settings set privacy_settings = '{"profileVisibility": "private"}' where user_id = $1`,
    [ela.id],
  )
  await choose('Search Again', await face(120).jpeg().toBuffer())
  await page.getByText('No Face Matches Found').waitFor({ timeout: 60_000 })

  // A plain surface without a face. This is an error, not a search without matches, and the page
  // goes back to offering the upload.
  const wall = sharp({ create: { width: 300, height: 300, channels: 3, background: '#c58' } })
  await choose('Search Again', await wall.jpeg().toBuffer())
  await answer(page, 'Error')
  await page.getByText('Upload Photo to Search').waitFor()
})

test('a member follows another, who hears of it at once; then reports and blocks them', async () => {
  const [gil, hana] = (await add('Gil Novak', 'Hana Sato')) as [Person, Person]
  const [his, hers] = await Promise.all([
    product.openDesktop(gil, `/profile/${hana.id}`),
    product.openPhone(hana),
  ])
  // Her page must be up before he follows her, as the news has to reach it without a reload.
  await hers.getByText('Welcome back,').waitFor()
  await press(his, 'Follow')
  await hers.getByText('Gil Novak started following you').waitFor()
  await his.getByRole('button', { name: 'Unfollow' }).waitFor()
  // The number and its label are separate pieces of text with no space between them, so they read
  // as one word.
  await his.getByText('1Followers').waitFor()

  await press(his, 'More actions')
  await press(his, 'Report Hana Sato')
  await his.getByRole('radio', { name: 'False information' }).click()
  await press(his, 'Submit Report')
  await answer(his, 'Success')
  const { rows } = await product.pool.query(
    'select content_type, reason from reported_content where reporter_id = $1 and reported_user_id = $2',
    [gil.id, hana.id],
  )
  expect(rows).toEqual([{ content_type: 'profile', reason: 'False information' }])

  await press(his, 'More actions')
  await press(his, 'Block Hana Sato')
  await answer(his, 'Block User', 'Block')
  await answer(his, 'Success')
  await his.waitForURL('**/home')
  await his.goto(`/profile/${hana.id}`)
  await his.getByText('You have blocked this user').waitFor()
  // One pattern for both Follow and Unfollow: the follow from before the block must not leave a
  // button behind.
  expect(await his.getByRole('button', { name: /^(Unf|F)ollow$/ }).count()).toBe(0)

  // The two sides are told different things: he reads that he has blocked her, while for her he
  // seems not to exist. In the search, neither finds the other.
  await hers.goto(`/profile/${gil.id}`)
  await hers.getByText('User not found').waitFor()
  for (const [page, name] of [
    [hers, 'Gil Novak'],
    [his, 'Hana Sato'],
  ] as const) {
    await page.goto('/search')
    await page.getByLabel('Search by name or phone number').fill(name)
    await page.getByText('No Results Found').waitFor()
  }
})

test('members see their own account, change their picture and leave', async () => {
  const [ida] = (await add('Ida Holm')) as [Person]
  const page = await product.openPhone(ida, '/profile')
  await page.getByText('No active relationship registered').waitFor()
  const choosing = page.waitForEvent('filechooser')
  await press(page, 'Change profile picture')
  const picture = sharp({ create: { width: 300, height: 300, channels: 3, background: '#c58' } })
  await (await choosing).setFiles({
    name: 'me.png',
    mimeType: 'image/png',
    buffer: await picture.png().toBuffer(),
  })
  await answer(page, 'Success')
  const { rows } = await product.pool.query('select profile_picture from users where id = $1', [ida.id])
  // Fetched without the member's session, so the stored address has to deliver the new picture by
  // itself.
  expect((await fetch(rows[0].profile_picture)).status).toBe(200)
  expect(await seriousProblems(page)).toEqual([])

  await press(page, 'Log Out')
  await answer(page, 'Log Out', 'Log Out')
  // Compares the path alone, so whatever host and port the product runs on, leaving has to end at
  // the front page.
  await page.waitForURL(url => url.pathname === '/')
})
