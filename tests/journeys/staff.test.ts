/*
 * Checks the staff screens against the database: decisions about relationships, reports, disputes,
 * posts, reels and identity documents, and who is refused. One admin and one moderator are made
 * before the tests and shared by them, while the members they decide about are added in each test.
 * Rows are prepared and read through the pool, the screens are worked in the browser, and the
 * statuses are then compared in the tables. The tests need their order in places, since the long
 * list counts a document left by the test before it.
 */
import sharp from 'sharp'
import { answer, becomes, forgive, type Journeys, openProduct, type Person, seriousProblems } from './browser'

let product: Journeys
let admin: Person
let moderator: Person
beforeAll(async () => {
  product = await openProduct()
  admin = await product.addMember('Ada Keeper', { user: { role: 'admin' } })
  moderator = await product.addMember('Mo Watcher', { user: { role: 'moderator' } })
})
afterAll(() => product.close())

const query = async (sql: string, values: unknown[] = []) => (await product.pool.query(sql, values)).rows

/** Something a member does, without a window of their own. */
async function as(person: Person, sql: string) {
  // The claims are set for the current transaction alone, which is what the true means, so begin,
  // claims and statement have to run on one connection. Separate pool queries could land on
  // different ones. After the commit the claims are gone, and the connection goes back without an
  // identity.
  const client = await product.pool.connect()
  await client.query('begin')
  await client.query(`select set_config('request.jwt.claims', $1, true)`, [
    JSON.stringify({ sub: person.id }),
  ])
  await client.query(sql)
  await client.query('commit')
  client.release()
}

/** Two members who both registered the other. */
async function couple(names: [string, string], status: string) {
  // Promise.all keeps the order of the names, so the first name is the first member whichever was
  // added sooner.
  const [one, other] = await Promise.all(names.map(name => product.addMember(name)))
  if (!one || !other) throw new Error('A couple is two.')
  // Makes one directed row: the owner's view of the partner. A couple therefore has two rows, each
  // with its own status.
  const register = async (owner: Person, partner: Person): Promise<string> => {
    const [row] = await query(
      `insert into relationships (user_id, partner_user_id, partner_name, type, status)
       values ($1, $2, $3, 'serious', $4) returning id`,
      [owner.id, partner.id, partner.fullName, status],
    )
    return row.id
  }
  // PostgreSQL sorts false before true, so the first member's row comes first and the second's
  // last. ['verified', 'pending'] thus means that the first one's row alone is verified.
  const statuses = async () =>
    (
      await query('select status from relationships where user_id = any ($1) order by user_id = $2', [
        [one.id, other.id],
        other.id,
      ])
    ).map(row => row.status)
  return {
    one,
    other,
    relationship: await register(one, other),
    reverse: await register(other, one),
    statuses,
  }
}

test('an admin verifies a relationship and ends it for both partners', async () => {
  const { other, relationship, statuses } = await couple(['Ana Silva', 'Benedict Okafor'], 'pending')
  const page = await product.openPhone(admin)
  await page.getByRole('button', { name: 'Admin Dashboard' }).click()
  await page.getByText('Welcome back', { exact: true }).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await page.getByRole('button', { name: 'Relationships Manage relationships' }).click()
  // One couple, two rows, so the count is 2.
  await page.getByRole('checkbox', { name: 'Pending: 2' }).waitFor()
  // The fragment runs across the space inside the partner's name and ignores its capitals. The
  // reverse row names the other partner and has to drop out.
  await page.getByLabel('Search by partner').fill('dict oka')
  await page.getByText('Ana Silva').waitFor({ state: 'detached' })
  expect(await seriousProblems(page)).toEqual([])

  await page.getByRole('button', { name: 'Verify: Benedict Okafor' }).click()
  await answer(page, 'Success', 'OK', 'Relationship verified')
  // Verifying touches the chosen row alone and leaves the partner's pending.
  expect(await statuses()).toEqual(['verified', 'pending'])
  // Only what the partner accepted too is ended by asking both.
  await query("update relationships set status = 'verified' where user_id = $1", [other.id])

  // Benedict agrees. Before, the relationship would end at once.
  await query(`update relationships set status = 'verified' where user_id = $1`, [other.id])
  const end = page.getByRole('button', { name: 'End Relationship: Benedict Okafor' })
  // Cancelled first and then asked again, so both ways out of the question are used.
  await end.click()
  await answer(page, 'End Relationship', 'Cancel')
  await end.click()
  await answer(page, 'End Relationship', 'End Relationship')
  await answer(page, 'Success', 'OK', 'Both partners will be notified.')
  // Asking changes neither row yet. Both turn to ended when the partner confirms below.
  expect(await statuses()).toEqual(['verified', 'verified'])

  // Takes no id: the function is called for each row in disputes, of which the request made above
  // is the one meant.
  await as(other, 'select confirm_relationship_end(id) from disputes')
  expect(await statuses()).toEqual(['ended', 'ended'])

  // The list still offers what somebody else has done meanwhile.
  forgive(page, /./)
  await end.click()
  await answer(page, 'End Relationship', 'End Relationship')
  await answer(page, 'Error', 'OK', 'Only a verified relationship can be ended this way.')

  // Loads the list afresh, which also drops the search text.
  await page.goto('/admin/relationships')
  await page.getByRole('button', { name: 'Delete: Benedict Okafor' }).click()
  await answer(page, 'Delete Relationship', 'Delete')
  await answer(page, 'Success', 'OK', 'Relationship deleted')
  // The couple had two rows and one delete leaves the list empty, so the reverse row is gone as
  // well.
  await page.getByText('No relationships yet').waitFor()
  // A select without columns still gives one empty object for each row found, so an empty array
  // does mean that no row is left.
  expect(await query('select from relationships where id = $1', [relationship])).toEqual([])
})

