/*
 * Follows advertisements through their whole life: made by a member, paid with an uploaded proof,
 * decided on by an admin, shown to others, edited, paused and charged. The product and the two
 * accounts are shared, and the tests depend on their order, because later ones use the ads,
 * counters and titles that earlier ones left; the last one deletes all ads and starts anew. The
 * steps under test go through the screens, while query prepares posts, reels and messages and
 * reads the results. finish walks the part of the form that both paid ads have in common, and
 * figures reads the counters of one ad by its title.
 */
import { readFileSync } from 'node:fs'
import type { Locator, Page } from 'playwright-core'
import sharp from 'sharp'
import {
  answer,
  becomes,
  forgive,
  type Journeys,
  openProduct,
  type Person,
  press,
  seriousProblems,
} from './browser'
import { film } from './film'

let product: Journeys
let admin: Person
let ana: Person
beforeAll(async () => {
  product = await openProduct()
  ana = await product.addMember('Ana Reyes')
  admin = await product.addMember('Ada Keeper', { user: { role: 'admin' } })
})
afterAll(() => product.close())

/**
 * Goes to the database directly and returns the rows alone. Values are bound to $1, $2 and so on,
 * and an array among them becomes an SQL array, which is why lists of ids or addresses are nested.
 */
const query = async (sql: string, values: unknown[] = []) => (await product.pool.query(sql, values)).rows

/**
 * Expects the payment methods screen with no sheet open and leaves it that way. The details are
 * typed as they are, so they have to be JSON text already.
 */
async function addMethod(page: Page, name: string, type: string, details = '') {
  await press(page, 'Add')
  const sheet = page.getByRole('dialog', { name: 'Add Payment Method' })
  await sheet.getByLabel('Name *').fill(name)
  await sheet.getByRole('radio', { name: type }).click()
  await sheet.getByLabel('Account Details (JSON)').fill(details)
  expect(await seriousProblems(page)).toEqual([])
  await sheet.getByRole('button', { name: 'Create' }).click()
  await answer(page, 'Success')
}

/** From the second step on, which is the same for every ad. */
async function finish(page: Page, placement: string, method: string) {
  // The first step must be filled in completely before this, or Next is refused and the locations
  // never appear.
  await press(page, 'Next')
  await page.getByLabel('Locations (cities/countries)').fill('Lisbon')
  // Names match as parts of longer ones by default, so a short one such as 'All' needs exact to
  // mean a single button.
  await page.getByRole('radio', { name: placement, exact: true }).click()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Next')
  await page.getByLabel('Total Budget (USD)').fill('30')
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Next')
  await page.getByRole('radio', { name: method }).click()
  // The first try is made without a proof on purpose: it has to end in the notice about the proof
  // and not in a submitted ad.
  await press(page, 'Submit for Review')
  await answer(page, 'Payment proof')
  // The wait begins before the press that opens the chooser and is awaited after it. Begun later
  // it could miss the event, and awaited at once it would block the press.
  const chooser = page.waitForEvent('filechooser')
  await press(page, 'Upload receipt/screenshot')
  // A proof pays once, so each ad has another picture.
  const background = method === 'Harbour Bank' ? '#5c8' : '#c85'
  const picture = sharp({ create: { width: 400, height: 600, channels: 3, background } })
  await (await chooser).setFiles({
    name: 'proof.png',
    mimeType: 'image/png',
    buffer: await picture.png().toBuffer(),
  })
  await answer(page, 'Success', 'OK', 'Payment proof uploaded!')
  await page.getByLabel('Payment reference / transaction ID').fill('TX-7')
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Submit for Review')
  await answer(page, 'Submitted')
}

