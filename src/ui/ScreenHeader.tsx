import type { ReactNode } from 'react'
import { View } from 'react-native'
import { goBack } from './goBack'
import { IconButton } from './IconButton'
import { type ColumnWidth, column, space } from './metrics'
import { Text } from './Text'
import { themedStyles } from './theme'
import { useInsets } from './useInsets'

export interface ScreenHeaderProps {
  /** Also names the page in the browser's tab and history. */
  title: string
  subtitle?: string
  /** For the screens of the tab bar: a large title, no way back. */
  tab?: boolean
  /** In place of going back one screen. */
  onBack?: () => void
  /** `close` for what was opened over something else. */
  backIcon?: 'arrow-back' | 'close'
  /** Icon buttons at the right. */
  actions?: ReactNode
  /** Drawn in place of the title, as a person in a conversation. */
  heading?: ReactNode
}

export function ScreenHeader({
  title,
  subtitle,
  tab = false,
  onBack = goBack,
  backIcon = 'arrow-back',
  actions,
  heading,
  width = 'regular',
}: ScreenHeaderProps & { width?: ColumnWidth }) {
  const styles = useStyles()
  const { top } = useInsets()

  return (
    <View role="banner" style={[styles.bar, tab && styles.tabBar, { paddingTop: top }]}>
      <View style={[styles.row, { maxWidth: column[width] }, tab && styles.tabRow]}>
        {!tab && (
          <IconButton icon={backIcon} label={backIcon === 'close' ? 'Close' : 'Back'} onPress={onBack} />
        )}
        <View style={styles.titles}>
          {heading ?? (
            <>
              <Text variant={tab ? 'title' : 'heading'} level={1} numberOfLines={tab ? 2 : 1}>
                {title}
              </Text>
              {subtitle && (
                <Text variant="small" color="secondary" numberOfLines={2}>
                  {subtitle}
                </Text>
              )}
            </>
          )}
        </View>
        {actions}
      </View>
    </View>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  bar: { backgroundColor: tones.surface, borderBottomWidth: 1, borderBottomColor: colors.border.light },
  tabBar: { backgroundColor: tones.page, borderBottomWidth: 0 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    width: '100%',
    alignSelf: 'center',
    minHeight: 56,
    paddingHorizontal: space.xs,
    gap: space.xs,
  },
  tabRow: { paddingHorizontal: space.l, paddingTop: space.l },
  titles: { flex: 1, paddingVertical: space.xs },
}))
