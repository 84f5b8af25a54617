/*
 * Follows reports, restrictions, bans and appeals through the database procedures, as members and
 * staff of different ranks would call them. Steps under test go through a person's own client, so
 * that permissions apply, while query and write go straight to the database to prepare rows and
 * look at results. The procedures answer with messages meant for people, and these are compared
 * word for word. All tests share five people and one database. Whoever ends up banned is therefore
 * usually a member made for that test, and changes to the shared ones are undone where later tests
 * depend on them.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let ben: Member
let moderator: Member
let admin: Member
let owner: Member

beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben, moderator, admin, owner] = await Promise.all([
    backend.member('Ana'),
    backend.member('Ben'),
    backend.staff('moderator'),
    backend.staff('admin'),
    backend.staff('super_admin'),
  ])
})
afterAll(() => backend.stop())

const RANK = 'You cannot modify users with equal or higher role than yours'
const query = async (sql: string, ...values: unknown[]) => (await backend.pool.query(sql, values)).rows
/**
 * Gives the error's message, or undefined when the procedure succeeded. That is why toBeUndefined
 * stands for an accepted decision throughout.
 */
const call = async (who: Member, procedure: string, args: object) =>
  (await who.client.rpc(procedure, args)).error?.message
const decide = (who: Member, report: string, decision: string, features?: string[] | null) =>
  call(who, 'decide_report', { report, decision, features })

/**
 * Inserts a row past the members' permissions and returns its id. The row travels as one JSON
 * parameter, and jsonb_populate_record gives each value its column's type, lists included. Only
 * the keys present are named, so other columns get their defaults: { user_id, content } becomes
 * "(user_id,content) select user_id,content". Table and keys go into the statement unescaped and
 * must come from the tests themselves.
 */
async function write(table: string, row: object): Promise<string> {
  const keys = Object.keys(row)
  const [stored] = await query(
    `insert into ${table} (${keys}) select ${keys} from jsonb_populate_record(null::${table}, $1) returning id`,
    row,
  )
  return stored.id
}
const publish = (author: Member, more = {}) =>
  write('posts', { user_id: author.id, content: 'Buy my rings', moderation_status: 'approved', ...more })

/**
 * Reports a piece of content by its id, or a person when a Member is given. It is inserted by the
 * reporter's own client, so the rules for reports apply. The reporter is Ben unless stated
 * otherwise.
 */
async function report(content_type: string, content: string | Member, by = ben): Promise<string> {
  const subject: object =
    typeof content === 'string' ? { content_id: content } : { reported_user_id: content.id }
  const row = { reporter_id: by.id, content_type, reason: 'Hate speech', ...subject }
  return (await by.client.from('reported_content').insert(row).select('id').single().throwOnError()).data.id
}
/**
 * Returns the stored row, or the message when it was refused. The row is read back because the
 * database may store something other than what was sent.
 */
const appeal = async (who: Member, more = {}) => {
  const row = {
    user_id: who.id,
    appeal_type: 'full_ban',
    reason: 'It was not me',
    status: 'pending',
    ...more,
  }
  const { data, error } = await who.client.from('ban_appeals').insert(row).select().single()
  return error?.message ?? data
}
/**
 * Asks the database about four features and returns those that are closed to the member, in this
 * order. A full ban closes all of them, so a length of 4 stands for one.
 */
const restrictedFrom = async (who: Member) =>
  (
    await query(
      `select f from unnest(array['posts', 'comments', 'messages', 'all']) f where private.is_restricted($1, f)`,
      who.id,
    )
  ).map(row => row.f)
const noticesOf = (who: Member, type: string) =>
  query('select title, message from notifications where user_id = $1 and type = $2', who.id, type)

