import { type ReactNode, type Ref, useRef, useState } from 'react'
import { KeyboardAvoidingView, Platform, RefreshControl, ScrollView, View } from 'react-native'
import { type ColumnWidth, column, space } from './metrics'
import { ScreenHeader, type ScreenHeaderProps } from './ScreenHeader'
import { themedStyles, useTheme } from './theme'
import { useInsets } from './useInsets'
import { usePartFocus } from './usePartFocus'
import { useScreenTitle } from './useScreenTitle'

interface Props extends ScreenHeaderProps {
  /** How wide the content may grow in a browser window. */
  width?: ColumnWidth
  /** Pulling the page down runs this. */
  onRefresh?: () => Promise<unknown>
  /** Stays at the bottom while the rest scrolls: the one button, a composer. */
  footer?: ReactNode
  /** The content scrolls by itself (a `List`) or not at all, and fills the screen. */
  fixed?: boolean
  /** Which part of it shows, as a step: each begins at its top. */
  part?: string | number
  /** Draws no header; the title still names the page in the browser. */
  bare?: boolean
  /** There is nothing in it but text: the keyboard can scroll it all the same. */
  reading?: boolean
  /** To scroll what is scrolled. */
  scroll?: Ref<ScrollView>
  children: ReactNode
}

/** Every screen's frame. */
export function Screen({
  width = 'regular',
  onRefresh,
  footer,
  fixed = false,
  bare = false,
  reading = false,
  part,
  scroll,
  children,
  ...header
}: Props) {
  const styles = useStyles()
  const insets = useInsets()
  const content = useRef<View>(null)
  useScreenTitle(header.title)
  usePartFocus(part, content)

  // The tab bar keeps clear of the window's lower edge for its screens.
  const bottom = header.tab ? 0 : insets.bottom
  const centred = { width: '100%', maxWidth: column[width], alignSelf: 'center' } as const

  return (
    <View style={[styles.screen, { paddingLeft: insets.left, paddingRight: insets.right }]}>
      {bare ? <View style={{ height: insets.top }} /> : <ScreenHeader {...header} width={width} />}
      <KeyboardAvoidingView enabled={Platform.OS !== 'web'} behavior="padding" style={styles.fill}>
        {fixed ? (
          <View role="main" style={styles.fill}>
            {children}
          </View>
        ) : (
          <ScrollView
            key={part}
            ref={scroll}
            tabIndex={reading ? 0 : undefined}
            style={styles.fill}
            contentContainerStyle={styles.scrolled}
            keyboardShouldPersistTaps="handled"
            refreshControl={onRefresh && <Refresh onRefresh={onRefresh} />}
          >
            <View
              ref={content}
              role="main"
              tabIndex={part === undefined ? undefined : -1}
              style={[styles.content, centred, { paddingBottom: space.xl + (footer ? 0 : bottom) }]}
            >
              {children}
            </View>
          </ScrollView>
        )}
        {footer && (
          <View style={[styles.footer, { paddingBottom: space.m + bottom }]}>
            <View style={[centred, styles.footerContent]}>{footer}</View>
          </View>
        )}
      </KeyboardAvoidingView>
    </View>
  )
}

function Refresh({ onRefresh, ...rest }: { onRefresh: () => Promise<unknown> }) {
  const { tones } = useTheme()
  const [refreshing, setRefreshing] = useState(false)
  const refresh = () => {
    setRefreshing(true)
    onRefresh().finally(() => setRefreshing(false))
  }
  return (
    <RefreshControl
      {...rest}
      refreshing={refreshing}
      onRefresh={refresh}
      colors={[tones.primary.fill]}
      progressBackgroundColor={tones.surface}
    />
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  screen: { flex: 1, backgroundColor: tones.page },
  fill: { flex: 1 },
  scrolled: { flexGrow: 1 },
  content: { flexGrow: 1, outlineWidth: 0, gap: space.l, paddingHorizontal: space.l, paddingTop: space.l },
  footerContent: { paddingHorizontal: space.l },
  footer: {
    paddingTop: space.m,
    backgroundColor: tones.surface,
    borderTopWidth: 1,
    borderTopColor: colors.border.light,
  },
}))