// Each of the next three goes on where the one before ended.
test('a member makes two ads and pays for them, and an admin rejects one and approves the other', async () => {
  // The doubled backslash leaves \n for PostgreSQL, whose E string turns it into a line break. The
  // post thus has two lines, and only the first, 'Handmade rings', becomes the title of the ad.
  const [post] = await query(
    `insert into posts (user_id, content, moderation_status)
     values ($1, E'Handmade rings\\nMade in Lisbon', 'approved') returning id`,
    [ana.id],
  )
  // Others' posts and reels: ads stand among them.
  await query(
    `insert into posts (user_id, content, moderation_status)
     select $1, 'Post ' || i, 'approved' from generate_series(1, 2) i`,
    [admin.id],
  )
  const files = product.service.storage.from('media')
  const upload = async (name: string, contentType: string, file: Buffer) => {
    await files.upload(name, file, { contentType })
    return files.getPublicUrl(name).data.publicUrl
  }
  const picture = sharp({ create: { width: 640, height: 480, channels: 3, background: '#c58' } })
  const photo = await upload('samples/rings.png', 'image/png', await picture.png().toBuffer())
  await query('update posts set media_urls = $2 where id = $1', [post.id, [photo]])

  const staff = await product.openDesktop(admin, '/admin/payment-methods')
  await staff.getByText('No Payment Methods').waitFor()
  // The number is larger than JavaScript can hold exactly. Parsed and written out again it would
  // end in 567000 instead of 567890, so finding all its digits on the screen shows that the text
  // was kept.
  await addMethod(staff, 'Harbour Bank', 'Bank Transfer', '{"iban": 12345678901234567890}')
  await query(`insert into payment_methods (name, payment_type) values ('Pocket Money', 'mobile_money')`)
  await staff.getByText('12345678901234567890').waitFor()
  expect(await seriousProblems(staff)).toEqual([])

  // One boosts a post, the other is a film for every place.
  const hers = await product.openPhone(ana, '/feed')
  const { name, mimeType, buffer } = await film(hers)
  const video = await upload(`video_${name}`, mimeType, buffer)
  await query(
    `insert into reels (user_id, video_url, caption, moderation_status)
     select $1, $2, 'Reel ' || i, 'approved' from generate_series(1, 2) i`,
    [admin.id, video],
  )
  await press(hers, 'Boost post')
  await becomes(() => hers.getByLabel('Title').inputValue(), 'Handmade rings')
  await press(hers, 'Next')
  // A boosted post asks for a WhatsApp number without anything being chosen, and Next is refused
  // until there is one. The second ad picks Website and needs an address instead.
  await answer(hers, 'Error', 'OK', 'Please provide a WhatsApp phone number.')
  await hers.getByLabel('WhatsApp Number').fill('15550100')
  await finish(hers, 'Feed', 'Harbour Bank')
  await hers.goto('/ads')
  await press(hers, 'Create Ad')
  await hers.getByLabel('Title').fill('How rings are made')
  await hers.getByLabel('Description').fill('A short film')
  await hers.getByLabel('Image / Video URL').fill(video)
  await hers.getByRole('radio', { name: 'Website' }).click()
  await hers.getByLabel('Website URL').fill('rings.example')
  await finish(hers, 'All', 'Pocket Money')
  await hers.getByText('How rings are made').waitFor()
  await hers.getByText('Handmade rings', { exact: true }).first().waitFor()
  expect(await seriousProblems(hers)).toEqual([])

  await staff.goto('/admin')
  await staff.getByText('Ads 2').waitFor()
  expect(await seriousProblems(staff)).toEqual([])
  await staff.getByRole('button', { name: /^Payment Verifications/ }).click()
  await press(staff, 'View Payment Proof: Handmade rings')
  await staff.getByRole('img', { name: 'Payment proof' }).waitFor()
  await press(staff, 'Close')
  expect(await seriousProblems(staff)).toEqual([])
  await press(staff, 'Reject: Handmade rings')
  // The reason goes into the dialog before it is confirmed, and has to reach the member at the end
  // of this test.
  const reason = staff.getByRole('alertdialog', { name: 'Reject Payment' })
  await reason.getByRole('textbox').fill('Nothing arrived')
  await answer(staff, 'Reject Payment', 'Reject')
  await answer(staff, 'Success', 'OK', 'Payment rejected')
  await press(staff, 'Approve: How rings are made')
  await answer(staff, 'Approve Payment', 'Approve')
  await answer(staff, 'Success', 'OK', 'Payment approved and ad activated')
  await staff.getByText('No pending ad payments to verify').waitFor()

  await hers.goto('/notifications')
  await hers.getByText('Ad payment rejected').click()
  await hers.getByText('Rejected: Nothing arrived').waitFor()
})

/**
 * Keeps impressions apart because they grow with each showing and cannot be foretold, while the
 * acts can be compared exactly. Those are joined in the order of the select: clicks, likes,
 * comments, shares. A title without an ad makes the destructuring throw.
 */
const figures = async (title: string) => {
  const [{ impressions, ...acts }] = await query(
    'select impressions, clicks, likes, comments, shares from advertisements where title = $1',
    [title],
  )
  return { impressions, acts: Object.values(acts).join() }
}

