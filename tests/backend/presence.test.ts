/*
 * Checks what presence is stored for a member and what others are shown of it. Ana's row is
 * changed through her app or directly in the database, then read raw through the pool and as Ben's
 * app sees it. The tests share that one row and run in order: the batch test counts on Ana having
 * been left online and visible to everyone by the test before it.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { openApp, until } from '../member'

type App = Awaited<ReturnType<typeof openApp>>

let backend: TestBackend
let ana: App
let ben: App

beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben] = [await openApp(backend, 'Ana'), await openApp(backend, 'Ben')]
})
afterAll(async () => {
  await Promise.all([ana.close(), ben.close()])
  await backend.stop()
})

const stored = async () =>
  (await backend.pool.query('select * from user_status where user_id = $1', [ana.id])).rows[0]
const seenByBen = async () => (await ben.state().getUserStatus(ana.id))?.statusType

// The cases stand on both sides of each limit: online turns away at 6 minutes and offline at 15,
// away turns offline at 21. Busy does not fade with silence, even after 3 days.
test.each([
  ['online', '5 min 59 s', 'online'],
  ['online', '6 min', 'away'],
  ['online', '14 min 59 s', 'away'],
  ['online', '15 min', 'offline'],
  ['away', '20 min 59 s', 'away'],
  ['away', '21 min', 'offline'],
  ['busy', '3 days', 'busy'],
])('%s and silent for %s is shown as %s', async (status, silence, shown) => {
  // Moves the last sign of life into the past instead of waiting for time to go by.
  await backend.pool.query(
    'update user_status set status_type = $2, last_active_at = now() - $3::interval where user_id = $1',
    [ana.id, status, silence],
  )
  expect(await seenByBen()).toBe(shown)
})

test('nobody learns more than a member shows', async () => {
  const readTime = () => ben.supabase.from('user_status').select('last_active_at').eq('user_id', ana.id)
  const time = async () => (await ben.state().getUserStatus(ana.id))?.lastActiveAt
  await ana.state().updateUserStatus('online')
  expect(await time()).toBeTruthy()
  expect(await ana.state().updateStatusPrivacy('everyone', 'contacts')).toBe(true)
  expect([await seenByBen(), await time()]).toEqual(['online', undefined])
  // 42501 is insufficient privilege: the time is withheld from a direct query too, not just left
  // out by the app.
  expect((await readTime()).error?.code).toBe('42501')
  // Ana's following Ben makes him one of her contacts; Ben does nothing himself.
  await ana.state().followUser(ben.id)
  expect(await time()).toBeTruthy()
  await ana.state().updateStatusPrivacy('nobody', 'nobody')
  expect(await seenByBen()).toBe('offline')
  await ana.state().updateStatusPrivacy('everyone', 'everyone')
})

test('many are asked about in one request, and the assistant is always here', async () => {
  // Made before the spy is set, so that this request is not counted.
  const { data: assistant } = await ana.supabase.rpc('create_ai_user').throwOnError()
  const requests = jest.spyOn(globalThis, 'fetch')
  const answers = await Promise.all([assistant, ana.id, ben.id].map(id => ben.state().getUserStatus(id)))
  expect(requests).toHaveBeenCalledTimes(1)
  requests.mockRestore()
  expect(answers.map(status => status?.statusType)).toEqual(['online', 'online', 'offline'])
})

test('a member changes only their own presence; an empty text takes the stored one away', async () => {
  expect(await ana.state().updateUserStatus('busy', 'At work')).toBe(true)
  expect(await stored()).toMatchObject({ status_type: 'busy', custom_status_text: 'At work' })
  await ana.state().updateUserStatus('busy', '')
  expect((await stored()).custom_status_text).toBeNull()
  // The upsert fails with an error. The plain update after it may simply match no row and report
  // none, so the stored status is read to be sure.
  const { error } = await ben.supabase.from('user_status').upsert({ user_id: ana.id, status_type: 'offline' })
  expect(error?.code).toBe('42501')
  await ben.supabase.from('user_status').update({ status_type: 'offline' }).eq('user_id', ana.id)
  expect((await stored()).status_type).toBe('busy')
})

test('presence follows the app, and is kept alive while it is in front', async () => {
  // A second app for the same member as Ana, so stored() reads the row that it writes.
  const cy = await openApp(backend, ana.member, {
    modules: () => require('#/state/presence/showPresence') as typeof import('#/state/presence/showPresence'),
  })
  const beats: (() => void)[] = []
  // The beat is caught rather than timed, so the test can run it at will.
  const timer = jest.spyOn(globalThis, 'setInterval').mockImplementation((beat, ms) => {
    expect(ms).toBe(30_000)
    beats.push(beat as () => void)
    return 0 as never
  })
  cy.extra.showPresence()
  timer.mockRestore()
  const isStored = (status: string) => until(async () => (await stored()).status_type === status)
  await isStored('online')

  // A beat has to renew the time alone and leave the chosen "busy" as it is.
  await backend.pool.query("update user_status set last_active_at = 'epoch', status_type = 'busy'")
  beats[0]?.()
  await until(async () => (await stored()).last_active_at > new Date(0))
  expect((await stored()).status_type).toBe('busy')

  cy.setAppState('background')
  await isStored('away')
  cy.setAppState('active')
  await isStored('online')
  await backend.pool.query('delete from user_status')
  await cy.state().stayOnline()
  expect(await stored()).toMatchObject({ status_type: 'online', status_visibility: 'everyone' })
  await cy.close()
  // Once closed, the app must no longer react to going into the background.
  cy.setAppState('background')
  expect((await stored()).status_type).toBe('online')
})