test('from a report to a restriction, and back by an appeal that says what it wants', async () => {
  const bad = await report('post', await publish(ana))
  expect(await decide(ben, bad, 'ban')).toBe('Only staff can decide about reports.')
  // Restricting needs at least one feature, and 'all' isn't accepted as one: that would be a ban.
  for (const features of [['all'], [], null]) {
    expect(await decide(moderator, bad, 'restrict', features)).toBe(
      'Choose what to restrict the member from.',
    )
  }
  // Both decide at the same moment and one must be told that it's too late. Which of them wins is
  // left open. The feature given twice must count once.
  const answers = await Promise.all(
    [moderator, admin].map(who => decide(who, bad, 'restrict', ['reel_comments', 'posts', 'posts'])),
  )
  expect(answers.filter(Boolean)).toEqual(['This report has already been decided.'])
  const [stored] = await query('select action_taken, snapshot is not null as kept from reported_content')
  expect(stored.kept).toBe(true)
  expect(stored.action_taken).toBe('User banned from: Reel comments, Posts')
  // The restriction from reel comments is in force too, but restrictedFrom doesn't ask about that
  // feature.
  expect(await restrictedFrom(ana)).toEqual(['posts'])
  const rows = await ana.client.from('user_restrictions').select('id, restricted_feature, reason')
  const posts = rows.data?.find(row => row.restricted_feature === 'posts')
  expect(posts?.reason).toBe('Reported: Hate speech')

  // Whatever the member calls it, staff see what the restriction is.
  const about = await appeal(ana, { restriction_id: posts?.id, restricted_feature: 'messages' })
  expect(about).toMatchObject({ appeal_type: 'feature_restriction', restricted_feature: 'posts' })
  // One appeal at a time: the first is still pending, so a second for the same restriction is
  // refused.
  expect(await appeal(ana, { restriction_id: posts?.id })).toBe('Your appeal is already being reviewed.')
  // The spaces around the response are trimmed before it is put at the end of the notice.
  const verdict = { appeal: about.id, approved: true, response: ' Sorry! ' }
  expect(await call(ben, 'decide_appeal', verdict)).toBe('Only staff can decide about appeals.')
  expect(await call(moderator, 'decide_appeal', verdict)).toBeUndefined()
  expect(await call(admin, 'decide_appeal', verdict)).toBe('This appeal has already been decided.')
  expect(await restrictedFrom(ana)).toEqual([])
  expect(await noticesOf(ana, 'appeal_decision')).toEqual([
    { title: 'Appeal Approved', message: expect.stringMatching(/lifted\. Sorry!$/) },
  ])
  // Selects no columns, as just the number of rows matters. The report keeps its snapshot while
  // one of its two restrictions is in force, so it is still there after the appeal and gone once
  // the other is lifted.
  const kept = () => query('select from reported_content where snapshot is not null')
  expect(await kept()).toHaveLength(1)
  const other = rows.data?.find(row => row.restricted_feature === 'reel_comments')
  expect(await call(moderator, 'lift_restriction', { restriction: other?.id })).toBeUndefined()
  expect(await kept()).toEqual([])
})

test('what somebody is banned for goes with the ban, or later, and is kept for an appeal', async () => {
  const dora = await backend.member('Dora')
  const [first, second] = [await publish(dora), await publish(dora)]
  const reports = [await report('post', first), await report('post', second)]
  // Deletes just the reported post along with the ban. The member's second post has its own report
  // and stays.
  const ban = { report: reports[0], decision: 'ban', delete_content: true }
  expect(await call(moderator, 'decide_report', ban)).toBeUndefined()
  const left = () => query('select id from posts where user_id = $1', dora.id)
  expect(await left()).toEqual([{ id: second }])
  // Dora is banned already, yet the second report can still be decided that way. Without
  // delete_content its post stays.
  expect(await decide(moderator, reports[1] as string, 'ban')).toBeUndefined()
  expect(await left()).toEqual([{ id: second }])
  // A report decided with a ban can be decided once more, to delete its content. After that it is
  // closed.
  const again = () => decide(moderator, reports[1] as string, 'delete')
  expect(await again()).toBeUndefined()
  expect(await left()).toEqual([])
  expect(await again()).toBe('This report has already been decided.')
  expect(
    await query(
      'select action_taken, snapshot is not null as kept from reported_content where id = any ($1)',
      reports,
    ),
  ).toEqual([1, 2].map(() => ({ action_taken: 'User fully banned, content deleted', kept: true })))
})

test('what was about one ban doesn’t touch the next: neither its appeal nor an old list', async () => {
  const eve = await backend.member('Eve')
  // Read as JSON text, because a JavaScript Date would lose the microseconds and the time passed
  // back as seen would no longer be equal to the stored one.
  const bannedAt = async () =>
    (await query('select to_json(banned_at) as at from users where id = $1', eve.id))[0]?.at
  await call(moderator, 'ban_member', { member: eve.id })
  const [first, about] = [await bannedAt(), await appeal(eve)]
  // Passing the time of the ban that the admin has before them makes sure that this ban is lifted
  // and no later one.
  expect(await call(admin, 'unban_member', { member: eve.id, seen: first })).toBeUndefined()
  await call(admin, 'ban_member', { member: eve.id })

  // Lifting the first ban has settled its appeal, so approving it now can't end the second ban.
  expect(await call(admin, 'decide_appeal', { appeal: about.id, approved: true })).toBe(
    'This appeal has already been decided.',
  )
  expect(await call(admin, 'unban_member', { member: eve.id, seen: first })).toMatch('banned again since')
  expect(await bannedAt()).not.toBeNull()
  expect(await appeal(eve)).toMatchObject({ status: 'pending' })
})

