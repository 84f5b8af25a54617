import * as supabaseJs from '@supabase/supabase-js'
import { toUser, USER_COLUMNS } from '#/state/records'
import type { Member, TestBackend } from './backend'
import { fakeDevice } from './device'

interface Options<Extra> {
  /** The product's web server; without it, requests to it go to the backend and fail. */
  webUrl?: string
  /** Takes further modules from the same copy: `modules: () => require('#/lib/faceSearch')`. */
  modules?: () => Extra
}

/**
 * A copy of the app's state and services on a device of its own, with nobody signed in. Several can live in one test:
 * each has its own modules, storage and client. Everything must be loaded at once: a later `import()` would
 * reach another copy.
 */
export function openDevice<Extra = undefined>(backend: TestBackend, options: Options<Extra> = {}) {
  process.env.EXPO_PUBLIC_SUPABASE_URL = backend.url
  process.env.EXPO_PUBLIC_SUPABASE_KEY = backend.keys.publishable
  process.env.EXPO_PUBLIC_WEB_URL = options.webUrl ?? backend.url

  const device = fakeDevice()
  const copy = {} as {
    store: typeof import('#/state/store')
    lib: typeof import('#/lib/supabase')
    modules: Extra
  }
  jest.isolateModules(() => {
    jest.doMock('@supabase/supabase-js', () => supabaseJs)
    for (const [name, fake] of Object.entries(device.modules))
      jest.doMock(name, () => fake, { virtual: true })
    copy.lib = require('#/lib/supabase')
    copy.store = require('#/state/store')
    copy.modules = options.modules?.() as Extra
  })

  const { supabase } = copy.lib
  return {
    ...device,
    supabase,
    useApp: copy.store.useApp,
    /** The state of this moment, with its actions: `await ana.state().createPost(…)`. */
    state: () => copy.store.useApp.getState(),
    extra: copy.modules,
    close: async () => {
      await supabase.removeAllChannels()
      await supabase.realtime.disconnect()
      await supabase.auth.stopAutoRefresh()
    },
  }
}

/**
 * The app as a signed-in member has it: `openApp(backend, 'Ana Silva')` makes the member, a member from
 * `backend.member()` is signed in on one more device. `currentUser` is held; nothing else is loaded yet.
 */
export async function openApp<Extra = undefined>(
  backend: TestBackend,
  who: string | Member,
  options: Options<Extra> = {},
) {
  const member = typeof who === 'string' ? await backend.member(who) : who
  const app = openDevice(backend, options)
  const now = Math.floor(Date.now() / 1000)
  const session = {
    access_token: member.token,
    refresh_token: 'none',
    token_type: 'bearer',
    expires_in: 3600,
    expires_at: now + 3600,
    user: { id: member.id, aud: 'authenticated', email: member.email, user_metadata: {}, app_metadata: {} },
  }
  // Where the client keeps its session, for a backend at 127.0.0.1.
  await app.storage.setItem('sb-127-auth-token', JSON.stringify(session))

  const { data, error } = await app.supabase
    .from('accounts')
    .select(USER_COLUMNS)
    .eq('id', member.id)
    .single()
  if (error) throw error
  app.useApp.setState({ currentUser: toUser(data), isLoading: false })
  return { ...app, member, id: member.id }
}