test('another member meets the approved ad in the feed, between reels and in a chat, and follows it', async () => {
  const ben = await product.addMember('Ben Okafor')
  const his = await product.openPhone(ben, '/feed')
  // The website is answered inside the browser. The route is set on the context because one set on
  // the page would miss the first request of a popup.
  await his.context().route('https://rings.example/**', route => route.fulfill({ body: 'Rings' }))
  // Each call is one click on the ad. It is called in the feed, between the reels and in the chat,
  // which makes the three clicks expected at the end.
  const follow = async (ad: Locator) => {
    const opened = his.waitForEvent('popup')
    await ad.click()
    await (await opened).getByText('Rings').waitFor()
    await (await opened).close()
  }
  const ad = his.getByText('How rings are made')
  await follow(his.getByText('Learn More'))
  await his.goto('/reels')
  await his
    .getByText(/^Reel \d/)
    .first()
    .waitFor()
  // Moves on from the first reel, since the ad stands among the reels and not before them.
  await his.keyboard.press('ArrowDown')
  await follow(ad)
  const [chat] = await query('insert into conversations (participant_ids) values ($1) returning id', [
    [ana.id, ben.id],
  ])
  // Each message is a minute older than the one before, and forty of them make the chat long
  // enough that its beginning has to be scrolled to.
  await query(
    `insert into messages (conversation_id, sender_id, receiver_id, content, created_at)
     select $1, $2, $3, 'Hi', now() - i * interval '1 minute' from generate_series(1, 40) i`,
    [chat.id, ana.id, ben.id],
  )
  await his.goto(`/messages/${chat.id}`)
  // Above the first message.
  const messages = his.getByRole('log')
  await messages.getByText('Hi').last().waitFor()
  // The distance is far more than any height here, so the browser stops at the top. Scrolling is
  // repeated with each look, as the list may still change. An ad that is not visible has no box
  // and counts as -1, which keeps the wait going.
  await becomes(async () => {
    await messages.evaluate(log => log.parentElement?.scrollTo(0, -1e6))
    return ((await ad.boundingBox())?.y ?? -1) > 0
  }, true)
  await follow(ad)
  await becomes(async () => (await figures('How rings are made')).acts, '3,0,0,0')
  // An ad may be shown more often than it is followed, so only the lower bound is certain.
  await becomes(async () => (await figures('How rings are made')).impressions >= 3, true)
})

