import { startTestBackend, type TestBackend } from '../../tests/backend'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

const password = 'correct horse'

test('signing up gives a session whose token the database accepts', async () => {
  const client = backend.visitor()
  const { data, error } = await client.auth.signUp({
    email: 'Ann@Example.com',
    password,
    options: { data: { full_name: 'Ann' } },
  })
  expect(error).toBeNull()
  expect(data.user?.email).toBe('ann@example.com')
  expect(data.session?.user.user_metadata).toMatchObject({ full_name: 'Ann' })
  expect((await client.auth.getUser()).data.user?.id).toBe(data.user?.id)

  const again = await backend.visitor().auth.signUp({ email: 'ann@example.com', password })
  expect(again.error).toMatchObject({ code: 'user_already_exists', status: 422 })
  const signedIn = await backend.visitor().auth.signInWithPassword({ email: 'ann@example.com', password })
  expect(signedIn.data.session?.access_token).toBeTruthy()
})
