/*
 * Checks the defaults of `readSettings` and the sentences with which it refuses wrong or
 * incomplete settings.
 */
import { readSettings } from './settings'

test('defaults serve on port 8080 from .data, empty settings count as unset', () => {
  // Empty values are dropped before parsing; otherwise an empty PORT would become 0 and be
  // refused.
  expect(readSettings({ PORT: '', SMTP_URL: '' })).toMatchObject({ PORT: 8080, DATA_DIR: '.data' })
})

// The last two are valid by themselves and fail for want of their partner, which the sentence
// names.
test.each([
  [{ PORT: 'http' }, 'PORT'],
  [{ PORT: '70000' }, 'PORT'],
  [{ DATABASE_URL: 'mysql://x' }, 'DATABASE_URL'],
  [{ SUPABASE_URL: 'https://x.example' }, 'SUPABASE_PUBLISHABLE_KEY'],
  [{ SUPABASE_PUBLISHABLE_KEY: 'k'.repeat(30) }, 'SUPABASE_URL'],
])('%j is refused with one sentence that names %s', (environment, name) => {
  expect(() => readSettings(environment)).toThrow(new RegExp(`^The setting ${name} [^\n]+\\.$`))
})
