import { Tabs } from 'expo-router/js-tabs'
import { useWindowDimensions } from 'react-native'
import { WIDE_WINDOW } from '#/ui/metrics'
import { TabBar } from './TabBar'

/** The tab bar and its screens: below them on a phone, beside them in a wide window. */
export function TabLayout() {
  const wide = useWindowDimensions().width >= WIDE_WINDOW
  return (
    <Tabs
      initialRouteName="home"
      backBehavior="history"
      screenOptions={{ headerShown: false, tabBarPosition: wide ? 'left' : 'bottom' }}
      tabBar={bar => <TabBar {...bar} wide={wide} />}
    />
  )
}