test('a moderator decides about reports and disputes', async () => {
  const { relationship, reverse, statuses } = await couple(['Cleo Tan', 'Dario Conti'], 'verified')
  const reporter = await product.addMember('Eve Moreau')
  // One report for each of the two rows, which makes the 2 in the filter below.
  await as(reporter, `select report_false_relationship('${relationship}', 'We never met')`)
  await as(reporter, `select report_false_relationship('${reverse}')`)

  const page = await product.openDesktop(moderator, '/admin/false-relationship-reports')
  await page.getByRole('radio', { name: 'Pending (2)' }).click()
  // Stops after pressing the button, because what follows differs: an error, a question about the
  // relationship, or success at once. A card is named after the partner in the reported row.
  const resolve = async (card: string, note: string) => {
    await page.getByText(card).click()
    const sheet = page.getByRole('dialog', { name: 'Report Details' })
    await sheet.getByLabel('Resolution Note:').fill(note)
    expect(await seriousProblems(page)).toEqual([])
    await sheet.getByRole('button', { name: 'Resolve' }).click()
  }
  // A note of nothing but spaces counts as none. The report stays open, and the sheet has to be
  // closed before its card can be clicked again.
  await resolve('Dario Conti (serious)', '  ')
  await answer(page, 'Error', 'OK', 'Please provide a resolution note')
  await page.getByRole('button', { name: 'Close' }).click()

  await resolve('Dario Conti (serious)', 'They never met')
  // Whoever leaves the question has decided nothing.
  await page.getByRole('alertdialog', { name: 'Relationship Action' }).waitFor()
  await page.keyboard.press('Escape')
  expect(await statuses()).toEqual(['verified', 'verified'])
  // The sheet and its note have outlived the question, so resolving can be pressed again without
  // filling anything in.
  await page.getByRole('dialog', { name: 'Report Details' }).getByRole('button', { name: 'Resolve' }).click()
  await answer(page, 'Relationship Action', 'Yes, End Relationship')
  await answer(page, 'Success', 'OK', 'Report resolved successfully')
  await page.getByText('Dario Conti (serious)').waitFor({ state: 'detached' })
  expect(await statuses()).toEqual(['ended', 'ended'])

  // The partner's row ended with it, so nobody is asked again.
  await resolve('Cleo Tan (serious)', 'The same couple')
  await answer(page, 'Success')

  const couples = await couple(['Finn Berg', 'Gia Russo'], 'verified')
  // Both partners ask, each for their own row, so there are two requests for one couple. That is
  // why the buttons below are taken with first().
  await as(couples.one, `select request_relationship_end('${couples.relationship}', 'It is over')`)
  await as(couples.other, `select request_relationship_end('${couples.reverse}', 'Over it is')`)
  await page.goto('/admin/disputes')
  const card = (text: string) => page.getByText(text)
  await card('It is over').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await page.getByText('Finn Berg & Gia Russo').waitFor()

  // A colleague was faster: the card says what was decided.
  const colleague = await product.openPhone(admin, '/admin/disputes')
  forgive(colleague, /./)
  // The colleague's page must show the open request before it is decided. Loaded later, it would
  // have no button left to press.
  await colleague.getByRole('button', { name: 'Reject' }).first().waitFor()
  await page.getByRole('button', { name: 'Approve' }).first().click()
  await answer(page, 'Success', 'OK', 'The relationship has ended')
  await page.getByText('Approved by admin').first().waitFor()
  // Approving one of the two requests ends both rows.
  expect(await couples.statuses()).toEqual(['ended', 'ended'])
  await colleague.getByRole('button', { name: 'Reject' }).first().click()
  await answer(colleague, 'Error', 'OK', 'This request has already been answered.')
  await colleague.getByText('Approved by admin').first().waitFor()
  // No button is left on either card, so the approval has settled the partner's request too.
  expect(await colleague.getByRole('button', { name: 'Reject' }).count()).toBe(0)
})

