import { startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

test('two members hold their own state on their own devices', async () => {
  const ana = await openApp(backend, 'Ana Silva')
  const ben = await openApp(backend, 'Ben Okafor')
  expect(ana.state().currentUser).toMatchObject({ id: ana.id, fullName: 'Ana Silva', role: 'user' })
  expect(ben.state().currentUser?.fullName).toBe('Ben Okafor')
  const { data } = await ana.supabase.auth.getSession()
  expect(data.session?.user.id).toBe(ana.id)
  await Promise.all([ana.close(), ben.close()])
})
