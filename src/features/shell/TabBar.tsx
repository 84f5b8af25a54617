/*
 * Draws the bar from two sources: the shared tab list gives the order and looks, the navigator's
 * state gives the routes and which one is focused. A press goes through the navigator's own event
 * before anything moves.
 */
import type { BottomTabBarProps } from 'expo-router/js-tabs'
import { View } from 'react-native'
import { themedStyles } from '#/ui/theme'
import { useInsets } from '#/ui/useInsets'
import { TabItem } from './TabItem'
import { tabs } from './tabs'

type Props = Pick<BottomTabBarProps, 'state' | 'navigation'>

/** Below the tabs' screens. A wide window has the side bar. */
export function TabBar({ state, navigation }: Props) {
  const styles = useStyles()
  const insets = useInsets()

  const open = (key: string, name: string, focused: boolean) => {
    // Sent for the focused tab as well, so that its screen can react to a second press. A listener
    // that prevents the default keeps the navigator where it is.
    const { defaultPrevented } = navigation.emit({ type: 'tabPress', target: key, canPreventDefault: true })
    if (!focused && !defaultPrevented) navigation.navigate(name)
  }

  const shown = tabs.flatMap(tab => {
    // A tab without a route gives -1, finds no route and is dropped. `focused` compares positions
    // among the routes, not among the tabs, whose order may differ.
    const index = state.routes.findIndex(({ name }) => name === tab.name)
    const route = state.routes[index]
    return route ? [{ tab, key: route.key, focused: index === state.index }] : []
  })

  return (
    <View role="navigation" style={[styles.bar, { paddingBottom: insets.bottom }]}>
      {shown.map(({ tab, key, focused }) => (
        <TabItem
          key={tab.name}
          tab={tab}
          focused={focused}
          wide={false}
          onPress={() => open(key, tab.name, focused)}
        />
      ))}
    </View>
  )
}

const useStyles = themedStyles(({ colors }) => ({
  bar: {
    flexDirection: 'row',
    backgroundColor: colors.background.primary,
    borderTopWidth: 1,
    borderTopColor: colors.border.light,
  },
}))
