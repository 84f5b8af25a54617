import { Tabs } from 'expo-router/js-tabs'
import { useWindowDimensions } from 'react-native'
import { WIDE_WINDOW } from '#/ui/metrics'
import { useTheme } from '#/ui/theme'
import { tabBoundary } from './ErrorBoundary'
import { TabBar } from './TabBar'

/** The tab bar and its screens: below them on a phone, beside them in a wide window. */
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
        tabBarPosition: wide ? 'left' : 'bottom',
        sceneStyle: { backgroundColor: tones.page },
      }}
      tabBar={bar => <TabBar {...bar} wide={wide} />}
    />
  )
}
