/*
 * Plays members of the app against one running backend, each member in an app opened for them.
 * Tests act through one member's `state()` and then load or refresh another's, so what is compared
 * has passed through the backend. `offline` makes `fetch` fail for the length of a task; what was
 * asked meanwhile waits in that member's queue until `syncOfflineQueue` carries it out. The tests
 * share the backend and reuse names, and the name search in the first test expects exactly one Ana
 * Silva, so that test has to run before others add theirs.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

let backend: TestBackend
/**
 * Filled by `open`, so that `afterAll` can close what any test opened, failed ones included.
 */
const apps: { close(): Promise<void> }[] = []
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(async () => {
  // The apps are clients of the backend and close before it stops.
  await Promise.all(apps.map(app => app.close()))
  await backend.stop()
})
// Gives `console.error` back after the first test silences it, even if that test fails halfway.
afterEach(() => jest.restoreAllMocks())

/**
 * Counts up so that no two members share a number: the first gets +12125550100, the next
 * +12125550101.
 */
let lastNumber = 2_125_550_100

/**
 * Signs up a member whose number counts as verified. Writing it through the pool skips the
 * verification that a member would go through.
 */
async function open(name: string) {
  const member = await backend.member(name)
  const phone = `+1${lastNumber++}`
  await backend.pool.query('update users set phone_number = $2, phone_verified = true where id = $1', [
    member.id,
    phone,
  ])
  const app = await openApp(backend, member, {
    // A function, so that these modules load when it is called and not together with this test
    // file. The `typeof import` parts are types only and load nothing.
    modules: () => ({
      queue: require('#/state/registry/offlineQueue') as typeof import('#/state/registry/offlineQueue'),
      dialogs: require('#/lib/dialogs') as typeof import('#/lib/dialogs'),
    }),
  })
  apps.push(app)
  return { ...app, ...app.extra, name, phone }
}
type App = Awaited<ReturnType<typeof open>>

/** Nothing reaches the backend while `task` runs. */
async function offline(task: () => Promise<unknown>) {
  // A TypeError is what `fetch` itself rejects with when the network fails, as opposed to an
  // answer that carries an error status.
  const fetch = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'))
  const logs = [
    jest.spyOn(console, 'error').mockImplementation(),
    jest.spyOn(console, 'log').mockImplementation(),
  ]
  try {
    await task()
  } finally {
    // Restores in `finally`, since a failed assertion inside `task` would otherwise leave the
    // connection cut for what follows.
    for (const spy of [fetch, ...logs]) spy.mockRestore()
  }
}

const register = (who: App, partner: App) =>
  who.state().createRelationship(partner.name, partner.phone, 'serious')

/**
 * Requests are loaded first because `getPendingRequests` answers from the state. With none there,
 * the empty id goes to the backend and the test fails at that call or soon after.
 */
const acceptFirst = async (who: App) => {
  await who.state().loadRelationshipRequests()
  const [request] = who.state().getPendingRequests()
  await who.state().acceptRelationshipRequest(request?.id ?? '')
}

/**
 * Refreshes before reading, because the other member's action happened in another app. Undefined
 * means that there is no current relationship.
 */
const status = async (who: App) => {
  await who.state().refreshRelationships()
  return who.state().getCurrentUserRelationship()?.status
}

