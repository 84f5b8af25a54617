import { addSamples } from '../samples/samples'
import { median } from './figures'
import { LATENCY_MS, slowDown, withProduct } from './phone'

const ROUNDS = 5
const QUIET_MS = 1500

interface Request {
  id: string
  what: string
  start: number
  end: number
}

/** What a member of the sample community waits for at the start, the app itself being on their phone already. */
export const measureHome = () =>
  withProduct(async ({ addMember, openPhone, backend }) => {
    const robin = await addMember('Robin Ashdown')
    await addSamples(backend, robin.email)
    const page = await openPhone(robin)
    await page.waitForTimeout(QUIET_MS)
    const browser = await slowDown(page, { slowNetwork: true, latency: LATENCY_MS })
    const open = new Map<string, Request>()
    let requests: Request[] = []
    browser.on('Network.requestWillBeSent', ({ requestId, request, timestamp }) => {
      const { pathname, search } = new URL(request.url)
      if (!/^\/(rest|auth)\/v1\//.test(pathname) || request.method === 'OPTIONS') return
      const what = `${request.method} ${pathname.replace('/rest/v1/', '')}${search}`
      const entry = { id: requestId, what, start: timestamp, end: 0 }
      requests.push(entry)
      open.set(requestId, entry)
    })
    const answered = ({ requestId, timestamp }: { requestId: string; timestamp: number }) => {
      const entry = open.get(requestId)
      if (entry) entry.end = timestamp
      open.delete(requestId)
    }
    // An answer without a body is never said to have loaded, and one with a body is there only then.
    browser.on('Network.responseReceived', answered)
    browser.on('Network.loadingFailed', answered)
    browser.on('Network.loadingFinished', ({ requestId, timestamp }) => {
      const entry = requests.find(request => request.id === requestId)
      if (entry) entry.end = timestamp
    })

    const rounds: { ms: number; begin: number; requests: Request[]; repeated: Request[] }[] = []
    for (let round = 0; round < ROUNDS; round++) {
      requests = []
      open.clear()
      await page.reload()
      // A request that the browser gave up may never be reported as ended.
      for (let wait = 0; wait === 0 || (open.size && wait < 10); wait++) await page.waitForTimeout(QUIET_MS)
      const begin = Math.min(...requests.map(({ start }) => start))
      // Once the live channels are open, the app asks again for what may have changed meanwhile. Nobody waits for that.
      const known = new Set<string>()
      const repeated = requests.filter(({ what }) => known.size === known.add(what).size)
      const awaited = requests.filter(request => !repeated.includes(request))
      const ms = 1000 * (Math.max(...awaited.map(({ end }) => end)) - begin)
      rounds.push({ ms, begin, requests, repeated })
    }
    const ms = median(rounds.map(round => round.ms))
    const typical = rounds.find(round => round.ms === ms)
    if (!typical) throw new Error('Nothing was measured')
    const { begin } = typical
    if (process.env.DETAILS) {
      for (const { what, start, end } of typical.requests)
        console.log(
          `  ${(1000 * (start - begin)).toFixed(0)}–${(1000 * (end - begin)).toFixed(0)} ms ${what}`,
        )
    }
    return [
      { what: 'all that it shows was answered after', value: ms / 1000, unit: 's', atMost: 1 },
      { what: 'requests', value: typical.requests.length, unit: '' },
      { what: 'asked twice', value: typical.repeated.length, unit: '' },
    ]
  })
