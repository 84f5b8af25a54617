import type { DeepLink } from '#/lib/links'
import type { AuthUser } from '#/state/session/session'

export interface Situation {
  path: string
  user: AuthUser | null
  /** False while `user` says only what the session knows. */
  profileHydrated: boolean
  /** Nobody is signed in any more, though the member didn't sign out. */
  wasEnded?: boolean
  /** Somebody came through a recovery link and has not set the new password yet. */
  isRecovering: boolean
  /** The link that was just taken in. */
  link?: DeepLink | null
}

export const HOME = '/(tabs)/home'

/** For visitors only. */
const ENTRANCES = ['/auth', '/sign-in', '/sign-up', '/signup']
/** One post or reel is for everybody; writing new ones is not. */
const isShared = (path: string) => /^\/(post|reel)\/(?!create$)/.test(path)
/** Not a screen: its link has brought its code, and that was all. */
const REFERRAL = '/referral'

const isOn = (path: string, ...routes: string[]) =>
  routes.some(route => path === route || path.startsWith(`${route}/`))

/** Whoever is here still signs in, confirms their address or is welcomed. */
export const isEntering = (path: string) =>
  /^\/($|auth|sign|verify-email|reset-password|onboarding)/.test(path)

/** The post, reel or story that a link leads to. */
export function linkedRoute(link?: DeepLink | null) {
  if (link?.postId) return `/post/${link.postId}`
  if (link?.reelId) return `/reel/${link.reelId}`
  return link?.storyId ? `/status-item/${link.storyId}` : null
}

/** The route that somebody must be on now, or null when they may stay where they are. */
export function placeFor(situation: Situation): string | null {
  const { path, user, profileHydrated, wasEnded, isRecovering, link } = situation
  if (isOn(path, '/auth-callback') || path.startsWith('/legal/')) return null
  if (isRecovering || user?.isPasswordRecovery) return unlessOn(path, '/reset-password')

  if (!user) {
    if (path === '/' || isShared(path) || isOn(path, ...ENTRANCES, '/reset-password', '/verify-email'))
      return null
    const linked = linkedRoute(link)
    if (linked && isShared(linked)) return linked
    return wasEnded ? '/auth?mode=signin' : '/'
  }

  if (isOn(path, '/reset-password')) return null
  if (profileHydrated) {
    if (!user.emailVerified) return unlessOn(path, '/verify-email')
    if (!user.completedOnboarding) return unlessOn(path, '/onboarding')
  } else if (isOn(path, '/verify-email', '/onboarding')) {
    // After a reload: whether they are through is not known yet.
    return null
  }
  const isOutside = path === '/' || isOn(path, ...ENTRANCES, REFERRAL, '/verify-email', '/onboarding')
  return isOutside ? HOME : null
}

const unlessOn = (path: string, route: string) => (isOn(path, route) ? null : route)
