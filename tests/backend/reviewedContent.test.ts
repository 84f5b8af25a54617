/*
 * Follows posts, their files and reports about them through review by staff. Authors and reporters
 * act through their own clients, a moderator gives the verdicts, and `backend.pool` prepares rows
 * that clients couldn't write or reads private ones. Most tests start from `publish`, which leaves
 * an approved post, and then change or remove something behind the reviewer's back. The members
 * and the bucket are shared by all tests, so each test uses file names of its own.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let ben: Member
let moderator: Member

beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben, moderator] = await Promise.all([
    backend.member('Ana'),
    backend.member('Ben'),
    backend.staff('moderator'),
  ])
})
afterAll(() => backend.stop())

const media = (who: Member) => who.client.storage.from('media')
const upload = (who: Member, name: string, text = 'x', options = {}) =>
  media(who).upload(name, new Blob([text], { type: 'image/jpeg' }), options)
/**
 * The name goes in as it is, without escaping, so that tests can spell the same file in different
 * ways.
 */
const address = (name: string) => `${backend.url}/storage/v1/object/public/media/${name}`

/**
 * Inserts the post as its author and has the moderator approve it, so that callers get the id of a
 * post that others can read and report.
 */
async function publish(author: Member, media_urls: string[] = []) {
  const post = { user_id: author.id, content: 'We said yes', media_urls, media_type: 'image' }
  const { data } = await author.client.from('posts').insert(post).select('id').single().throwOnError()
  await review(data.id, { moderation_status: 'approved' })
  return data.id as string
}
const review = (id: string, verdict: object) =>
  moderator.client.from('posts').update(verdict).eq('id', id).throwOnError()

test('an edited post waits for review again, and its author alone learns why it is not published', async () => {
  const id = await publish(ana)
  // Reads the post with the rights of `who`. `maybeSingle` turns a hidden row into null instead of
  // an error.
  const state = async (who: Member) => {
    const read = who.client.from('feed_posts').select('moderation_status, moderation_reason')
    return (await read.eq('id', id).maybeSingle()).data
  }
  // The author changes only the text; that alone takes the approved post back to pending and out
  // of Ben's sight.
  await ana.client.from('posts').update({ content: 'Buy my rings' }).eq('id', id).throwOnError()
  expect(await state(ben)).toBeNull()
  expect(await state(ana)).toEqual({ moderation_status: 'pending', moderation_reason: null })

  await review(id, { moderation_status: 'rejected', moderation_reason: 'Advertising' })
  expect(await state(ana)).toEqual({ moderation_status: 'rejected', moderation_reason: 'Advertising' })
  // The verdict names no reason, yet the old one, 'Advertising', has to be gone once the post is
  // approved.
  await review(id, { moderation_status: 'approved' })
  expect(await state(ben)).toEqual({ moderation_status: 'approved', moderation_reason: null })
})

test('no file takes the place of one that staff reviewed', async () => {
  await upload(ana, 'post_1.jpg')
  // Only post_1.jpg exists so far; the other names are taken merely by being in a reviewed post.
  // They are spelled in detours: %6F is an "o", so the second is post_2.jpg, and `.//` adds
  // nothing to the third.
  await publish(ana, [
    address('post_1.jpg'),
    address('p%6Fst_2.jpg'),
    address('.//post_3.jpg'),
    address('post%3F5.jpg'),
  ])
  // With `upsert` the upload would replace the content of a file that was already approved.
  expect((await upload(ana, 'post_1.jpg', 'other', { upsert: true })).error).toBeTruthy()
  // Ana may remove her file, but its name doesn't become free: the loop below tries post_1.jpg
  // once more.
  expect((await media(ana).remove(['post_1.jpg'])).data).toHaveLength(1)
  for (const name of ['post_1.jpg', 'post_2.jpg', 'post_3.jpg', 'post%3F5.jpg']) {
    // The name stands on both sides so that a failure tells which file got through.
    // `expect.anything()` matches whatever isn't null or undefined.
    expect([name, (await upload(ana, name)).error]).toEqual([name, expect.anything()])
  }
  // A name that no post mentions is still free, so the refusals above come from the posts and not
  // from uploading as such.
  expect((await upload(ana, 'post_4.jpg')).error).toBeNull()
})

test('a post shows files, not gaps', async () => {
  const post = { user_id: ana.id, content: 'Hi', media_urls: [null], media_type: 'image' }
  // 23514 is the code of a violated check constraint.
  expect((await ana.client.from('posts').insert(post)).error?.code).toBe('23514')
})

test('an address that no file can have is refused, and what is stored with one stops nobody’s files', async () => {
  // %FF decodes to a byte that isn't valid UTF-8, so no file name can come out of this address.
  const picture = address('%FF.jpg')
  expect(
    (await ben.client.from('users').update({ profile_picture: picture }).eq('id', ben.id)).error?.code,
  ).toBe('42501')
  // Puts such an address into a snapshot through the pool, as if it had been stored before.
  await backend.pool.query('insert into reported_content (reporter_id, snapshot) values ($1, $2)', [
    ben.id,
    { files: [picture] },
  ])
  // Removing a file has to take reported files into account, and one address that can't be decoded
  // must not make that fail for an unrelated file.
  await upload(ana, 'old.jpg')
  expect((await media(ana).remove(['old.jpg'])).error).toBeNull()
})

