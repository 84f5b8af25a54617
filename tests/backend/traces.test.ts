/*
 * Fills the database with rows about a member, deletes the account and searches for the id, email,
 * name and phone that should be gone. `placesWith` does the search and reports hits as
 * schema.table.column, the form in which `MAY_STAY` lists its exceptions. The first test works
 * inside a transaction on the one shared `client`, so its search has to use that connection to see
 * the rows; the later ones commit their work through the pool and the members' clients.
 */
import type pg from 'pg'
import { startTestBackend, type TestBackend } from '../backend'
import { fillEveryTable } from '../everyTable'

/** Goes through the whole database, whatever its tables are called, so that a new one is looked at too. */

let backend: TestBackend
/**
 * One fixed connection, because `begin` and `rollback` count per connection and the pool may hand
 * each query to a different one.
 */
let client: pg.PoolClient
beforeAll(async () => {
  backend = await startTestBackend()
  client = await backend.pool.connect()
})
afterAll(async () => {
  // Given back before the backend stops, since a pool cannot finish ending while a client is out.
  client.release()
  await backend.stop()
})

/**
 * Unusual enough that a hit anywhere comes from this member and not from other test data.
 */
const traces = { name: 'Zenobia Quill', phone: '+19995550123', email: 'zenobia.quill@example.com' }

/** What somebody else wrote, or needs to keep. docs/architecture.md has the reasons. */
const MAY_STAY = [
  'public.escalation_events.reason',
  'public.false_relationship_reports.reason',
  'public.payment_submissions.notes',
  'public.payment_submissions.rejection_reason',
  'public.professional_sessions.cancellation_reason',
  'public.professional_sessions.escalation_reason',
]

/** Every place outside the platform's own short-lived records where one of the texts stands. */
async function placesWith(texts: string[]) {
  // Takes ordinary and partitioned tables. `%I` quotes the names where needed, so they can be put
  // into the next query as they are.
  const { rows: tables } = await client.query(
    `select format('%I.%I', nspname, relname) as name from pg_class c join pg_namespace n on n.oid = relnamespace
     where relkind in ('r', 'p') and nspname !~ '^pg_|information_schema|realtime'`,
  )
  const found: string[] = []
  for (const { name } of tables) {
    // Turning a row into JSON gives its columns as pairs of name and text, so no column has to be
    // known beforehand, and nested JSON is searched as text too. Case is ignored and a part of a
    // value is enough: the name inside a sentence in `message` counts.
    const { rows } = await client.query(
      `select distinct held.key from ${name} t, jsonb_each_text(to_jsonb(t)) held where held.value ilike any ($1)`,
      [texts.map(text => `%${text}%`)],
    )
    found.push(...rows.map(({ key }) => `${name}.${key}`))
  }
  return found.sort()
}

test.each([
  ['owns', true],
  ['is the other side of', false],
])('nothing is left of a member who leaves and who %s a row in every table', async (_how, owns) => {
  const [leaver, other] = [await backend.member(traces.name), await backend.member('Other')]
  await client.query('begin')
  // The traces go in just where the leaver owns the rows. In the other case the leaver is the
  // second party, and the rows belong to somebody who stays.
  if (owns) await fillEveryTable(client, { id: leaver.id, traces }, other)
  else await fillEveryTable(client, other, leaver)
  await client.query('delete from auth.users where id = $1', [leaver.id])
  const places = await placesWith([leaver.id, leaver.email, ...Object.values(traces)])
  // Undoes the filled rows and, with them, the deletion. The leaver was created outside the
  // transaction and is back, so the next line deletes the account for good; otherwise the later
  // searches for the same name would find it.
  await client.query('rollback')
  await client.query('delete from auth.users where id = $1', [leaver.id])
  expect(places.filter(place => !MAY_STAY.includes(place))).toEqual([])
})

