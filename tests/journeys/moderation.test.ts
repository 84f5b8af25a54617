/*
 * Takes staff through their pages and checks each act where it shows: in the member's open page,
 * in a notice or in the tables. The tests share one product, a moderator and a reporter, and run
 * in order, as the last reads a log entry that an earlier one leaves. Rows that merely set the
 * scene are written as the database owner by one helper, while reports go in under the reporter's
 * own role. The first test ties the most together, since a report leads to a ban, the ban to an
 * appeal, and the appeal back to the right to post.
 */
import { answer, forgive, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
let moderator: Person
let reporter: Person
beforeAll(async () => {
  product = await openProduct()
  moderator = await product.addMember('Mo Watcher', { user: { role: 'moderator' } })
  reporter = await product.addMember('Vera Lind')
})
afterAll(() => product.close())

const query = async (sql: string, ...values: unknown[]) => (await product.pool.query(sql, values)).rows
/**
 * Inserts one row into a table that has an id column and returns that id. The keys of the row have
 * to be names of columns, as they go into the statement as they are.
 */
const write = async (table: string, row: object): Promise<string> => {
  const keys = Object.keys(row)
  // In the template the array of keys becomes a list with commas, such as
  // "user_id,video_url,moderation_status". Postgres turns each JSON value into the type of its
  // column, which also serves arrays like participant_ids. Columns that aren't named keep their
  // defaults.
  const [stored] = await query(
    `insert into ${table} (${keys}) select ${keys} from jsonb_populate_record(null::${table}, $1) returning id`,
    row,
  )
  return stored.id
}

/** As the report sheet does it, with the reporter's own rights. */
async function report(row: { content_type: string; content_id?: string; reported_user_id?: string }) {
  // The claims below name a session, so there has to be a row for it.
  const [session] = await query('insert into auth.sessions (user_id) values ($1) returning id', reporter.id)
  // Role and claims belong to one connection, so the statements must share a client. The pool's
  // own query could spread them over several.
  const client = await product.pool.connect()
  try {
    await client.query('begin')
    // The last argument, true, limits both settings to this transaction. That is why begin has to
    // come first, and why the insert has to run before the commit.
    await client.query(
      `select set_config('role', 'authenticated', true), set_config('request.jwt.claims', $1, true)`,
      [JSON.stringify({ sub: reporter.id, role: 'authenticated', session_id: session.id })],
    )
    // A content_id or reported_user_id that was left out is undefined, which pg sends as null.
    await client.query(
      `insert into reported_content (reporter_id, content_type, content_id, reported_user_id, reason, status)
       values ($1, $2, $3, $4, 'Harassment or bullying', 'pending')`,
      [reporter.id, row.content_type, row.content_id, row.reported_user_id],
    )
    await client.query('commit')
  } finally {
    // With true the connection is closed and not put back into the pool. If the insert fails, no
    // half-done transaction is left for the next query.
    client.release(true)
  }
}

test('staff empty the queue of reports; who was banned appeals, is told the verdict and writes again', async () => {
  const [cleo, dario, otto, mia] = (await Promise.all(
    ['Cleo Tan', 'Dario Conti', 'Otto Weiss', 'Mia Holt'].map(name => product.addMember(name)),
  )) as [Person, Person, Person, Person]
  const reel = await write('reels', { user_id: mia.id, video_url: 'x', moderation_status: 'approved' })
  const comment = await write('reel_comments', {
    reel_id: reel,
    user_id: cleo.id,
    content: 'Nobody likes you',
  })
  const post = await write('posts', {
    user_id: dario.id,
    content: 'She lied to all of us',
    moderation_status: 'approved',
  })
  const conversation = await write('conversations', { participant_ids: [mia.id, reporter.id] })
  await write('messages', {
    conversation_id: conversation,
    sender_id: mia.id,
    receiver_id: reporter.id,
    content: 'See you at eight',
  })
  // Mia writes two messages to the same person. This one is reported by SQL, the one above through
  // the page, so staff have to tell apart two reports against one member.
  const threat = await write('messages', {
    conversation_id: conversation,
    sender_id: mia.id,
    receiver_id: reporter.id,
    content: 'I know where you live',
  })
  await report({ content_type: 'message', content_id: threat })
  await report({ content_type: 'comment', content_id: comment })
  await report({ content_type: 'post', content_id: post })
  // A profile has no content of its own, so the report names the person instead.
  await report({ content_type: 'profile', reported_user_id: otto.id })
  // This page stays open until the moderator deletes the threat, to show that the message goes
  // without a reload.
  const hers = await product.openDesktop(reporter, `/messages/${conversation}`)
  await hers.getByText('See you at eight').last().hover()
  await hers.getByRole('button', { name: 'Delete message: See you at eight' }).click()
  await answer(hers, 'Delete Message', 'Report')
  await hers.getByRole('radio', { name: 'Harassment or bullying' }).click()
  await press(hers, 'Submit Report')
  await answer(hers, 'Success', 'OK', 'Your report has been submitted')

  const page = await product.openPhone(moderator, '/admin')
  await page.getByRole('button', { name: /^Reported Content/ }).click()
  // Four reports by SQL and one through the page make five.
  await page.getByRole('checkbox', { name: 'Pending: 5' }).click()
  await page.getByText('See you at eight').waitFor()
  expect(await seriousProblems(page)).toEqual([])

  // The newest first. What staff delete leaves the open chat.
  await page.getByRole('button', { name: 'Dismiss: message by Mia Holt' }).first().click()
  await answer(page, 'Success', 'OK', 'Report dismissed')
  await press(page, 'Delete Content: message by Mia Holt')
  await answer(page, 'Delete Content', 'Delete')
  await answer(page, 'Success', 'OK', 'Report resolved')
  // Looks in the log alone, as the same text may also stand in the list of conversations.
  await hers.getByRole('log').getByText('I know where you live').waitFor({ state: 'detached' })
  await hers.getByRole('log').getByText('See you at eight').waitFor()
  await press(page, 'Delete Content: comment by Cleo Tan')
  await answer(page, 'Delete Content', 'Delete')
  await answer(page, 'Success', 'OK', 'Report resolved')
  // A select without columns still gives an empty object for each row, so an empty list means that
  // no comment is left.
  expect(await query('select from reel_comments')).toEqual([])

  await press(page, 'Ban User: post by Dario Conti')
  const sheet = page.getByRole('dialog', { name: 'Ban User' })
  // Two ticks, which the button below repeats as "2 Features". Reel comments are among them
  // although the report was about a post.
  await sheet.getByRole('checkbox', { name: /^Posts/ }).click()
  await sheet.getByRole('checkbox', { name: /^Reel Comments/ }).click()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Ban from 2 Features')
  // Two notices come one after the other: first that the report is resolved, then what Dario is
  // banned from. The first has to be closed to get at the second.
  await page.getByText('Report resolved').waitFor()
  await press(page, 'OK')
  await answer(page, 'Success', 'OK', 'User has been banned from: Posts, Reel comments')

  await press(page, 'Ban User: profile by Otto Weiss')
  // The sheet is the same as for Dario. The 0 shows that his two ticks were not carried over to
  // Otto.
  await sheet.getByRole('button', { name: 'Ban from 0 Features' }).waitFor()
  await press(page, 'Full Ban (All Features)')
  await answer(page, 'Full Ban', 'Ban')
  await page.getByText('Report resolved').waitFor()
  await press(page, 'OK')
  await answer(page, 'Success', 'OK', 'User has been fully banned')
  // All five are dealt with: one dismissed, two closed by deleting the content, two by a ban.
  await page.getByText('No reports yet').waitFor()

  const his = await product.openPhone(otto, '/post/create')
  const text = his.getByPlaceholder("What's on your mind?")
  // Searched within the banner, so that no other button called "Post" can be meant.
  const share = his.getByRole('banner').getByRole('button', { name: 'Post' })
  await text.fill('Good morning')
  await share.click()
  const refusal = his.getByRole('alertdialog', { name: 'Account Suspended' })
  // The reason chosen in the report is what the banned member gets to read.
  await refusal.getByText('Reported: Harassment or bullying').waitFor()
  await refusal.getByLabel('Your appeal').fill('You mean somebody else.')
  await refusal.getByRole('button', { name: 'Submit Appeal' }).click()
  await answer(his, 'Appeal Submitted')

  await page.goto('/admin/ban-appeals')
  await page.getByText('You mean somebody else.').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Approve: appeal of Otto Weiss')
  await page.getByLabel('Response').fill('You are right.')
  await press(page, 'Approve')
  await answer(page, 'Success', 'OK', 'Appeal approved successfully')

  // The page was never reloaded and its text is still in the field, so the same button sends it
  // now that the appeal is approved.
  await share.click()
  await his.waitForURL('**/home')
  // One post and not two: the refused attempt has left nothing behind.
  expect(await query('select content from posts where user_id = $1', otto.id)).toEqual([
    { content: 'Good morning' },
  ])
  await his.goto('/notifications')
  await his.getByText(/You are right\./).waitFor()
})

test('roles go up and down, and an admin finds, restricts and frees a member', async () => {
  const owner = await product.addMember('Ada Keeper', { user: { role: 'super_admin' } })
  const noa = await product.addMember('Noa Levi')
  // Asks the database each time, so the role is what was stored and not what the page shows.
  const roleOf = async () => (await query('select role from users where id = $1', noa.id))[0].role
  const page = await product.openDesktop(owner, '/admin')
  await page.getByRole('button', { name: /^Admins & Moderators/ }).click()
  await press(page, 'Add')
  await page.getByLabel('User Email').fill('nobody@example.com')
  await press(page, 'Add Admin')
  await answer(page, 'Error', 'OK', 'User not found')
  // Capitals and outer spaces have to be ignored for the address to be found. The fill also
  // replaces the unknown address that was tried before.
  await page.getByLabel('User Email').fill(`  ${noa.email.toUpperCase()} `)
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Add Admin')
  await answer(page, 'Success', 'OK', 'User promoted to moderator')
  // Adding her made Noa a moderator. This button raises her to admin, which is checked in the
  // table below.
  await press(page, 'Admin: Noa Levi')
  await answer(page, 'Success', 'OK', 'Role updated successfully')
  expect(await roleOf()).toBe('admin')
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Remove: Noa Levi')
  await answer(page, 'Remove Admin', 'Remove', 'remove Noa Levi as admin?')
  await answer(page, 'Success', 'OK', 'Admin removed successfully')
  await page.getByText(noa.email).waitFor({ state: 'detached' })

  // From here an admin acts who is not a super admin, on a phone, while the owner's page stays
  // open for the end of the test.
  const admin = await product.addMember('Finn Berg', { user: { role: 'admin' } })
  const his = await product.openPhone(admin, '/admin')
  await his.getByRole('button', { name: /^Users/ }).click()
  await his.getByText('Ada Keeper').waitFor()
  expect(await seriousProblems(his)).toEqual([])
  await his.getByLabel('Search users').fill('noa.levi')
  // "ID ✗" below carries no member's name, so the list has to be narrowed down before it is
  // pressed.
  await his.getByText('Ada Keeper').waitFor({ state: 'detached' })
  await press(his, 'ID ✗')
  await answer(his, 'Success', 'OK', 'User id verified')
  await press(his, 'Ban: Noa Levi')
  await answer(his, 'Ban User', 'Ban')
  await answer(his, 'Success', 'OK', 'User has been banned')
  await press(his, 'Restrictions: Noa Levi')
  await his.getByText('Banned by admin').waitFor()
  expect(await seriousProblems(his)).toEqual([])
  await press(his, 'Remove restriction: All Features')
  await answer(his, 'Remove Restriction', 'Remove')
  await answer(his, 'Success', 'OK', 'Restriction removed')
  // The button to ban is offered again once the restriction is gone. The query below checks that
  // the ban's date was cleared with it.
  await his.getByRole('button', { name: 'Ban: Noa Levi' }).waitFor()
  expect(await query('select banned_at from users where id = $1', noa.id)).toEqual([{ banned_at: null }])

  await page.goto('/admin/users')
  await press(page, 'Role: Noa Levi')
  await answer(page, 'Change User Role', 'Moderator')
  await answer(page, 'Success', 'OK', 'Role updated to Moderator')
  await press(page, 'Delete: Noa Levi')
  await answer(page, 'Delete User', 'Delete')
  await answer(page, 'Success', 'OK', 'User has been permanently deleted.')
  // An empty object would stand for a remaining row, so the empty list shows that the account
  // itself is gone.
  expect(await query('select from users where id = $1', noa.id)).toEqual([])
})

test('staff keep words and warnings, and super admins read who did what', async () => {
  const page = await product.openPhone(moderator, '/admin/trigger-words')
  await page.getByText('our little secret').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await page.getByRole('button', { name: 'Add Trigger Word' }).first().click()
  const sheet = page.getByRole('dialog', { name: 'Add Trigger Word' })
  // Typed with capitals and outer spaces, but listed as "meet me alone", the form that the buttons
  // and the query below use.
  await sheet.getByLabel('Word or Phrase').fill(' Meet Me Alone ')
  await sheet.getByRole('radio', { name: 'meetup' }).click()
  expect(await seriousProblems(page)).toEqual([])
  await sheet.getByRole('button', { name: 'Add', exact: true }).click()
  await answer(page, 'Success', 'OK', 'Trigger word added successfully')
  await press(page, 'Deactivate meet me alone')
  await page.getByText('Meetup (Inactive)').waitFor()
  // Gone meanwhile: no success.
  await query(`delete from trigger_words where word_phrase = 'meet me alone'`)
  // Both patterns have to be known before the press, as deleting a row that no longer exists is
  // meant to end in errors.
  forgive(page, /Nothing was changed/, /Failed to/)
  await press(page, 'Delete meet me alone')
  await answer(page, 'Delete Trigger Word', 'Delete')
  await answer(page, 'Error', 'OK', 'Failed to delete trigger word')

  await page.goto('/admin/warning-templates')
  await press(page, 'Edit High Risk Template')
  await page.getByLabel('In-Chat Warning Template *').fill('{trigger_words}? {trigger_words}! ({severity})')
  await page.getByText('I love you? {trigger_words}! (high)').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Save Changes')
  await answer(page, 'Success', 'OK', 'Warning template updated successfully')

  const owner = await product.addMember('Ida Frost', { user: { role: 'super_admin' } })
  const hers = await product.openDesktop(owner, '/admin/logs')
  // Nothing in this test removes a restriction. The entry comes from the test before, where Finn
  // freed Noa, so this one can't pass when run alone.
  await hers.getByText('admin_remove_restriction').waitFor()
  await hers.goto('/admin/analytics')
  await hers.getByText('Engagement Metrics').waitFor()
  expect(await seriousProblems(hers)).toEqual([])
})
