/*
 * Drives the app's store for Ana and Ben against a running backend and checks that what it shows
 * agrees with what the backend accepted. Actions are called on `state()`, and results are read
 * from the store again or from the database through the pool. Refusals are real ones, caused by
 * revoking a right, blocking a member or renaming a procedure for a while. Both apps keep their
 * state across tests, so the order matters: the follow made by the first test is the one that the
 * second fails to remove.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

type App = Awaited<ReturnType<typeof openApp>>

let backend: TestBackend
let ana: App
let ben: App

beforeAll(async () => {
  backend = await startTestBackend()
  ana = await openApp(backend, 'Ana Silva')
  ben = await openApp(backend, 'Ben')
})
afterAll(async () => {
  await Promise.all([ana.close(), ben.close()])
  await backend.stop()
})

const quietly = async <Result>(task: () => Promise<Result>) => {
  const log = jest.spyOn(console, 'error').mockImplementation()
  try {
    // The await matters: without it `finally` would bring the log back while the task is still
    // running.
    return await task()
  } finally {
    log.mockRestore()
  }
}

/** What the backend refuses for a while. */
async function without(right: string, table: string, task: () => Promise<unknown>) {
  // The right is taken from the role that all signed-in members share, so it is gone for both apps
  // while the task runs.
  await backend.pool.query(`revoke ${right} on ${table} from authenticated`)
  await quietly(task)
  await backend.pool.query(`grant ${right} on ${table} to authenticated`)
}

describe('follows and blocks', () => {
  test('a follow is held, announced, and made once however often it is tapped', async () => {
    // Taken from the state before there is any follow, yet `isFollowing` is true afterwards: these
    // functions look at the current store when they are called.
    const { followUser, isFollowing } = ana.state()
    // Both calls start before either is answered, like a double tap. One makes the follow and the
    // other gets null, and as `toMatchObject` compares the length of arrays too, Ben must have
    // exactly one notice.
    const [first, second] = await Promise.all([followUser(ben.id), followUser(ben.id)])
    expect(first).toMatchObject({ followerId: ana.id, followingId: ben.id })
    expect(second).toBeNull()
    expect(isFollowing(ben.id)).toBe(true)
    await ben.state().loadNotifications()
    expect(ben.state().notifications).toMatchObject([
      {
        type: 'follow',
        message: 'Ana Silva started following you',
        data: { followerId: ana.id },
        read: false,
      },
    ])
  })

  test('a refused change is not shown as done', async () => {
    await without('delete', 'follows', () => ana.state().unfollowUser(ben.id))
    expect(ana.state().isFollowing(ben.id)).toBe(true)
    await ben.state().blockUser(ana.id)
    // Removes the old follow first, so that the next attempt fails because of Ben's block and not
    // because the follow already exists.
    await ana.state().unfollowUser(ben.id)
    expect(await quietly(() => ana.state().followUser(ben.id))).toBeNull()
    expect(ana.state().follows).toEqual([])
    // Later tests follow again between these two, so the block has to go.
    await ben.state().unblockUser(ana.id)
    expect(ben.state().isBlocked(ana.id)).toBe(false)
  })

  test('a follow stands though its notice fails', async () => {
    await backend.pool.query('alter function create_notification rename to elsewhere')
    const follow = await quietly(() => ana.state().followUser(ben.id))
    // Renamed back before anything is expected, so a failed expectation can't leave the procedure
    // missing for the tests that come after.
    await backend.pool.query('alter function elsewhere rename to create_notification')
    expect(follow).toMatchObject({ followingId: ben.id })
  })

  test('blocking ends the own follow and leaves the other', async () => {
    // Ana still follows Ben from the test before, so there is now a follow each way. Her block
    // removes hers only, and repeating the block returns undefined.
    await ben.state().followUser(ana.id)
    expect(await ana.state().blockUser(ben.id)).toMatchObject({ blocked_id: ben.id })
    expect(await ana.state().blockUser(ben.id)).toBeUndefined()
    expect([ana.state().isBlocked(ben.id), ana.state().isFollowing(ben.id)]).toEqual([true, false])
    const { rows } = await backend.pool.query('select follower_id from follows')
    expect(rows).toEqual([{ follower_id: ben.id }])

    // Empties the list by hand, so that the id found afterwards must have come from the backend.
    ana.useApp.setState({ blockedUserIds: [] })
    await Promise.all([ana.state().loadBlocks(), ana.state().loadFollows(), ben.state().loadFollows()])
    expect([ana.state().blockedUserIds, ana.state().follows]).toEqual([[ben.id], []])
    expect(ben.state().follows).toHaveLength(1)
    await ana.state().unblockUser(ben.id)
  })

  test('all follows are loaded, also beyond one answer', async () => {
    await backend.pool.query(
      `with crowd as (insert into auth.users (email) select n || '@c.example' from generate_series(1, 1100) n returning id)
       insert into follows (follower_id, following_id) select $1, id from crowd`,
      [ana.id],
    )
    await ana.state().loadFollows()
    // Ana follows nobody before this, so 1100 is the exact number. The set counts distinct ids: a
    // row loaded twice can't make up for one left out.
    expect(new Set(ana.state().follows.map(({ id }) => id)).size).toBe(1100)
  })
})

