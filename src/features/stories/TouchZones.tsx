import { Keyboard, Pressable, StyleSheet, View } from 'react-native'
import type { StoryPlayer } from './useStoryPlayer'

const TAP_MS = 500

/** A tap at the left or right goes to the story before or after, one in the middle holds the story or lets it run. */
export function TouchZones({ player }: { player: StoryPlayer }) {
  const zone = (label: string, act: () => unknown) => (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => {
        if (Date.now() < player.wroteUntil.current + TAP_MS) Keyboard.dismiss()
        else act()
      }}
      style={styles.zone}
    />
  )
  return (
    <View style={styles.zones}>
      {zone('Previous story', player.handlePrev)}
      {zone(player.isPaused ? 'Play story' : 'Pause story', player.togglePause)}
      {zone('Next story', player.handleNext)}
    </View>
  )
}

const styles = StyleSheet.create({
  zones: { position: 'absolute', inset: 0, flexDirection: 'row' },
  zone: { flex: 1 },
})