test('a payment has one receipt, also when the ad is edited and approved again', async () => {
  const hers = await product.openPhone(ana, '/ads')
  const staff = await product.openDesktop(admin, '/admin/payment-verifications')
  const { impressions } = await figures('How rings are made')
  // The rate is the three clicks of the test before, divided by the impressions: 4 impressions
  // would give 75.00%.
  await hers.getByText(`${((3 / impressions) * 100).toFixed(2)}%`).waitFor()
  await press(hers, 'Receipt')
  await hers.getByText('USD 30.00').waitFor()
  expect(await seriousProblems(hers)).toEqual([])
  const download = hers.waitForEvent('download')
  await press(hers, 'Download PDF')
  const receipt = await download
  expect(receipt.suggestedFilename()).toMatch(/^AD-\d{8}-\w{6}\.pdf$/)
  // Reading as latin1 makes one character of each byte, so a binary file can be matched with a
  // pattern.
  expect(readFileSync(await receipt.path(), 'latin1')).toMatch(/^%PDF-/)
  await press(hers, 'Done')

  // What was approved is what runs.
  await press(hers, 'Edit: How rings are made')
  await hers.getByText('After a change it rests until it is approved again.').waitFor()
  await hers.getByLabel('Title').fill('How our rings are made')
  for (const _step of [1, 2, 3]) await press(hers, 'Next')
  // The proof from the first submission is still there, so nothing is uploaded or paid again.
  await hers.getByRole('img', { name: 'Upload receipt/screenshot' }).waitFor()
  await press(hers, 'Update')
  await answer(hers, 'Submitted')
  // A function, because the state is asked for once before and once after the approval. It selects
  // by type, as the title has just changed.
  const states = () => query(`select status, impressions from advertisements where type = 'video'`)
  // The edit sends the ad back to pending but keeps its impressions, which neither start again nor
  // grow while it rests.
  expect(await states()).toEqual([{ status: 'pending', impressions }])
  await staff.reload()
  await press(staff, 'Approve: How our rings are made')
  await answer(staff, 'Approve Payment', 'Approve')
  await answer(staff, 'Success')
  expect(await states()).toEqual([{ status: 'approved', impressions }])
  await hers.goto('/ads/invoices')
  await hers.getByText('How our rings are made').waitFor()
  // Two approvals, but one payment, so there is still a single receipt.
  await becomes(() => hers.getByText(/^Receipt #/).count(), 1)
  expect(await seriousProblems(hers)).toEqual([])
})

test('an ad that goes on after a pause reaches the admins, and a higher budget costs the difference', async () => {
  const hers = await product.openPhone(ana, '/ads')
  const staff = await product.openPhone(admin, '/notifications')
  await press(hers, 'Pause: How our rings are made')
  // Resuming does not put the ad straight back on: it comes up for a decision again, and the admin
  // is told.
  await press(hers, 'Resume: How our rings are made')
  await staff.getByText('Ad Waiting for Review').first().click()
  await press(staff, 'Approve: How our rings are made')
  await staff.getByText('No ad waits for a decision').waitFor()
  expect(await seriousProblems(staff)).toEqual([])

  await press(hers, 'Edit: How our rings are made')
  for (const _step of [1, 2]) await press(hers, 'Next')
  await hers.getByLabel('Total Budget (USD)').fill('50')
  await press(hers, 'Next')
  // 30 was paid and the new budget is 50, so 20.00 is due.
  await hers.getByText('Please pay $20.00').waitFor()
  await press(hers, 'Update')
  // The proof at hand covers the first payment only, so the update is held back until another one
  // is uploaded.
  await answer(hers, 'Payment proof', 'OK', 'Upload proof that you paid the difference.')
  expect(await seriousProblems(hers)).toEqual([])
})

test('what members do with an advertised post counts for the ad', async () => {
  // With the film confined to the reels, the boosted post is the ad left for the feed.
  await query(`update advertisements set placement = 'reels' where type = 'video'`)
  // The payment for this ad was rejected in the first test, so it is put into a running state by
  // hand.
  await query(
    `update advertisements set status = 'approved', billing_status = 'paid', active = true
     where title = 'Handmade rings'`,
  )
  const hers = await product.openPhone(await product.addMember('Cleo Marsh'), '/feed')
  // The post itself is in the feed too; only under ads the buttons are named.
  const share = hers.getByText('Share', { exact: true })
  // Climbs from the text to its button and on to the parent, so that the other buttons are looked
  // for beside this one and not in the whole feed.
  const reactions = share.locator('xpath=ancestor::button/..')
  await reactions.getByRole('button', { name: 'Like, 0' }).click()
  // The name of the button carries the count, so the change from 'Like, 0' to 'Unlike, 1' shows
  // that the like was taken in.
  await reactions.getByRole('button', { name: 'Unlike, 1' }).waitFor()
  await share.click()
  await answer(hers, 'Copied!')
  await reactions.getByRole('button', { name: /^Comments/ }).click()
  await hers.getByLabel('Write a comment...').fill('Lovely')
  await hers.keyboard.press('Enter')
  // No click, but one like, one comment and one share.
  await becomes(async () => (await figures('Handmade rings')).acts, '0,1,1,1')
})

test('an admin looks after all ads and what they cost', async () => {
  // Clears what the tests above left, so that the empty list and the sum below depend on this ad
  // alone.
  await query('delete from advertisements')
  const page = await product.openPhone(admin, '/admin/advertisements')
  // The ad made below gets none.png as its picture just to fill the required field, so trouble
  // with loading it is expected.
  forgive(page, /none\.png/)
  await page.getByText('No advertisements yet').waitFor()
  await press(page, 'New Ad')
  await page.getByLabel('Title *').fill('House ad')
  await page.getByLabel('Description *').fill('Of our own')
  await page.getByLabel('Image URL *').fill('https://localhost/none.png')
  await press(page, 'Create')
  await answer(page, 'Error', 'OK', 'Please provide a WhatsApp phone number.')
  await page.getByLabel('WhatsApp Number *').fill('15550100')
  expect(await seriousProblems(page)).toEqual([])
  // The refused form kept what was typed, so only the number had to be added.
  await press(page, 'Create')
  await press(page, 'Approve: House ad')
  await page.getByText('APPROVED', { exact: true }).waitFor()
  // The counters are set while the page is already open. Once the multiplier is saved as 3, these
  // figures have to appear as $3.00 without a reload.
  await query('update advertisements set impressions = 2000, clicks = 30, likes = 4, comments = 1')

  await press(page, 'Ad Settings')
  await page.getByLabel('Default Max Multiplier').fill('3')
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Save')
  await answer(page, 'Saved')
  await page.getByText('Spend $3.00').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Delete: House ad')
  await answer(page, 'Delete Advertisement', 'Delete')
  await page.getByText('No advertisements yet').waitFor()
})
