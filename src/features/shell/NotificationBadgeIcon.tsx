/*
 * Draws a bell with a badge over its corner while something is unread. The number is the sum of
 * two lists in the store, and at zero the badge is left out altogether.
 */
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { Icon } from '#/ui/Icon'
import { radius } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { themedStyles } from '#/ui/theme'

/**
 * 99 still shows as 99, while 100 shows as 99+; the label for screen readers keeps the exact
 * count.
 */
const LARGEST_SHOWN = 99

const unread = (items: readonly { read: boolean }[]) => items.filter(({ read }) => !read).length

interface Props {
  color: string
  size?: number
  focused?: boolean
}

/** A bell that counts what the member hasn't read. */
export function NotificationBadgeIcon({ color, size = 24, focused = false }: Props) {
  const styles = useStyles()
  // The selector returns a number, so a changed list redraws the bell only if the sum differs.
  const count = useApp(state => unread(state.notifications) + unread(state.cheatingAlerts))
  return (
    <View>
      <Icon name={focused ? 'notifications' : 'notifications-outline'} size={size} color={color} />
      {count > 0 && (
        <View style={styles.badge}>
          <Text aria-label={`${count} unread`} allowFontScaling={false} color="white" style={styles.count}>
            {count > LARGEST_SHOWN ? `${LARGEST_SHOWN}+` : count}
          </Text>
        </View>
      )}
    </View>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  badge: {
    position: 'absolute',
    top: -6,
    left: '55%',
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.round,
    borderWidth: 1,
    borderColor: colors.background.primary,
    backgroundColor: tones.danger.fill,
  },
  count: { fontSize: 10.5, lineHeight: 14, fontWeight: '700' },
}))