test('a full ban is appealed as one, and lifted whole', async () => {
  const dan = await backend.member('Dan')
  // Imposed separately and before the ban, to tell apart what lifts the ban alone from what lifts
  // everything.
  await write('user_restrictions', { user_id: dan.id, restricted_feature: 'comments' })
  expect(await decide(moderator, await report('profile', dan), 'ban')).toBeUndefined()
  expect(await call(admin, 'ban_member', { member: dan.id })).toBe('This member has already been banned.')
  expect(await restrictedFrom(dan)).toHaveLength(4)
  // Sent as an appeal against a single restriction, but stored as what it is. The database also
  // fills in the restriction it belongs to.
  const about = await appeal(dan, { appeal_type: 'feature_restriction', restricted_feature: 'posts' })
  expect(about).toMatchObject({ appeal_type: 'full_ban', restricted_feature: 'all' })
  expect(about.restriction_id).not.toBeNull()
  expect(await call(admin, 'decide_appeal', { appeal: about.id, approved: true })).toBeUndefined()
  // Approving the appeal ends the ban and leaves the older restriction from comments in force.
  expect(await restrictedFrom(dan)).toEqual(['comments'])
  expect(await appeal(dan)).toBe('This restriction has already been removed.')

  await call(admin, 'ban_member', { member: dan.id })
  // Takes the active row only, since Dan has been banned and unbanned before.
  const ban = await query(
    `select id from user_restrictions where user_id = $1 and restricted_feature = 'all' and is_active`,
    dan.id,
  )
  // Lifting the row of the full ban has the same effect as approving the appeal: the ban ends and
  // the comments stay closed.
  expect(await call(admin, 'lift_restriction', { restriction: ban[0].id })).toBeUndefined()
  expect(await call(owner, 'lift_restriction', { restriction: ban[0].id })).toBe(
    'This restriction has already been removed.',
  )
  expect(await restrictedFrom(dan)).toEqual(['comments'])
  await call(admin, 'ban_member', { member: dan.id })
  const both = [admin, owner].map(who => call(who, 'unban_member', { member: dan.id }))
  expect((await Promise.all(both)).filter(Boolean)).toEqual(['This member is no longer banned.'])
  // Unlike the two ways above, unban_member clears the restriction from comments as well.
  expect(await restrictedFrom(dan)).toEqual([])
})

test('what a higher role imposed is lifted by nobody beneath it, in no way', async () => {
  const HIGHER = 'Somebody with a higher role decided this. Please ask them to change it.'
  const max = await backend.member('Max')
  expect(await call(admin, 'ban_member', { member: max.id })).toBeUndefined()
  expect(await decide(admin, await report('profile', max), 'restrict', ['posts'])).toBeUndefined()
  // Banning them once more doesn't make it the moderator's.
  expect(await decide(moderator, await report('profile', max), 'ban')).toBeUndefined()
  const about = await appeal(max)
  const rows = await query('select id from user_restrictions where user_id = $1', max.id)
  expect(rows).toHaveLength(3)
  // Each way out is tried in turn: unbanning, lifting every single row and approving the appeal. A
  // rule that held for just some of them could be walked around.
  expect(await call(moderator, 'unban_member', { member: max.id })).toBe(HIGHER)
  for (const { id } of rows)
    expect(await call(moderator, 'lift_restriction', { restriction: id })).toBe(HIGHER)
  expect(await call(moderator, 'decide_appeal', { appeal: about.id, approved: true })).toBe(HIGHER)
  expect(await restrictedFrom(max)).toHaveLength(4)

  // The same holds for reviewing posts: what an admin rejected can't be approved by a moderator.
  const post = await publish(ben, { moderation_status: 'pending' })
  const review = async (who: Member, moderation_status: string) =>
    (await who.client.from('posts').update({ moderation_status }).eq('id', post)).error?.message
  expect(await review(admin, 'rejected')).toBeUndefined()
  expect(await review(moderator, 'approved')).toBe(HIGHER)

  // Whoever left or has another role stands no longer in the way.
  await query(`update users set role = 'user' where id = $1`, admin.id)
  expect(await call(moderator, 'unban_member', { member: max.id })).toBeUndefined()
  // Later tests count on this account being an admin, so the role is given back.
  await query(`update users set role = 'admin' where id = $1`, admin.id)
  expect(await restrictedFrom(max)).toEqual([])
})

