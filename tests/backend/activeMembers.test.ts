/*
 * Checks what the database itself refuses, by calling it with members' own clients and not through
 * the app. One block runs twice, for a banned member and for one who never confirmed an address:
 * both are kept from reaching others but can still read, block and leave. Two more tests cover
 * paid clicks and the proof of identity. Ana and her post are shared, and the last test renames
 * her.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let admin: Member
let post: string

beforeAll(async () => {
  backend = await startTestBackend()
  ana = await backend.member('Ana')
  admin = await backend.staff('admin')
  // Inserted as approved, so that other members can see it and try to act on it.
  const { rows } = await backend.pool.query(
    `insert into posts (user_id, content, moderation_status) values ($1, 'Hello', 'approved') returning id`,
    [ana.id],
  )
  post = rows[0].id
})
afterAll(() => backend.stop())

const BANNED = 'Your account is banned.'
const UNCONFIRMED = 'Please confirm your email address first.'

const image = new Blob(['x'], { type: 'image/jpeg' })
const upload = (who: Member, name: string) => who.client.storage.from('media').upload(name, image)

describe.each([
  ['banned', BANNED],
  ['unconfirmed', UNCONFIRMED],
])('a member who is %s', (state, reason) => {
  let member: Member
  let other: string
  beforeAll(async () => {
    // The banned member is confirmed, so that the ban alone can be the cause of a refusal.
    member = await backend.member('Rik', { confirmed: state === 'banned' })
    other = (await backend.member('Otto')).id
    if (state === 'banned') {
      await backend.pool.query('update users set banned_at = now() where id = $1', [member.id])
    }
  })

  test('reaches nobody', async () => {
    const from = (table: string) => member.client.from(table)
    const me = { user_id: member.id }
    // Supabase's table queries are sent only when they are awaited, so those acts run one by one
    // in the loop below.
    const acts: Record<string, PromiseLike<{ error: { message: string } | null }>> = {
      following: from('follows').insert({ follower_id: member.id, following_id: ana.id }),
      liking: from('post_likes').insert({ ...me, post_id: post }),
      commenting: from('comments').insert({ ...me, post_id: post, content: 'Hi' }),
      posting: from('posts').insert({ ...me, content: 'Hi' }),
      advertising: from('advertisements').insert({ ...me, created_by: member.id, title: 'Hi' }),
      uploading: upload(member, `post_${state}.jpg`),
    }
    for (const [act, answer] of Object.entries(acts)) {
      // The act's name is compared too, so that a failure says which one got through.
      expect([act, (await answer).error?.message]).toEqual([act, expect.stringMatching(/row-level security/)])
    }
  })

  test('keeps their name and picture, and learns why', async () => {
    // Two changes, because the name has to be held as firmly as the picture and the username.
    for (const change of [{ full_name: 'Somebody Else' }, { profile_picture: null, username: 'support' }]) {
      const { error } = await member.client.from('users').update(change).eq('id', member.id)
      expect(error?.message).toBe(reason)
    }
    const status = { custom_status_text: 'Buy my rings' }
    const { error } = await member.client.from('user_status').update(status).eq('user_id', member.id)
    expect(error?.message).toBe(reason)
  })

  test('still reads, blocks, appeals and leaves', async () => {
    // Being shut out doesn't hide posts: the approved one is still found.
    expect((await member.client.from('posts').select('id').eq('id', post)).data).toHaveLength(1)
    await member.client
      .from('blocked_users')
      .insert({ blocker_id: member.id, blocked_id: other })
      .throwOnError()
    const appeal = {
      user_id: member.id,
      appeal_type: 'full_ban',
      reason: 'It was not me.',
      status: 'pending',
    }
    const { error } = await member.client.from('ban_appeals').insert(appeal)
    // The banned member's appeal is accepted. The unconfirmed one has no ban to appeal against,
    // and is told so.
    expect(error?.message).toBe(state === 'banned' ? undefined : 'This restriction has already been removed.')
    // Has to come last, since the tests of this block share the member and this deletes the
    // account.
    await member.client.rpc('delete_user_account').throwOnError()
  })
})

test('who never confirmed an address is nobody whom an advertiser pays for', async () => {
  const { rows } = await backend.pool.query(
    `insert into advertisements (user_id, active, status, billing_status) values ($1, true, 'approved', 'paid')
     returning id`,
    [ana.id],
  )
  const click = async (who: Member) => {
    const event = { advertisement_id: rows[0].id, user_id: who.id }
    return (await who.client.from('advertisement_clicks').insert(event)).error?.code
  }
  // 42501 is Postgres's code for a missing privilege, which a row-level security policy also
  // raises. The confirmed member's click gives no error, so the refusal is not due to the
  // advertisement.
  expect(await click(await backend.member('Nobody', { confirmed: false }))).toBe('42501')
  expect(await click(await backend.member('Otto'))).toBeUndefined()
})

test('a new name ends the proof of the old one, and another document can be submitted', async () => {
  const { client, id } = ana
  const documents = () => client.from('verification_documents')
  // The number keeps the second submission's file apart from the first.
  const file = (number: number) => `id_${id}_${number}.jpg`
  const submission = { user_id: id, document_type: 'government_id', status: 'pending' }
  const { data } = await documents()
    .insert({ ...submission, document_url: file(1) })
    .select('id')
    .single()
    .throwOnError()
  const approve = () => admin.client.rpc('approve_identity_document', { document: data.id })
  const proven = async () =>
    (await client.from('users').select('id_verified').eq('id', id).single()).data?.id_verified
  await approve().throwOnError()

  await client.from('users').update({ full_name: ' Ana ' }).eq('id', id).throwOnError()
  // Spaces around the same name are no new name, so the proof holds.
  expect(await proven()).toBe(true)
  await client.from('users').update({ full_name: 'Beyoncé' }).eq('id', id).throwOnError()
  expect(await proven()).toBe(false)

  // Hands in the same row again with another file and without the marks of the first review.
  const again = {
    status: 'pending',
    document_url: file(2),
    rejection_reason: null,
    reviewed_at: null,
    reviewed_by: null,
  }
  await documents().update(again).eq('id', data.id).select().single().throwOnError()
  // The reviewer may still see the name that was there a moment ago.
  await client.from('users').update({ full_name: 'Rihanna' }).eq('id', id).throwOnError()
  // The name changed after the document was handed in, so the approval is refused and the proof
  // stays off.
  expect((await approve()).error?.message).toBe('This document is not waiting for your review.')
  expect(await proven()).toBe(false)
})
