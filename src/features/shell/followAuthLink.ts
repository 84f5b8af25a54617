/*
 * Takes the pending link, or else the one that opened the app, exchanges its code or tokens for a
 * session and then calls moveTo with the next route. A link that arrives meanwhile is taken if
 * none is being worked on. The steps share the flags hasStarted, hasMoved and isGone: success goes
 * through moveOn and takes effect once, failure goes through fail and lets another link try. A
 * timer runs along and reports a slow attempt as a failure.
 */
import { setPendingPasswordRecovery } from '#/lib/authSupport'
import { confirm } from '#/lib/dialogs'
import { supabase } from '#/lib/supabase'
import { pause } from '#/lib/timing'
import { setPasswordRecovery } from '#/state/session/session'
import {
  clearPendingAuthUrl,
  getPendingAuthUrl,
  getProcessingTimeoutMs,
  markUrlProcessed,
  setCallbackProcessing,
  wasUrlProcessed,
} from './authCallbackState'
import { setAuthLinkError, setAuthLinkProcessing, setAuthLinkSuccess } from './authLinkState'
import { type AuthParams, memberOf, parseAuthParams } from './authParams'
import { launchLink, onIncomingLink } from './incomingLinks'

const SECOND_LOOK_MS = 400
const BETWEEN_LOOKS_MS = 200
const SESSION_WAIT_MS = 2000
const KNOWN_LINK_SESSION_WAIT_MS = 800

/**
 * Reaching the limit is no error: it just returns. With 800 ms and pauses of 200 ms it looks about
 * five times.
 */
async function waitForSession(limitMs: number) {
  const start = Date.now()
  while (!(await supabase.auth.getSession()).data.session) {
    if (Date.now() - start >= limitMs) return
    await pause(BETWEEN_LOOKS_MS)
  }
}

async function openSession({ code, accessToken, refreshToken }: AuthParams) {
  const { error } = code
    ? await supabase.auth.exchangeCodeForSession(code)
    : await supabase.auth.setSession({
        access_token: accessToken ?? '',
        refresh_token: refreshToken ?? '',
      })
  if (error) throw error
}

/** Whose session a code opens is known only afterwards, so it counts as somebody else's. */
async function isForSomebodyElse({ code, accessToken }: AuthParams) {
  const { session } = (await supabase.auth.getSession()).data
  if (!session) return false
  // A token that can't be read gives null, which equals no id, so that too leads to the question.
  return Boolean(code) || memberOf(accessToken ?? '') !== session.user.id
}

const askToSwitch = () =>
  confirm({
    title: 'Switch account?',
    message: 'You are signed in. This link may sign you in to another account on this device.',
    yes: 'Continue',
    no: 'Stay signed in',
  })

/**
 * Turns the account link that led here into a session, and moves on to what it is for. Returns a function that
 * gives up.
 */
export function followAuthLink(moveTo: (route: string) => void) {
  let hasStarted = false
  let hasMoved = false
  let isGone = false
  let timeout: ReturnType<typeof setTimeout> | undefined

  const moveOn = (route: string) => {
    if (hasMoved || isGone) return
    hasMoved = true
    clearTimeout(timeout)
    setCallbackProcessing(false)
    setAuthLinkSuccess()
    clearPendingAuthUrl()
    moveTo(route)
  }

  const fail = (error: string) => {
    // A timeout or error that comes after moving on must not undo the recovery.
    if (hasMoved) return
    // A link that doesn't work leaves nobody in the middle of a recovery.
    setPasswordRecovery(false)
    if (isGone) return
    setCallbackProcessing(false)
    setAuthLinkError(error)
    // The next link may be a better one.
    hasStarted = false
  }

  const limitTime = () => {
    clearTimeout(timeout)
    // The last argument is handed to fail as its error.
    timeout = setTimeout(fail, getProcessingTimeoutMs(), 'Timeout')
  }

  const follow = async (url: string) => {
    hasStarted = true
    limitTime()
    const params = parseAuthParams(url)
    const { typeRecovery } = params
    const markRecovery = () => {
      if (!typeRecovery) return
      setPendingPasswordRecovery(true)
      setPasswordRecovery(true)
    }
    const done = () => {
      markRecovery()
      moveOn(typeRecovery ? '/reset-password' : '/verify-email')
    }

    setAuthLinkProcessing(typeRecovery ? 'recovery' : 'verify')
    setCallbackProcessing(true)
    if (wasUrlProcessed(url)) {
      await waitForSession(KNOWN_LINK_SESSION_WAIT_MS)
      return done()
    }
    if (!params.code && !params.accessToken) return fail('No token or code in URL')

    if (await isForSomebodyElse(params)) {
      // Nobody should run out of time while reading the question; the limit starts afresh after a
      // yes.
      clearTimeout(timeout)
      if (!(await askToSwitch())) {
        setPasswordRecovery(false)
        return moveOn('/')
      }
      limitTime()
    }
    if (isGone) return
    // Marked before the session opens, so the recovery is known by the time the session shows;
    // fail takes it back.
    markRecovery()
    await openSession(params)
    if (isGone) return
    await waitForSession(SESSION_WAIT_MS)
    if (isGone) return
    // Only a link that got through openSession is noted, so one that failed there can be tried
    // again in full.
    markUrlProcessed(url)
    done()
  }

  const start = (url: string) =>
    follow(url).catch(error => fail((error as Error | null)?.message || 'Exchange failed'))

  const findLink = async () => {
    const url = getPendingAuthUrl() ?? (await launchLink())
    if (url) return url
    await pause(SECOND_LOOK_MS)
    return launchLink()
  }

  limitTime()
  const stopListening = onIncomingLink(url => {
    if (!hasStarted) void start(url)
  })
  findLink()
    .catch(() => null)
    .then(url => {
      // The listener may have started on another link during the search.
      if (isGone || hasStarted) return
      if (url) void start(url)
      else fail('No auth URL')
    })

  return () => {
    isGone = true
    clearTimeout(timeout)
    stopListening()
    // After moving on the flag is down already, and a later attempt may have raised it.
    if (!hasMoved) setCallbackProcessing(false)
  }
}
