/*
 * Checks what members, staff and visitors may do with posts, reels, their comments and likes, and
 * with reports and sticker packs. Requests go through each person's own client, so the database's
 * rules decide; the pool is used to prepare what a client shouldn't write. One block of tests runs
 * twice, for posts and for reels, with table and column names taken from kinds. The members and
 * their rows are shared and not reset, so tests that count make an item of their own or rely on
 * what earlier ones left.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let ben: Member
let blocked: Member
let banned: Member
let moderator: Member

beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben, blocked, banned, moderator] = await Promise.all([
    backend.member('Ana'),
    backend.member('Ben'),
    backend.member('Zoe'),
    backend.member('Rik'),
    backend.staff('moderator'),
  ])
  // This block holds for the whole file, so Zoe can serve wherever someone blocked by Ana is
  // needed.
  await ana.client.from('blocked_users').insert({ blocker_id: ana.id, blocked_id: blocked.id })
})
afterAll(() => backend.stop())

/** Refused with the code for a missing right, or silently: nothing came back. */
async function expectRefusal(attempt: PromiseLike<{ data: unknown; error: { code: string } | null }>) {
  const { data, error } = await attempt
  // An insert that breaks a rule is an error, while reads, updates and deletes pass over rows they
  // may not touch and return an empty list. An insert that succeeds without select() fails here
  // too, because its data is null and not [].
  if (error) expect(error.code).toBe('42501')
  else expect(data).toEqual([])
}

/**
 * The attempt has to end in select(): without it no rows come back, and the length can't be
 * checked.
 */
async function expectSuccess(attempt: PromiseLike<{ data: unknown; error: unknown }>) {
  const { data, error } = await attempt
  expect(error).toBeNull()
  expect(data).toHaveLength(1)
}

/**
 * The two kinds differ in names and in the text column, content for posts and caption for reels.
 * Both tables of comment likes call their column comment_id, so that one isn't listed.
 */
const kinds = [
  {
    items: 'posts',
    item: 'post_id',
    comments: 'comments',
    likes: 'post_likes',
    commentLikes: 'comment_likes',
    text: 'content',
    content: { content: 'Hello' },
  },
  {
    items: 'reels',
    item: 'reel_id',
    comments: 'reel_comments',
    likes: 'reel_likes',
    commentLikes: 'reel_comment_likes',
    text: 'caption',
    content: { caption: 'Hello', video_url: 'https://example.com/storage/v1/object/public/media/reel.mp4' },
  },
]

