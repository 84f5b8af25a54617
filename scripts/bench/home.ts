import { LATENCY_MS, median, slowDown, withProduct } from './phone'

const ROUNDS = 5
const QUIET_MS = 1500

interface Request {
  what: string
  start: number
  end: number
}

/** What a member's start-up asks of the backend where each answer takes a while, the app itself being there already. */
export const measureHome = () =>
  withProduct(async ({ addMember, openPhone }) => {
    const page = await openPhone(await addMember('Ana Silva'))
    await page.waitForTimeout(QUIET_MS)
    const browser = await slowDown(page, { latency: LATENCY_MS })
    const open = new Map<string, Request>()
    let requests: Request[] = []
    browser.on('Network.requestWillBeSent', ({ requestId, request, timestamp }) => {
      const { pathname, search } = new URL(request.url)
      if (!/^\/(rest|auth)\/v1\//.test(pathname) || request.method === 'OPTIONS') return
      const what = `${request.method} ${pathname.replace('/rest/v1/', '')}${search}`
      const entry = { what, start: timestamp, end: 0 }
      requests.push(entry)
      open.set(requestId, entry)
    })
    const answered = ({ requestId, timestamp }: { requestId: string; timestamp: number }) => {
      const entry = open.get(requestId)
      if (entry) entry.end = timestamp
      open.delete(requestId)
    }
    // An answer without a body is never said to have loaded.
    browser.on('Network.responseReceived', answered)
    browser.on('Network.loadingFailed', answered)

    const rounds: { ms: number; begin: number; requests: Request[] }[] = []
    for (let round = 0; round < ROUNDS; round++) {
      requests = []
      open.clear()
      await page.reload()
      // A request that the browser gave up may never be reported as ended.
      for (let wait = 0; wait === 0 || (open.size && wait < 10); wait++) await page.waitForTimeout(QUIET_MS)
      const begin = Math.min(...requests.map(({ start }) => start))
      const ms = 1000 * (Math.max(...requests.map(({ end }) => end)) - begin)
      rounds.push({ ms, begin, requests })
    }
    const ms = median(rounds.map(round => round.ms))
    const typical = rounds.find(round => round.ms === ms)
    if (!typical) throw new Error('Nothing was measured')
    const { begin } = typical
    const known = new Set<string>()
    const repeated = typical.requests.filter(({ what }) => known.size === known.add(what).size)
    if (process.env.DETAILS) {
      for (const { what, start, end } of typical.requests)
        console.log(
          `  ${(1000 * (start - begin)).toFixed(0)}–${(1000 * (end - begin)).toFixed(0)} ms ${what}`,
        )
    }
    console.log(
      `Opening home, ${LATENCY_MS} ms an answer: ${typical.requests.length} requests in ${(ms / 1000).toFixed(1)} s ` +
        `(goal 1), ${repeated.length} asked twice`,
    )
  })
