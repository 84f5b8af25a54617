import type { ReactNode } from 'react'
import { ScrollView, useWindowDimensions, View } from 'react-native'
import { IconButton } from './IconButton'
import { column, radius, shadow, space, WIDE_WINDOW } from './metrics'
import { Overlay } from './Overlay'
import { Text } from './Text'
import { themedStyles } from './theme'
import { useInsets } from './useInsets'

interface Props {
  visible: boolean
  title: string
  /** The cross, the back button, Escape, a tap beside the sheet. Without it there is no way around the sheet. */
  onClose?: (() => void) | undefined
  /** In a browser, "back" closes it: for what is read for longer. */
  closesOnBack?: boolean
  /** See `Overlay`. */
  onTypeOn?: () => void
  /** What the cross says to screen readers. */
  closeLabel?: string
  /** While something is being sent: the sheet can't be closed. */
  busy?: boolean
  /** Before the title, an `Icon`. */
  icon?: ReactNode
  /** Stays under the scrolling content: the buttons. */
  footer?: ReactNode
  /** The content scrolls by itself (a `List`); the sheet is as tall as it may be. */
  fixed?: boolean
  children: ReactNode
}

/** Slides up over the screen on a phone; a card in the middle of a wide window. */
export function Sheet({
  visible,
  title,
  onClose,
  closeLabel = 'Close',
  busy = false,
  closesOnBack = false,
  onTypeOn,
  icon,
  footer,
  fixed = false,
  children,
}: Props) {
  const styles = useStyles()
  const insets = useInsets()
  const { width, height } = useWindowDimensions()
  if (!visible) return null

  const wide = width >= WIDE_WINDOW
  const tallest = height * 0.9 - (wide ? 0 : insets.top)

  return (
    <Overlay
      label={title}
      place={wide ? 'centre' : 'bottom'}
      onClose={busy ? undefined : onClose}
      closesOnBack={closesOnBack}
      onTypeOn={onTypeOn}
    >
      <View
        style={[
          styles.sheet,
          wide ? styles.card : { paddingBottom: insets.bottom },
          { maxHeight: tallest },
          fixed && { height: tallest },
        ]}
      >
        <View style={styles.head}>
          {icon}
          <Text variant="heading" style={styles.title}>
            {title}
          </Text>
          {onClose && <IconButton icon="close" label={closeLabel} onPress={onClose} disabled={busy} />}
        </View>
        {fixed ? (
          <View style={styles.fill}>{children}</View>
        ) : (
          <ScrollView
            style={styles.scroll}
            contentContainerStyle={styles.content}
            keyboardShouldPersistTaps="handled"
          >
            {children}
          </ScrollView>
        )}
        {footer && <View style={styles.footer}>{footer}</View>}
      </View>
    </Overlay>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  sheet: {
    width: '100%',
    maxWidth: column.regular,
    backgroundColor: tones.surface,
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
    ...shadow.raised,
  },
  card: { maxWidth: 560, borderRadius: radius.xl },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingLeft: space.xl,
    paddingRight: space.m,
    paddingTop: space.m,
    paddingBottom: space.s,
  },
  title: { flex: 1 },
  fill: { flex: 1 },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: space.l, paddingHorizontal: space.xl, paddingTop: space.xs, paddingBottom: space.xl },
  footer: {
    flexDirection: 'row',
    gap: space.m,
    paddingHorizontal: space.xl,
    paddingVertical: space.l,
    borderTopWidth: 1,
    borderTopColor: colors.border.light,
  },
}))
