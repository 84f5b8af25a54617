/*
 * Checks who may manage trigger words and warning templates and who may read infidelity reports,
 * both through the application's state and straight at the tables. One backend serves a member's
 * app and a moderator's app, opened before the first test and kept to the end. Nothing is reset
 * between tests, so the template switched off in one stays off in the next.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

type App = Awaited<ReturnType<typeof openApp>>

let backend: TestBackend
let member: App
let staff: App

beforeAll(async () => {
  backend = await startTestBackend()
  member = await openApp(backend, 'Ana')
  staff = await openApp(backend, await backend.staff('moderator'))
})
afterAll(async () => {
  await Promise.all([member.close(), staff.close()])
  await backend.stop()
})

test('staff keep the trigger words', async () => {
  const { addTriggerWord, getTriggerWords, updateTriggerWord, deleteTriggerWord } = staff.state()
  expect(await addTriggerWord('  See You TONIGHT ', 'low')).toBe(true)
  // The phrase is looked up trimmed and in lower case: '  See You TONIGHT ' has to be stored as
  // 'see you tonight'.
  const find = async () => (await getTriggerWords()).find(word => word.wordPhrase === 'see you tonight')
  const added = await find()
  expect(added).toMatchObject({ severity: 'low', category: 'general', active: true, createdBy: staff.id })

  expect(await updateTriggerWord(added?.id ?? '', { active: false })).toBe(true)
  expect(await find()).toEqual({ ...added, active: false, updatedAt: expect.any(String) })
  // Turns severities into ranks, low 0, medium 1, high 2, so a list running from low to high
  // equals its own sorted copy.
  const severities = (await getTriggerWords()).map(word => ['low', 'medium', 'high'].indexOf(word.severity))
  expect(severities).toEqual([...severities].sort())

  expect(await deleteTriggerWord(added?.id ?? '')).toBe(true)
  expect(await find()).toBeUndefined()

  // Too long to look for, it would stop every chat.
  jest.spyOn(console, 'error').mockImplementationOnce(() => {})
  // The mock above swallows a single console.error; later ones are printed again.
  expect(await addTriggerWord('x'.repeat(100_000), 'low')).toBe(false)
})

test('staff word the warnings, one for each severity', async () => {
  const { getWarningTemplates, updateWarningTemplate } = staff.state()
  const templates = await getWarningTemplates()
  expect(templates.map(template => template.severity)).toEqual(['high', 'medium', 'low'])
  expect(await updateWarningTemplate(templates[0]?.id ?? '', { titleTemplate: 'Stop', active: false })).toBe(
    true,
  )
  expect((await getWarningTemplates())[0]).toMatchObject({ titleTemplate: 'Stop', active: false })
  const { data } = await member.supabase.from('warning_templates').select('severity')
  // Staff see three templates. The high one was just switched off, so the member is left with 3 -
  // 1 = 2.
  expect(data).toHaveLength(2)
})

test('others neither ask for it nor get it', async () => {
  // Watches the requests from here on: the four calls have to be turned down in the app, before
  // anything is sent.
  const requests = jest.spyOn(globalThis, 'fetch')
  const { getTriggerWords, addTriggerWord, getWarningTemplates, adminDeletePost } = member.state()
  expect([
    await getTriggerWords(),
    await getWarningTemplates(),
    await addTriggerWord('x', 'low'),
    await adminDeletePost('x'),
  ]).toEqual([[], [], false, false])
  expect(requests).not.toHaveBeenCalled()
  requests.mockRestore()

  const words = member.supabase.from('trigger_words')
  expect((await words.select()).data).toEqual([])
  const word = { word_phrase: 'x', severity: 'low', created_by: member.id }
  // Row rules answer in two ways: a refused insert is error 42501, while an update or delete finds
  // no row it may touch and returns an empty list without an error.
  expect((await words.insert(word)).error?.code).toBe('42501')
  expect((await words.update({ active: false }).eq('severity', 'low').select()).data).toEqual([])
  expect((await words.delete().eq('severity', 'low').select()).data).toEqual([])
  const templates = member.supabase.from('warning_templates')
  expect((await templates.update({ active: false }).eq('severity', 'low').select()).data).toEqual([])
})

test('both partners read the reports about them, and nobody else', async () => {
  const partner = await openApp(backend, 'Ben')
  const { rows } = await backend.pool.query(
    `insert into relationships (user_id, partner_user_id, partner_name, partner_phone, type)
     values ($1, $2, 'Ben', '', 'serious') returning id`,
    [member.id, partner.id],
  )
  await backend.pool.query(
    `insert into infidelity_reports (relationship_id, user_id, partner_user_id, report_type, warning_count)
     values ($1, $2, $3, 'messages', 3)`,
    [rows[0].id, member.id, partner.id],
  )
  for (const app of [member, partner]) {
    expect(await app.state().getInfidelityReports()).toMatchObject([
      { reportType: 'messages', warningCount: 3 },
    ])
  }
  // Staff rights don't reach these reports, neither through the app nor at the table.
  expect(await staff.state().getInfidelityReports()).toEqual([])
  expect((await staff.supabase.from('infidelity_reports').select()).data).toEqual([])
  await partner.close()
})
