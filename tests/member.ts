import * as supabaseJs from '@supabase/supabase-js'
import { toUser, USER_COLUMNS } from '#/state/records'
import type { Member, TestBackend } from './backend'
import { fakeDevice } from './device'

interface Options<Extra> {
  /** The product's web server; without it, requests to it go to the backend and fail. */
  webUrl?: string
  /** Takes further modules from the same copy: `modules: () => require('#/lib/faceSearch')`. */
  modules?: () => Extra
  /** A device that was used before: what the app stored there is still there. */
  device?: Pick<ReturnType<typeof fakeDevice>, 'storage' | 'modules' | 'setAppState'>
}

/** Waits for what comes by itself; fails after five seconds. */
export async function until(isSo: () => unknown) {
  const end = Date.now() + 5000
  while (!(await isSo())) {
    if (Date.now() > end) throw new Error(`Still not so after five seconds: ${isSo}`)
    await new Promise(resolve => setTimeout(resolve, 20))
  }
}

/** The client keeps a timer for ten seconds after it closed its socket. A test run doesn't wait for that. */
function letGoOfSocket(socket: supabaseJs.RealtimeClient) {
  const disconnect = socket.disconnect.bind(socket)
  socket.disconnect = (...reason) => {
    const { setTimeout } = globalThis
    globalThis.setTimeout = ((...timer: Parameters<typeof setTimeout>) =>
      (setTimeout(...timer) as unknown as NodeJS.Timeout).unref()) as unknown as typeof setTimeout
    try {
      return disconnect(...reason)
    } finally {
      globalThis.setTimeout = setTimeout
    }
  }
}

/**
 * A copy of the app's state and services on a device of its own, with nobody signed in. Several can live in one test:
 * each has its own modules, storage and client. Everything must be loaded at once: a later `import()` would
 * reach another copy.
 */
function openDevice<Extra = undefined>(backend: TestBackend, options: Options<Extra> = {}) {
  process.env.EXPO_PUBLIC_SUPABASE_URL = backend.url
  process.env.EXPO_PUBLIC_SUPABASE_KEY = backend.keys.publishable
  process.env.EXPO_PUBLIC_WEB_URL = options.webUrl ?? backend.url

  const device = options.device ?? fakeDevice()
  const copy = {} as {
    store: typeof import('#/state/store')
    session: typeof import('#/state/session/session')
    signIn: typeof import('#/state/session/signIn')
    start: typeof import('#/state/start')
    lib: typeof import('#/lib/supabase')
    modules: Extra
  }
  jest.isolateModules(() => {
    jest.doMock('@supabase/supabase-js', () => supabaseJs)
    for (const [name, fake] of Object.entries(device.modules))
      jest.doMock(name, () => fake, { virtual: true })
    copy.lib = require('#/lib/supabase')
    copy.store = require('#/state/store')
    copy.session = require('#/state/session/session')
    copy.signIn = require('#/state/session/signIn')
    copy.start = require('#/state/start')
    copy.modules = options.modules?.() as Extra
  })

  const { supabase } = copy.lib
  letGoOfSocket(supabase.realtime)
  let stop = () => {}
  return {
    storage: device.storage,
    modules: device.modules,
    setAppState: device.setAppState,
    supabase,
    useApp: copy.store.useApp,
    /** The state of this moment, with its actions: `await ana.state().createPost(…)`. */
    state: () => copy.store.useApp.getState(),
    /** Who is signed in, and what they can do with their session. */
    session: () => copy.session.useSession.getState(),
    auth: { ...copy.session, ...copy.signIn },
    extra: copy.modules,
    /** What the app does when it opens: restores the session, loads its member, follows what changes. */
    start: () => {
      stop = copy.start.startState()
    },
    close: async () => {
      stop()
      // Ends the timers and channels that were opened for the member.
      copy.store.forgetMember()
      await supabase.removeAllChannels()
      await supabase.auth.stopAutoRefresh()
    },
  }
}

/** The app as it opens on a device: with its whole start-up load, as soon as somebody is signed in. */
export function startApp<Extra = undefined>(backend: TestBackend, options: Options<Extra> = {}) {
  const app = openDevice(backend, options)
  app.start()
  return app
}

/**
 * The app as a signed-in member has it: `openApp(backend, 'Ana Silva')` makes the member, a member from
 * `backend.member()` is signed in on one more device. `currentUser` is held; nothing else is loaded until `start()`.
 */
export async function openApp<Extra = undefined>(
  backend: TestBackend,
  who: string | Member,
  options: Options<Extra> = {},
) {
  const member = typeof who === 'string' ? await backend.member(who) : who
  const app = openDevice(backend, options)
  const session = {
    access_token: member.token,
    refresh_token: 'none',
    token_type: 'bearer',
    expires_in: 3600,
    expires_at: Math.floor(Date.now() / 1000) + 3600,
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
