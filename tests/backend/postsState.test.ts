/*
 * Checks posts and reels, with their likes, comments and notices, by driving the app's own state
 * against a running test backend. Three apps stay open for the whole run: Ana writes, Ben looks
 * on, and a moderator decides. A table of adapters gives both kinds one set of calls, so the
 * shared tests run once for posts and once for reels; a few plain tests at the end concern posts
 * and reports. What a test stores stays in the backend, so tests look items up by id or compare
 * with what was there before.
 */
import type { FeedChange } from '#/state/feed/posts'
import { startTestBackend, type TestBackend } from '../backend'
import { openApp, until } from '../member'

type App = Awaited<ReturnType<typeof openApp>>

let backend: TestBackend
let ana: App
let ben: App
let staff: App

beforeAll(async () => {
  // The backend has to run before an app can be opened on it. Ana and Ben are opened by name, the
  // moderator as a member that the backend has already made.
  backend = await startTestBackend()
  ana = await openApp(backend, 'Ana')
  ben = await openApp(backend, 'Ben')
  staff = await openApp(backend, await backend.staff('moderator'))
})
afterAll(async () => {
  // The apps close before the backend they talk to is stopped.
  await Promise.all([ana, ben, staff].map(app => app.close()))
  await backend.stop()
})

let errors: jest.SpyInstance
beforeEach(() => {
  // Refusals and lost answers are provoked on purpose below, so console.error is muted. The spy is
  // made anew before each test and taken off after it.
  errors = jest.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => errors.mockRestore())

/** What posts and reels, and the comments on them, do alike under different names. */
const kinds = [
  {
    kind: 'post' as const,
    table: 'posts' as const,
    id: 'postId',
    create: (app: App) => app.state().createPost('Our day', [], 'image'),
    load: (app: App) => app.state().loadPosts(),
    receive: (app: App, change: { item_id: string; visible: boolean }) =>
      app.state().receivePostChange(change),
    // The cast narrows both lists to the fields that the shared tests read; nothing is converted
    // at run time.
    held: (app: App) =>
      app.state().posts as { id: string; liked: boolean; likeCount: number; commentCount: number }[],
    like: (app: App, id: string) => app.state().toggleLike(id),
    remove: (app: App, id: string) => app.state().deletePost(id),
    reject: (app: App, id: string) => app.state().adminRejectPost(id, 'Spam'),
    loadComments: (app: App) => app.state().loadComments(),
    // With an item id alone this reads earlier comments of the item; a comment id as second
    // argument asks for earlier replies to that comment instead.
    earlier: (app: App, ...of: [string, string?]) => app.state().loadEarlierComments(...of),
    refresh: (app: App, id: string) => app.state().refreshComments(id),
    comments: (app: App, id: string) => app.state().getComments(id),
    // The arguments are taken from the store's own signature, so the optional parent, sticker and
    // message type stay in step with it.
    comment: (app: App, ...comment: Parameters<ReturnType<App['state']>['addComment']>) =>
      app.state().addComment(...comment),
    edit: (app: App, id: string, text: string) => app.state().editComment(id, text),
    uncomment: (app: App, id: string) => app.state().deleteComment(id),
    // The comment's id comes first and the id of the item it stands under second; both are plain
    // strings, so the compiler would not notice a swap.
    likeComment: (app: App, id: string, on: string) => app.state().toggleCommentLike(id, on),
  },
  {
    kind: 'reel' as const,
    table: 'reels' as const,
    id: 'reelId',
    create: (app: App) =>
      app.state().createReel('https://example.com/storage/v1/object/public/media/reel.mp4', 'Our day'),
    load: (app: App) => app.state().loadReels(),
    receive: (app: App, change: { item_id: string; visible: boolean }) =>
      app.state().receiveReelChange(change),
    held: (app: App) =>
      app.state().reels as { id: string; liked: boolean; likeCount: number; commentCount: number }[],
    like: (app: App, id: string) => app.state().toggleReelLike(id),
    remove: (app: App, id: string) => app.state().deleteReel(id),
    reject: (app: App, id: string) => app.state().adminRejectReel(id, 'Spam'),
    loadComments: (app: App) => app.state().loadReelComments(),
    earlier: (app: App, ...of: [string, string?]) => app.state().loadEarlierReelComments(...of),
    refresh: (app: App, id: string) => app.state().refreshReelComments(id),
    comments: (app: App, id: string) => app.state().getReelComments(id),
    comment: (app: App, ...comment: Parameters<ReturnType<App['state']>['addReelComment']>) =>
      app.state().addReelComment(...comment),
    edit: (app: App, id: string, text: string) => app.state().editReelComment(id, text),
    uncomment: (app: App, id: string) => app.state().deleteReelComment(id),
    likeComment: (app: App, id: string, on: string) => app.state().toggleReelCommentLike(id, on),
  },
]

describe.each(kinds)('$kind', on => {
  // Looks at what the app holds now and sends no request, so undefined means "not on this member's
  // screen", not "not stored".
  const find = (app: App, id: string) => on.held(app).find(item => item.id === id)
  // Writes straight to the table as the moderator and tells no app; the others learn of it through
  // a load or through tell. The query is sent when it is awaited, not when it is built.
  const approve = (id: string) =>
    staff.supabase.from(on.table).update({ moderation_status: 'approved' }).eq('id', id)

  /** What members are told about an item, as a live change brings it. */
  const tell = async (app: App, id: string) => {
    // The row is read with the member's own rights and handed over by hand, so no test has to wait
    // for a socket. Without exactly one row, data is null and the app is told nothing.
    const { data } = await app.supabase.from('feed_changes').select().eq('item_id', id).single()
    if (data) await on.receive(app, data)
  }

  async function publish(author = ana) {
    const id = (await on.create(author))?.id ?? ''
    await approve(id)
    // Loading comes after the approval, since Ben's list would not get the item before it.
    // Afterwards all three apps hold the item.
    await Promise.all([ana, ben, staff].map(app => on.load(app)))
    return id
  }

  /** Sends, and loses the answer on its way back. */
  const loseAnswer = async (send: () => Promise<unknown>) => {
    // The real fetch is kept before the spy replaces it; looked up inside the mock, it would be
    // the mock itself and call itself without end.
    const { fetch } = globalThis
    const lost = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, init) => {
      const answer = await fetch(address, init)
      // Hits inserts into a table and lets the rest through: "rest/v1/posts?select=" matches,
      // while "rest/v1/rpc/name" has a slash after the word and does not. The request has been
      // answered by then, so the row is stored although the app sees a failure.
      if (init?.method === 'POST' && /rest\/v1\/\w+\?/.test(String(address)))
        throw new TypeError('fetch failed')
      return answer
    })
    expect(await send()).toBeNull()
    lost.mockRestore()
  }

  test('is stored once when its answer got lost and it is sent again, and so are comments', async () => {
    // Asks the server rather than the app's state. The length is compared with the one before,
    // because Ana may have items from elsewhere in the run.
    const stored = async () =>
      (await ana.supabase.from(on.table).select('id').eq('user_id', ana.id)).data?.map(({ id }) => id) ?? []
    const before = await stored()
    await loseAnswer(() => on.create(ana))
    // Sending the same content again has to answer with the row that the first attempt stored: one
    // row more than before, not two.
    const item = await on.create(ana)
    expect(item).not.toBeNull()
    expect(await stored()).toHaveLength(before.length + 1)
    expect(await stored()).toContain(item?.id)

    const id = item?.id ?? ''
    await loseAnswer(() => on.comment(ana, id, 'Lovely'))
    const comment = await on.comment(ana, id, 'Lovely')
    await on.refresh(ana, id)
    expect(on.comments(ana, id).map(one => one.id)).toEqual([comment?.id])
    // Said twice on purpose.
    await on.comment(ana, id, 'Lovely')
    // Equal text alone does not make a repeat. The earlier comment was answered, so the same words
    // sent after it are a second comment.
    expect(on.comments(ana, id)).toHaveLength(2)
    await on.remove(ana, id)
  })

  /** Nobody waits for a notice to be sent, so it can be a moment late. */
  const notices = async (app: App, id: string) => {
    // A member's notices pile up over the tests, so they are narrowed to this item by the id in
    // their data, under postId or reelId.
    const read = async () => {
      const { data } = await app.supabase
        .from('notifications')
        .select('title, message, data')
        .order('created_at')
      return data?.filter(notice => (notice.data as Record<string, string>)[on.id] === id)
    }
    // No data and a length of 0 are both falsy, so this goes on asking until the first notice is
    // there. It does not wait for a certain number.
    await until(async () => (await read())?.length)
    return read()
  }

  test('comes to others once approved, and stays with its author alone when withdrawn', async () => {
    const id = (await on.create(ana))?.id ?? ''
    // The author sees the new item on top before anybody has approved it.
    expect(on.held(ana)[0]?.id).toBe(id)
    await on.load(ben)
    expect(find(ben, id)).toBeUndefined()

    await approve(id)
    await Promise.all([ana, ben, staff].map(app => tell(app, id)))
    expect(on.held(ben)[0]).toMatchObject({ id, userName: 'Ana', likeCount: 0 })
    // Ana held the item already; the live change must update it in place and not add it a second
    // time.
    expect(on.held(ana).filter(item => item.id === id)).toHaveLength(1)

    expect(await on.reject(ben, id)).toBe(false)
    expect(await on.reject(staff, id)).toBe(true)
    // The moderator's own list drops the item with the rejection itself, before any live change is
    // handed over.
    expect(find(staff, id)).toBeUndefined()
    // The same kind of change ends differently: Ben loses the item, while its author keeps it
    // together with the reason.
    await Promise.all([tell(ana, id), tell(ben, id)])
    expect(find(ben, id)).toBeUndefined()
    expect(find(ana, id)).toMatchObject({ moderationStatus: 'rejected', moderationReason: 'Spam' })
  })

  test('approved and withdrawn at once stays away', async () => {
    const id = await publish()
    // Neither call waits for the other. The row is still approved on the server, so fetching it
    // for the first change would succeed; the later withdrawal has to win all the same.
    await Promise.all([
      on.receive(ben, { item_id: id, visible: true }),
      on.receive(ben, { item_id: id, visible: false }),
    ])
    expect(find(ben, id)).toBeUndefined()
  })

  test('is deleted by its author only', async () => {
    const id = await publish()
    expect(await on.remove(ben, id)).toBe(false)
    expect(find(ben, id)).toBeDefined()
    expect(await on.remove(ana, id)).toBe(true)
    expect(find(ana, id)).toBeUndefined()
  })

  test('is liked at once, tells its author, and ends as it was tapped last', async () => {
    const id = await publish()
    // Not awaited yet, so that the next line sees the state before the server has answered.
    const tap = on.like(ben, id)
    expect(find(ben, id)).toMatchObject({ liked: true, likeCount: 1 })
    await tap
    expect(await notices(ana, id)).toEqual([
      { title: 'New Like', message: `Ben liked your ${on.kind}`, data: { [on.id]: id, userId: ben.id } },
    ])
    // The item is liked at this point, so three taps go off, on, off. They leave together, and the
    // reload proves that the server ended on the last one as well.
    await Promise.all([on.like(ben, id), on.like(ben, id), on.like(ben, id)])
    await on.load(ben)
    expect(find(ben, id)).toMatchObject({ liked: false, likeCount: 0 })
  })

  test('a refused like is taken back on screen', async () => {
    const id = await publish()
    const comment = (await on.comment(ana, id, 'Look'))?.id ?? ''
    // Ben must hold the comment before the block is set, so that there is something on his screen
    // to take the like back from.
    await on.loadComments(ben)
    const block = { blocker_id: ana.id, blocked_id: ben.id }
    await ana.supabase.from('blocked_users').insert(block)
    await on.like(ben, id)
    expect(find(ben, id)).toMatchObject({ liked: false, likeCount: 0 })
    expect(await on.likeComment(ben, comment, id)).toBe(false)
    expect(on.comments(ben, id)[0]).toMatchObject({ liked: false, likeCount: 0 })
    // Ana and Ben are shared by all tests here; a block left behind would spoil those that follow.
    await ana.supabase.from('blocked_users').delete().match(block)
  })

  test('comments and replies stand in their threads and tell whom they answer', async () => {
    const id = await publish()
    // 51 characters, of which the notice keeps the first 50 and adds dots. The ring takes two
    // UTF-16 units, at positions 50 and 51, so cutting by units would split it in half.
    const long = `${'a'.repeat(49)}💍!`
    const first = await on.comment(ben, id, long)
    await on.loadComments(ana)
    // Exactly 50 characters, the longest text that is quoted whole and without dots.
    const reply = await on.comment(ana, id, 'b'.repeat(50), first?.id)
    // An answer to a reply leaves the thread as it was: the replyCount stays 1 and the
    // commentCount 2, for the comment and its one reply. Ben gets no second notice either.
    await on.comment(ana, id, 'Nested', reply?.id)

    expect(on.comments(ana, id)).toMatchObject([
      { content: long, userName: 'Ben', replyCount: 1, replies: [{ userName: 'Ana' }] },
    ])
    expect(find(ana, id)?.commentCount).toBe(2)
    const about = { [on.id]: id, commentId: first?.id, userId: ben.id }
    expect(await notices(ana, id)).toEqual([
      {
        title: 'New Comment',
        message: `Ben commented on your ${on.kind}: "${'a'.repeat(49)}💍..."`,
        data: about,
      },
    ])
    expect(await notices(ben, id)).toEqual([
      {
        title: 'New Reply',
        message: `Ana replied to your comment: "${'b'.repeat(50)}"`,
        data: { [on.id]: id, commentId: reply?.id, parentCommentId: first?.id, userId: ana.id },
      },
    ])
  })

  test('comments are edited, liked and deleted by whom they belong to', async () => {
    const id = await publish()
    const first = (await on.comment(ana, id, 'First'))?.id ?? ''
    await on.comment(ana, id, 'Answer', first)
    await on.comment(ana, id, 'Second')
    await on.loadComments(ben)

    expect(await on.edit(ben, first, 'Ha')).toBeNull()
    expect(await on.uncomment(ben, first)).toBe(false)
    expect(await on.edit(ana, first, 'Better')).toMatchObject({ content: 'Better' })
    expect(await on.likeComment(ana, first, id)).toBe(true)
    expect(on.comments(ana, id)[0]).toMatchObject({ content: 'Better', liked: true, likeCount: 1 })

    // Three comments stand here. Deleting the first takes its answer along, so 3 - 2 = 1 is left
    // in the count.
    expect(await on.uncomment(ana, first)).toBe(true)
    expect(on.comments(ana, id)).toMatchObject([{ content: 'Second' }])
    // The answer went with it.
    expect(find(ana, id)?.commentCount).toBe(1)
  })

  test('a sticker has a picture and no text, and is not edited', async () => {
    const id = await publish()
    const { rows } = await backend.pool.query(
      `with pack as (insert into sticker_packs (name) values ('Hearts') returning id)
       insert into stickers (pack_id, name, image_url) select id, 'Heart', 'heart.png' from pack returning id`,
    )
    // The null is the missing parent. The text given is dropped, and the stored content is empty.
    const sticker = await on.comment(ana, id, 'ignored', null, rows[0].id, 'sticker')
    expect(sticker).toMatchObject({ content: '', stickerImageUrl: 'heart.png', messageType: 'sticker' })
    expect(await on.edit(ana, sticker?.id ?? '', 'Ha')).toBeNull()
    await on.loadComments(ana)
    // Compared in full: what sending answered must equal what a fresh load builds from the server.
    expect(on.comments(ana, id)).toEqual([sticker])
  })

  test('long threads are read in pages, newest first', async () => {
    const id = await publish()
    const comments = on.kind === 'post' ? 'comments' : 'reel_comments'
    // The content is the number itself and created_at grows by a second with it, so order can be
    // read off the texts. Without that offset the rows of one insert would share the same now().
    const write = (from: number, to: number, parentId: string | null = null) =>
      backend.pool.query(
        `insert into ${comments} (${on.kind}_id, user_id, content, parent_comment_id, created_at)
          select $1, $2, n::text, $3, now() + n * interval '1 second' from generate_series(${from}, ${to}) n
          returning id`,
        [id, ben.id, parentId],
      )
    const { rows } = await write(1, 25)
    // The row at index 24 is comment 25, the newest, so the first page holds the comment whose
    // replies are paged below.
    await write(1, 25, rows[24].id)

    const texts = () => on.comments(ana, id).map(comment => comment.content)
    // Both ends are included: numbers(16) has 25 + 1 - 16 = 10 entries, "16" to "25".
    const numbers = (from: number, to = 25) =>
      Array.from({ length: to + 1 - from }, (_, index) => String(from + index))
    await on.loadComments(ana)
    expect(texts()).toEqual(numbers(16))
    // The answer says whether more is left. This call reaches back to 6, so 1 to 5 remain; the
    // next brings them and answers false.
    expect(await on.earlier(ana, id)).toBe(true)
    expect(await on.earlier(ana, id)).toBe(false)
    expect(texts()).toEqual(numbers(1))

    const last = () => on.comments(ana, id).at(-1)
    expect(last()).toMatchObject({ replyCount: 25 })
    await on.earlier(ana, id, last()?.id)
    expect(last()?.replies.map(reply => reply.content)).toEqual(numbers(6))

    await write(26, 27)
    await on.refresh(ana, id)
    expect(texts()).toEqual(numbers(1, 27))
    // 27 comments and the 25 replies make 52.
    expect(find(ana, id)?.commentCount).toBe(52)
    // More than a page is new: nothing stands behind a gap.
    await write(28, 40)
    // Of the 13 new ones a page brings 31 to 40. Keeping 1 to 27 would hide that 28 to 30 are
    // missing, so the older ones are dropped, and true says that there is more to read.
    expect(await on.refresh(ana, id)).toBe(true)
    expect(texts()).toEqual(numbers(31, 40))
  })

  test('a restricted member is told instead of writing', async () => {
    const rik = await openApp(backend, 'Rik')
    const id = await publish()
    await backend.pool.query(
      `insert into user_restrictions (user_id, restricted_feature, reason) values ($1, 'all', 'Spam')`,
      [rik.id],
    )
    expect(await on.create(rik)).toBeNull()
    expect(await on.comment(rik, id, 'Hello')).toBeNull()
    // The refused writes also put the reason into the state from which the ban dialog is shown.
    expect(rik.state()).toMatchObject({ banModalVisible: true, banModalData: { reason: 'Spam' } })
    await rik.close()
  })
})