describe.each(kinds)('$items', kind => {
  // Made once for each kind and used by several tests: an approved item of Ana's, one that still
  // waits, and her comment on the approved one. A test that needs to withdraw or delete an item
  // publishes its own.
  let approved: string
  let pending: string
  let comment: string

  // Inserts as the author, checks that the item starts out pending, and lets the moderator set any
  // other status. Returns the id, so callers get an item that went through the same steps as a
  // real one.
  async function publish(author: Member, status = 'approved') {
    const { data, error } = await author.client
      .from(kind.items)
      .insert({ user_id: author.id, ...kind.content })
      .select('id, moderation_status')
      .single()
    expect(error).toBeNull()
    expect(data?.moderation_status).toBe('pending')
    if (status !== 'pending') {
      // The review names Ana as the moderator on purpose of the check below: the row has to come
      // back with the id of whoever really reviewed it.
      const review = { moderation_status: status, moderated_by: ana.id }
      const answer = await moderator.client
        .from(kind.items)
        .update(review)
        .eq('id', data?.id)
        .select('moderated_by')
      expect(answer.data).toEqual([{ moderated_by: moderator.id }])
    }
    return data?.id as string
  }

  // What is passed in more comes last and wins, so { user_id: ana.id } makes Ben write in Ana's
  // name. It returns the query, which is sent once it is awaited, so callers can hand it to
  // expectRefusal or expectSuccess.
  const write = (author: Member, on: string, more = {}) =>
    author.client
      .from(kind.comments)
      .insert({ [kind.item]: on, user_id: author.id, content: 'Nice', ...more })
      .select()

  beforeAll(async () => {
    approved = await publish(ana)
    pending = await publish(ana, 'pending')
    // Needs the approved item, since comments on a pending one are refused to others and this one
    // has to be readable.
    comment = (await write(ana, approved)).data?.[0].id
  })

  test('what one may not do is refused', async () => {
    const items = (who: Member) => who.client.from(kind.items)
    const likes = (who: Member) => who.client.from(kind.likes)
    const like = (who: Member, id: string) => ({ [kind.item]: id, user_id: who.id })
    // Approved as well, so Ben could comment here; his answer is refused because its parent
    // belongs to another item.
    const elsewhere = await publish(ana)

    // Each entry is a function, so a query is built when its turn comes and the key can name the
    // rule that failed.
    const refusals: Record<string, () => Parameters<typeof expectRefusal>[0]> = {
      'reading what waits for review': () => items(ben).select().eq('id', pending),
      'publishing for another': () =>
        items(ben)
          .insert({ user_id: ana.id, ...kind.content })
          .select(),
      'approving at creation': () =>
        items(ben)
          .insert({ user_id: ben.id, ...kind.content, moderation_status: 'approved' })
          .select(),
      'approving one’s own': () =>
        items(ana).update({ moderation_status: 'approved' }).eq('id', pending).select(),
      'setting a counter': () => items(ana).update({ comment_count: 9 }).eq('id', approved).select(),
      'setting the likes': () => items(ana).update({ like_count: 9 }).eq('id', approved).select(),
      'beginning with likes': () =>
        items(ana)
          .insert({ user_id: ana.id, ...kind.content, like_count: 9 })
          .select(),
      'setting the likes of a comment': () =>
        ana.client.from(kind.comments).update({ like_count: 9 }).eq('id', comment).select(),
      'editing another’s': () =>
        items(ben)
          .update({ [kind.text]: 'Ha' })
          .eq('id', approved)
          .select(),
      'editing another’s as staff': () =>
        items(moderator)
          .update({ [kind.text]: 'Ha' })
          .eq('id', approved)
          .select(),
      'deleting another’s': () => items(ben).delete().eq('id', approved).select(),
      'liking for another': () => likes(ben).insert(like(ana, approved)).select(),
      'liking what one can’t read': () => likes(ben).insert(like(ben, pending)).select(),
      'liking the item of who blocked me': () => likes(blocked).insert(like(blocked, approved)).select(),
      'commenting for another': () => write(ben, approved, { user_id: ana.id }),
      'commenting on what one can’t read': () => write(ben, pending),
      'commenting on the item of who blocked me': () => write(blocked, approved),
      'answering a comment of another item': () => write(ben, elsewhere, { parent_comment_id: comment }),
      'editing another’s comment': () =>
        ben.client.from(kind.comments).update({ content: 'Ha' }).eq('id', comment).select(),
      'deleting another’s comment': () => ben.client.from(kind.comments).delete().eq('id', comment).select(),
      'liking the comment of who blocked me': () =>
        blocked.client.from(kind.commentLikes).insert({ comment_id: comment, user_id: blocked.id }).select(),
    }
    for (const [what, attempt] of Object.entries(refusals)) {
      // Without the name in front, a failure would only show a code or a list, not which of the
      // attempts went through.
      await expectRefusal(attempt()).catch(error => {
        throw new Error(`${what}: ${error.message}`)
      })
    }
  })

  test('who was blocked can’t answer the blocker’s comment elsewhere', async () => {
    const bens = await publish(ben)
    const anas = (await write(ana, bens)).data?.[0].id
    // Shows that Zoe may comment on Ben's item. The refusal in the next line therefore comes from
    // whose comment she answers.
    await expectSuccess(write(blocked, bens))
    await expectRefusal(write(blocked, bens, { parent_comment_id: anas }))
  })

  test('likes and comments can be taken back after a block, a ban and a withdrawal', async () => {
    // A new member, because the ban below would spoil a shared one for the tests that follow.
    const guest = await backend.member('Guest')
    const id = await publish(ana)
    const mine = { [kind.item]: id, user_id: guest.id }
    await expectSuccess(guest.client.from(kind.likes).insert(mine).select())
    const written = (await write(guest, id)).data?.[0].id

    // From here three obstacles are piled up after the like and the comment were written: the
    // block, the ban and the rejected item. The two deletions at the end have to succeed in spite
    // of all three.
    await ana.client.from('blocked_users').insert({ blocker_id: ana.id, blocked_id: guest.id })
    const edit = guest.client.from(kind.comments).update({ content: 'I see you' }).eq('id', written)
    // Editing ends with the block already, before the ban is set, so the two can't be confused.
    await expectRefusal(edit.select())
    await backend.pool.query('update users set banned_at = now() where id = $1', [guest.id])
    await moderator.client.from(kind.items).update({ moderation_status: 'rejected' }).eq('id', id)

    // Deleting with select() returns the row only if the guest can still read it, so this also
    // covers reading one's own like.
    await expectSuccess(guest.client.from(kind.likes).delete().match(mine).select())
    await expectSuccess(guest.client.from(kind.comments).delete().eq('id', written).select())
  })

  test('a restricted member neither writes nor edits, but deletes', async () => {
    // Both are written before the restriction, since afterwards there would be nothing to edit or
    // delete.
    const id = await publish(banned)
    const written = (await write(banned, approved)).data?.[0].id
    // $1 serves twice, giving two rows for one member: for posts these restrict 'posts' and
    // 'comments', for reels 'reels' and 'reel_comments'. The second run can therefore still
    // publish at its start.
    const restrict = `insert into user_restrictions (user_id, restricted_feature) values ($1, $2), ($1, $3)`
    await backend.pool.query(restrict, [banned.id, kind.items, kind.comments])

    const item = () => banned.client.from(kind.items)
    await expectRefusal(
      item()
        .insert({ user_id: banned.id, ...kind.content })
        .select(),
    )
    await expectRefusal(
      item()
        .update({ [kind.text]: 'New' })
        .eq('id', id)
        .select(),
    )
    await expectRefusal(write(banned, approved))
    await expectRefusal(
      banned.client.from(kind.comments).update({ content: 'New' }).eq('id', written).select(),
    )
    await expectSuccess(item().delete().eq('id', id).select())
  })

  test('a sticker is no text to edit', async () => {
    const sticker = (await write(ana, approved, { message_type: 'sticker', content: '' })).data?.[0].id
    // Ana wrote the sticker herself, so it is the kind of message that stops the edit, not who
    // owns it.
    await expectRefusal(ana.client.from(kind.comments).update({ content: 'Ha' }).eq('id', sticker).select())
  })

  test('the comment count follows threads that go with their first comment', async () => {
    const id = await publish(ana)
    const count = async () =>
      (await ana.client.from(kind.items).select('comment_count').eq('id', id).single()).data?.comment_count
    const first = (await write(ben, id)).data?.[0].id
    // Sent at the same time, so the count also has to survive answers that arrive together.
    await Promise.all([1, 2, 3].map(() => write(ben, id, { parent_comment_id: first })))
    await write(ana, id)
    // The first comment, three answers and Ana's comment make 5. Deleting the first takes its
    // answers along, 5 - 4 = 1, though Ben's request names a single row.
    expect(await count()).toBe(5)
    await ben.client.from(kind.comments).delete().eq('id', first)
    expect(await count()).toBe(1)
  })

  test('members hear of what is published, edited and withdrawn, and of nothing else', async () => {
    const id = await publish(ana, 'pending')
    // Reads as Ben, who has no part in the item. The result is undefined as long as no change was
    // recorded.
    const heard = async () => {
      const { data } = await ben.client.from('feed_changes').select().eq('item_id', id)
      return data?.[0]
    }
    await ana.client
      .from(kind.items)
      .update({ [kind.text]: 'Better' })
      .eq('id', id)
    expect(await heard()).toBeUndefined()

    await moderator.client.from(kind.items).update({ moderation_status: 'approved' }).eq('id', id)
    // The whole row is kept, so that the comparison after Ben's comment notices any field that
    // changed, not just visible.
    const approval = await heard()
    expect(approval).toMatchObject({ visible: true })

    await write(ben, id)
    expect(await heard()).toEqual(approval)

    await moderator.client.from(kind.items).update({ moderation_status: 'rejected' }).eq('id', id)
    expect(await heard()).toMatchObject({ visible: false })
    await ana.client.from(kind.items).delete().eq('id', id)
    // The entry outlives its item: after the deletion there is still a row, and it says that the
    // item is no longer visible.
    expect(await heard()).toMatchObject({ visible: false })
  })

  test('visitors read what is approved, who wrote it and how it was received, and no more', async () => {
    const visitor = backend.visitor()
    // Names the foreign key to follow, for posts users!posts_user_id_fkey, so that the embedded
    // user is the author and not someone linked in another way.
    const author = `users!${kind.items}_user_id_fkey(full_name, profile_picture)`
    const { data } = await visitor.from(kind.items).select(`id, ${author}`).in('id', [approved, pending])
    // Both ids were asked for, and the pending one is left out without an error.
    expect(data).toEqual([{ id: approved, users: { full_name: 'Ana', profile_picture: null } }])

    await ben.client.from(kind.likes).insert({ [kind.item]: approved, user_id: ben.id })
    const { data: liked } = await visitor.from(kind.items).select('like_count').eq('id', approved)
    // The earlier attempts to like this item were refused, so Ben's is the first. A new test that
    // likes it before this point would change the number.
    expect(liked).toEqual([{ like_count: 1 }])

    // A visitor gets the number of likes but not who gave them.
    await expectRefusal(visitor.from(kind.likes).select())
    await expectRefusal(visitor.from('users').select('email'))
    // The moderator has published nothing here, so the name stays hidden, while Ana's came along
    // with her item.
    await expectRefusal(visitor.from('users').select('full_name').eq('id', moderator.id))
    await expectRefusal(visitor.from(kind.items).insert({ user_id: ana.id, ...kind.content }))
    await expectRefusal(visitor.from(kind.comments).insert({ [kind.item]: approved, user_id: ana.id }))
  })
})

