/*
 * Visits the front page in a fresh, slowed window once a round and gives medians of two waits and
 * two amounts of data. Two clocks meet here: `watchFirstPage`, injected into the page, counts
 * milliseconds from the navigation, while arriving data is stamped in this process with
 * `Date.now()`. `start`, taken just before the visit, joins them. The watcher leaves its promise
 * on the page's global `seen`, where the round picks up the answer before it waits for late
 * downloads.
 */
import { median } from './figures'
import { LATENCY_MS, openBlank, slowDown, withProduct } from './phone'

const ROUNDS = 3
const QUIET_MS = 12_000

/** What a visitor on a modest phone waits for and pays for, on the first visit. */
export const measureFirstPage = () =>
  withProduct(async product => {
    const rounds: Record<'title' | 'works' | 'until' | 'all', number>[] = []
    for (let round = 0; round < ROUNDS; round++) {
      const page = await openBlank(product)
      const browser = await slowDown(page, { slowProcessor: true, slowNetwork: true, latency: LATENCY_MS })
      const fetched: { at: number; bytes: number }[] = []
      browser.on('Network.dataReceived', ({ encodedDataLength: bytes }) =>
        fetched.push({ at: Date.now(), bytes }),
      )
      // Has to come before `goto`: an init script runs only in documents that load after it was
      // added.
      await page.addInitScript(watchFirstPage)
      const start = Date.now()
      // Returns once the answer begins to arrive, so the wait that follows is for the watcher's
      // promise and not for the page's load event.
      await page.goto('/', { waitUntil: 'commit' })
      const { title, works } = await page.evaluate(
        () => (globalThis as unknown as { seen: Promise<{ title: number; works: number }> }).seen,
      )
      await page.waitForTimeout(QUIET_MS)
      // With `start` at 1,000,000 and `works` at 2500, data stamped up to 1,002,500 counts as
      // fetched until then; infinity lets everything through.
      const kilobytes = (until: number) =>
        fetched.reduce((sum, { at, bytes }) => sum + (at <= until ? bytes : 0), 0) / 1024
      rounds.push({ title, works, until: kilobytes(start + works), all: kilobytes(Number.POSITIVE_INFINITY) })
      await page.context().close()
    }
    const typical = (name: 'title' | 'works' | 'until' | 'all') => median(rounds.map(round => round[name]))
    return [
      { what: 'its title can be read after', value: typical('title') / 1000, unit: 's', atMost: 1 },
      { what: 'its button answers after', value: typical('works') / 1000, unit: 's', atMost: 4 },
      { what: 'fetched until then', value: typical('until'), unit: 'KB', atMost: 350 },
      { what: 'fetched in all', value: typical('all'), unit: 'KB', atMost: 550 },
    ]
  })

/** Runs in the page: notes when its title can be read, and when its button would answer. */
function watchFirstPage() {
  const seen = { title: 0, works: 0 }
  const done = new Promise(resolve => {
    // Zero stands for not seen yet. Looking every 50 ms delays the answer but not the times in it,
    // which `look` has noted already.
    const check = () => (seen.title && seen.works ? resolve(seen) : setTimeout(check, 50))
    check()
  })
  Object.assign(globalThis, { seen: done })
  // Opacity is not inherited: a child may compute to 1 inside a parent at 0.2, so the whole chain
  // of parents is walked.
  const isVisible = (element: Element | null) => {
    for (let one = element; one; one = one.parentElement) {
      const { opacity, visibility, display } = getComputedStyle(one)
      if (Number(opacity) < 0.5 || visibility === 'hidden' || display === 'none') return false
    }
    return element !== null
  }
  const look = () => {
    const title = Array.from(document.querySelectorAll('h1, [role=heading]')).find(
      one => one.textContent === 'Tethervow',
    )
    if (!seen.title && title && isVisible(title)) seen.title = performance.now()
    const button = Array.from(document.querySelectorAll('button, [role=button]')).find(isVisible)
    // React notes on an element what it does when pressed.
    if (!seen.works && button && Object.keys(button).some(key => key.startsWith('__reactProps')))
      seen.works = performance.now()
    if (!seen.title || !seen.works) requestAnimationFrame(look)
  }
  requestAnimationFrame(look)
}
