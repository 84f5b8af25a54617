/*
 * Lets two members talk in two pages and checks what each sees against what the messages table
 * holds. The first test follows one conversation from the first hello through a picture to both
 * kinds of deletion, so its steps build on each other and on the order of the messages. The second
 * blocks the sender between two messages, then lifts the block and sends the refused one again.
 */
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { forgive, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/**
 * Makes the members at the same time, yet returns them in the order of the names.
 */
const add = (...names: string[]) => Promise.all(names.map(name => product.addMember(name)))
const field = (page: Page) => page.getByLabel('Message', { exact: true })
const write = async (page: Page, text: string) => {
  await field(page).fill(text)
  await page.keyboard.press('Enter')
}
/**
 * Oldest first, so a message can be picked by its place.
 */
const stored = async (from: Person) =>
  (
    await product.pool.query(
      'select content, media_url from messages where sender_id = $1 order by created_at',
      [from.id],
    )
  ).rows

test('two members write to each other, and each deletes for themselves alone', async () => {
  const [ana, ben] = (await add('Ana Reyes', 'Ben Okafor')) as [Person, Person]
  const [hers, his] = await Promise.all([
    product.openDesktop(ana, `/profile/${ben.id}`),
    product.openPhone(ben, '/messages'),
  ])
  await his.getByText('No Messages Yet').waitFor()
  await press(hers, 'Message')
  await hers.getByText('Say hello').waitFor()

  await field(hers).fill('Hello Ben,')
  // Shift+Enter starts a new line and Enter alone sends, hence one stored message with a line
  // break in it.
  await hers.keyboard.press('Shift+Enter')
  await hers.keyboard.type('are you there?')
  await hers.keyboard.press('Enter')
  await his.getByRole('button', { name: /^Ana Reyes.*1 unread/ }).waitFor()
  expect(await seriousProblems(his)).toEqual([])
  expect(await stored(ana)).toEqual([{ content: 'Hello Ben,\nare you there?', media_url: null }])

  await his.getByRole('button', { name: /^Ana Reyes/ }).click()
  await write(his, 'Here I am')
  await hers.getByText('Here I am').last().waitFor()
  // No card about what she is looking at.
  expect(await hers.getByText('New Message').count()).toBe(0)
  await hers.getByRole('button', { name: /^Ben Okafor Online/ }).waitFor()

  // Listening starts before the press and is awaited after it, or the event could pass unheard.
  const choosing = his.waitForEvent('filechooser')
  await press(his, 'Attach a picture')
  const picture = sharp({ create: { width: 300, height: 200, channels: 3, background: '#c58' } })
  await (await choosing).setFiles({
    name: 'us.png',
    mimeType: 'image/png',
    buffer: await picture.png().toBuffer(),
  })
  await press(his, 'Send')
  await hers.getByRole('button', { name: 'Open picture' }).waitFor()
  expect((await fetch((await stored(ben))[1].media_url)).status).toBe(200)
  expect(await seriousProblems(hers)).toEqual([])
  expect(await seriousProblems(his)).toEqual([])

  const reply = (page: Page) => page.getByRole('main').getByText('Here I am')
  await reply(hers).hover()
  // Counted from 0 in the order of the chat: Ana's greeting, Ben's reply, the picture. So 1 is the
  // reply.
  await hers.getByRole('button', { name: 'Delete message' }).nth(1).click()
  const question = hers.getByRole('alertdialog', { name: 'Delete Message' })
  await question.getByRole('button', { name: 'Delete', exact: true }).click()
  await reply(hers).waitFor({ state: 'detached' })
  // After a reload both pages show what is stored: the reply is still there for him and still gone
  // for her.
  await his.reload()
  await reply(his).waitFor()
  await hers.reload()
  // The picture shows that the chat has loaded. Without this wait, a count of 0 could just mean an
  // empty page.
  await hers.getByRole('button', { name: 'Open picture' }).waitFor()
  expect(await reply(hers).count()).toBe(0)

  // A finger that held a message, and is lifted, chooses nothing of what has opened under it.
  const touches = await his.context().newCDPSession(his)
  // Sends raw touches, since the finger has to stay down until the dialog opens. A touchEnd
  // carries no points.
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    touches.send('Input.dispatchTouchEvent', { type, touchPoints })
  const choice = his.getByRole('alertdialog', { name: 'Delete Message' })
  const held = await reply(his).boundingBox()
  await touch('touchStart', { x: held?.x ?? 0, y: held?.y ?? 0 })
  await choice.waitFor()
  await touch('touchEnd')
  // A fixed pause, because there is no event to wait for when the dialog is expected to stay.
  await his.waitForTimeout(300)
  expect(await choice.count()).toBe(1)
  await choice.getByRole('button', { name: 'Cancel' }).click()

  // What its sender takes back goes for both, at once.
  await his.getByRole('button', { name: 'Delete message' }).last().focus()
  await his.keyboard.press('Enter')
  await press(his, 'Delete for everyone')
  await hers.getByRole('button', { name: 'Open picture' }).waitFor({ state: 'detached' })
})

test('a blocked member is told that their message was not sent, and may try again', async () => {
  const [cy, dora] = (await add('Cy Marsh', 'Dora Lind')) as [Person, Person]
  const page = await product.openPhone(cy, `/profile/${dora.id}`)
  await press(page, 'Message')
  await write(page, 'Hi Dora')
  await page.getByText('Hi Dora').waitFor()
  // The first message must be through before the block is set, or it could be refused as well.
  await page.getByText('Sending...').waitFor({ state: 'detached' })

  const block = { blocker_id: dora.id, blocked_id: cy.id }
  await product.service.from('blocked_users').insert(block).throwOnError()
  forgive(page, /403/, /Send message error/)
  await write(page, 'Please answer')
  const refusal = page.getByRole('alertdialog', { name: 'Message Not Sent' })
  await refusal.getByText("You can't send messages to this member.").waitFor()
  await refusal.getByRole('button', { name: 'OK' }).click()
  await page.getByText('Not sent', { exact: true }).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  // The refused message is shown in the page but has no row.
  expect(await stored(cy)).toHaveLength(1)

  await product.service.from('blocked_users').delete().match(block).throwOnError()
  await press(page, 'Try again')
  await page.getByText('Not sent', { exact: true }).waitFor({ state: 'detached' })
  await page.getByText('Sending...').waitFor({ state: 'detached' })
  // Two and not three: trying again stores the refused message once.
  expect(await stored(cy)).toHaveLength(2)
})