test('two members live through a relationship, and a third finds it', async () => {
  const [ana, ben, cleo] = [await open('Ana Silva'), await open('Ben Okafor'), await open('Cleo Tan')]
  expect(await register(ana, ben)).toMatchObject({
    userId: ana.id,
    status: 'pending',
    partnerPhone: ben.phone,
  })
  expect(ana.state().getCurrentUserRelationship()?.status).toBe('pending')
  await acceptFirst(ben)
  expect(ben.state().getCurrentUserRelationship()).toMatchObject({
    status: 'verified',
    partnerName: 'Ana Silva',
  })
  expect(ben.state().getPendingRequests()).toEqual([])
  expect(await status(ana)).toBe('verified')

  const found = { fullName: 'Ana Silva', relationshipStatus: 'verified', partnerName: 'Ben Okafor' }
  // Neither the case nor the spaces around the name matter. `toMatchObject` with an array also
  // compares its length, so one hit is the only hit.
  expect(await cleo.state().searchUsers(' ANA silva ')).toMatchObject([found])
  // Without its first two characters, +12125550100 is searched as 2125550100.
  expect(await cleo.state().searchUsers(ana.phone.slice(2))).toMatchObject([found])
  expect(await cleo.state().loadMemberRelationship(ben.id)).toMatchObject({ partnerName: 'Ana Silva' })

  const id = ana.state().getCurrentUserRelationship()?.id ?? ''
  // Cleo isn't part of the relationship: her attempt gives null and leaves no dispute, as the
  // single entry below confirms.
  expect(await cleo.state().endRelationship(id)).toBeNull()
  const dispute = await ana.state().endRelationship(id)
  expect(dispute).toMatchObject({ status: 'pending', _notificationError: null })
  const asked = { disputeId: dispute?.id, initiatedByName: 'Ana Silva', partnerName: 'Ben Okafor' }
  for (const who of [ana, ben]) {
    expect(await who.state().getPendingEndRelationshipRequests()).toMatchObject([asked])
  }
  jest.spyOn(console, 'error').mockImplementation()
  // Whoever asked for the end can't confirm it too, or one side could end the relationship alone.
  await expect(ana.state().confirmEndRelationship(dispute?.id ?? '')).rejects.toThrow('Your partner answers')
  await ben.state().rejectEndRelationship(dispute?.id ?? '')
  expect(await ana.state().getPendingEndRelationshipRequests()).toEqual([])

  // A rejected request doesn't block a later one. This opens a second dispute, which has to be
  // confirmed by its own id.
  const again = await ana.state().endRelationship(id)
  await ben.state().confirmEndRelationship(again?.id ?? '')
  expect(ben.state().getCurrentUserRelationship()).toBeUndefined()
  expect(await status(ana)).toBeUndefined()
  const [hit] = await cleo.state().searchUsers('ana silva')
  expect(hit?.relationshipStatus).toBeUndefined()
  await ana.state().loadDisputes()
  // The later dispute comes first, so the order is part of what is checked.
  expect(ana.state().disputes.map(({ resolution }) => resolution)).toEqual(['confirmed', 'rejected'])
})

test('an alert about a second registration can be read and removed', async () => {
  const [ana, ben, cleo] = [await open('Ana Silva'), await open('Ben Okafor'), await open('Cleo Tan')]
  await register(ana, ben)
  // Ana registers Cleo while her registration with Ben still stands, and it is Ben who gets the
  // alert about her.
  await register(ana, cleo)
  await ben.state().loadCheatingAlerts()
  const [alert] = ben.state().cheatingAlerts
  await ben.state().markCheatingAlertAsRead(alert?.id ?? '')
  expect(ben.state().cheatingAlerts).toMatchObject([{ read: true, partnerUserId: ana.id }])
  await ben.state().deleteCheatingAlert(alert?.id ?? '')
  // Loads again, so that an alert removed only from the state would reappear here.
  await ben.state().loadCheatingAlerts()
  expect(ben.state().cheatingAlerts).toEqual([])
})