describe('what was reported', () => {
  // Hands back the request without awaiting it, so that each caller decides whether an error
  // throws or is looked at. `more` comes last and can add or replace fields.
  const report = (content_type: string, content_id: string, more = {}) =>
    ben.client
      .from('reported_content')
      .insert({ reporter_id: ben.id, content_type, content_id, reason: 'Other', ...more })
      .select('id')
      .single()
  const read = async (id: string) =>
    (
      await moderator.client
        .from('reported_content')
        .select('reported_user_id, snapshot')
        .eq('id', id)
        .single()
        .throwOnError()
    ).data

  test('stays as it was for staff until they have decided, its files included', async () => {
    await upload(ana, 'post_5.jpg')
    const post = await publish(ana, [address('post_5.jpg')])
    // Whoever reports names somebody else.
    const { data } = await report('post', post, { reported_user_id: moderator.id }).throwOnError()
    // The post is first emptied and then deleted; the snapshot must follow neither step.
    await ana.client.from('posts').update({ content: 'Nothing here', media_urls: [] }).eq('id', post)
    await ana.client.from('posts').delete().eq('id', post).throwOnError()
    // `remove` answers with the files it removed, so the empty list means that the reported file
    // was left in place.
    expect((await media(ana).remove(['post_5.jpg'])).data).toEqual([])

    // Lists the file for removal directly, to see that the clean-up itself also spares what is
    // under report.
    await backend.pool.query(
      `insert into private.discarded_files (bucket_id, name) values ('media', 'post_5.jpg')`,
    )
    // Runs the clean-up once and tells for each file still listed whether its removal has been
    // asked for.
    const isAskedFor = async () => {
      await backend.pool.query('select private.remove_discarded_files()')
      const { rows } = await backend.pool.query('select asked_at from private.discarded_files')
      return rows.map(row => Boolean(row.asked_at))
    }
    expect(await isAskedFor()).toEqual([false])

    // Restored from a backup, the database is back before the files are.
    await backend.pool.query(`
      insert into private.settings values ('restoring_files', 'yes');
      insert into private.discarded_files (bucket_id, name) values ('media', 'not_there_yet.jpg')`)
    // While the setting is there, the missing file keeps its entry, so there are two entries and
    // neither is asked for.
    expect(await isAskedFor()).toEqual([false, false])
    await backend.pool.query(`delete from private.settings where name = 'restoring_files'`)
    // Without the setting, the entry for the file that doesn't exist is dropped, and the reported
    // one remains.
    expect(await isAskedFor()).toEqual([false])
    // The report names Ana, the author, although the reporter gave the moderator's id, and the
    // text is the one from before her edit.
    expect(await read(data.id)).toEqual({
      reported_user_id: ana.id,
      snapshot: { text: 'We said yes', files: [address('post_5.jpg')], written_at: expect.any(String) },
    })

    // The decision empties the snapshot. With it goes the hold on the file, so the next clean-up
    // asks for its removal.
    await moderator.client.rpc('decide_report', { report: data.id, decision: 'warn' }).throwOnError()
    expect((await read(data.id)).snapshot).toBeNull()
    expect(await isAskedFor()).toEqual([true])
  })

  test('is found whatever it is, and only what the reporter can read', async () => {
    const post = await publish(ana)
    const comment = { post_id: post, user_id: ana.id, content: 'Ha' }
    const written = await ana.client.from('comments').insert(comment).select('id').single().throwOnError()
    const about = async (answer: ReturnType<typeof report>) =>
      (await read((await answer.throwOnError()).data.id)).snapshot?.text
    expect(await about(report('comment', written.data.id))).toBe('Ha')
    // The catalogue may have let go of the sticker.
    const sticker = { ...comment, content: '', message_type: 'sticker' }
    const sent = await ana.client.from('comments').insert(sticker).select('id').single().throwOnError()
    await backend.pool.query('update comments set sticker_image_url = $2 where id = $1', [
      sent.data.id,
      address('heart.png'),
    ])
    const reported = await report('comment', sent.data.id).throwOnError()
    // The comment has no text, so the image is all that staff can judge; its address is kept among
    // the files.
    expect((await read(reported.data.id)).snapshot?.files).toEqual([address('heart.png')])
    // The content id given here is that of a post, but for a profile `reported_user_id` counts,
    // and the text is Ana's name.
    expect(await about(report('profile', post, { reported_user_id: ana.id }))).toBe('Ana')

    // Once rejected, the post is hidden from Ben, and reporting it gets the same answer as for
    // something deleted.
    await review(post, { moderation_status: 'rejected' })
    expect((await report('post', post)).error?.message).toBe('This is no longer there.')
  })

  test('goes with the account of its author', async () => {
    // A member of this test alone, because the account is deleted and the shared ones are needed
    // elsewhere.
    const leaving = await backend.member('Leo')
    const { data } = await report('post', await publish(leaving)).throwOnError()
    await leaving.client.rpc('delete_user_account').throwOnError()
    // The report itself remains, without the name or the words of the member who left.
    expect(await read(data.id)).toEqual({ reported_user_id: null, snapshot: null })
  })
})
