/*
 * Checks who may see, change, answer and react to a story by acting as separate members, each
 * through a client of their own, against one backend. Stories are made through `tell` or `told`
 * and looked for with `reads`, while `sql` goes through the pool to arrange or age rows in ways a
 * member may not. The database persists across the tests, so those that compare the whole strip
 * empty `statuses` first, and the others make fresh members or look up a single id. One test also
 * runs the app's own story modules against the same data.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { fakeDevice } from '../device'
import { openApp } from '../member'

let backend: TestBackend
let ana: Member
let ben: Member
beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben] = [await backend.member('Ana'), await backend.member('Ben')]
})
afterAll(() => backend.stop())

/**
 * Runs on the pool, not as a member, and so can do what members are refused, such as moving
 * `expires_at`. Values go in as $1, $2 and so on.
 */
const sql = async (query: string, ...values: unknown[]) => (await backend.pool.query(query, values)).rows
/**
 * A Supabase call resolves even when the database refuses it; `throwOnError` turns that into a
 * failed test, so setup cannot go wrong unnoticed.
 */
const follow = (who: Member, whom: Member) =>
  who.client.from('follows').insert({ follower_id: who.id, following_id: whom.id }).throwOnError()
const block = (who: Member, whom: Member) =>
  who.client.from('blocked_users').insert({ blocker_id: who.id, blocked_id: whom.id }).throwOnError()

/**
 * Fields in `story` replace the defaults, and `more` adds arguments beside the story, such as
 * `allowed`, `new_id` or `stickers`. The error is left in the result for tests that expect a
 * refusal.
 */
const tell = (who: Member, story: object, more = {}) =>
  who.client.rpc('create_status', {
    story: { content_type: 'text', text_content: 'Hello', privacy_level: 'public', ...story },
    ...more,
  })
/**
 * For stories that must succeed: throws on a refusal and gives back the id.
 */
const told = async (who: Member, story: object, more = {}): Promise<string> =>
  (await tell(who, story, more).throwOnError()).data.id
/**
 * A row that the reader may not see is left out of the result without an error, so one row means
 * visible and none means hidden or absent.
 */
const reads = async (who: Member, id: string) =>
  (await who.client.from('statuses').select('id').eq('id', id).throwOnError()).data?.length === 1

test('two who follow one another are friends until one of them unfollows or blocks', async () => {
  const [one, other] = [await backend.member('One'), await backend.member('Other')]
  const friends = async () => (await one.client.from('friends').select().throwOnError()).data?.length
  // Both follows are sent at once, so neither is sure to find the other already there, and one
  // friendship must still come of it.
  await Promise.all([follow(one, other), follow(other, one)])
  expect(await friends()).toBe(1)
  await other.client.from('follows').delete().eq('follower_id', other.id).throwOnError()
  expect(await friends()).toBe(0)
  await follow(other, one)
  expect(await friends()).toBe(1)
  // The block alone has to end the friendship; neither of them unfollows here.
  await block(other, one)
  expect(await friends()).toBe(0)
})