test.each([
  ['posts', 'post_likes', 'post_id'],
  ['reels', 'reel_likes', 'reel_id'],
  ['comments', 'comment_likes', 'comment_id'],
  ['reel_comments', 'reel_comment_likes', 'comment_id'],
])('the likes of %s follow whoever likes, takes it back or leaves', async (items, likes, named) => {
  // One statement makes a post, a reel and a comment on each, and returns the four ids under the
  // names of their tables.
  const { rows } = await backend.pool.query(
    `with post as (insert into posts (user_id, moderation_status) values ($1, 'approved') returning id),
       reel as (insert into reels (user_id, video_url, moderation_status) values ($1, 'x', 'approved') returning id),
       one as (insert into comments (post_id, user_id, content) select id, $1, 'Hi' from post returning id),
       other as (insert into reel_comments (reel_id, user_id, content) select id, $1, 'Hi' from reel returning id)
     select (select id from post) as posts, (select id from reel) as reels, (select id from one) as comments,
       (select id from other) as reel_comments`,
    [ana.id],
  )
  // For 'reel_comments' this picks the id of the comment on the reel; the other three rows are
  // left unused in that run.
  const id = rows[0][items]
  const fans = await Promise.all([1, 2, 3].map(number => backend.member(`Fan ${number}`)))
  const [first, second] = fans as [Member, Member]
  await Promise.all(
    fans.map(fan =>
      fan.client
        .from(likes)
        .insert({ [named]: id, user_id: fan.id })
        .throwOnError(),
    ),
  )
  // Counts are read from the view named after the table, such as feed_reel_comments, and by Ben,
  // who isn't among the fans.
  const count = async () =>
    (await ben.client.from(`feed_${items}`).select('like_count').eq('id', id).single()).data?.like_count
  expect(await count()).toBe(3)
  // The filter names the item and not the member. That the count falls from 3 to 2 shows that the
  // other fans' likes were out of reach.
  await first.client.from(likes).delete().eq(named, id).throwOnError()
  // Repeated on purpose of the count: nothing is left to delete, and it must not fall a second
  // time.
  await first.client.from(likes).delete().eq(named, id).throwOnError()
  expect(await count()).toBe(2)
  // Leaving takes the second fan's like along, so 2 becomes 1.
  await second.client.rpc('delete_user_account').throwOnError()
  expect(await count()).toBe(1)
})

