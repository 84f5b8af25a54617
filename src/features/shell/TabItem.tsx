/*
 * Draws one tab for both the bar below and the side bar, with `wide` choosing the layout. It holds
 * no state: the parent says whether the tab is focused and what a press does, and `tabPress` turns
 * that into the props of the touchable. The notifications tab gets the bell with its count in
 * place of a plain icon.
 */
import { View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { NotificationBadgeIcon } from './NotificationBadgeIcon'
import { tabPress } from './tabPress'
import type { Tab } from './tabs'

interface ItemProps {
  tab: Tab
  focused: boolean
  wide: boolean
  onPress: () => void
}

/** The way to one tab: an icon over its word in the tab bar, beside it in the side bar. */
export function TabItem({ tab, focused, wide, onPress }: ItemProps) {
  const styles = useStyles()
  const { tones } = useTheme()
  const color = focused ? tones.primary.text : tones.faint
  // Both sizes fit the fixed box of 28, so the word doesn't shift when the icon grows.
  const size = focused ? 26 : 23
  // In the bar `wide &&` yields false, which a style list ignores, so the tinted background
  // belongs to the side bar alone. The bar's label stays on one line and grows by at most 1.2,
  // from 10.5 to 12.6, while the side bar's follows the text size of the device.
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

const useStyles = themedStyles(({ tones }) => ({
  // As wide as its word needs, so that all eight fit a narrow phone.
  barItem: { flexGrow: 1, alignItems: 'center', gap: 1, paddingTop: 6, paddingBottom: 6, minHeight: 54 },
  barLabel: { fontSize: 10.5, lineHeight: 14, fontWeight: '600', letterSpacing: -0.1 },
  icon: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center' },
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
