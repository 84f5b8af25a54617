/*
 * Decides between two views by whether the store holds a reel. With none, a titled tab screen
 * follows the first read of loadReels: a skeleton while it is pending, an error with a retry, or
 * an invitation to create one. With at least one, Reels fills the tab with a black view, measures
 * it, and hands the height and a derived width to ReelPager beneath a header laid over it.
 */
import { router, useIsFocused } from 'expo-router'
import { StatusBar } from 'expo-status-bar'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useApp } from '#/state/store'
import { useFirstRead } from '#/state/useFirstLoad'
import { Button } from '#/ui/Button'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { gradient } from '#/ui/gradient'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Skeleton } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useInsets } from '#/ui/useInsets'
import { useScreenTitle } from '#/ui/useScreenTitle'
import { ReelPager } from './ReelPager'

const TITLE = 'Reels'
const create = () => router.push('/reel/create')

/** Short videos, one at a time and each as large as the screen. */
export function ReelsScreen() {
  // The selector yields a boolean, so reels that come or go within a filled list don't rerender
  // this component through it.
  const hasReels = useApp(state => state.reels.length > 0)
  const { isPending, isError, refetch } = useFirstRead('loadReels')
  // Reels already held win over the state of the read: a pending or failed one doesn't hide them.
  if (hasReels) return <Reels />
  return (
    <Screen
      tab
      title={TITLE}
      actions={<IconButton icon="add-circle-outline" size={28} label="Create reel" onPress={create} />}
    >
      {isPending ? (
        <Skeleton height={480} />
      ) : isError ? (
        <ErrorState onRetry={refetch} />
      ) : (
        <Entrance style={styles.fill}>
          <EmptyState
            icon="film-outline"
            title="No Reels Yet"
            text="Create and share short video moments from your relationship journey!"
            action={<Button title="Create Your First Reel" icon="add" onPress={create} />}
          />
        </Entrance>
      )}
    </Screen>
  )
}

function Reels() {
  const reels = useApp(state => state.reels)
  const insets = useInsets()
  // A tab can stay mounted behind another, so the light status bar is tied to focus and not to
  // being mounted.
  const isFocused = useIsFocused()
  // Zero until onLayout has measured the view. The pager waits for a height above zero, because
  // its offsets are multiples of it.
  const [room, setRoom] = useState({ width: 0, height: 0 })
  useScreenTitle(TITLE)

  // Upright like the phones that film them, however wide the window is.
  const width = Math.min(room.width, Math.max(room.height * (9 / 16), 360))
  // A room of 1200 by 800 gives a width of 450, a phone of 390 by 844 keeps its 390, and a low
  // window of 1000 by 500 gets 360 instead of 281.
  return (
    <View role="main" style={styles.screen} onLayout={event => setRoom(event.nativeEvent.layout)}>
      {isFocused && <StatusBar style="light" />}
      {room.height > 0 && <ReelPager reels={reels} height={room.height} width={width} />}
      <View style={[styles.header, { width, paddingTop: insets.top + space.s }]} pointerEvents="box-none">
        <Text variant="heading" level={1} color="white" align="center" style={styles.title}>
          {TITLE}
        </Text>
        <IconButton icon="add" label="Create reel" color="#FFFFFF" onPress={create} style={styles.create} />
      </View>
    </View>
  )
}

/**
 * The header is positioned absolutely, so the pager keeps the full height; with box-none, touches
 * that hit none of its children reach the reels.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  screen: { flex: 1, backgroundColor: '#000000' },
  header: {
    position: 'absolute',
    top: 0,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.m,
    paddingBottom: space.xl,
    ...gradient('to bottom, #00000080, #00000000'),
  },
  // As far from the middle as the button opposite.
  title: { flex: 1, paddingLeft: 44 },
  create: { backgroundColor: '#00000066' },
})