test('a post can be deleted while many like it', async () => {
  const crowd = await Promise.all(
    Array.from({ length: 12 }, (_, number) => backend.member(`Eager ${number}`)),
  )
  // Which request comes first changes from round to round, so ten rounds give a clash between
  // likes and deletion more chances to show.
  for (let round = 0; round < 10; round++) {
    const { rows } = await backend.pool.query(
      `insert into posts (user_id, moderation_status) values ($1, 'approved') returning id`,
      [ana.id],
    )
    const post_id = rows[0].id
    // These are queries not yet sent; Promise.all below starts them together with the deletion,
    // which is what makes them compete.
    const liking = crowd.map(one => one.client.from('post_likes').insert({ post_id, user_id: one.id }))
    const deletion = ana.client.from('posts').delete().eq('id', post_id).select()
    // A like that succeeds gives undefined. 23503 means that the post is gone, 42501 that it can't
    // be liked any more; another code, such as 40P01 for a deadlock, is left over by the filter
    // and fails the test.
    const codes = (await Promise.all([...liking, deletion])).map(({ error }) => error?.code)
    // What comes too late finds no post.
    expect(codes.filter(code => code && !['23503', '42501'].includes(code))).toEqual([])
    expect((await deletion).data).not.toBeNull()
  }
})

