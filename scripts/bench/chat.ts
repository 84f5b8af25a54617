import type { Page } from 'playwright-core'
import { openBlank, slowDown, withProduct } from './phone'

const MESSAGES = 1000

/** How a long chat feels on a modest phone once the member has looked back to its beginning. */
export const measureChat = () =>
  withProduct(async product => {
    const { addMember, pool } = product
    const ana = await addMember('Ana Silva')
    const ben = await addMember('Ben Adler')
    const conversation = await writeChat(pool, ana.id, ben.id)
    const page = await openBlank(product, ana)
    await page.goto(`/messages/${conversation}`)
    await page.getByText(`Message ${MESSAGES}.`).waitFor()
    await slowDown(page, { slowProcessor: true })

    await page.waitForTimeout(2000)
    // The first time, what was written before is still being read.
    await swipe(page)
    await page.waitForTimeout(2000)
    const before = await swipe(page)
    await page.evaluate(lookBack)
    await page.getByText('Message 1.').waitFor({ timeout: 120_000 })
    await page.evaluate(() => {
      const list = document.querySelector('[role=log]')?.parentElement as HTMLElement
      list.scrollTop = -list.scrollHeight / 2
    })
    await page.waitForTimeout(2000)
    const after = await swipe(page)
    return [
      { what: 'elements in the page', value: after.elements, unit: '', atMost: 1000 },
      { what: 'frames that came late', value: 100 * after.late, unit: '%' },
      { what: 'the same before looking back', value: 100 * before.late, unit: '%' },
    ]
  })

async function writeChat(pool: Pool, one: string, other: string) {
  const { rows } = await pool.query(
    'insert into conversations (participant_ids) values (array[$1, $2]::uuid[]) returning id',
    [one, other],
  )
  const { id } = rows[0] as { id: string }
  await pool.query(
    `insert into messages (conversation_id, sender_id, receiver_id, content, created_at)
     select $1, case n % 3 when 0 then $2::uuid else $3::uuid end, case n % 3 when 0 then $3::uuid else $2::uuid end,
       'Message ' || n || '.' || repeat(' And a few more words.', n % 5), now() - (${MESSAGES} - n) * interval '7 minutes'
     from generate_series(1, ${MESSAGES}) n`,
    [id, one, other],
  )
  return id
}

type Pool = Parameters<Parameters<typeof withProduct>[0]>[0]['pool']

/** Swipes back through a few screens and forth again, twice, and counts the frames that took longer than they should. */
const swipe = (page: Page) =>
  page.evaluate(async () => {
    const list = document.querySelector('[role=log]')?.parentElement as HTMLElement
    const frame = () => new Promise<number>(requestAnimationFrame)
    const from = list.scrollTop
    const FRAMES = 240
    let late = 0
    let last = await frame()
    for (let step = 0; step < FRAMES; step++) {
      list.scrollTop = from - 3000 * Math.sin((Math.PI * step) / 120) ** 2
      const now = await frame()
      if (now - last > 25) late += 1
      last = now
    }
    return { late: late / FRAMES, elements: document.querySelectorAll('*').length }
  })

/**
 * To the beginning, as fast as it is read. What comes is put above what is in sight, and a message far out of sight isn't
 * drawn, so the first one has been reached only when the list stands at its top.
 */
async function lookBack() {
  const list = document.querySelector('[role=log]')?.parentElement as HTMLElement
  const isAtTop = () => list.scrollHeight + list.scrollTop - list.clientHeight < 2
  while (!isAtTop() || !document.body.textContent.includes('Message 1.')) {
    list.scrollTop = -list.scrollHeight
    await new Promise(resolve => setTimeout(resolve, 100))
  }
}
