/*
 * Drives stories and stickers through browser pages, against one product instance that is opened
 * before the tests and closed after them. The tests share its database without clearing it, so
 * each adds its own members and looks up stories by their ids. State is prepared through sql or
 * the service client, the feature itself is worked by pressing what a member would press, and the
 * outcome is read from the screen, the tables or storage. Pictures and films are made in memory
 * and handed over through choose, while see waits for text on the current screen.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { answer, becomes, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

const sql = async (query: string, ...values: unknown[]) => (await product.pool.query(query, values)).rows

/**
 * Makes a plain square PNG in the shape setFiles takes for an in-memory file. The first test also
 * uses the buffer alone, to upload a sticker straight to storage.
 */
const picture = async (color: string, size = 640) => ({
  name: 'picture.png',
  mimeType: 'image/png',
  buffer: await sharp({ create: { width: size, height: size, channels: 3, background: color } })
    .png()
    .toBuffer(),
})

async function choose(page: Page, button: string | RegExp, file: Awaited<ReturnType<typeof picture>>) {
  // The wait starts before the press, and its promise is awaited only afterwards. Begun after the
  // press, it could miss a chooser that had already opened and would then hang until the timeout.
  const chooser = page.waitForEvent('filechooser')
  await press(page, button)
  await (await chooser).setFiles(file)
}

/** On the screen in front: those before it are still in the page. */
const see = (page: Page, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).first().waitFor()

/** Two members who follow one another. */
async function addFriends(one: string, other: string): Promise<[Person, Person]> {
  // Members are added one after the other and returned in the order of the names, so callers can
  // destructure them by position. The single insert below writes both directions, one row for each
  // follower.
  const friends: [Person, Person] = [await product.addMember(one), await product.addMember(other)]
  const [{ id: first }, { id: second }] = friends
  await sql('insert into follows (follower_id, following_id) values ($1, $2), ($2, $1)', first, second)
  return friends
}

// The order carries this test. Ana shares, Ben views and replies, Ana sees his reply and then
// archives, and only after that do the messages and the stranger get their turn. Ana and Ben each
// keep one page open throughout, so later steps depend on the screen the earlier ones left behind.
test('a friend sees, answers and reacts to a story with stickers; a stranger gets neither it nor its file', async () => {
  const [ana, ben] = await addFriends('Ana Reyes', 'Ben Okafor')
  const stranger = await product.addMember('Sam Stone')
  const [pack] = await sql(`insert into sticker_packs (name) values ('Hearts') returning id`)
  // The heart has to be in storage before its row is inserted, because the row stores the public
  // address derived from the uploaded path. Ana later picks it by the name Heart and Ben's screen
  // loads it by that address.
  const { data } = await product.service.storage
    .from('stickers')
    .upload('stickers/heart.png', (await picture('#E91E63', 80)).buffer, { contentType: 'image/png' })
  const { publicUrl } = product.service.storage.from('stickers').getPublicUrl(data?.path ?? '').data
  await sql(`insert into stickers (pack_id, name, image_url) values ($1, 'Heart', $2)`, pack?.id, publicUrl)

  const hers = await product.openPhone(ana, '/feed')
  const his = await product.openPhone(ben, '/feed')
  // Waiting for this button makes sure Ben's feed stood open before the story existed. That is why
  // his page is reloaded further down, before he looks for Ana's new story.
  await his.getByRole('button', { name: 'Create story' }).waitFor()
  await press(hers, 'Create story')
  expect(await seriousProblems(hers)).toEqual([])
  await choose(hers, 'Choose a photo or video', await picture('#4caf50'))
  // The same sticker is placed twice on purpose. Ben's screen must later count 2 images named
  // Sticker, so a story that kept one copy of each sticker would fail there.
  for (let count = 0; count < 2; count += 1) {
    await press(hers, 'Sticker')
    await press(hers, 'Heart')
  }
  // The button's name carries the current level, so pressing it by this name also proves that a
  // new story starts at Friends. Ben follows Ana, so he still qualifies after the change to
  // Followers.
  await press(hers, 'Story privacy: Friends')
  await hers.getByRole('radio', { name: /Followers/ }).click()
  await press(hers, 'Back')
  await press(hers, 'Add text')
  await hers.getByLabel('Text', { exact: true }).fill('By the lake')
  await press(hers, 'Done')
  expect(await seriousProblems(hers)).toEqual([])
  await press(hers, 'Share')
  await press(hers, /^Your story/)
  await see(hers, 'By the lake')
  await press(hers, 'Close')

  await his.reload()
  await press(his, /^Ana Reyes.*New story$/)
  await see(his, 'By the lake')
  // Pausing keeps this story on the screen while its stickers are counted, the page is checked and
  // the reply is typed.
  await press(his, 'Pause story')
  await becomes(() => his.getByRole('img', { name: 'Sticker' }).count(), 2)
  expect(await seriousProblems(his)).toEqual([])
  await his.getByRole('checkbox', { name: 'Love' }).click()
  await his.getByPlaceholder('Send message...').fill(' So calm ')
  await his.keyboard.press('Enter')
  // Sending a reply leaves the story and lands in the conversation, where the text must show up as
  // a message.
  await his.waitForURL('**/messages/*')
  await his.getByText('So calm', { exact: true }).waitFor()

  await press(hers, /^Your story/)
  // Ana opened the story herself right after sharing it, yet the label expected is 1 viewer. Her
  // own visit must therefore not be counted, only Ben's.
  await press(hers, '1 viewer')
  await hers.getByRole('img', { name: 'Replied' }).waitFor()
  await hers.getByText('❤️').waitFor()
  expect(await seriousProblems(hers)).toEqual([])
  await hers.keyboard.press('Escape')

  // What she takes away from others stays within her own reach.
  await press(hers, 'More')
  await press(hers, /^Archive photo/)
  await answer(hers, 'Archive Story', 'Archive')
  await answer(hers, 'Success')
  // An archived story stays open to its owner, both from the feed and from her profile below. The
  // mark on the button and the line inside the story are checked separately.
  await press(hers, /^Your story.*Archived/)
  await see(hers, /^· Archived$/)
  await press(hers, 'Close')
  await hers.goto('/profile')
  await press(hers, /^My Stories.*Archived/)
  await see(hers, 'By the lake')

  // The reply in the chat must still lead to the story after archiving, so this step has to come
  // after the archive above.
  await hers.goto('/messages')
  await hers.getByText('So calm').click()
  await press(hers, 'Open the story')

  const [story] = await sql('select media_path from statuses where user_id = $1', ana.id)
  const theirs = await product.openPhone(stranger, `/status/${ana.id}`)
  await answer(theirs, 'No Statuses', 'OK', 'This user has no active statuses.')
  const client = await product.clientOf(stranger)
  // The stored path begins with a segment that the download must not repeat, since the bucket is
  // named in the from call. The destructuring drops it and the rest is joined again:
  // bucket/u1/a.png becomes u1/a.png.
  const [, ...name] = story?.media_path.split('/') ?? []
  expect((await client.storage.from('status-media').download(name.join('/'))).error).toBeTruthy()
})

