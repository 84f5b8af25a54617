/*
 * Lays out the account pages. In a window of at least WIDE_WINDOW a brand panel takes 42 percent
 * of the width and the page's content the rest; in a narrower one the content stands alone. The
 * head with mark, title and text is a component of its own, which a page puts among its children
 * where it wants one.
 */
import type { ReactNode } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { brandGround } from '#/ui/brand'
import { Emblem } from '#/ui/Emblem'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import type { IconName } from '#/ui/iconProps'
import { radius, shadow, space, WIDE_WINDOW } from '#/ui/metrics'
import { Rings } from '#/ui/Rings'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { themedStyles } from '#/ui/theme'

interface Props {
  /** Names the page in the browser's tab and history. */
  title: string
  /**
   * Without it no back button is drawn.
   */
  onBack?: () => void
  children: ReactNode
}

/** The frame around signing in, passwords and addresses: one column, beside the brand where there is room. */
export function AccountScreen({ title, onBack, children }: Props) {
  const styles = useStyles()
  // Follows the window, so the panel comes and goes as it is resized.
  const wide = useWindowDimensions().width >= WIDE_WINDOW
  // The rings are composited as one layer before their opacity of 0.14 applies, or overlapping
  // strokes would show through each other.
  return (
    <View style={styles.page}>
      {wide && (
        <View style={[styles.brand, styles.panel]}>
          <View style={styles.panelRings} needsOffscreenAlphaCompositing>
            <Rings size={420} color="#FFFFFF" softColor="#8DB9F4" />
          </View>
        </View>
      )}
      <View style={styles.form}>
        <Screen title={title} bare width="narrow">
          {onBack && <IconButton icon="arrow-back" label="Back" onPress={onBack} style={styles.back} />}
          <View style={[styles.content, wide && styles.centred]}>{children}</View>
        </Screen>
      </View>
    </View>
  )
}

interface HeadProps {
  title: string
  /** In place of the product's mark. */
  icon?: IconName
  /**
   * Ends up inside a Text, so it has to be something a Text can hold, such as a string or a nested
   * Text.
   */
  text: ReactNode
}

/** What this screen is for. */
export function AccountHead({ title, icon, text }: HeadProps) {
  const styles = useStyles()
  return (
    <View style={styles.head}>
      <View style={[styles.brand, styles.mark, icon && styles.icon]}>
        {icon ? <Icon name={icon} size={44} color="#FFFFFF" /> : <Emblem />}
      </View>
      <Text variant="title" align="center">
        {title}
      </Text>
      <Text color="secondary" align="center">
        {text}
      </Text>
    </View>
  )
}

/**
 * The brand ground is shared by the panel and the round mark. Each adds its own style after it,
 * and in a style array the later entry wins.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  page: { flex: 1, flexDirection: 'row', backgroundColor: tones.page },
  brand: brandGround,
  panel: { width: '42%', alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  panelRings: { opacity: 0.14 },
  form: { flex: 1 },
  back: { backgroundColor: tones.surface, borderWidth: 1, borderColor: colors.border.light },
  content: { gap: space.xl, paddingBottom: space.xl },
  centred: { flexGrow: 1, justifyContent: 'center' },
  head: { alignItems: 'center', gap: space.s },
  mark: { marginBottom: space.s, borderRadius: radius.round, ...shadow.raised },
  icon: { padding: space.xl },
}))
