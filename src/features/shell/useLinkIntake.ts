import { router, useNavigationContainerRef } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { setPendingPasswordRecovery } from '#/lib/authSupport'
import { getCustomVerifyOrResetRoute, isAuthLink, parseDeepLink, setPendingDeepLink } from '#/lib/links'
import { pause } from '#/lib/timing'
import { setPendingAuthUrl } from './authCallbackState'
import { launchLink, onIncomingLink } from './incomingLinks'

const PAUSES_BETWEEN_LOOKS_MS = [150, 350]

/** Remembers what a link brings, and returns the route that must be opened for it at once, if any. */
export function takeLink(url: string): string | null {
  const isRecovery = url.includes('type=recovery')
  const tokenRoute = getCustomVerifyOrResetRoute(url)
  if (tokenRoute) {
    if (isRecovery || tokenRoute.startsWith('/reset-password')) setPendingPasswordRecovery(true)
    return tokenRoute
  }
  if (isAuthLink(url)) {
    if (isRecovery) setPendingPasswordRecovery(true)
    setPendingAuthUrl(url)
    return '/auth-callback'
  }
  const link = parseDeepLink(url)
  if (link && link.type !== 'unknown') setPendingDeepLink(url)
  return null
}

async function findLaunchLink(isWanted: () => boolean) {
  for (const pauseMs of [0, ...PAUSES_BETWEEN_LOOKS_MS]) {
    if (pauseMs) await pause(pauseMs)
    const url = isWanted() ? await launchLink() : null
    if (url) return url
  }
  return null
}

/** Takes in the link that opened the app and those that arrive while it runs. */
export function useLinkIntake() {
  const container = useNavigationContainerRef()

  const take = useEffectEvent(async (url: string) => {
    const route = takeLink(url)
    if (!route) return
    // The router follows links too. A second copy of the screen would use the link's token a second time.
    await pause(0)
    const current = container.getCurrentRoute() as { name: string; params?: { token?: string } } | undefined
    const query = route.includes('?') ? `?token=${encodeURIComponent(current?.params?.token ?? '')}` : ''
    if (route !== `/${current?.name}${query}`) router.replace(route)
  })

  useEffect(() => {
    let isHere = true
    findLaunchLink(() => isHere)
      .then(url => {
        if (url && isHere) return take(url)
      })
      .catch(() => {})
    const stopListening = onIncomingLink(take)
    return () => {
      isHere = false
      stopListening()
    }
  }, [])
}