describe('notifications', () => {
  // Writes past the app, so the store learns of the row only by loading it or being handed it. The
  // cast keeps `created_at` a string, where the driver would make it a Date.
  const send = async (title: string) => {
    const { rows } = await backend.pool.query(
      `insert into notifications (user_id, type, title) values ($1, 'other', $2)
       returning id, user_id, type, title, message, data, read, created_at::text`,
      [ben.id, title],
    )
    return rows[0]
  }
  const titles = () => ben.state().notifications.map(({ title }) => title)

  // Ben's store outlives each test, so emptying the table alone would leave earlier titles in it.
  beforeEach(async () => {
    await backend.pool.query('delete from notifications')
    await ben.state().loadNotifications()
    ben.useApp.setState({ notifications: [] })
  })

  test('live and read notifications meet once, the newest in front', async () => {
    await send('first')
    await ben.state().loadNotifications()
    const second = await send('second')
    ben.state().receiveNotification(second)
    // The same row arrives twice and must show once. The one after it is addressed to Ana and must
    // not show at all.
    ben.state().receiveNotification(second)
    ben.state().receiveNotification({ ...second, id: 'x', user_id: ana.id })
    await send('third')
    await ben.state().loadNewNotifications()
    expect(titles()).toEqual(['third', 'second', 'first'])
  })

  test('are marked, deleted and cleared; a refusal leaves them', async () => {
    // Sent one after the other, so the times of creation rise and the list reads c, b, a: `newest`
    // is c and `next` is b.
    for (const title of ['a', 'b', 'c']) await send(title)
    await ben.state().loadNotifications()
    const [newest, next] = ben.state().notifications
    await ben.state().markNotificationAsRead(newest?.id ?? '')
    expect(ben.state().getUnreadNotificationsCount()).toBe(2)

    await without('delete', 'notifications', async () => {
      expect(await ben.state().deleteNotification(next?.id ?? '')).toBe(false)
      expect(await ben.state().clearAllNotifications()).toBe(false)
    })
    expect(titles()).toEqual(['c', 'b', 'a'])
    expect(await ben.state().deleteNotification(next?.id ?? '')).toBe(true)
    await ben.state().loadNotifications()
    // Loaded afresh, so this shows that the read mark of c and the removal of b reached the
    // backend and were not just changed in the store.
    expect(ben.state().notifications).toMatchObject([{ title: 'c', read: true }, { title: 'a' }])
    expect(await ben.state().clearAllNotifications()).toBe(true)
    expect(titles()).toEqual([])
  })

  test('are polled until told otherwise', async () => {
    const until = async (title: string) => {
      // Looks up to 100 times, 50 ms apart, so about 5 seconds pass before the expectation fails
      // with the missing title.
      for (let i = 0; i < 100 && !titles().includes(title); i++)
        await new Promise(done => setTimeout(done, 50))
      expect(titles()).toContain(title)
    }
    await send('at once')
    ben.state().startNotificationPolling()
    // Starting twice must not leave a second poller behind, since polling is stopped only once
    // below and no request may follow.
    ben.state().startNotificationPolling()
    await until('at once')
    await send('later')
    await until('later')
    ben.state().stopNotificationPolling()
    const reads = jest.spyOn(globalThis, 'fetch')
    await new Promise(done => setTimeout(done, 2200))
    expect(reads).not.toHaveBeenCalled()
    reads.mockRestore()
  })

  test('a refusal and a missing procedure have names of their own', async () => {
    const notify = () => quietly(() => ana.state().createNotification(ben.id, 'payment_approved', '', ''))
    await expect(notify()).rejects.toMatchObject({ name: 'NotificationRLSError' })
    await backend.pool.query('alter function create_notification rename to elsewhere')
    await expect(notify()).rejects.toMatchObject({ name: 'NotificationFunctionMissing' })
    await backend.pool.query('alter function elsewhere rename to create_notification')
    // With the procedure back, Ana may send herself a notice of any type. It needs no expectation,
    // as a rejection would fail the test.
    await ana.state().createNotification(ana.id, 'anything', '', '')
  })
})

describe('restrictions', () => {
  // Restrictions pile up during the test: none is removed, so each check has to choose among all
  // those added so far.
  const restrict = (feature: string, reason: string | null = null) =>
    backend.pool.query(
      'insert into user_restrictions (user_id, restricted_feature, reason) values ($1, $2, $3)',
      [ana.id, feature, reason],
    )

  test('open the message that fits, the heavier one first', async () => {
    const check = () => ana.state().isRestrictedFrom('messages')
    const shown = () => ana.state().banModalData
    // Array items are evaluated from left to right, so the flag is read only after the check,
    // which is what opens the message, has finished.
    expect([await check(), ana.state().banModalVisible]).toEqual([false, false])

    await restrict('messages')
    expect([await check(), ana.state().banModalVisible]).toEqual([true, true])
    // No reason was stored, so a standard sentence for the feature stands in. The next restriction
    // has one, and 'Spam' is shown as it is.
    expect(shown()).toMatchObject({
      reason: expect.stringMatching(/^You are currently restricted from sending messages due to a violation/),
      restrictionType: 'feature_restriction',
      restrictedFeature: 'messages',
      restrictionId: expect.any(String),
    })
    expect(await ana.state().isRestrictedFrom('comments')).toBe(false)

    await restrict('all', 'Spam')
    await check()
    expect(shown()).toMatchObject({ reason: 'Spam', restrictionType: 'full_ban', restrictedFeature: 'all' })

    await backend.pool.query('update users set banned_at = now() where id = $1', [ana.id])
    await check()
    // The ban outranks both restrictions still in place. The message is replaced and not merged:
    // `toEqual` would fail if a feature or an id were left over from the one before.
    expect(shown()).toEqual({
      reason: expect.stringMatching(/^Your account has been suspended due to/),
      restrictionType: 'full_ban',
    })
  })
})