test('many members like one post at once, each once', async () => {
  const { rows } = await backend.pool.query(
    `insert into posts (user_id, content, moderation_status) values ($1, 'Party', 'approved') returning id`,
    [ana.id],
  )
  const post_id = rows[0].id
  const crowd = await Promise.all(
    Array.from({ length: 30 }, (_, number) => backend.member(`Guest ${number}`)),
  )
  // Sends the same like twice without waiting, as two quick taps would.
  const tapTwice = (guest: Member) =>
    Promise.all([1, 2].map(() => guest.client.from('post_likes').insert({ post_id, user_id: guest.id })))
  const answers = (await Promise.all(crowd.map(tapTwice))).flat()
  // Of 60 answers exactly 30 have to be errors, each 23505 for a like that exists already. The
  // count of 30 below then shows that the other half was stored once each.
  expect(answers.filter(answer => answer.error).map(answer => answer.error?.code)).toEqual(
    crowd.map(() => '23505'),
  )
  const { data } = await ana.client.from('feed_posts').select('like_count, liked').eq('id', post_id).single()
  // The liked column is about whoever asks: Ana didn't like the post, so it is false in spite of
  // 30 likes.
  expect(data).toEqual({ like_count: 30, liked: false })
})

test('reports are for their reporter and for staff', async () => {
  const report = { reporter_id: ben.id, reported_user_id: ana.id, content_type: 'profile', reason: 'Other' }
  const reports = (who: Member) => who.client.from('reported_content')
  await expectSuccess(reports(ben).insert(report).select())
  await expectRefusal(reports(ana).select())
  // The report names Ben as its reporter, so Ana would be reporting in his name.
  await expectRefusal(reports(ana).insert(report).select())
  await expectRefusal(
    reports(ben)
      .insert({ ...report, status: 'dismissed' })
      .select(),
  )
  // Ben can read his own report, but closing it isn't his to do, neither at the start nor
  // afterwards.
  await expectRefusal(reports(ben).update({ status: 'dismissed' }).eq('reporter_id', ben.id).select())
  // Just one of the attempts above was stored. The number also counts on no other test leaving a
  // report behind.
  expect((await reports(moderator).select()).data).toHaveLength(1)
})

test('sticker packs are the admins’', async () => {
  const admin = await backend.staff('admin')
  // The id is chosen here, so the later attempts can name the pack without reading it first.
  const pack = { id: randomUUID(), name: 'Hearts' }
  const packs = (who: Member) => who.client.from('sticker_packs')
  // Being staff isn't enough: the same insert is refused to a moderator and accepted from an
  // admin.
  await expectRefusal(packs(moderator).insert(pack).select())
  await expectSuccess(packs(admin).insert(pack).select())
  await expectRefusal(packs(ben).update({ name: 'Ha' }).eq('id', pack.id).select())
  await expectRefusal(packs(ben).delete().eq('id', pack.id).select())
  // Reading is open to members. As expectSuccess wants exactly one row, the table must hold no
  // other pack.
  await expectSuccess(packs(ben).select())
})
