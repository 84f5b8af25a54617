/*
 * Runs the app's own state and modules against a real test backend and compares what the app shows
 * with what the database holds. The tests share the backend but each opens members of its own, so
 * they don't meet in each other's rows. Where a test takes a right away from `authenticated`, that
 * holds for every member, so it is granted again before the test goes on.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { openApp, startApp, until } from '../member'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

/**
 * Reads past the app, as the database's own user. Gives undefined when there is no such row.
 */
const row = async (id: string) =>
  (await backend.pool.query('select * from users where id = $1', [id])).rows[0]

test('a member changes only what is given, and a new number has to be proven anew', async () => {
  const ana = await openApp(backend, 'Ana Silva')
  await backend.pool.query("update users set phone_number = '+15550100001' where id = $1", [ana.id])
  // Set after the number, so that the proof belongs to this number.
  await backend.pool.query('update users set phone_verified = true where id = $1', [ana.id])
  const { updateUserProfile } = ana.state()

  // Only the picture is given: name and proof have to stay as they were.
  await updateUserProfile({ profilePicture: 'https://example.com/storage/v1/object/public/media/a.png' })
  expect(await row(ana.id)).toMatchObject({
    full_name: 'Ana Silva',
    profile_picture: 'https://example.com/storage/v1/object/public/media/a.png',
    phone_verified: true,
  })
  expect(ana.state().currentUser?.verifications.phone).toBe(true)

  await updateUserProfile({ phoneNumber: '555 010 0002' })
  // The database stores the number in its international form, while the app goes on showing it as
  // typed.
  expect(await row(ana.id)).toMatchObject({ phone_number: '+15550100002', phone_verified: false })
  expect(ana.state().currentUser).toMatchObject({
    phoneNumber: '555 010 0002',
    verifications: { phone: false },
  })

  // The next two updates are refused without throwing. Each logs one error, which is silenced here
  // and counted below.
  jest.spyOn(console, 'error').mockImplementation(() => {})
  await updateUserProfile({ phoneNumber: '12' })
  await updateUserProfile({ fullName: 'Ana S.', verifications: { phone: true, email: true, id: true } })
  expect(console.error).toHaveBeenCalledTimes(2)
  jest.restoreAllMocks()
  // The new name came in the same call as the claimed proofs, and it was not kept either.
  expect(ana.state().currentUser).toMatchObject({ fullName: 'Ana Silva', verifications: { id: false } })
  expect((await row(ana.id)).id_verified).toBe(false)
  await ana.close()
})

test('a member without a record gets one at the start, with the code they arrived by', async () => {
  const app = startApp(backend)
  const { id } = await app.state().signup('Ben Okafor', 'ben@example.com', '555 010 0003', 'correct horse')
  await until(() => app.state().currentUser)
  await app.close()
  // Takes away the record but not the account in `auth.users`, so the next start finds a signed-in
  // member without one.
  await backend.pool.query('delete from users where id = $1', [id])

  await app.storage.setItem('@tethervow/referral_code', ' FRIEND ')
  // Started on the same device, and so with the session and the referral code in its storage.
  const again = startApp(backend, { device: app })
  await until(() => again.state().currentUser)
  expect(again.state().currentUser).toMatchObject({
    fullName: 'Ben Okafor',
    email: 'ben@example.com',
    phoneNumber: '+15550100003',
    role: 'user',
  })
  // Polled, because the code may be recorded and cleared after the member is already shown. The
  // spaces around it are gone.
  await until(async () => (await row(id)).referred_by_code === 'FRIEND')
  await until(async () => !(await again.storage.getItem('@tethervow/referral_code')))
  await again.close()
})

test('a number that is none creates no account', async () => {
  const app = startApp(backend)
  await expect(app.state().signup('Cy', 'cy@example.com', '12', 'correct horse')).rejects.toThrow(
    'Invalid phone number format.',
  )
  // A select without columns still returns one row for each match, which is enough to count.
  const { rows } = await backend.pool.query("select from auth.users where email = 'cy@example.com'")
  expect(rows).toHaveLength(0)
  await app.close()
})