test('what an admin asked of a couple stays, what a partner asked goes with them', async () => {
  const [ana, ben, admin] = [
    await backend.member('Ana'),
    await backend.member('Ben'),
    await backend.staff('admin'),
  ]
  // Both disputes hang on Ben's row of the couple, one asked by Ana and one by the admin.
  await backend.pool.query(
    `with couple as (
       insert into relationships (user_id, partner_user_id, type, status)
       values ($1, $2, 'dating', 'verified'), ($2, $1, 'dating', 'verified') returning id, user_id
     )
     insert into disputes (relationship_id, initiated_by, dispute_type)
     select id, asker, 'end_relationship' from couple, unnest(array[$1, $3]::uuid[]) asker where user_id = $2`,
    [ana.id, ben.id, admin.id],
  )
  // The admin's dispute outlives its asker with `initiated_by` set to null, which Postgres sorts
  // last. Ana's goes when she does, while the admin's is still there.
  await admin.client.rpc('delete_user_account').throwOnError()
  const open = async () =>
    (await backend.pool.query('select initiated_by from disputes order by initiated_by')).rows
  expect(await open()).toEqual([{ initiated_by: ana.id }, { initiated_by: null }])
  await ana.client.rpc('delete_user_account').throwOnError()
  expect(await open()).toEqual([{ initiated_by: null }])
})

test('what the application told others about a member goes with them', async () => {
  const [leaver, fan, ex] = [
    await backend.member(traces.name),
    await backend.member('Fan'),
    await backend.member('Ex'),
  ]
  const admin = await backend.staff('super_admin')
  await backend.pool.query('update users set phone_number = $2, phone_verified = true where id = $1', [
    leaver.id,
    traces.phone,
  ])
  const { rows } = await backend.pool.query(
    `with post as (insert into posts (user_id, content, moderation_status) values ($1, 'Hi', 'approved') returning id)
     select id from post`,
    [fan.id],
  )
  await leaver.client.from('follows').insert({ follower_id: leaver.id, following_id: fan.id }).throwOnError()
  await leaver.client.from('post_likes').insert({ user_id: leaver.id, post_id: rows[0].id }).throwOnError()
  // Title and message are sent empty, so the name found in a notification further down was put
  // there by the database.
  const tell = (p_type: string, p_data: object) =>
    leaver.client
      .rpc('create_notification', { p_user_id: fan.id, p_type, p_title: '', p_message: '', p_data })
      .throwOnError()
  await tell('follow', {})
  await tell('post_like', { postId: rows[0].id })
  await ex.client
    .rpc('register_relationship', { name: '', phone: '', relationship_type: 'dating', partner: leaver.id })
    .throwOnError()
  const { data: requests } = await leaver.client.from('relationship_requests').select('id').throwOnError()
  await leaver.client.rpc('accept_relationship_request', { request: requests?.[0]?.id }).throwOnError()
  // Makes sure that there is something to remove; without it, finding nothing later would prove
  // little.
  expect(await placesWith([traces.name])).toContain('public.notifications.message')

  expect((await fan.client.rpc('delete_member', { member: leaver.id })).error?.code).toBe('42501')
  await admin.client.rpc('delete_member', { member: leaver.id }).throwOnError()
  // Whoever deletes somebody's account answers for it.
  const left = () => placesWith([leaver.id, leaver.email, ...Object.values(traces)])
  expect(await left()).toEqual(['public.activity_logs.details'])
  // Makes the log older than the scheduled job lets it grow. The job's own command is then read
  // from `cron.job` and run at once, so what is tested is what the schedule runs.
  await backend.pool.query(`update activity_logs set created_at = now() - interval '91 days'`)
  const { rows: jobs } = await backend.pool.query(
    `select command from cron.job where jobname = 'forget-deleted-members'`,
  )
  await backend.pool.query(jobs[0].command)
  expect(await left()).toEqual([])
  // The former partner keeps the relationship as ended, with a neutral text where the name stood.
  const { data } = await ex.client.from('relationships').select('status, partner_name').throwOnError()
  expect(data).toEqual([{ status: 'ended', partner_name: 'Deleted member' }])
})