describe('an audience', () => {
  // A friend also follows the owner and so passes for 'followers' too. The named one follows
  // nobody, and gets in through 'custom' or 'public' alone.
  test.each<[string, { stranger: boolean; follower: boolean; friend: boolean; named: boolean }]>([
    ['public', { stranger: true, follower: true, friend: true, named: true }],
    ['friends', { stranger: false, follower: false, friend: true, named: false }],
    ['followers', { stranger: false, follower: true, friend: true, named: false }],
    ['custom', { stranger: false, follower: false, friend: false, named: true }],
    ['only_me', { stranger: false, follower: false, friend: false, named: false }],
  ])('%s is kept, for the story and for its file', async (privacy_level, expected) => {
    const owner = await backend.member('Owner')
    const people = {
      stranger: await backend.member('Stranger'),
      follower: await backend.member('Follower'),
      friend: await backend.member('Friend'),
      named: await backend.member('Named'),
    }
    // Two follows in opposite directions make the friend; the follower has just the one.
    await Promise.all([
      follow(people.follower, owner),
      follow(people.friend, owner),
      follow(owner, people.friend),
    ])
    // The path starts with the owner's id, the folder that belongs to the uploader.
    const name = `${owner.id}/${Date.now()}.jpg`
    await owner.client.storage.from('status-media').upload(name, new Blob(['x'], { type: 'image/jpeg' }))
    // The list of allowed people is sent at every level, though it may count for 'custom' alone:
    // under 'friends' the named one must still see nothing.
    const id = await told(
      owner,
      { content_type: 'image', media_path: `status-media/${name}`, privacy_level },
      { allowed: [people.named.id] },
    )
    // Naming the path in a story of one's own opens nothing.
    const thief = await tell(people.stranger, { content_type: 'image', media_path: `status-media/${name}` })
    expect(thief.error?.code).toBe('42501')

    const seen: Record<string, boolean> = {}
    for (const [who, person] of Object.entries(people)) {
      seen[who] = await reads(person, id)
      // Storage signs an address just for those who may read the file. Comparing it with `seen`
      // holds row and file to the same answer, and the name in the pair tells whose answer
      // differed.
      const file = await person.client.storage.from('status-media').createSignedUrl(name, 60)
      expect([who, !file.error]).toEqual([who, seen[who]])
    }
    expect(seen).toEqual(expected)

    // The friend blocks the owner, not the reverse, and still loses the story: a block works
    // against the one who made it as well.
    await block(people.friend, owner)
    expect(await reads(people.friend, id)).toBe(false)
    // Expiry closes the story to its audience, even to somebody named, but not to its owner.
    await sql(`update statuses set expires_at = now() where id = $1`, id)
    expect(await reads(people.named, id)).toBe(false)
    expect(await reads(owner, id)).toBe(true)
  })

  test('changes with a story in one step, by its owner alone', async () => {
    const id = await told(ana, { privacy_level: 'only_me' })
    // Level and list travel in one call, so there is no moment with the new level and the old
    // list. Ben is refused first, and the read after it shows that his attempt changed nothing.
    const widen = (who: Member) =>
      who.client.rpc('set_status_audience', { status: id, level: 'custom', allowed: [ben.id] })
    expect((await widen(ben)).error?.code).toBe('42501')
    expect(await reads(ben, id)).toBe(false)
    await widen(ana).throwOnError()
    expect(await reads(ben, id)).toBe(true)
    await ana.client.rpc('archive_status', { status: id }).throwOnError()
    expect(await reads(ben, id)).toBe(false)
  })
})

test('a story lasts a day by the backend’s clock, is stored once, and not by whoever is banned', async () => {
  // The id is chosen by the caller, so that sending the same story again, as after a lost answer,
  // can be recognised. The second `told` must succeed and yet add no row.
  const new_id = randomUUID()
  // Both dates are sent by the client and must be ignored.
  const story = { expires_at: '2099-01-01T00:00:00Z', created_at: '2099-01-01T00:00:00Z' }
  await told(ana, story, { new_id })
  await told(ana, story, { new_id })
  const [stored, ...more] = await sql('select expires_at - now() as left from statuses where id = $1', new_id)
  expect(more).toEqual([])
  // The backend sets 24 hours and a moment has passed, so the interval reads 23 hours and some
  // minutes. Had the 2099 date been taken, years would be left.
  expect(stored.left.hours).toBe(23)
  // The generated types do not let this column be written, so `as never` gets the call past the
  // compiler and leaves the refusal to the database.
  expect(
    (
      await ana.client
        .from('statuses')
        .update({ expires_at: '2099-01-01' } as never)
        .eq('id', new_id)
    ).error?.code,
  ).toBe('42501')

  const banned = await backend.member('Banned')
  // Has to be told before the ban, since a banned member can tell nothing.
  const secret = await told(banned, { privacy_level: 'only_me' })
  await sql('update users set banned_at = now() where id = $1', banned.id)
  expect((await tell(banned, {})).error?.message).toBe('Your account is banned.')
  // A ban stops the story from being opened to others, while keeping it at 'only_me' is still
  // allowed.
  const show = (level: string) => banned.client.rpc('set_status_audience', { status: secret, level })
  expect((await show('public')).error?.message).toBe('Your account is banned.')
  expect((await show('only_me')).error).toBeNull()
})

test('views and reactions come from the audience, count once, and tell the owner', async () => {
  const [owner, fan, stranger] = await Promise.all(
    ['Owner', 'Fan', 'Stranger'].map(name => backend.member(name)),
  )
  // Entries taken from a mapped array may be undefined to the compiler; this narrows all three.
  if (!owner || !fan || !stranger) throw new Error('nobody')
  await follow(fan, owner)
  const id = await told(owner, { privacy_level: 'followers' })
  const react = (who: Member, reaction: string) => who.client.rpc('react_to_status', { status: id, reaction })
  expect((await react(stranger, 'heart')).error?.code).toBe('42501')
  expect((await stranger.client.rpc('view_status', { status: id })).error?.code).toBe('42501')
  await fan.client.rpc('view_status', { status: id }).throwOnError()
  await fan.client.rpc('view_status', { status: id }).throwOnError()
  // Two equal reactions at the same moment must end as one, with one notification.
  await Promise.all([react(fan, 'heart'), react(fan, 'heart')])
  // Goes from heart to like, back to heart and to like again. The last one is what stays, and the
  // owner has heard of each kind once, so switching back and forth sends nothing new.
  await react(fan, 'like').throwOnError()
  await react(fan, 'heart').throwOnError()
  await react(fan, 'like').throwOnError()
  expect((await owner.client.from('status_views').select('viewer_id').throwOnError()).data).toEqual([
    { viewer_id: fan.id },
  ])
  expect((await fan.client.from('status_reactions').select('reaction_type').throwOnError()).data).toEqual([
    { reaction_type: 'like' },
  ])
  expect(
    (await sql('select message from notifications where user_id = $1 order by created_at', owner.id)).map(
      row => row.message,
    ),
  ).toEqual(['Fan reacted ❤️ to your story', 'Fan reacted 👍 to your story'])
})

