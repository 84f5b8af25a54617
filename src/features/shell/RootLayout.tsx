import { QueryClientProvider } from '@tanstack/react-query'
import { SplashScreen as DeviceSplash } from 'expo-router'
import { type PropsWithChildren, useEffect } from 'react'
import { queryClient } from '#/lib/queryClient'
import { useSecondFactor } from '#/lib/secondFactor'
import { AuthProvider } from '#/state/session/AuthProvider'
import { useAuth } from '#/state/session/useAuth'
import { DialogHost } from '#/ui/DialogHost'
import { ThemeProvider } from '#/ui/theme'
import { AppGate } from './AppGate'
import { GestureRoot } from './GestureRoot'
import { StackContent } from './StackContent'
import { useLinkIntake } from './useLinkIntake'
import { useQuietCancellations } from './useQuietCancellations'
import { ZelkAnalyticsProvider } from './ZelkAnalyticsProvider'

void DeviceSplash.preventAutoHideAsync()

export const ZelkRootLayoutWrapper = () => (
  <ZelkAnalyticsProvider>
    <RootLayout />
  </ZelkAnalyticsProvider>
)

function RootLayout() {
  useQuietCancellations()
  useEffect(() => {
    void DeviceSplash.hideAsync()
  }, [])

  // The shared state needs no provider: `useApp` is a store, which the session provider fills. The router has made
  // sure of the safe area.
  return (
    <AuthProvider>
      <MemberProviders>
        <GestureRoot>
          <AppGate>
            <RootLayoutNav />
          </AppGate>
          <DialogHost />
        </GestureRoot>
      </MemberProviders>
    </AuthProvider>
  )
}

/** What follows the member: the theme and language they chose, and the answers that screens have asked for. */
function MemberProviders({ children }: PropsWithChildren) {
  const memberId = useAuth().user?.id
  const owesCode = useSecondFactor(({ isNeeded }) => isNeeded)

  useEffect(() => {
    if (memberId) return () => queryClient.clear()
  }, [memberId])

  // Until the two-factor code is given the backend refuses whatever is asked: then it is all asked again.
  useEffect(() => {
    if (owesCode) return () => void queryClient.resetQueries()
  }, [owesCode])

  return (
    <QueryClientProvider client={queryClient}>
      <ThemeProvider memberId={owesCode ? undefined : memberId}>{children}</ThemeProvider>
    </QueryClientProvider>
  )
}

function RootLayoutNav() {
  useLinkIntake()
  return <StackContent />
}
