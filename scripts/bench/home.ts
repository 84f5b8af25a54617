/*
 * Reloads the app of one well-connected member over a slow network and times the requests it makes
 * to its backend. Listeners on the browser's network events fill `requests` and move entries out
 * of `open` as they end; each round empties both before it reloads. Requests that repeat an
 * earlier one are set apart, and the wait is counted up to the last of the others. The round with
 * the median time then supplies the sizes and counts, so that these belong together.
 */
import type pg from 'pg'
import { median } from './figures'
import { growNetwork } from './network'
import { LATENCY_MS, slowDown, withProduct } from './phone'

const ROUNDS = 5
const QUIET_MS = 1500

interface Request {
  what: string
  start: number
  end: number
  bytes: number
}

/** What a member with many friends waits for at the start, the app itself being on their phone already. */
export const measureHome = () =>
  withProduct(async ({ addMember, openPhone, pool }) => {
    const ana = await addMember('Ana Silva')
    // Has to come before `befriend`, which picks friends among these members: 1000 posts bring 100
    // members, enough for forty.
    await growNetwork(pool, 0, 1000)
    await befriend(pool, ana.id)
    const page = await openPhone(ana)
    await page.waitForTimeout(QUIET_MS)
    const browser = await slowDown(page, { slowNetwork: true, latency: LATENCY_MS })
    const open = new Map<string, Request>()
    let requests: Request[] = []
    browser.on('Network.requestWillBeSent', ({ requestId, request, timestamp }) => {
      const { pathname, search } = new URL(request.url)
      // Leaves out files of the app itself, and the preflights that a browser sends ahead of some
      // requests, which would count them twice.
      if (!/^\/(rest|auth)\/v1\//.test(pathname) || request.method === 'OPTIONS') return
      const what = `${request.method} ${pathname.replace('/rest/v1/', '')}${search}`
      // The browser's timestamps are in seconds, hence the factors of 1000 further down. The entry
      // sits in both collections, so what `end` writes through `open` shows in `requests` too.
      const entry = { what, start: timestamp, end: 0, bytes: 0 }
      requests.push(entry)
      open.set(requestId, entry)
    })
    // The first ending wins: once an entry has left `open`, a later event for the same id changes
    // nothing, and ids from before the round are ignored.
    const end = (requestId: string, timestamp: number, bytes = 0) => {
      const entry = open.get(requestId)
      if (entry) Object.assign(entry, { end: timestamp, bytes })
      open.delete(requestId)
    }
    browser.on('Network.loadingFinished', one => end(one.requestId, one.timestamp, one.encodedDataLength))
    browser.on('Network.loadingFailed', one => end(one.requestId, one.timestamp))
    // An answer without a body is never said to have loaded.
    browser.on('Network.responseReceived', ({ requestId, timestamp, response }) => {
      if (response.status === 204) end(requestId, timestamp)
    })

    const rounds: { ms: number; begin: number; requests: Request[]; repeated: Request[] }[] = []
    for (let round = 0; round < ROUNDS; round++) {
      // A new array and not an emptied one, since the previous round still holds its own. The
      // listeners look the variable up at each event, so they follow.
      requests = []
      open.clear()
      await page.reload()
      // A request that the browser gave up may never be reported as ended.
      for (let wait = 0; wait === 0 || (open.size && wait < 10); wait++) await page.waitForTimeout(QUIET_MS)
      const begin = Math.min(...requests.map(({ start }) => start))
      // Once the live channels are open, the app asks again for what may have changed meanwhile. Nobody waits for that.
      const known = new Set<string>()
      // The size is read before the addition and again after it; equal sizes mean the text was
      // known. For A, B, A the pairs are 0 and 1, 1 and 2, 2 and 2, so just the last is a repeat.
      const repeated = requests.filter(({ what }) => known.size === known.add(what).size)
      const awaited = requests.filter(request => !repeated.includes(request))
      // If the first request starts at 12.0 and the awaited ones end at 12.4 and 12.9, this gives
      // 900 ms.
      const ms = 1000 * (Math.max(...awaited.map(({ end }) => end)) - begin)
      rounds.push({ ms, begin, requests, repeated })
    }
    const ms = median(rounds.map(round => round.ms))
    // Needs the median to be one of the measured times, as the middle one of an odd number of
    // rounds is; a value between two rounds would end in the error below.
    const typical = rounds.find(round => round.ms === ms)
    if (!typical) throw new Error('Nothing was measured')
    const { begin } = typical
    if (process.env.DETAILS) {
      for (const { what, start, end, bytes } of typical.requests)
        console.log(
          `  ${(1000 * (start - begin)).toFixed(0)}–${(1000 * (end - begin)).toFixed(0)} ms, ${bytes} bytes: ${what}`,
        )
    }
    return [
      { what: 'all that it shows was answered after', value: ms / 1000, unit: 's', atMost: 1 },
      {
        what: 'received',
        value: typical.requests.reduce((sum, { bytes }) => sum + bytes, 0) / 1024,
        unit: 'KB',
      },
      { what: 'requests', value: typical.requests.length, unit: '' },
      { what: 'asked twice', value: typical.repeated.length, unit: '' },
    ]
  })

/** Gives somebody forty friends whom they follow, each with a chat of thirty messages and a story. */
async function befriend(pool: pg.Pool, member: string) {
  // The order makes the forty the same in each statement that uses this, so follows, chats and
  // stories belong to the same people. Each statement has to mention `$1`, since Postgres refuses
  // a parameter that a statement does not use; the last one does so in its condition.
  const friends = `(select id from users where email like 'member%' order by id limit 40) friend`
  for (const statement of [
    `insert into follows (follower_id, following_id) select $1, id from ${friends}`,
    `insert into conversations (participant_ids) select array[$1, id]::uuid[] from ${friends}`,
    `insert into messages (conversation_id, sender_id, receiver_id, content, created_at)
     select id, participant_ids[1 + n % 2], participant_ids[2 - n % 2], 'What about Saturday, number ' || n || '?',
       now() - n * interval '2 hours'
     from conversations, generate_series(1, 30) n where $1 = participant_ids[1]`,
    `insert into statuses (user_id, content_type, text_content, privacy_level, expires_at)
     select id, 'text', 'A day by the sea', 'public', now() + interval '20 hours' from ${friends} where $1 <> id`,
  ])
    await pool.query(statement, [member])
}
