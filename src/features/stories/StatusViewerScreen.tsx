/*
 * Plays the stories of the member named in the address, full screen, and leaves when there are
 * none to play. Loading, leaving and playing are kept apart: the list is awaited first, and the
 * player is mounted only for a list with something in it. The player's state then drives the
 * content, the progress bar and the tools at the bottom, and the end of the progress bar moves on
 * to the next story.
 */
import { useIsFocused, useLocalSearchParams } from 'expo-router'
import { StatusBar } from 'expo-status-bar'
import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react'
import { AppState, KeyboardAvoidingView, Platform, StyleSheet, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { isId } from '#/lib/newId'
import { useApp } from '#/state/store'
import { goBack } from '#/ui/goBack'
import { gradient } from '#/ui/gradient'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useInsets } from '#/ui/useInsets'
import { useScreenTitle } from '#/ui/useScreenTitle'
import { OwnerTools } from './OwnerTools'
import { ReplyBar } from './ReplyBar'
import { StoryContent } from './StoryContent'
import { StoryHeader } from './StoryHeader'
import { StoryProgress } from './StoryProgress'
import { useStage } from './stage'
import type { StatusRecord } from './story'
import { markStatusAsViewed } from './storyActions'
import { TouchZones } from './TouchZones'
import { useUserStories } from './userStories'
import { useStoryPlayer } from './useStoryPlayer'

/** Plays one member's stories, one after another. */
export function StatusViewerScreen() {
  const { userId = '' } = useLocalSearchParams<{ userId: string }>()
  const isSignedIn = useApp(state => state.currentUser !== null)
  useScreenTitle('Story')
  return (
    <View style={styles.screen}>
      <StatusBar style="light" />
      {isSignedIn ? <Stories key={userId} userId={userId} /> : <Waiting />}
    </View>
  )
}

/**
 * Mounted under the user id as key, so another member starts afresh, with nothing counted as
 * shown.
 */
function Stories({ userId }: { userId: string }) {
  const { data: stories, isError } = useUserStories(userId)
  // Tells a member without stories from one whose stories ran out while being watched. A ref will
  // do, as it is never drawn.
  const hasShown = useRef(false)

  // Explains itself only if nothing was shown before; a list that empties later closes the screen
  // silently, and so does a malformed id. As an effect event it reads the latest error without
  // making the effect run again.
  const leave = useEffectEvent(() => {
    if (isId(userId) && !hasShown.current) {
      if (isError) alert('Error', 'Failed to load statuses. Please try again.')
      else alert('No Statuses', 'This user has no active statuses.')
    }
    goBack()
  })
  // An error counts only while there is no list, so a failed refresh doesn't interrupt stories
  // that are already there.
  const isNothing = !isId(userId) || (stories ? stories.length === 0 : isError)
  useEffect(() => {
    if (isNothing) leave()
    else if (stories) hasShown.current = true
  }, [isNothing, stories])

  // An empty list falls through to the waiting view for the moment until the effect above has
  // left.
  return stories?.length ? <Player stories={stories} userId={userId} /> : <Waiting />
}

function Waiting() {
  const { top } = useInsets()
  return (
    <View style={[styles.screen, styles.centre]}>
      <Text color="white">Loading...</Text>
      <IconButton
        icon="close"
        label="Close"
        color="#FFFFFF"
        onPress={goBack}
        style={[styles.close, { top: top + space.s }]}
      />
    </View>
  )
}

/**
 * The current and the next story are drawn under their ids as keys. When the next one becomes
 * current, its view is kept with what it has loaded, and only its visibility and playing change.
 */
function Player({ stories, userId }: { stories: StatusRecord[]; userId: string }) {
  const player = useStoryPlayer(stories, userId)
  const { story, next, isOwn, isPaused, panel } = player
  const { onLayout, stage, frame } = useStage()
  const insets = useInsets()
  const isFocused = useIsFocused()
  const isInFront = useIsInFront()
  // Stops the content and the progress bar together, so that they don't drift apart. A pause, an
  // open panel, another screen on top or the app in the background is enough.
  const isHeld = isPaused || panel !== null || !isFocused || !isInFront

  const storyId = story?.id
  // Depends on the id and not on the story object, so a refreshed list doesn't mark the same story
  // again. The owner's own visits aren't marked.
  useEffect(() => {
    if (storyId && !isOwn) void markStatusAsViewed(storyId)
  }, [storyId, isOwn])

  // Stands after the hooks, which have to run in the same order on each render.
  if (!story) return null
  return (
    <View onLayout={onLayout} style={[styles.screen, styles.centre]}>
      {stage && (
        <View style={stage}>
          {/* The next one loads behind the one that is shown. */}
          {[story, next].map(
            one =>
              one && (
                <View
                  key={one.id}
                  aria-hidden={one !== story}
                  style={[styles.fill, one !== story && styles.waiting]}
                >
                  <StoryContent
                    story={one}
                    frame={frame}
                    isPlaying={one === story && !isHeld}
                    entry={one === story ? player.entry : undefined}
                    onReady={length => player.setLength(one.id, length)}
                  />
                </View>
              ),
          )}
          <TouchZones player={player} />
          <View style={[styles.top, { paddingTop: insets.top + space.s }]}>
            <StoryProgress
              count={player.count}
              current={player.place}
              storyKey={player.entry}
              length={player.length}
              isHeld={isHeld}
              onEnd={player.handleNext}
            />
            <StoryHeader story={story} player={player} />
          </View>
          <KeyboardAvoidingView enabled={Platform.OS !== 'web'} behavior="padding" style={styles.bottom}>
            {/* On a view of its own: with the keyboard's padding the view around it forgets its own. */}
            <View style={{ paddingBottom: insets.bottom }}>
              {isOwn ? (
                <OwnerTools story={story} player={player} />
              ) : (
                <ReplyBar story={story} player={player} />
              )}
            </View>
          </KeyboardAvoidingView>
        </View>
      )}
    </View>
  )
}

/**
 * Lives outside the component to stay the same function between renders; a new one each time would
 * make React subscribe anew. Only "background" counts as away, so the "inactive" state of iOS
 * doesn't stop the story.
 */
const followAppState = (onChange: () => void) => {
  const subscription = AppState.addEventListener('change', onChange)
  return () => subscription.remove()
}

/** Nobody looks while another app or browser tab is before this one. */
const useIsInFront = () => useSyncExternalStore(followAppState, () => AppState.currentState !== 'background')

/**
 * The waiting story is transparent rather than removed, so it can load, and it takes no touches.
 * The top and bottom layers use box-none: their buttons react, while touches beside them reach the
 * zones below.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  centre: { alignItems: 'center', justifyContent: 'center' },
  close: { position: 'absolute', left: space.s },
  fill: { position: 'absolute', inset: 0, overflow: 'hidden' },
  waiting: { opacity: 0, pointerEvents: 'none' },
  top: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    gap: space.s,
    paddingHorizontal: space.m,
    paddingBottom: space.xxl,
    pointerEvents: 'box-none',
    // What stands here is white, and so may the story be.
    ...gradient('180deg, #00000099, #00000000'),
  },
  bottom: { position: 'absolute', left: 0, right: 0, bottom: 0, pointerEvents: 'box-none' },
})
