import type { Session } from '@supabase/supabase-js'
import { loadWeights } from '#/lib/assistant/danger/weights'
import { isDuplicate } from '#/lib/isDuplicate'
import { loadSoundPreference } from '#/lib/notificationPreferences'
import { registerForPushNotificationsAsync, unregisterFromPushNotifications } from '#/lib/pushNotifications'
import { clearStoredReferralCode, getStoredReferralCode } from '#/lib/referralCode'
import { expectNoCode, useSecondFactor } from '#/lib/secondFactor'
import { expectToken, supabase } from '#/lib/supabase'
import { withTimeout } from '#/lib/timing'
import { showPresence } from '#/state/presence/showPresence'
import { getOfflineQueue, syncOfflineQueue } from '#/state/registry/offlineQueue'
import { whenMemberLeaves } from '#/state/session/account'
import { keepSignInRecorded } from '#/state/session/keepSignInRecorded'
import { readAcceptances, readAccount } from '#/state/session/memberReads'
import { useSession } from '#/state/session/session'
import { followProofs } from '#/state/verification/followProofs'
import { type Family, firstReads } from './firstReads'
import { followChanges } from './realtime'
import { toUser } from './records'
import { useStartFailure } from './startFailure'
import { forgetMember, useApp } from './store'

const MEMBER_LIMIT_MS = 20_000
const FIRST_RETRY_MS = 5000
const LONGEST_RETRY_MS = 60_000

// The member's own row

async function readMember(userId: string) {
  const row = await withTimeout(readAccount(userId), MEMBER_LIMIT_MS, 'users_profile_fetch')
  return row && toUser(row)
}

/** The backend makes the row with the account. Where it is missing all the same, the session knows enough for one. */
async function createMember({ user }: Session) {
  const { error } = await supabase.from('users').insert({
    id: user.id,
    full_name: user.user_metadata.full_name || user.email?.split('@')[0] || 'User',
    email: user.email ?? '',
    phone_number: user.user_metadata.phone_number || user.phone || '',
  })
  // Somebody else was faster: just as good.
  if (error && !isDuplicate(error)) throw error
  return readMember(user.id)
}

/** The backend takes only the first code of a member. */
async function recordReferral(userId: string) {
  const code = (await getStoredReferralCode())?.trim()
  if (!code) return
  const { data } = await supabase
    .from('users')
    .update({ referred_by_code: code })
    .eq('id', userId)
    .select('id')
  if (data?.length) await clearStoredReferralCode()
}

async function receivePushes(userId: string) {
  const token = await registerForPushNotificationsAsync(userId)
  if (!token) return
  const leave = () => unregisterFromPushNotifications(userId, token)
  if (useApp.getState().currentUser?.id === userId) whenMemberLeaves(leave)
  else await leave()
}

/** Whoever books the member, or is booked by them, is told when their clocks differ. */
async function tellTimeZone(userId: string) {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  await supabase.from('user_settings').update({ time_zone: timeZone }).eq('user_id', userId)
}

// The registry

/** Others may have registered a relationship with this member's number. */
async function linkRelationships() {
  const { error } = await supabase.rpc('link_relationships_by_phone')
  if (error) throw error
}

async function syncChangesMadeOffline() {
  const queue = await getOfflineQueue()
  if (!queue.length) return
  console.log(`Syncing ${queue.length} pending relationship changes...`)
  const { synced, conflicts, errors } = await syncOfflineQueue()
  console.log(`Sync complete: ${synced} synced, ${conflicts} conflicts, ${errors} errors`)
}

// Loading

let load = 0
let retry: ReturnType<typeof setTimeout> | undefined

/**
 * In three turns, each of which asks for everything at once: the member's row, with what doesn't need it; what they
 * hold; what can be asked only then.
 */