test('the app counts a story’s reactions by their kind, and finds its file in either bucket', async () => {
  const owner = await backend.member('Owner')
  const device = fakeDevice()
  // Set before the app opens, because the story modules are loaded while it does.
  Object.assign(device.modules, { 'expo-image': {}, 'expo-router': {} })
  const app = await openApp(backend, owner, {
    device,
    modules: () => ({
      ...(require('#/features/stories/storyActions') as typeof import('#/features/stories/storyActions')),
      ...(require('#/features/stories/storyFiles') as typeof import('#/features/stories/storyFiles')),
    }),
  })
  const { getStatusReactionCounts, getSignedUrlForMedia } = app.extra

  const id = await told(owner, {})
  // Each reaction comes from a new member, as a second one by the same member would replace the
  // first.
  for (const reaction of ['heart', 'heart', 'laugh']) {
    const { client } = await backend.member('Fan')
    await client.rpc('react_to_status', { status: id, reaction }).throwOnError()
  }
  // Kinds that nobody used are given as 0, not left out, and a story that does not exist gets
  // zeros as well.
  expect(await getStatusReactionCounts(id)).toEqual({ heart: 2, like: 0, laugh: 1 })
  expect(await getStatusReactionCounts(randomUUID())).toEqual({ heart: 0, like: 0, laugh: 0 })

  // The content of a file is the name of its bucket, so what is read back tells where it was
  // found.
  const store = async (bucket: string, name: string) => {
    const file = new Blob([bucket], { type: 'image/jpeg' })
    const { error } = await owner.client.storage.from(bucket).upload(`${owner.id}/${name}`, file)
    if (error) throw error
  }
  await store('status-media', 'private.jpg')
  await store('media', 'public.jpg')
  const read = async (path: string) => {
    const address = await getSignedUrlForMedia(path)
    return address && (await fetch(address)).text()
  }
  // The bucket named in the path may be wrong or absent: 'status-media/' before public.jpg must
  // still lead to the file in 'media'. A file in neither gives null.
  for (const named of ['status-media/', 'media/', '']) {
    expect(await read(`${named}${owner.id}/private.jpg`)).toBe('status-media')
    expect(await read(`${named}${owner.id}/public.jpg`)).toBe('media')
    expect(await read(`${named}${owner.id}/nowhere.jpg`)).toBeNull()
  }
  await app.close()
})

test('the strip has one entry a member: one’s own, then unseen ones, in pages', async () => {
  // The strip takes in public stories from anybody, so those of earlier tests would show up in it.
  await sql('delete from statuses')
  const others = await Promise.all([1, 2, 3].map(n => backend.member(`Teller ${n}`)))
  const stories: string[] = []
  // Told one after another, so the order in time is known: Teller 1 has indexes 0 and 1, Teller 2
  // has 2 and 3, Teller 3 has 4 and 5.
  for (const one of others) stories.push(await told(one, {}), await told(one, {}))
  await told(ana, {})
  // Index 5 is the newer story of Teller 3. Index 4 stays unseen, yet the entry is expected
  // without `has_unviewed`.
  await ana.client.rpc('view_status', { status: stories[5] ?? '' }).throwOnError()
  const strip = async (options = {}) => {
    const { data } = await ana.client.rpc('status_feed', options).throwOnError()
    return data.map((entry: { user_name: string; has_unviewed: boolean }) => [
      entry.user_name,
      entry.has_unviewed,
    ])
  }
  // Ana comes first although hers is her own and the latest; then the unseen, newest first, so
  // Teller 2 before Teller 1; then the seen, though Teller 3 told later than both.
  const whole = [
    ['Ana', false],
    ['Teller 2', true],
    ['Teller 1', true],
    ['Teller 3', false],
  ]
  expect(await strip()).toEqual(whole)
  // `held` names the members already shown. Without Ana and Teller 2, a page of one starts at
  // Teller 1.
  expect(await strip({ held: [ana.id, others[1]?.id], page_size: 1 })).toEqual([whole[2]])
  // Ana follows none of the tellers, so her own entry is all that is left.
  expect(await strip({ among_contacts: true })).toEqual([whole[0]])
})

