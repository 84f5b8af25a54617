/*
 * Checks who may certify a couple, whose photo is kept and who hears of an anniversary, against a
 * started backend that the tests share. Members act through their own clients, so their
 * permissions apply, while setup, changes of status and the sending of reminders go through the
 * pool as SQL. Each test makes a fresh couple, so what one test writes does not count in another.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

/**
 * Gives each partner a row that names the other, so a test can tell the owner of a row from the
 * partner in it.
 */
async function couple(status = 'verified') {
  const [ana, ben] = [await backend.member('Ana Silva'), await backend.member('Ben Okafor')]
  const own = async (owner: Member, partner: Member) => {
    const { rows } = await backend.pool.query(
      `insert into relationships (user_id, partner_user_id, partner_name, type, status)
       values ($1, $2, $3, 'married', $4) returning id`,
      [owner.id, partner.id, partner.name, status],
    )
    return rows[0].id as string
  }
  return { ana, ben, anasRow: await own(ana, ben), bensRow: await own(ben, ana) }
}

test('either partner certifies a verified relationship, nobody else and no pending one', async () => {
  const { ana, ben, anasRow } = await couple()
  const [stranger, pending] = [await backend.member('Cleo Tan'), await couple('pending')]
  const certify = (who: Member, relationship_id: string) =>
    who.client.from('couple_certificates').insert({ relationship_id, certificate_url: '/certificates/x' })
  expect((await certify(ana, anasRow)).error).toBeNull()
  // Ben certifies Ana's row, in which he is only the partner. Hers and his make the two
  // certificates he reads below.
  expect((await certify(ben, anasRow)).error).toBeNull()
  // 42501 is PostgreSQL's code for insufficient privilege, so the insert has to fail for who asks,
  // not for what it holds.
  expect((await certify(stranger, anasRow)).error?.code).toBe('42501')
  expect((await certify(pending.ana, pending.anasRow)).error?.code).toBe('42501')
  expect((await ben.client.from('couple_certificates').select()).data).toHaveLength(2)
  expect((await stranger.client.from('couple_certificates').select()).data).toEqual([])
})

test('the photo of a couple goes with another one, and when they part', async () => {
  const { anasRow } = await couple()
  // Runs one change, then lists the photos oldest certificate first. After the second insert,
  // [null, 'second'] means that the first certificate stays and only its photo is gone.
  const selfies = async (change: string) => {
    await backend.pool.query(change)
    const { rows } = await backend.pool.query(
      `select verification_selfie_url as selfie from couple_certificates where relationship_id = $1 order by issued_at`,
      [anasRow],
    )
    return rows.map(({ selfie }) => selfie)
  }
  const certify = (selfie: string) =>
    `insert into couple_certificates (relationship_id, certificate_url, verification_selfie_url)
     values ('${anasRow}', '/certificates/x', '${selfie}')`
  expect(await selfies(certify('first'))).toEqual(['first'])
  expect(await selfies(certify('second'))).toEqual([null, 'second'])
  expect(await selfies(`update relationships set status = 'ended' where id = '${anasRow}'`)).toEqual([
    null,
    null,
  ])
})

test('dates belong to one partner, and are reminded of once, on their day', async () => {
  const { ana, ben, anasRow } = await couple()
  // Falls back to Ana's row, so Ben is refused a date on the same kind of row that he may certify.
  const add = (who: Member, anniversary_date: string, relationship_id = anasRow) =>
    who.client.from('anniversaries').insert({ relationship_id, anniversary_date })
  expect((await add(ben, '2030-06-01')).error?.code).toBe('42501')
  await add(ana, '2030-06-01')
  await add(ana, '2030-06-02')
  expect((await ben.client.from('anniversaries').select()).data).toEqual([])

  // Takes the moment as an argument, so the result does not hang on the clock, and returns all the
  // reminders Ana has so far. A run repeated an hour later must therefore still give one entry.
  const remindersAt = async (moment: string) => {
    await backend.pool.query('select private.send_anniversary_reminders($1)', [moment])
    const { data } = await ana.client
      .from('notifications')
      .select('message')
      .eq('type', 'anniversary_reminder')
    return data?.map(notice => notice.message)
  }
  expect(await remindersAt('2030-06-01 11:00Z')).toEqual([])
  const reminder = 'June 1 is your special day with Ben Okafor. Celebrate it together!'
  // At 12:00Z the date of June 1 is due, though not an hour earlier, and June 2 stays out.
  expect(await remindersAt('2030-06-01 12:00Z')).toEqual([reminder])
  expect(await remindersAt('2030-06-01 13:00Z')).toEqual([reminder])

  const { data: removed } = await ana.client
    .from('anniversaries')
    .delete()
    .eq('relationship_id', anasRow)
    .select()
  expect(removed).toHaveLength(2)
})
