/*
 * Tests the reading of schedules as plain calls with a text and a time, then the job runner and
 * the sender of HTTP requests on a real database. The database tests share one backend, started
 * before them and stopped after them, so what one test plans must be cleared before the next. Jobs
 * and requests run in the background, so their results are polled for with `eventually` rather
 * than awaited.
 */
import http from 'node:http'
import type { AddressInfo } from 'node:net'
import path from 'node:path'
import { startTestBackend, type TestBackend } from '../../tests/backend'
import { readSchedule } from './schedule'

// '10/20' has no upper end and runs to 59, which gives 10, 30 and 50. 2026-03-01 is a Sunday, so
// '0 0 * * 7' is due. '0 0 2 * 0' is due as well, since of two given kinds of day one is enough;
// with a star for the weekday, '0 0 2 * *' needs the 2nd.
test.each([
  ['* * * * *', '2026-03-01T10:11:00Z', true],
  ['* * * * *', '2026-03-01T10:11:01Z', false],
  ['*/15 9-17 * * *', '2026-03-01T17:45:00Z', true],
  ['*/15 9-17 * * *', '2026-03-01T18:00:00Z', false],
  ['5,35 */6 * * *', '2026-03-01T12:35:00Z', true],
  ['10/20 * * * *', '2026-03-01T12:50:00Z', true],
  ['0 0 1 * *', '2026-03-01T00:00:00Z', true],
  ['0 0 * * 7', '2026-03-01T00:00:00Z', true],
  ['0 0 2 * 0', '2026-03-01T00:00:00Z', true],
  ['0 0 2 * *', '2026-03-01T00:00:00Z', false],
  ['20 seconds', '2026-03-01T00:00:40Z', true],
  ['20 seconds', '2026-03-01T00:00:41Z', false],
])('%s at %s: %s', (schedule, time, due) => {
  expect(readSchedule(schedule)(new Date(time))).toBe(due)
})

// '0 seconds' falls outside 1 to 59, is then tried as cron fields and fails because it has two
// parts instead of five.
test.each(['', '* * * *', '60 * * * *', '5-1 * * * *', '*/0 * * * *', 'x * * * *', '0 seconds'])(
  'no schedule: "%s"',
  schedule => expect(() => readSchedule(schedule)).toThrow('not understood'),
)

describe('in the database', () => {
  let backend: TestBackend
  const query = async (sql: string, values?: unknown[]) => (await backend.pool.query(sql, values)).rows

  beforeAll(async () => {
    backend = await startTestBackend({ projectDir: path.resolve('local/fixture') })
  })
  afterAll(() => backend.stop())

  // Any falsy result means "not yet". Only the pauses are counted, 750 of 20 ms, so slow queries
  // lengthen the wait beyond 15 seconds.
  async function eventually<T>(find: () => Promise<T | undefined | false>): Promise<T> {
    for (let waited = 0; waited < 15_000; waited += 20) {
      const found = await find()
      if (found) return found
      await new Promise(resolve => setTimeout(resolve, 20))
    }
    throw new Error(`Waited in vain: ${find}`)
  }

  test('a job runs on time, never twice at once, and a failing one stops nobody', async () => {
    const log = jest.spyOn(console, 'error').mockImplementation()
    await query('create table runs (started timestamptz, ended timestamptz)')
    await query(`select cron.schedule('broken', '1 second', 'select 1 / 0')`)
    // A run takes at least 1.3 seconds and falls due every second, so the next one is due while it
    // still runs.
    await query(`select cron.schedule('slow', '1 second', $$
      do 'declare t timestamptz := clock_timestamp(); begin
        perform pg_sleep(1.3); insert into runs values (t, clock_timestamp()); end' $$)`)
    const runs = await eventually(async () => {
      const rows = await query('select started, ended from runs order by started')
      return rows.length >= 2 && rows
    })
    expect(runs[1].started.getTime()).toBeGreaterThanOrEqual(runs[0].ended.getTime())
    expect(log).toHaveBeenCalledWith('Job broken: division by zero')
    // Otherwise both jobs would go on running during the next test.
    await query(`select cron.unschedule('broken'), cron.unschedule('slow')`)
    log.mockRestore()
  })

  test('a request is sent after its transaction is committed, and its answer kept', async () => {
    const received: string[] = []
    const server = http.createServer((request, response) => {
      request.on('data', data => received.push(`${request.url} ${request.headers['x-from']} ${data}`))
      request.on('end', () => {
        // '/silent' is left without an answer, so that the request runs into its timeout.
        if (request.url !== '/silent') response.writeHead(201, { 'content-type': 'text/plain' }).end('thanks')
      })
    })
    await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
    const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    const post = `select net.http_post($1, '{"n": 1}', params := '{"a": "b c"}', headers := '{"X-From": "sql"}') as id`
    const answerTo = (id: string) =>
      eventually(async () => (await query('select * from net._http_response where id = $1', [id]))[0])

    // The transaction needs a connection of its own, as `pool.query` may take another one for each
    // statement.
    const client = await backend.pool.connect()
    await client.query('begin')
    await client.query(post, [`${url}/rolled-back`])
    await client.query('rollback; begin')
    const { id } = (await client.query(post, [url])).rows[0]
    // Gives a request that is wrongly sent before the commit the time to arrive, so that the empty
    // list means something.
    await new Promise(resolve => setTimeout(resolve, 100))
    expect(received).toEqual([])
    await client.query('commit')
    client.release()

    expect(await answerTo(id)).toMatchObject({ status_code: 201, content: 'thanks', timed_out: false })
    // One entry also shows that the rolled-back request never arrived. The blank in 'b c' becomes
    // a plus sign in the query string.
    expect(received).toEqual(['/?a=b+c sql {"n": 1}'])

    const [silent] = await query('select net.http_post($1, timeout_milliseconds := 50) as id', [
      `${url}/silent`,
    ])
    expect(await answerTo(silent.id)).toMatchObject({ status_code: null, timed_out: true })
    // A failure other than a timeout must be stored with a message and without the timeout mark.
    const [nobody] = await query(`select net.http_post('http://127.0.0.1:1/') as id`)
    expect(await answerTo(nobody.id)).toMatchObject({
      timed_out: false,
      error_msg: expect.stringMatching('.'),
    })
    server.closeAllConnections()
    server.close()
  })
})
