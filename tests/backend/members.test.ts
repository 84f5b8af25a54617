import { startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

test('a new account has every record that belongs to a member', async () => {
  const ada = await backend.member('Ada')
  const { rows } = await backend.pool.query(
    `select u.full_name, u.role, p.is_verified, o.has_completed_onboarding, s.status_type, t.user_id
     from public.users u join public.profiles p using (id) join public.user_onboarding_data o on o.user_id = u.id
     join public.user_status s on s.user_id = u.id join public.user_settings t on t.user_id = u.id where u.id = $1`,
    [ada.id],
  )
  expect(rows).toEqual([
    {
      full_name: 'Ada',
      role: 'user',
      is_verified: false,
      has_completed_onboarding: false,
      status_type: 'offline',
      user_id: ada.id,
    },
  ])
})
