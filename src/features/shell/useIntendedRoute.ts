import { router, usePathname, useSegments } from 'expo-router'
import { useEffect, useEffectEvent, useRef } from 'react'
import { clearIntendedRoute, getIntendedRoute } from '#/lib/links'
import { useAuth } from '#/state/session/useAuth'

const PAUSE_MS = 200

/** Opens the post, reel or story that somebody came for, once they are signed in and inside. */
export function useIntendedRoute(linksTaken: number) {
  const { authReady, user, profileHydrated } = useAuth()
  const path = usePathname()
  const isInside = useSegments()[0] === '(tabs)' || /^\/(post|reel|status-item)\//.test(path)
  // Who still has to confirm or to be welcomed would be led away from it again.
  const isSettled = authReady && profileHydrated && user?.emailVerified && user.completedOnboarding
  const hasOpened = useRef(false)

  const open = useEffectEvent((route: string) => {
    // The router may have followed the link itself.
    if (route !== path) router.push(route)
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: looks again whenever the member moves or a link comes in
  useEffect(() => {
    if (!isSettled || !isInside) return
    getIntendedRoute().then(route => {
      if (!route) return
      void clearIntendedRoute()
      if (hasOpened.current || route === path) return
      hasOpened.current = true
      setTimeout(open, PAUSE_MS, route)
    })
  }, [isSettled, isInside, path, linksTaken])
}