test('the strip has everybody the reader knows, behind any number of strangers’ newer stories', async () => {
  await sql('delete from statuses')
  const names = ['Reader', 'Followed', 'Chooser', 'Flooder', 'Early']
  const [reader, followed, chooser, flooder, early] = await Promise.all(names.map(n => backend.member(n)))
  if (!reader || !followed || !chooser || !flooder || !early) throw new Error('nobody')
  await follow(reader, followed)
  // From here on the stories are told in order, and the answer lists their tellers newest first.
  // Chooser is known to the reader just by having named them.
  await told(followed, { privacy_level: 'followers' })
  await told(chooser, { privacy_level: 'custom' }, { allowed: [reader.id] })
  await told(early, {})
  // 400 newer rows from one stranger, written in a single statement. They must shrink to one entry
  // and push out neither the older ones nor Early, who is a stranger too.
  await sql(
    `insert into statuses (user_id, content_type, text_content, privacy_level)
     select $1, 'text', 'Hi', 'public' from generate_series(1, 400)`,
    flooder.id,
  )
  const { data } = await reader.client.rpc('status_feed').throwOnError()
  expect(data.map(({ user_name }: { user_name: string }) => user_name)).toEqual([
    'Flooder',
    'Early',
    'Chooser',
    'Followed',
  ])
})

test('a reply carries the story’s own file, for whoever saw the story, and no path that its writer names', async () => {
  const owner = await backend.member('Owner')
  const fan = await backend.member('Fan')
  const name = `${owner.id}/${Date.now()}.jpg`
  await owner.client.storage.from('status-media').upload(name, new Blob(['x'], { type: 'image/jpeg' }))
  const image = { content_type: 'image', media_path: `status-media/${name}` }
  // Both stories show the same file and differ in audience alone, so the different answers below
  // come from what the fan may see.
  const [seen, hidden] = [await told(owner, image), await told(owner, { ...image, privacy_level: 'only_me' })]
  await fan.client.rpc('view_status', { status: seen }).throwOnError()
  // Expired after the fan has viewed it: a reply must still carry the file for somebody who saw
  // the story in time.
  await sql('update statuses set expires_at = now() where id = $1', seen)

  const { data: conversation } = await fan.client
    .rpc('open_conversation', { other_id: owner.id })
    .throwOnError()
  // The writer claims a path in Ana's folder, which has nothing to do with either story. The
  // stored row is read back to see what became of the claim.
  const reply = async (status_id: string) => {
    const message = {
      conversation_id: conversation,
      sender_id: fan.id,
      receiver_id: owner.id,
      content: 'Nice',
    }
    const { data } = await fan.client
      .from('messages')
      .insert({ ...message, status_id, status_preview_url: `status-media/${ana.id}/1.jpg` })
      .select('status_id, status_preview_url')
      .single()
      .throwOnError()
    return data
  }
  expect(await reply(seen)).toEqual({ status_id: seen, status_preview_url: `status-media/${name}` })
  // The message itself is accepted; it just loses its link to a story that the fan could not see.
  expect(await reply(hidden)).toEqual({ status_id: null, status_preview_url: null })
})

test('a sticker stays where it was used when its pack is deleted', async () => {
  const [pack] = await sql(`insert into sticker_packs (name) values ('Hearts') returning id`)
  const image_url = 'https://example.com/heart.png'
  const [sticker] = await sql(
    `insert into stickers (pack_id, name, image_url) values ($1, 'Heart', $2) returning id`,
    pack.id,
    image_url,
  )
  const [post] = await sql(
    `insert into posts (user_id, content, moderation_status) values ($1, 'Hi', 'approved') returning id`,
    ana.id,
  )
  // Just the sticker's id is sent, here and for the story below; nobody hands over the image's
  // address.
  await ben.client
    .from('comments')
    .insert({ post_id: post.id, user_id: ben.id, message_type: 'sticker', sticker_id: sticker.id })
    .throwOnError()
  const id = await told(ana, {}, { stickers: [{ sticker_id: sticker.id }] })

  // Takes the pack away while a comment and a story still use its sticker. Both must go on giving
  // the image address afterwards.
  await sql('delete from sticker_packs where id = $1', pack.id)
  const comment = await ben.client.from('feed_comments').select('sticker_image_url').eq('post_id', post.id)
  expect(comment.data).toEqual([{ sticker_image_url: image_url }])
  const placed = await ben.client.from('status_stickers').select('sticker_image_url').eq('status_id', id)
  expect(placed.data).toEqual([{ sticker_image_url: image_url }])
})
