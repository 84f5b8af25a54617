import { router, usePathname } from 'expo-router'
import { type PropsWithChildren, useEffect, useLayoutEffect, useState } from 'react'
import { replaceDrawing } from '#/features/session/landingDrawing'
import { hasPendingPasswordRecovery } from '#/lib/authSupport'
import { getAndClearPendingDeepLink, setIntendedRoute, subscribePendingDeepLink } from '#/lib/links'
import { setStoredReferralCode } from '#/lib/referralCode'
import { useAuth } from '#/state/session/useAuth'
import { isCallbackProcessing } from './authCallbackState'
import { linkedRoute, placeFor } from './place'
import { SplashScreen } from './SplashScreen'
import { useIntendedRoute } from './useIntendedRoute'

const LONGEST_SPLASH_MS = 4000
const FLAGS_PATIENCE_MS = 1000

/** Covers the start until it is known who is here, and from then on keeps everybody where they belong. */
export function AppGate({ children }: PropsWithChildren) {
  const { authReady, user, profileHydrated, wasEnded } = useAuth()
  const path = usePathname()
  const linksTaken = usePendingLinks()
  const [isOpen, setIsOpen] = useState(false)

  useEffect(() => {
    const timer = setTimeout(setIsOpen, LONGEST_SPLASH_MS, true)
    return () => clearTimeout(timer)
  }, [])

  // Before anything is painted, so that nobody sees a screen that is not for them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new link is a reason to decide again
  useLayoutEffect(() => {
    if (!authReady) return
    if (isCallbackProcessing()) {
      setIsOpen(true)
      return
    }
    const link = getAndClearPendingDeepLink()
    if (link?.referralCode) void setStoredReferralCode(link.referralCode)
    const linked = linkedRoute(link)
    // A member who is looking at it already has no need to be led there later.
    if (linked && !(user && path === linked)) void setIntendedRoute(linked)

    const isRecovering = hasPendingPasswordRecovery()
    const place = placeFor({ path, user, profileHydrated, wasEnded, isRecovering, link })
    if (!place) {
      setIsOpen(true)
      return
    }
    // Somebody who has just signed in may still have to confirm or to be welcomed; that is known in a moment.
    const isJustIn = user && !profileHydrated && path !== '/'
    const timer = setTimeout(moveTo, isJustIn ? FLAGS_PATIENCE_MS : 0, place)
    return () => clearTimeout(timer)
  }, [authReady, user, profileHydrated, wasEnded, path, linksTaken])

  useIntendedRoute(linksTaken)

  // Whoever is led elsewhere never sees the screen that would take its place.
  useLayoutEffect(() => {
    if (path !== '/') replaceDrawing()
  }, [path])

  return (
    <>
      {(authReady || isOpen) && children}
      {!isOpen && <SplashScreen />}
    </>
  )
}

/** Leaves nothing behind to go back to: it belonged to who they were before. */
function moveTo(place: string) {
  if (router.canDismiss()) router.dismissAll()
  router.replace(place)
}

/** Counts the links that came in, so that each is acted upon. */
function usePendingLinks() {
  const [count, setCount] = useState(0)
  useEffect(() => subscribePendingDeepLink(() => setCount(before => before + 1)), [])
  return count
}