async function loadMember(session: Session, retryMs = FIRST_RETRY_MS) {
  load += 1
  const thisLoad = load
  const isNewest = () => thisLoad === load && !useApp.getState().isSigningOut
  const userId = session.user.id
  /** One family's trouble doesn't keep the others from the member. */
  const step = async (run: () => unknown) => {
    if (!isNewest()) return
    try {
      await run()
    } catch (error) {
      console.error('Failed to load user data:', (error as Error).message)
    }
  }

  const fail = (error: unknown) => {
    if (!isNewest()) return
    console.error('Failed to load user data:', (error as Error).message)
    useApp.setState({ isLoading: false })
    retry = setTimeout(loadMember, retryMs, session, Math.min(retryMs * 2, LONGEST_RETRY_MS))
    const retryNow = () => {
      clearTimeout(retry)
      void loadMember(session)
    }
    useStartFailure.setState({ retry: retryNow })
  }

  useApp.setState({ isLoading: true })
  try {
    await expectToken()
  } catch (error) {
    return fail(error)
  }
  if (!isNewest()) return
  const member = readMember(userId)
  // By the time that the member's channels are opened, the connection stands.
  void step(() => supabase.realtime.connect())
  let linked = step(linkRelationships)
  void step(() => useApp.getState().checkOnboardingStatus(userId))
  void step(async () => {
    const legalAcceptanceStatus = await readAcceptances(userId)
    if (isNewest()) useApp.setState({ legalAcceptanceStatus })
  })
  loadSoundPreference(userId).catch(() => {})

  try {
    let currentUser = await member
    if (!currentUser && isNewest()) {
      currentUser = await createMember(session)
      linked = step(linkRelationships)
    }
    if (!isNewest()) return
    if (!currentUser) throw new Error('The account has no readable record.')
    useApp.setState({ currentUser, isLoading: false })
    void loadWeights()
    useStartFailure.setState({ retry: null })
  } catch (error) {
    return fail(error)
  }

  // Begun before a screen can ask: `firstReads` tells it what is on its way.
  const read = (family: Family, after?: Promise<unknown>) => {
    const answer = step(async () => {
      await after
      try {
        if (isNewest()) await useApp.getState()[family]()
      } catch (error) {
        // Whoever waits for it then sees that it failed, and can ask again.
        if (isNewest()) firstReads.delete(family)
        throw error
      }
    })
    firstReads.set(family, answer)
    return answer
  }
  const registry = linked.then(() => step(syncChangesMadeOffline))
  read('loadRelationships', registry)
  read('loadRelationshipRequests', registry)
  void read('loadConversations').then(() => step(() => useApp.getState().answerLostQuestion()))
  read('loadNotifications')
  const posts = read('loadPosts')
  const reels = read('loadReels')
  read('loadFollows')
  read('loadDisputes', registry)
  read('loadCheatingAlerts')
  read('loadBlocks')
  read('loadAds')
  read('loadComments', posts)
  read('loadReelComments', reels)
  void step(() => followChanges(userId))
  // What is stored of the member's presence must not arrive after what it becomes now.
  void step(() => useApp.getState().loadUserStatus(userId)).then(() => step(showPresence))

  // Nobody waits for these, and the app is whole without them.
  keepSignInRecorded()
  followProofs()
  for (const aside of [recordReferral, receivePushes, tellTimeZone]) aside(userId).catch(() => {})
}

function stopLoading() {
  load += 1
  clearTimeout(retry)
  useStartFailure.setState({ retry: null })
  firstReads.clear()
}

/** Holds the state of whoever is signed in, until the returned function is called. */
export function followSession() {
  // Undefined until the first look, null while nobody is signed in.
  let userId: string | null | undefined
  let isRecovery = false
  let token: string | undefined

  const follow = () => {
    const { session, user } = useSession.getState()
    const signedInId = session?.user.id ?? null
    if (signedInId !== userId) {
      userId = signedInId
      expectNoCode()
      stopLoading()
      forgetMember()
      if (session) void loadMember(session)
    } else if (session?.access_token !== token) {
      // It could be renewed: the connection is back.
      useStartFailure.getState().retry?.()
    }
    token = session?.access_token
    if (Boolean(user?.isPasswordRecovery) !== isRecovery) {
      isRecovery = !isRecovery
      useApp.setState({ isPasswordRecoveryFlow: isRecovery })
    }
  }

  follow()
  const unsubscribe = useSession.subscribe(follow)
  // Where a code is owed the backend refuses everything, and what is on screen may not be for these eyes.
  const unsubscribeFromCode = useSecondFactor.subscribe(({ isNeeded }, before) => {
    const { session } = useSession.getState()
    if (!session || session.user.id !== userId || isNeeded === before.isNeeded) return
    stopLoading()
    if (isNeeded) forgetMember()
    else void loadMember(session)
  })
  return () => {
    unsubscribe()
    unsubscribeFromCode()
    stopLoading()
    forgetMember()
  }
}