test('an edited post keeps its place and its likes', async () => {
  const { createPost, editPost, toggleLike } = ana.state()
  const first = (await createPost('First', [], 'image'))?.id ?? ''
  const second = (await createPost('Second', [], 'image'))?.id ?? ''
  await toggleLike(first)
  const row = await editPost(
    first,
    'Edited',
    ['https://example.com/storage/v1/object/public/media/a.mp4'],
    'video',
  )
  expect(row).toMatchObject({ content: 'Edited', updated_at: expect.any(String) })
  // Newest first, and the edit moves nothing: Second stays above First. Only the top two are
  // compared, since Ana holds posts from before.
  expect(ana.state().posts.slice(0, 2)).toMatchObject([
    { id: second },
    { id: first, content: 'Edited', mediaType: 'video', liked: true },
  ])
  expect(await ben.state().editPost(first, 'Ha', [], 'image')).toBeNull()
})

test('reports are filed, and a profile has no content id', async () => {
  // Ben is the one reported. Who reports is not passed in; the row must name the signed-in member.
  expect(await ana.state().reportContent('profile', '', ben.id, 'Other', undefined)).toMatchObject({
    content_id: null,
    status: 'pending',
    reporter_id: ana.id,
  })
})

test('a withdrawn post leaves other members’ lists live, and a comment disturbs nobody', async () => {
  const changes: unknown[] = []
  // The socket gets Ben's current access token before the channel joins, so the changes sent to
  // him are chosen by his rights.
  await ben.supabase.realtime.setAuth()
  const channel = ben.supabase.channel('posts_realtime')
  const table = { event: '*', schema: 'public', table: 'feed_changes', filter: 'kind=eq.post' } as const
  channel.on<FeedChange>('postgres_changes', table, change => {
    changes.push(change)
    void ben.state().receivePostChange(change.new as FeedChange)
  })
  // The post may be approved only once the channel is confirmed; a change made earlier could pass
  // unheard.
  await new Promise<void>(resolve => {
    channel.subscribe(status => status === 'SUBSCRIBED' && resolve())
  })
  const id = (await ana.state().createPost('Live', [], 'image'))?.id ?? ''
  const holdsIt = () => ben.state().posts.some(post => post.id === id)

  await staff.supabase.from('posts').update({ moderation_status: 'approved' }).eq('id', id)
  // Ben has to hold the post before it is withdrawn, otherwise the later wait would end at once
  // and prove nothing.
  await until(holdsIt)
  await ana.state().addComment(id, 'First')
  await staff.state().adminRejectPost(id, 'Spam')
  await until(() => !holdsIt())
  // One change for the approval and one for the withdrawal. Neither creating the post nor
  // commenting on it reached Ben.
  expect(changes).toHaveLength(2)
})