test('what is done offline is done once when the connection is back, for its member only', async () => {
  const [ana, ben] = [await open('Ana Silva'), await open('Ben Okafor')]
  await offline(async () => {
    await expect(register(ana, ben)).rejects.toThrow(
      'Relationship queued for sync. Will be created when connection is restored.',
    )
    // An invalid number is refused before anything is queued: the sync below meets one entry, not
    // two.
    await expect(ana.state().createRelationship('Ben', '555', 'serious')).rejects.toThrow(
      'Invalid phone number',
    )
    // Still offline, the sync counts an error and keeps the entry, which is read from the queue
    // right after.
    expect(await ana.queue.syncOfflineQueue()).toEqual({ synced: 0, conflicts: 0, errors: 1 })
  })

  const [entry] = await ana.queue.getOfflineQueue()
  expect(entry).toMatchObject({
    type: 'create',
    memberId: ana.id,
    deviceId: expect.stringMatching(/^device-/),
  })
  // Somebody else signs in on this device first.
  await ben.storage.setItem('@relationship_offline_queue', JSON.stringify([entry]))
  // The entry carries Ana's `memberId`, so Ben's sync passes over it: it counts neither as synced
  // nor as an error, and it stays stored.
  expect(await ben.queue.syncOfflineQueue()).toEqual({ synced: 0, conflicts: 0, errors: 0 })
  expect(await ben.queue.getOfflineQueue()).toHaveLength(1)

  // Two syncs started together must not register the couple twice. The first carries out the entry
  // and the second finds nothing to do: 1 and 0.
  const [first, second] = await Promise.all([ana.queue.syncOfflineQueue(), ana.queue.syncOfflineQueue()])
  expect([first.synced, second.synced]).toEqual([1, 0])
  expect(await status(ana)).toBe('pending')

  await ben.state().loadRelationshipRequests()
  const [request] = ben.state().getPendingRequests()
  // Unlike creating and ending, accepting offline doesn't reject; a dialog tells the member that
  // it will be done later.
  await offline(() => ben.state().acceptRelationshipRequest(request?.id ?? ''))
  expect(ben.dialogs.firstDialog()?.message).toMatch('as soon as you are connected again')
  // The backend hasn't heard of the acceptance yet, but a request with a queued answer stays off
  // the list even after loading.
  await ben.state().loadRelationshipRequests()
  expect(ben.state().getPendingRequests()).toEqual([])
  expect(await ben.queue.syncOfflineQueue()).toMatchObject({ synced: 1 })
  expect(await status(ana)).toBe('verified')

  const id = ana.state().getCurrentUserRelationship()?.id ?? ''
  await offline(async () => {
    await expect(ana.state().endRelationship(id)).rejects.toThrow('end request queued for sync')
  })
  await ana.queue.syncOfflineQueue()
  // Syncing the end request only opens a dispute. The relationship stays verified until Ben
  // answers.
  expect(await status(ana)).toBe('verified')
  expect(await ben.state().getPendingEndRelationshipRequests()).toHaveLength(1)
})

test('what the backend refuses for good leaves the queue, and the member is told', async () => {
  const ana = await open('Ana Silva')
  await offline(async () => {
    // The call rejects because it was queued; only what the later sync makes of the entry matters
    // here.
    await ana
      .state()
      .createRelationship('Me', ana.phone, 'serious')
      .catch(() => {})
  })
  // Counted as an error like a lost connection, but the entry is gone afterwards, because trying
  // again would get the same refusal.
  expect(await ana.queue.syncOfflineQueue()).toEqual({ synced: 0, conflicts: 0, errors: 1 })
  expect(await ana.queue.getOfflineQueue()).toEqual([])
  expect(ana.dialogs.firstDialog()?.message).toContain('This is you. Please choose your partner.')
})

test('a number that isn’t the chosen partner’s is said to be another one', async () => {
  const [ana, ben] = [await open('Ana Silva'), await open('Ben Okafor')]
  // The fourth argument says which member was chosen. Ben's number is one from the counter, so
  // +12125559999 can't be his.
  await expect(
    ana.state().createRelationship('Ben', '+12125559999', 'serious', ben.id),
  ).rejects.toMatchObject({
    code: '22023',
    message:
      "Phone number mismatch: The selected user's phone number does not match the provided phone number (+12125559999). Please verify you selected the correct person.",
  })
})