test('a verdict on a post or reel counts for what was seen, not for what a colleague decided since', async () => {
  const author = await product.addMember('Lea Brandt')
  // Adds one post and one reel in a single statement and returns a row for each. The kind is the
  // table's name, which serves both for the address of the review screen and in the SQL, where a
  // table cannot be a parameter.
  const items = await query(
    `with post as (insert into posts (user_id, content) values ($1, 'Buy now') returning id),
       reel as (insert into reels (user_id, video_url) values ($1, '/reel.mp4') returning id)
     select 'posts' as kind, id from post union all select 'reels', id from reel`,
    [author.id],
  )
  for (const { kind, id } of items) {
    const page = await product.openPhone(moderator, `/admin/${kind}-review`)
    forgive(page, /./)
    const approve = page.getByRole('button', { name: 'Approve' })
    // The item has to be on screen before its status changes underneath, otherwise the verdict
    // would not be about something outdated.
    await approve.waitFor()
    await query(`update ${kind} set moderation_status = 'rejected', moderated_by = $2 where id = $1`, [
      id,
      moderator.id,
    ])
    await approve.click()
    await answer(page, 'Error', 'OK', /has changed since you opened it/)
    await approve.waitFor({ state: 'detached' })
    // The approval must not have overwritten the rejection made in between.
    expect(await query(`select moderation_status from ${kind} where id = $1`, [id])).toEqual([
      { moderation_status: 'rejected' },
    ])
  }
})

test('an identity document is rejected, handed in again and approved', async () => {
  const noa = await product.addMember('Noa Levi')
  // The same name is used for the stored file and for document_url, which is how the review finds
  // the picture.
  const file = `id_${noa.id}_1.jpg`
  // A plain picture, but a real JPEG, so that the browser can load it and the review has an image
  // to show.
  const picture = sharp({ create: { width: 600, height: 400, channels: 3, background: '#58c' } })
  await product.service.storage
    .from('id-documents')
    .upload(file, await picture.jpeg().toBuffer(), { contentType: 'image/jpeg' })
  await query(
    `insert into verification_documents (user_id, document_type, document_url) values ($1, 'government_id', $2)`,
    [noa.id, file],
  )

  const page = await product.openPhone(admin, '/admin/id-verifications')
  const review = page.getByRole('dialog', { name: 'ID Verification Review' })
  await page.getByText(noa.email).click()
  await review.getByRole('img', { name: 'The document of Noa Levi' }).waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await review.getByRole('button', { name: 'Reject' }).click()
  const rejection = page.getByRole('dialog', { name: 'Reject Verification' })
  await rejection.getByLabel('Rejection Reason').fill('   ')
  // Spaces alone are no reason, so the button has to stay disabled until there is text.
  await becomes(() => rejection.getByRole('button', { name: 'Reject' }).isDisabled(), true)
  await rejection.getByLabel('Rejection Reason').fill(' The name is blurred ')
  await rejection.getByRole('button', { name: 'Reject' }).click()
  await answer(page, 'Success', 'OK', 'ID verification rejected')
  await page.getByText('Reason: The name is blurred').waitFor()
  // A function, so that the row is read afresh after the rejection and again after the approval.
  const isVerified = () => query('select id_verified from users where id = $1', [noa.id])
  expect(await isVerified()).toEqual([{ id_verified: false }])

  // Puts the document back to how it was when first handed in. There is no where clause, so it
  // resets whatever documents exist, and the many rows of the next test must not be there yet.
  await query(
    `update verification_documents set status = 'pending', rejection_reason = null, reviewed_at = null`,
  )
  await page.reload()
  await page.getByText(noa.email).click()
  await review.getByRole('button', { name: 'Approve' }).click()
  await answer(page, 'Approve Verification', 'Approve')
  await answer(page, 'Success', 'OK', 'ID verification approved')
  await page.getByText('Approved (1)').waitFor()
  expect(await isVerified()).toEqual([{ id_verified: true }])
})

