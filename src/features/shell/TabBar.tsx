import type { BottomTabBarProps } from 'expo-router/js-tabs'
import { View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Rings } from '#/ui/Rings'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { mix, themedStyles, useTheme } from '#/ui/theme'
import { useInsets } from '#/ui/useInsets'
import { NotificationBadgeIcon } from './NotificationBadgeIcon'
import { tabPress } from './tabPress'
import { type Tab, tabs } from './tabs'

type Props = Pick<BottomTabBarProps, 'state' | 'navigation'> & { wide: boolean }

export function TabBar({ state, navigation, wide }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  const insets = useInsets()

  const open = (key: string, name: string, focused: boolean) => {
    const { defaultPrevented } = navigation.emit({ type: 'tabPress', target: key, canPreventDefault: true })
    if (!focused && !defaultPrevented) navigation.navigate(name)
  }

  const shown = tabs.flatMap(tab => {
    const index = state.routes.findIndex(({ name }) => name === tab.name)
    const route = state.routes[index]
    return route ? [{ tab, key: route.key, focused: index === state.index }] : []
  })

  const items = shown.map(({ tab, key, focused }) => (
    <TabItem
      key={tab.name}
      tab={tab}
      focused={focused}
      wide={wide}
      onPress={() => open(key, tab.name, focused)}
    />
  ))

  if (!wide) {
    return (
      <View role="navigation" style={[styles.bar, { paddingBottom: insets.bottom }]}>
        {items}
      </View>
    )
  }
  return (
    <View role="navigation" style={[styles.rail, { paddingTop: insets.top + space.xl }]}>
      <View style={styles.brand}>
        <Rings
          size={24}
          color={tones.primary.fill}
          softColor={mix(tones.surface, tones.primary.fill, 0.45)}
        />
        <Text variant="title" level={null} style={styles.brandName}>
          Tethervow
        </Text>
      </View>
      {items}
    </View>
  )
}

interface ItemProps {
  tab: Tab
  focused: boolean
  wide: boolean
  onPress: () => void
}

function TabItem({ tab, focused, wide, onPress }: ItemProps) {
  const styles = useStyles()
  const { tones } = useTheme()
  const color = focused ? tones.primary.text : tones.faint
  const size = focused ? 26 : 23
  return (
    <Touchable
      {...tabPress(tab.name, focused, onPress)}
      style={[wide ? styles.railItem : styles.barItem, wide && focused && styles.railFocused]}
      activeStyle={wide && styles.railFocused}
    >
      <View style={styles.icon}>
        {tab.name === 'notifications' ? (
          <NotificationBadgeIcon size={size} color={color} focused={focused} />
        ) : (
          <Icon name={focused ? tab.openIcon : tab.icon} size={size} color={color} />
        )}
      </View>
      {wide ? (
        <Text variant="strong" style={{ color }}>
          {tab.title}
        </Text>
      ) : (
        <Text maxFontSizeMultiplier={1.2} numberOfLines={1} style={[styles.barLabel, { color }]}>
          {tab.title}
        </Text>
      )}
    </Touchable>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  bar: {
    flexDirection: 'row',
    backgroundColor: colors.background.primary,
    borderTopWidth: 1,
    borderTopColor: colors.border.light,
  },
  // As wide as its word needs, so that all eight fit a narrow phone.
  barItem: { flexGrow: 1, alignItems: 'center', gap: 1, paddingTop: 6, paddingBottom: 6, minHeight: 54 },
  barLabel: { fontSize: 10.5, lineHeight: 14, fontWeight: '600', letterSpacing: -0.1 },
  icon: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center' },

  rail: {
    width: 232,
    gap: space.xs,
    paddingHorizontal: space.m,
    backgroundColor: colors.background.primary,
    borderRightWidth: 1,
    borderRightColor: colors.border.light,
  },
  brand: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.m,
    paddingBottom: space.xl,
  },
  brandName: { fontSize: 22, lineHeight: 28 },
  railItem: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 50,
    paddingHorizontal: space.m,
    borderRadius: radius.l,
  },
  railFocused: { backgroundColor: tones.primary.tint },
}))
