/*
 * Lays out the frame around the screens: the status bar, the side bar where there is room for it,
 * the stack itself, and the member's overlays on top. The side bar and the overlays are loaded on
 * demand, so the stack never waits for them. The overlays have a boundary of their own that draws
 * nothing on failure, which leaves the screens standing if one of them breaks.
 */
import { Stack, usePathname } from 'expo-router'
import { StatusBar } from 'expo-status-bar'
import { type ComponentType, lazy, Suspense, useEffect, useState } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { useAuth } from '#/state/session/useAuth'
import { WIDE_WINDOW } from '#/ui/metrics'
import { useRoomAtTop } from '#/ui/roomAtTop'
import { useTheme } from '#/ui/theme'
import { useInsets } from '#/ui/useInsets'
import { ErrorBoundary, screenBoundary } from './ErrorBoundary'
import { isEntering } from './place'
import { useWholeHistory } from './useWholeHistory'

// Visitors and phones have none.
const SideBar = lazy(() => import('./SideBar'))

/** Screens that come up over the one before. */
const presentations = new Map([
  ['onboarding', 'fullScreenModal'],
  ['relationship/register', 'modal'],
  ['verification/couple-selfie', 'modal'],
  ['post/create', 'modal'],
  ['post/[postId]', 'modal'],
  ['reel/create', 'modal'],
  ['reel/[reelId]', 'modal'],
  ['status/create', 'fullScreenModal'],
  ['status/[userId]', 'fullScreenModal'],
] as const)

/** The screens, which draw their headers themselves, and what stands above all of them. */
export function StackContent() {
  const { tones, isDark } = useTheme()
  const insets = useInsets()
  // Added to the top inset for whatever is inside the context below: an inset of 47 and a room of
  // 40 make 87. The overlays lie outside it and don't get the addition.
  const roomAtTop = useRoomAtTop()
  const Overlays = useMemberOverlays()
  // While this is false its place among the children stays, so the stack beside it isn't mounted
  // anew when the window is resized across the limit.
  const hasSideBar = useHasSideBar()
  useWholeHistory()
  return (
    <>
      <StatusBar style={isDark ? 'light' : 'dark'} />
      <SafeAreaInsetsContext value={{ ...insets, top: insets.top + roomAtTop }}>
        <View style={{ flex: 1, flexDirection: 'row' }}>
          {hasSideBar && (
            <Suspense fallback={null}>
              <SideBar />
            </Suspense>
          )}
          <View style={{ flex: 1 }}>
            <Stack
              screenLayout={screenBoundary}
              screenOptions={({ route }) => ({
                headerShown: false,
                contentStyle: { backgroundColor: tones.page },
                presentation: presentations.get(route.name as 'onboarding') ?? 'card',
              })}
            />
          </View>
        </View>
      </SafeAreaInsetsContext>
      {Overlays && (
        <ErrorBoundary fallback={() => null}>
          <Overlays />
        </ErrorBoundary>
      )}
    </>
  )
}

/** In wide windows, once the member is through with signing up. */
function useHasSideBar() {
  const isWide = useWindowDimensions().width >= WIDE_WINDOW
  const { user } = useAuth()
  const path = usePathname()
  // The width alone isn't enough: a signed-in member whose path still counts as entering gets no
  // bar.
  return isWide && Boolean(user) && !isEntering(path)
}

/** The overlays need the backend client, and only members need them. Once here they stay. */
function useMemberOverlays() {
  const { isAuthenticated } = useAuth()
  const [Overlays, setOverlays] = useState<ComponentType | null>(null)

  useEffect(() => {
    // Signing out doesn't clear `Overlays`, so a later sign-in in the same run needs no second
    // import.
    if (!isAuthenticated || Overlays) return
    // The component is wrapped in a function because React would call a bare one as a state
    // updater. A failed load is only logged, and the screens go on without overlays until
    // `isAuthenticated` next turns true.
    import('./MemberOverlays').then(
      module => setOverlays(() => module.MemberOverlays),
      error => console.error('The overlays did not load:', error.message),
    )
  }, [isAuthenticated, Overlays])

  return Overlays
}
