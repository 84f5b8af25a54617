import { startTestBackend } from '../tests/backend'

test('starts', async () => {
  const b = await startTestBackend()
  expect((await b.pool.query('select auth.uid() as u')).rows[0].u).toBeNull()
  await b.stop()
})
