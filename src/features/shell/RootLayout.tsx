import { Stack } from 'expo-router'
import { ThemeProvider, useTheme } from '#/ui/theme'

export function RootLayout() {
  return (
    <ThemeProvider>
      <Screens />
    </ThemeProvider>
  )
}

function Screens() {
  const { tones } = useTheme()
  return <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: tones.page } }} />
}