test('what staff decided stays in the log when they leave, also long after their time as staff', async () => {
  const mo = await backend.staff('moderator', 'Mo')
  const kim = await backend.member('Kim')
  const post = await publish(kim)
  // Mo writes no entry for this: deleting somebody else's post as staff is logged by the database.
  await mo.client.from('posts').delete().eq('id', post).throwOnError()
  await mo.client.from('activity_logs').insert({ user_id: mo.id, action: 'edit_post' }).throwOnError()
  // The role goes before the account does, so the entry has to survive although Mo is an ordinary
  // member by then.
  await query(`update users set role = 'user' where id = $1`, mo.id)
  await mo.client.rpc('delete_user_account').throwOnError()
  const left = await query('select action, user_id, details from activity_logs where resource_id = $1', post)
  // The entry stays without a name attached, while the one Mo wrote about himself, edit_post,
  // disappears with the account.
  expect(left).toEqual([{ action: 'admin_delete_post', user_id: null, details: null }])
  expect(await query(`select from activity_logs where action = 'edit_post'`)).toEqual([])
})

test('staff decide about lower roles only, and never about themselves', async () => {
  const peer = await backend.staff('moderator', 'Peer')
  // Peer has the same rank as the moderator and the others a higher one. The answer is the same
  // for all three and for each of the three procedures.
  for (const whom of [peer, admin, owner]) {
    expect(await decide(moderator, await report('profile', whom), 'ban')).toBe(RANK)
    expect(await call(moderator, 'ban_member', { member: whom.id })).toBe(RANK)
    expect(await call(moderator, 'unban_member', { member: whom.id })).toBe(RANK)
  }
  expect(await call(ana, 'ban_member', { member: ben.id })).toBe(RANK)
  const own = await report('profile', moderator)
  // Even dismissing is a decision, so staff can't close a report about themselves.
  expect(await decide(moderator, own, 'dismiss')).toBe("You can't decide about yourself.")
  await write('user_restrictions', { user_id: admin.id, restricted_feature: 'posts' })
  const [restriction] = await query('select id from user_restrictions where user_id = $1', admin.id)
  // The admin's own appeal is refused to both: to the admin as their own, to the moderator by
  // rank.
  const mine = await appeal(admin, { restriction_id: restriction.id })
  expect(await call(admin, 'decide_appeal', { appeal: mine.id, approved: true })).toBe(
    "You can't decide about yourself.",
  )
  expect(await call(moderator, 'decide_appeal', { appeal: mine.id, approved: true })).toBe(RANK)

  // Nothing of it goes past the procedures.
  const writes = [
    moderator.client.from('reported_content').update({ status: 'dismissed' }).eq('id', own),
    moderator.client.from('ban_appeals').update({ status: 'approved' }).eq('id', mine.id),
    moderator.client.from('user_restrictions').update({ is_active: false }).eq('id', restriction.id),
    moderator.client.from('user_restrictions').insert({ user_id: ben.id, restricted_feature: 'all' }),
    moderator.client.from('users').update({ banned_at: new Date().toISOString() }).eq('id', ben.id),
  ]
  // An error is expected each time. An update that merely matched no rows would come back without
  // one and fail here.
  for (const { error } of await Promise.all(writes)) expect(error?.code).toBe('42501')
})

test('deleted content is gone with its files, unless something else shows them', async () => {
  // Stores a small file as Ana and returns its public address, the form in which posts refer to
  // their media.
  const upload = async (name: string) => {
    await ana.client.storage.from('media').upload(name, new Blob(['x'], { type: 'image/jpeg' }))
    return `${backend.url}/storage/v1/object/public/media/${name}`
  }
  const [shared, alone] = [await upload('post_1.jpg'), await upload('post_2.jpg')]
  await publish(ana, { media_urls: [shared] })
  // Shows both files, while the post before it shows the first one too. Deleting this post may
  // therefore discard post_2.jpg alone.
  const post = await publish(ana, { media_urls: [shared, alone] })
  expect(await decide(moderator, await report('post', post), 'delete')).toBeUndefined()
  expect(await query('select from posts where id = $1', post)).toEqual([])
  expect(await query('select name from private.discarded_files')).toEqual([{ name: 'post_2.jpg' }])

  const reel = await write('reels', { user_id: ana.id, video_url: 'x', moderation_status: 'approved' })
  const comment = await write('reel_comments', { reel_id: reel, user_id: ana.id, content: 'Ugly' })
  expect(await decide(moderator, await report('comment', comment), 'delete')).toBeUndefined()
  expect(await query('select from reel_comments where id = $1', comment)).toEqual([])
  // A report about a person points to no post or comment that could be deleted.
  expect(await decide(moderator, await report('profile', ana), 'delete')).toBe(
    'There is no content to delete.',
  )

  const { data: logged } = await owner.client
    .from('activity_logs')
    .select('user_id, action, resource_id')
    .in('resource_id', [post, comment])
    .order('created_at')
  // Each deletion is logged under the moderator who decided it, with the id of the content, which
  // no longer exists.
  expect(logged).toEqual([
    { user_id: moderator.id, action: 'admin_delete_post', resource_id: post },
    { user_id: moderator.id, action: 'admin_delete_comment', resource_id: comment },
  ])
  // Members can't write entries that look like the work of staff.
  const forged = { user_id: ana.id, action: 'admin_delete_post', resource_id: post }
  expect((await ana.client.from('activity_logs').insert(forged)).error?.code).toBe('42501')
})

