/*
 * Frames its children in a card that is sized from the window and scrolls once they no longer fit.
 */
import type { ReactNode } from 'react'
import { ScrollView, useWindowDimensions, View } from 'react-native'
import { radius, shadow, space } from './metrics'
import { themedStyles } from './theme'

/** The card in the middle of an `Overlay`. A long text scrolls in it. */
export function DialogCard({ children }: { children: ReactNode }) {
  const styles = useStyles()
  // Read through the hook, so the card follows when the window is resized or turned. It is at most
  // 400 wide and leaves a margin at both sides of a narrow window; at a height of 800 it stops
  // growing at 680.
  const { width, height } = useWindowDimensions()
  return (
    <View style={[styles.card, { width: Math.min(width - 2 * space.xl, 400), maxHeight: height * 0.85 }]}>
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        {children}
      </ScrollView>
    </View>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  card: {
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
    overflow: 'hidden',
    ...shadow.raised,
  },
  content: { gap: space.m, padding: space.xl },
}))