test('a deleted account is gone, here and at the backend', async () => {
  const dee = await openApp(backend, 'Dee')
  await dee.state().deleteAccount()
  expect(dee.state().currentUser).toBeNull()
  expect(await row(dee.id)).toBeUndefined()
  await expect(dee.state().deleteAccount()).rejects.toThrow('No user logged in')
  await dee.close()
})

test('settings change in the order of the choices, and only where they were made', async () => {
  const eve = await openApp(backend, 'Eve', {
    modules: () => require('#/lib/userSettings') as typeof import('#/lib/userSettings'),
  })
  const { readUserSettings, saveUserSettings } = eve.extra
  // `later` stands for a setting that this code doesn't know. It must survive when only
  // `profileVisibility` changes.
  const privacy = { profileVisibility: 'private', later: 1 }
  await saveUserSettings(eve.id, { language: 'fr', privacy_settings: privacy })
  const choices = ['dark', 'light', 'system']
  // Started without waiting. The read below must still see the last choice, `system`, so it can't
  // overtake the saves.
  void Promise.all(choices.map(theme_preference => saveUserSettings(eve.id, { theme_preference })))
  void saveUserSettings(eve.id, { privacy_settings: { profileVisibility: 'public' } })
  const stored = {
    theme_preference: 'system',
    language: 'fr',
    privacy_settings: { profileVisibility: 'public', later: 1 },
  }
  expect(await readUserSettings(eve.id)).toMatchObject(stored)

  await backend.pool.query('revoke select on user_settings from authenticated')
  // When the stored settings can't be read, the save has to fail and leave them untouched, as the
  // read after the grant shows.
  await expect(
    saveUserSettings(eve.id, { privacy_settings: { searchVisibility: false } }),
  ).rejects.toBeTruthy()
  await backend.pool.query('grant select on user_settings to authenticated')
  expect(await readUserSettings(eve.id)).toMatchObject(stored)
  await eve.close()
})

test('a newer version of a required document is asked for, and takes the place of the old one', async () => {
  const fay = await openApp(backend, 'Fay', {
    modules: () => require('#/lib/legalAcceptance') as typeof import('#/lib/legalAcceptance'),
  })
  const { checkUserLegalAcceptances, saveUserAcceptance } = fay.extra
  const before = await checkUserLegalAcceptances(fay.id)
  expect(before.hasAllRequired).toBe(false)
  for (const { id, version } of before.missingDocuments) {
    expect(await saveUserAcceptance(fay.id, id, version, 'manual')).toBe(true)
  }
  expect(await checkUserLegalAcceptances(fay.id)).toMatchObject({
    hasAllRequired: true,
    missingDocuments: [],
  })

  // Any required document will do; the check below also narrows the type.
  const [first] = before.missingDocuments
  if (!first) throw new Error('The installation has no required document.')
  await backend.pool.query("update legal_documents set version = '1.0' where id = $1", [first.id])
  const renewed = await checkUserLegalAcceptances(fay.id)
  // Only the document whose version changed is asked for again; the other acceptances still count.
  expect(renewed.needsReAcceptance.map(document => document.id)).toEqual([first.id])
  await saveUserAcceptance(fay.id, first.id, '1.0', 'update')
  expect((await checkUserLegalAcceptances(fay.id)).hasAllRequired).toBe(true)

  jest.spyOn(console, 'error').mockImplementation(() => {})
  const ben = await backend.member('Gus')
  // Fay's session can't accept for another member. That gives false and does not throw.
  expect(await saveUserAcceptance(ben.id, first.id, '1.0', 'manual')).toBe(false)
  // Whoever can't be asked is not locked out.
  await backend.pool.query('revoke select on user_legal_acceptances from authenticated')
  expect((await checkUserLegalAcceptances(fay.id)).hasAllRequired).toBe(true)
  await backend.pool.query('grant select on user_legal_acceptances to authenticated')
  jest.restoreAllMocks()
  await fay.close()
})
