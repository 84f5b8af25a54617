/*
 * Takes pictures of the home, notification, request and registration screens while a relationship
 * goes from none to asked, verified and about to end. It makes no assertions: the images are
 * written to a folder and the problems found are logged beside each name. Database calls move the
 * story along between shots, so the order of the steps decides what every picture shows. Ben uses
 * the dark theme, and Ana is shown on both phone and desktop.
 */
import { type Journeys, openProduct, type Person, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())
const out = '/tmp/heart/shots'
test('look', async () => {
  const [ana, ben, cy] = await Promise.all([
    product.addMember('Ana Reyes', { user: { phone_verified: true, email_verified: true } }),
    product.addMember('Benedict Okoye-Williamson', {
      user: { role: 'admin' },
      settings: { theme_preference: 'dark' },
    }),
    product.addMember('Cy Young'),
  ])
  const pool = product.pool
  // Runs one statement as the given member. The claims last only for the transaction, so both
  // queries share a connection, and the commit comes before the rows are returned so that open
  // pages can see the change.
  const as = async (p: Person, sql: string, args: unknown[]) => {
    const c = await pool.connect()
    try {
      await c.query('begin')
      await c.query(`select set_config('request.jwt.claims', $1, true)`, [
        JSON.stringify({ sub: p.id, role: 'authenticated' }),
      ])
      const r = await c.query(sql, args)
      await c.query('commit')
      return r.rows
    } finally {
      c.release()
    }
  }
  const shot = async (name: string, page: any) => {
    // Gives the page a moment to load and settle, since no particular text is awaited before the
    // shot.
    await page.waitForTimeout(1500)
    await page.screenshot({ path: `${out}/${name}.png`, fullPage: true })
    console.log(name, await seriousProblems(page))
  }
  const fresh = await product.openPhone(cy)
  await shot('home-none', fresh)
  await fresh.goto('/notifications')
  await shot('notes-empty', fresh)
  // Registering a partner takes the phone number as well as the name and id, so the number given
  // to Ben is read back first.
  const {
    rows: [{ phone_number }],
  } = await pool.query('select phone_number from users where id=$1', [ben.id])
  await as(ana, 'select register_relationship($1,$2,$3,$4)', [ben.fullName, phone_number, 'serious', ben.id])
  const a = await product.openPhone(ana)
  await shot('home-pending', a)
  const b = await product.openPhone(ben)
  await shot('home-asked-dark', b)
  await b.goto('/notifications')
  await shot('notes-dark', b)
  await b.getByRole('radio', { name: /Requests/ }).click()
  await shot('requests-dark', b)
  // There is no filter, so the first row is taken as Ana's request, the only one this test makes.
  // An empty result would fail at r.id.
  const [r] = await as(ben, 'select id from relationship_requests', [])
  await as(ben, 'select accept_relationship_request($1)', [r.id])
  // Ana's phone was opened while the request was pending and is not reloaded, so this shows what
  // the open screen has turned into.
  await shot('home-verified', a)
  await b.goto('/home')
  await shot('home-verified-dark', b)
  const wide = await product.openDesktop(ana)
  await shot('home-wide', wide)
  // Three notices for Ana in one insert, two of them pointing to Cy. The cast to text is needed
  // because jsonb_build_object takes values of any type and gives the parameter none. The last has
  // null data and a long message, to show how that lays out.
  await pool.query(
    `insert into notifications(user_id,type,title,message,data) values ($1,'follow','New Follower','Cy Young started following you',jsonb_build_object('followerId',$2::text)),($1,'post_like','New Like','Cy Young liked your post',jsonb_build_object('postId','x','userId',$2::text)),($1,'payment_approved','Payment approved','Your payment of $20 was approved. The advertisement now runs and you can follow how it does.',null)`,
    [ana.id, cy.id],
  )
  await pool.query(
    `insert into cheating_alerts(user_id,partner_user_id,alert_type,description) values ($1,$2,'duplicate_registration','Benedict attempted to register a new relationship while already in a verified relationship.')`,
    [ana.id, ben.id],
  )
  await wide.goto('/notifications')
  await shot('notes-wide', wide)
  await a.goto('/notifications')
  await shot('notes', a)
  const rel = (await pool.query('select id from relationships where user_id=$1', [ana.id])).rows[0].id
  // The desktop is still on the notifications page from before, so the request to end the
  // relationship is looked for under its Requests tab without opening the page again.
  await as(ana, 'select request_relationship_end($1)', [rel])
  await wide.getByRole('radio', { name: /Requests/ }).click()
  await shot('requests-wide', wide)
  await wide.goto('/relationship/register')
  await shot('wizard1-wide', wide)
})