// Inserts 130 documents, 70 pending and 60 rejected. With equal times the date alone cannot order
// them, so a row could be repeated or skipped where one page ends and the next begins.
test('a long list comes in pages, each row once', async () => {
  // All at the same moment, and with the end of one status within a page.
  await query(`
    insert into auth.users (id, email, raw_user_meta_data)
      select gen_random_uuid(), 'many' || n || '@example.com', '{"full_name": "One of many"}' from generate_series(1, 130) n;
    insert into verification_documents (user_id, document_type, document_url, status, submitted_at)
      select id, 'government_id', 'none', case when row_number() over () <= 70 then 'pending' else 'rejected' end, '2020-01-01'
      from users where email like 'many%'`)
  const page = await product.openDesktop(admin)
  const read: string[] = []
  // Attached before the list is opened, so that its first page is collected too. Requests for
  // other tables and those that are not GET are passed over.
  page.on('response', async response => {
    if (!response.url().includes('/verification_documents?') || response.request().method() !== 'GET') return
    const rows: { id: string }[] = await response.json()
    read.push(...rows.map(({ id }) => id))
  })
  await page.goto('/admin/id-verifications')
  await page.getByText('Pending Review (70)').waitFor()
  // The wheel scrolls what lies under the pointer, so it is moved over the list first.
  await page.mouse.move(640, 600)
  const end = Date.now() + 20_000
  // 131 is the 130 inserted here and the one document approved in the test before. The deadline
  // ends the loop after 20 seconds if rows are missing, and the checks below then fail.
  while (read.length < 131 && Date.now() < end) {
    await page.mouse.wheel(0, 1500)
    await page.waitForTimeout(50)
  }
  expect(read).toHaveLength(131)
  // The length alone could deceive: one row read twice and another missing also make 131, but only
  // 130 different ids.
  expect(new Set(read).size).toBe(131)
})

test('staff screens refuse everybody else', async () => {
  const member = await product.addMember('Hugo Weiss')
  // Pairs of an address and the text its refusal shows. The lists are kept apart by rank, because
  // a moderator may open the first kind but not the second.
  const staffOnly = [
    ['/admin', "You don't have admin permissions"],
    ['/admin/disputes', 'Access Denied'],
    ['/admin/false-relationship-reports', "You don't have admin permissions"],
    ['/admin/reports', 'Access Denied'],
    ['/admin/ban-appeals', 'Access Denied'],
    ['/admin/trigger-words', 'Only admins can manage trigger words'],
    ['/admin/warning-templates', 'Access Denied'],
  ]
  const adminsOnly = [
    ['/admin/relationships', 'Access Denied'],
    ['/admin/id-verifications', 'Only Admins can review ID verifications'],
    ['/admin/users', 'Access Denied'],
    ['/admin/analytics', 'Access Denied'],
  ]
  const superAdminsOnly = [
    ['/admin/roles', 'Only Super Admins can manage roles'],
    ['/admin/logs', 'Only Super Admins can view logs'],
  ]
  const refuses = async (person: Person, places: string[][]) => {
    const page = await product.openPhone(person)
    for (const [place = '', text = ''] of places) {
      await page.goto(place)
      await page.getByText(text).waitFor()
      // The heading is expected in addition to the text of the place. Where both are the same,
      // this wait is met at once.
      await page.getByText('Access Denied').waitFor()
    }
  }
  // Each person gets a page of their own, so the three can run side by side. The member is tried
  // on the lists for staff and for admins, the moderator on what is for admins, and the admin on
  // what is for super admins.
  await Promise.all([
    refuses(member, [...staffOnly, ...adminsOnly]),
    refuses(moderator, adminsOnly),
    refuses(admin, superAdminsOnly),
  ])
})