test('a text story is told with a ground behind each line', async () => {
  const ada = await product.addMember('Ada Lind')
  const page = await product.openPhone(ada, '/status/create')
  await press(page, 'Text')
  // The blank line in the middle puts the wording on separate lines with an empty one between. The
  // story is later recognised by its last line.
  await page.getByLabel('Story text').fill('Ten years\n\nand one more to go')
  await press(page, 'Text effect: default')
  // The button is named after the effect in force, so one press must turn default into white-bg.
  // Waiting for the new name makes sure the change has taken hold before the story is saved, and
  // the row below must hold the same value.
  await page.getByRole('button', { name: 'Text effect: white-bg' }).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Done')
  await page.waitForURL('**/home')
  await page.goto(`/status/${ada.id}`)
  await see(page, /and one more to go/)
  // The privacy level was not touched in this test, so friends is what a story gets when nothing
  // is chosen.
  const stories = await sql('select text_effect, privacy_level from statuses where user_id = $1', ada.id)
  expect(stories).toEqual([{ text_effect: 'white-bg', privacy_level: 'friends' }])
})

/** The sample film, slowed down to last so many seconds. */
function film(seconds: number) {
  const buffer = readFileSync(path.resolve('scripts/samples/pictures/lanterns.mp4'))
  for (const head of ['mvhd', 'mdhd']) {
    // There is one mvhd for the whole film but an mdhd for each track, so the search goes on until
    // indexOf returns -1. The offsets count from the box name and fit the layout with 32-bit
    // fields: rate at 16, duration at 20. A header with 64-bit times would be damaged by this.
    for (let at = buffer.indexOf(head); at > 0; at = buffer.indexOf(head, at + 1)) {
      // Units a second, and how many units it lasts.
      buffer.writeUInt32BE(Math.round(buffer.readUInt32BE(at + 20) / seconds), at + 16)
    }
  }
  return { name: 'film.mp4', mimeType: 'video/mp4', buffer }
}

