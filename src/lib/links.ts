import AsyncStorage from '@react-native-async-storage/async-storage'
import { getFunctionsBaseUrl } from './authApi'

export interface DeepLink {
  type: 'auth-callback' | 'verify-email' | 'referral' | 'post' | 'reel' | 'story' | 'unknown'
  params: Record<string, string>
  rawUrl: string
  referralCode?: string
  postId?: string
  reelId?: string
  storyId?: string
}

const APP_SCHEME = 'tethervow://'
const DEVELOPMENT_SCHEME = /^exps?(\+[\w-]+)?:\/\/[^/?#]*/i
const INTENDED_ROUTE_KEY = '@tethervow/intended_route'

export const getWebOrigin = getFunctionsBaseUrl

// Reading a link

/** App links read as web links, so that one reader serves for both. */
function toWebUrl(link: string) {
  const origin = getWebOrigin()
  const url = new URL(
    link.replace(/^tethervow:\/\/?/i, () => `${origin}/`).replace(DEVELOPMENT_SCHEME, () => origin),
  )
  if (!/^https?:$/.test(url.protocol)) throw new Error('Not a link of ours')
  return url
}

/** Account links carry their values in the fragment; there a "+" is a plus sign, and the value wins over the query's. */
function readParams(url: URL) {
  const params = new Map(url.searchParams)
  try {
    for (const piece of url.hash.slice(1).split('&')) {
      const split = piece.indexOf('=')
      if (split < 0) continue
      const name = decodeURIComponent(piece.slice(0, split)).trim()
      const value = decodeURIComponent(piece.slice(split + 1)).trim()
      if (name && value) params.set(name, value)
    }
  } catch {
    // What cannot be decoded ends the fragment; what was read before counts.
  }
  return Object.fromEntries(params)
}

function decoded(segment: string) {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

function readAccountLink(link: string, path: string, params: Record<string, string>) {
  const text = link.toLowerCase()
  const namesCallback = text.includes('auth') || text.includes('callback')
  const isMarked =
    ['auth-callback', 'access_token=', 'type=recovery'].some(mark => text.includes(mark)) ||
    (text.includes('code=') && namesCallback)
  const carriesSession = params.type === 'recovery' || Boolean(params.access_token)
  const verifies = path.includes('verify')

  if (carriesSession) return 'auth-callback'
  if (isMarked) return verifies ? 'verify-email' : 'auth-callback'
  if (params.token || verifies) return 'verify-email'
  return null
}

function readReferral(path: string, params: Record<string, string>) {
  const named = /^referral\/([^/]*)/i.exec(path)?.[1]
  return named === undefined ? params.ref || params.referral : decoded(named.trim())
}

export function parseDeepLink(link: unknown): DeepLink | null {
  if (typeof link !== 'string' || !link) return null
  try {
    const url = toWebUrl(link)
    const path = url.pathname.replace(/^\/+|\/+$/g, '')
    const params = readParams(url)

    const account = readAccountLink(link, path.toLowerCase(), params)
    if (account) return { type: account, params, rawUrl: link }

    const referralCode = readReferral(path, params)
    if (referralCode) {
      return { type: 'referral', params: { ...params, ref: referralCode }, rawUrl: link, referralCode }
    }
    // Where members write new ones is no link to share.
    const postId = /post\/(?!create$)([^/]+)/i.exec(path)?.[1]
    if (postId) return { type: 'post', params, rawUrl: link, postId }
    const reelId = /reel\/(?!create$)([^/]+)/i.exec(path)?.[1]
    if (reelId) return { type: 'reel', params, rawUrl: link, reelId }
    const storyId = /^status-item\/([^/]+)/i.exec(path)?.[1]
    if (storyId) return { type: 'story', params, rawUrl: link, storyId }
    return { type: 'unknown', params, rawUrl: link }
  } catch {
    return null
  }
}

/** The product's own e-mails lead straight to a screen that takes the token. */
export function getCustomVerifyOrResetRoute(link: unknown): string | null {
  const parsed = parseDeepLink(link)
  if (!parsed?.params.token) return null
  const text = parsed.rawUrl.toLowerCase()
  const token = encodeURIComponent(parsed.params.token)
  if (/reset[-_]password/.test(text)) return `/reset-password?token=${token}`
  if (/verify[-_]email/.test(text)) return `/verify-email?token=${token}`
  const recovers = parsed.params.type === 'recovery' || text.includes('type=recovery')
  return text.includes('auth-callback') && recovers ? `/reset-password?token=${token}` : null
}

/** True for the backend's own account links, which the auth-callback screen turns into a session. */
export function isAuthLink(link: unknown): boolean {
  if (typeof link !== 'string' || !link || getCustomVerifyOrResetRoute(link)) return false
  return (
    ['auth-callback', 'access_token=', 'type=recovery', 'code='].some(mark => link.includes(mark)) ||
    parseDeepLink(link)?.type === 'auth-callback'
  )
}

// The one link that waits until the member is ready for it

let pendingLink: DeepLink | null = null
let lastHandledUrl: string | null = null
const listeners = new Set<() => void>()

export function setPendingDeepLink(link: string) {
  const parsed = parseDeepLink(link)
  if (!parsed || parsed.type === 'auth-callback' || parsed.type === 'verify-email') return
  if (link === lastHandledUrl) return
  pendingLink = parsed
  for (const listener of listeners) {
    try {
      listener()
    } catch {
      // One listener's failure is not the others'.
    }
  }
}

export function getAndClearPendingDeepLink() {
  const link = pendingLink
  pendingLink = null
  if (link) lastHandledUrl = link.rawUrl
  return link
}

export function markDeepLinkHandled(link: string) {
  lastHandledUrl = link
}

export function subscribePendingDeepLink(listener: () => void) {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

// The route to open after sign-in; stored, since signing up may take longer than the app stays open

let intendedRoute: string | null = null

export async function getIntendedRoute() {
  return intendedRoute ?? (await AsyncStorage.getItem(INTENDED_ROUTE_KEY).catch(() => null))
}

export async function setIntendedRoute(route: string) {
  intendedRoute = route
  await AsyncStorage.setItem(INTENDED_ROUTE_KEY, route).catch(() => {})
}

export async function clearIntendedRoute() {
  intendedRoute = null
  await AsyncStorage.removeItem(INTENDED_ROUTE_KEY).catch(() => {})
}

// Links to share

const linksTo = (id: string | undefined, app: string, web: string) =>
  id ? { app: `${APP_SCHEME}${app}`, web: `${getWebOrigin()}/${web}` } : { app: '', web: '' }

export const buildPostLink = (id?: string) => linksTo(id, `post/${id}`, `post/${id}`)

export const buildReelLink = (id?: string) => linksTo(id, `reel/${id}`, `reel/${id}`)

export const buildStoryLink = (id?: string) => linksTo(id, `status-item/${id}`, `status-item/${id}`)

export function buildReferralLink(code?: string) {
  const encoded = encodeURIComponent(code ?? '')
  return linksTo(code, `referral?ref=${encoded}`, `referral/${encoded}`)
}
