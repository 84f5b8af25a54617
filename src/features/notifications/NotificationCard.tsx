/*
 * Draws one notification or alert as a card with its icon, title, message, age and, where allowed,
 * a bin. The card and its title share the same `onPress`; the bin and the link on a person's name
 * have actions of their own. Whether the entry is read decides the colours, the weight of the
 * title and the dot. Nothing is stored here: the parent passes the entry and acts on the presses.
 */
import { Link } from 'expo-router'
import { Pressable, View } from 'react-native'
import { timeAgo } from '#/lib/dates'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { type Actor, splitAtName } from './actors'
import type { Entry } from './entries'
import { kindOf } from './notificationTypes'

interface Props {
  entry: Entry
  /**
   * Undefined when there is nobody to link to; the message is then plain text.
   */
  actor: Actor | undefined
  onPress: () => void
  /**
   * Left out for entries that can't be deleted, and the bin goes with it.
   */
  onDelete?: (() => void) | undefined
}

/** A finger finds the whole card; the keyboard and screen readers find its title, the person named and the bin. */
export function NotificationCard({ entry, actor, onPress, onDelete }: Props) {
  const styles = useStyles()
  const { colors, tones } = useTheme()
  const { icon, tone } = kindOf(entry)
  // An unread state is also spoken, as "unread" after the title, because the dot and colours say
  // nothing to a screen reader.
  const { title, message, read, createdAt } = entry
  return (
    <Pressable
      accessible={false}
      focusable={false}
      tabIndex={-1}
      onPress={onPress}
      style={[styles.card, !read && styles.unread]}
    >
      <View style={[styles.icon, { backgroundColor: read ? tones[tone].tint : tones.surface }]}>
        <Icon name={icon} size={22} color={tones[tone].text} />
      </View>
      <View style={styles.text}>
        <Touchable aria-label={read ? title : `${title}, unread`} onPress={onPress}>
          <Text variant="strong" style={!read && styles.emphasised}>
            {title}
          </Text>
        </Touchable>
        <NotificationMessage message={message} actor={actor} />
        <Text variant="caption" color="secondary">
          {timeAgo(createdAt)}
        </Text>
      </View>
      {!read && <View style={styles.dot} />}
      {onDelete && (
        <IconButton
          icon="trash-outline"
          label={`Delete ${title}`}
          size={20}
          color={colors.text.secondary}
          onPress={onDelete}
          style={styles.bin}
        />
      )}
    </Pressable>
  )
}

/**
 * Turns the actor's name inside the message into a link to their profile by rendering the text
 * before it, the name and the text after it. The link lies within the pressable card, so it stops
 * the press from travelling on; otherwise the card would also mark the entry and open its own
 * page.
 */
function NotificationMessage({ message, actor }: { message: string; actor: Actor | undefined }) {
  const { tones } = useTheme()
  const parts = actor && splitAtName(message, actor.name)
  // Covers both a missing actor and a message that could not be split at the name.
  if (!parts) return <Text variant="small">{message}</Text>
  return (
    <Text variant="small">
      {parts.before}
      <Link
        href={`/profile/${actor.id}`}
        onPress={event => event.stopPropagation()}
        style={{ fontWeight: '700', color: tones.primary.text }}
      >
        <Text variant="small" color="inherit">
          {parts.name}
        </Text>
      </Link>
      {parts.after}
    </Text>
  )
}

/**
 * `unread` follows `card` in the style list and so overrides its background and border. The icon's
 * circle goes the other way: tinted on the plain card of a read entry, plain on the tinted card of
 * an unread one, so it stands out in both cases.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.m,
    padding: space.l,
    paddingRight: space.s,
    borderRadius: radius.l,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
  },
  unread: { backgroundColor: tones.primary.tint, borderColor: tones.primary.tint },
  icon: {
    width: 44,
    height: 44,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1, gap: 2 },
  emphasised: { fontWeight: '700' },
  dot: {
    width: 10,
    height: 10,
    marginTop: 7,
    borderRadius: radius.round,
    backgroundColor: tones.primary.fill,
  },
  bin: { marginTop: -space.s },
}))