test('a video of fifteen seconds is taken, a longer one is not', async () => {
  const ida = await product.addMember('Ida Berg')
  const page = await product.openPhone(ida, '/status/create')
  await choose(page, 'Choose a photo or video', film(19))
  await answer(page, 'Video Too Long', 'Cancel', /^This video is 19 seconds. Story videos must be 15/)
  // At 15.1 seconds the film is slightly over the stated 15 and must still be accepted, so the
  // limit has to leave some room for inexact lengths. The 19 seconds above are clearly beyond it.
  await choose(page, 'Choose a photo or video', film(15.1))
  await press(page, 'Share')
  await page.waitForURL('**/home')
  const [story] = await sql('select content_type, media_path from statuses where user_id = $1', ida.id)
  expect(story).toEqual({ content_type: 'video', media_path: expect.stringMatching(/\.mp4$/) })

  await page.goto(`/status/${ida.id}`)
  // The callback runs inside the browser and can't see variables of the test, so the wanted state
  // is passed as an argument. Requiring currentTime above 0 means that isPlaying(false) proves a
  // film that started and was then stopped, not one that never began.
  const isPlaying = (wanted: boolean) =>
    page.waitForFunction(expected => {
      const video = document.querySelector('video')
      return video && video.currentTime > 0 && !video.paused === expected
    }, wanted)
  await isPlaying(true)
  await press(page, 'Pause story')
  await isPlaying(false)
})

// The text story is made first and the film second, so Next and Previous move between the two in
// that order. Each save is awaited through the return to home before the page goes elsewhere.
test('a film begins anew when its story is entered once more', async () => {
  const owner = await product.addMember('Edda Vik')
  const page = await product.openPhone(owner, '/status/create')
  await press(page, 'Text')
  await page.getByLabel('Story text').fill('First this')
  await press(page, 'Done')
  await page.waitForURL('**/home')
  await page.goto('/status/create')
  await choose(page, 'Choose a photo or video', film(15))
  await press(page, 'Share')
  await page.waitForURL('**/home')
  await page.goto(`/status/${owner.id}`)
  await press(page, 'Next story')
  // The fallbacks differ so that a missing video never satisfies a wait. Here it counts as 0,
  // which is not above 3. In the last wait it counts as 9, which is not below 3. A film resumed
  // where it was left would stand past 3 seconds, so only a fresh start brings it under.
  await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 3)
  await press(page, 'Previous story')
  await see(page, 'First this')
  await press(page, 'Next story')
  await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 9) < 3)
})

test('an admin adds a pack of stickers, and members send them in a comment and a chat', async () => {
  const [ana, ben] = await addFriends('Amy Holt', 'Bo Lund')
  const admin = await product.addMember('Max Admin', { user: { role: 'admin' } })
  const page = await product.openDesktop(admin, '/admin/stickers')
  await press(page, 'New Pack')
  await page.getByLabel('Pack Name *').fill('Birds')
  await choose(page, /^Pack Icon/, await picture('#2196F3', 80))
  // This button stands for a picture that has been taken in, so the pack is not saved before its
  // icon is there. The sticker form below waits in the same way.
  await page.getByRole('button', { name: 'Remove photo' }).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Save Pack')
  await answer(page, 'Success')
  await press(page, /^Birds/)
  await press(page, 'Add First Sticker')
  await page.getByLabel('Sticker Name *').fill('Robin')
  await choose(page, /^Sticker Image/, await picture('#FF9800', 80))
  await page.getByRole('button', { name: 'Remove photo' }).waitFor()
  await press(page, 'Save Sticker')
  await answer(page, 'Success')
  await press(page, 'Edit Robin')
  await page.keyboard.press('Escape')
  expect(await seriousProblems(page)).toEqual([])

  // Used on both the comment and the chat screen, which must therefore offer the same picker:
  // first the pack as a radio, then the sticker by name.
  const pickRobin = async (on: Page) => {
    await on.getByRole('radio', { name: 'Birds' }).click()
    await press(on, 'Robin')
  }
  // The post goes in already approved, so Ben's feed can show it without a moderation step. It
  // gives him something to comment on.
  await sql(
    `insert into posts (user_id, content, moderation_status) values ($1, 'Spring!', 'approved')`,
    ana.id,
  )
  const his = await product.openPhone(ben, '/feed')
  await press(his, /^Comments/)
  await press(his, 'Choose a sticker')
  await pickRobin(his)
  await press(his, 'Send')
  await his.getByRole('img', { name: 'Sticker', exact: true }).waitFor()

  const client = await product.clientOf(ben)
  // Ben's own client opens the conversation, and its id serves both pages. With throwOnError a
  // refusal fails here instead of leading to an address without an id.
  const { data: chat } = await client.rpc('open_conversation', { other_id: ana.id }).throwOnError()
  await his.goto(`/messages/${chat}`)
  await press(his, 'Attach a sticker')
  await pickRobin(his)
  await press(his, 'Send')
  // Ana's page is opened only after Ben has sent, so the sticker must come from the stored chat.
  const hers = await product.openPhone(ana, `/messages/${chat}`)
  await hers.getByRole('img', { name: 'Sticker', exact: true }).waitFor()
})
