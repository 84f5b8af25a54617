import { QueryClientProvider } from '@tanstack/react-query'
import { Stack } from 'expo-router'
import { StatusBar } from 'expo-status-bar'
import { queryClient } from '#/lib/queryClient'
import { DialogHost } from '#/ui/DialogHost'
import { ThemeProvider, useTheme } from '#/ui/theme'

export function RootLayout() {
  return (
    <QueryClientProvider client={queryClient}>
      <ThemeProvider>
        <Screens />
        <DialogHost />
      </ThemeProvider>
    </QueryClientProvider>
  )
}

function Screens() {
  const { tones, isDark } = useTheme()
  return (
    <>
      <StatusBar style={isDark ? 'light' : 'dark'} />
      <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: tones.page } }} />
    </>
  )
}
