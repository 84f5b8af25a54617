/*
 * Lists the tabs in a rail beside the screens and moves between them. The first two route segments
 * tell which tab is open, and so both which item is lit and how a press travels. Tabs whose route
 * doesn't exist are left out.
 */
import { type Href, router, useSegments } from 'expo-router'
import { View } from 'react-native'
import { space } from '#/ui/metrics'
import { Rings } from '#/ui/Rings'
import { Text } from '#/ui/Text'
import { mix, themedStyles, useTheme } from '#/ui/theme'
import { useInsets } from '#/ui/useInsets'
import { useRouteExists } from '#/ui/useRouteExists'
import { TabItem } from './TabItem'
import { tabs } from './tabs'

/** The tabs of a wide window, beside every screen of a member. */
export default function SideBar() {
  const styles = useStyles()
  const { tones } = useTheme()
  const insets = useInsets()
  const exists = useRouteExists()
  // On /(tabs)/home these are "(tabs)" and "home". On a screen outside the tabs the group differs,
  // and no item is lit.
  const [group, open] = useSegments() as string[]
  const isOnTab = group === '(tabs)'

  const show = (name: string) => {
    const tab = `/(tabs)/${name}` as Href
    // From a screen above the tabs, dismissTo goes back to them instead of stacking a further copy
    // on top. Within the tabs a plain navigate is enough, and pressing the open tab does nothing.
    if (!isOnTab) router.dismissTo(tab)
    else if (name !== open) router.navigate(tab)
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
      {tabs
        .filter(({ name }) => exists(`/(tabs)/${name}`))
        .map(tab => (
          <TabItem
            key={tab.name}
            tab={tab}
            focused={isOnTab && tab.name === open}
            wide
            onPress={() => show(tab.name)}
          />
        ))}
    </View>
  )
}

const useStyles = themedStyles(({ colors }) => ({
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
}))