test('a warning tells the reason and nothing of whoever reported', async () => {
  const eve = await backend.member('Eve')
  const made = { reporter_id: ben.id, content_type: 'profile', reported_user_id: eve.id, reason: 'Pay me' }
  // The warning quotes the reason to the reported member, so a reporter must not be able to put
  // words of their own there. 23514 is the Postgres code for a violated check.
  expect((await ben.client.from('reported_content').insert(made)).error?.code).toBe('23514')
  expect(await decide(moderator, await report('profile', eve), 'warn')).toBeUndefined()
  expect(await noticesOf(eve, 'moderation_warning')).toEqual([
    { title: expect.any(String), message: expect.stringContaining('Reason: Hate speech.') },
  ])
})

test('roles and proofs are given by their rank, and logged', async () => {
  const change = async (who: Member, whom: Member, changes: object) =>
    (await who.client.from('users').update(changes).eq('id', whom.id)).error?.message
  expect(await change(admin, ben, { role: 'moderator' })).toBe('Only Super Admins can change roles')
  // Not even a super admin may change their own role, and the message is the same as for a lower
  // rank.
  expect(await change(owner, owner, { role: 'user' })).toBe('Only Super Admins can change roles')
  expect(await change(owner, ben, { role: 'super_admin' })).toBeUndefined()
  // Ben has just become equal in rank, so the owner can't take the role back. He stays a super
  // admin for the rest of the run.
  expect(await change(owner, ben, { role: 'user' })).toBe(RANK)
  expect(await change(admin, owner, { id_verified: true })).toBe(RANK)
  expect(await change(admin, ana, { id_verified: true })).toBeUndefined()
  const logged = await query(
    `select action, details from activity_logs where action in ('admin_update_role', 'admin_verify_user') order by created_at`,
  )
  // Only the two changes that went through are logged. The refused ones leave no trace.
  expect(logged).toEqual([
    { action: 'admin_update_role', details: { from: 'user', to: 'super_admin' } },
    { action: 'admin_verify_user', details: null },
  ])
})

test('admins find members by any part of name, address and number, in pages', async () => {
  await query(`update users set phone_number = '+15550199777' where id = $1`, ana.id)
  await query(`update users set full_name = '' where id = $1`, moderator.id)
  const find = async (search: string, more = {}) => {
    const { data, error } = await admin.client.rpc('find_accounts', { search, at_most: 100, ...more })
    return error?.message ?? data.map(({ id }: { id: string }) => id)
  }
  // Spaces and dashes don't count in a number: 55501997 is found within 15550199777.
  expect(await find('555 019-97')).toEqual([ana.id])
  // Nine characters from within the address, in capitals, show that neither the start nor the case
  // matters.
  expect(await find(ana.email.slice(3, 12).toUpperCase())).toEqual([ana.id])
  expect(await find('UNKNOWN')).toEqual([moderator.id])
  // The sign is searched for literally. As a wildcard it would return every account.
  expect(await find('%')).toEqual([])
  const all = await find('')
  // The time is read as text to keep its microseconds. Together with the id it marks where the
  // last page ended: after the second account the next page must begin with the third, neither
  // repeating nor skipping one.
  const [last] = await query('select created_at::text, id from users where id = $1', all[1])
  expect(await find('', { last_created_at: last.created_at, last_id: last.id })).toEqual(all.slice(2))
  // A moderator is staff but no admin, and gets neither the accounts nor the counts. The second
  // procedure is called without arguments.
  for (const procedure of ['find_accounts', 'platform_counts'])
    expect(
      await call(moderator, procedure, procedure === 'find_accounts' ? { search: '', at_most: 9 } : {}),
    ).toMatch(/^Only admins/)
})
