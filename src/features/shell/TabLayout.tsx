import { Tabs } from 'expo-router/js-tabs'
import { useWindowDimensions } from 'react-native'
import { enableScreens } from 'react-native-screens'
import { WIDE_WINDOW } from '#/ui/metrics'
import { useTheme } from '#/ui/theme'
import { tabBoundary } from './ErrorBoundary'
import { TabBar } from './TabBar'

// In a browser too, a tab that is not shown must be out of reach for the keyboard and screen readers.
enableScreens()

/** The tabs' screens, and their bar unless the side bar is there. */
export function TabLayout() {
  const { tones } = useTheme()
  const wide = useWindowDimensions().width >= WIDE_WINDOW
  return (
    <Tabs
      initialRouteName="home"
      backBehavior="history"
      screenLayout={tabBoundary}
      screenOptions={{
        headerShown: false,
        sceneStyle: { backgroundColor: tones.page },
      }}
      tabBar={bar => !wide && <TabBar {...bar} />}
    />
  )
}
