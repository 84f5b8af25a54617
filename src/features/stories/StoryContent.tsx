/*
 * Draws the story being viewed and reports how long it is to run. Text stories report at once,
 * photos when they have loaded or failed, and videos when their player gives a length. Photos and
 * videos wait for a file address and then carry stickers and words inside the same frame, so
 * positions stored as shares keep their place. The placing of words and their plate are exported,
 * so that other code can lay words out alike.
 */
import { Image } from 'expo-image'
import { lazy, type ReactNode, Suspense, useEffect, useEffectEvent } from 'react'
import { StyleSheet, View } from 'react-native'
import { reachable } from '#/lib/reachable'
import { Text } from '#/ui/Text'
import { Video } from '#/ui/Video'
import { StoryStickers } from './StoryStickers'
import { StoryText } from './StoryText'
import type { Size } from './stage'
import type { StatusRecord } from './story'
import { useStoryFile } from './storyFiles'
import { DEFAULT_COLOR, getFittingStyle, getTextEffectStyle } from './textStyles'

/**
 * Loaded when a video without platform controls is first drawn; until then its place stays empty
 * and the stickers and words already show.
 */
const StoryVideo = lazy(() => import('./StoryVideo'))

const USUAL_MS = 5000
/**
 * A film of 8 seconds runs for 8000, one of 40 is stopped at 15000, and one whose length is
 * unknown gets the usual 5000.
 */
const LONGEST_VIDEO_MS = 15_000

interface StoryContentProps {
  story: StatusRecord
  /** The room for a photo or video. */
  frame: Size
  /**
   * Matters for the lazily loaded video player alone; photos and text don't read it.
   */
  isPlaying: boolean
  /** Changes whenever the story is entered; none while it waits behind another. */
  entry: string | undefined
  /** Gives a video the platform's own controls, where nothing else starts and stops it. */
  hasControls?: boolean
  /** Once it can be seen: how many milliseconds it is to run. */
  onReady: (length: number) => void
}

export const StoryContent = (props: StoryContentProps) =>
  props.story.content_type === 'text' ? <TextStory {...props} /> : <MediaStory {...props} />

function TextStory({ story, onReady }: StoryContentProps) {
  const background = useStoryFile(story.background_image_path)
  // Lets the effect run on mount alone and still call the newest `onReady`. Another text story
  // must therefore be mounted anew, or its length is not reported. The background image isn't
  // waited for.
  const begin = useEffectEvent(() => onReady(USUAL_MS))
  useEffect(() => begin(), [])
  return (
    <View style={[styles.fill, { backgroundColor: story.background_color ?? DEFAULT_COLOR }]}>
      {background && (
        <Image source={reachable(background)} contentFit="cover" accessibilityLabel="" style={styles.fill} />
      )}
      <StoryText story={story} />
      <StoryStickers stickers={story.stickers} />
    </View>
  )
}

function MediaStory({ story, frame, isPlaying, entry, hasControls = false, onReady }: StoryContentProps) {
  const address = useStoryFile(story.media_path)
  const name = story.user?.full_name ?? 'User'
  // No length is reported while the address is missing.
  if (!address) {
    return (
      <View style={[styles.fill, styles.centre]}>
        <Text color="white">Loading media...</Text>
      </View>
    )
  }
  // A photo that fails reports the usual length too, or the story would wait for it without end. A
  // video with the platform's controls reports nothing. The layer of stickers and words takes no
  // touches, so the controls beneath stay usable.
  return (
    <View style={[styles.fill, styles.centre]}>
      <View style={frame}>
        {story.content_type === 'video' && hasControls ? (
          <Video uri={address} label={`Story by ${name}`} style={styles.fill} />
        ) : story.content_type === 'video' ? (
          <Suspense fallback={null}>
            <StoryVideo
              uri={address}
              isPlaying={isPlaying}
              entry={entry}
              onReady={length => onReady(Math.min(length ?? USUAL_MS, LONGEST_VIDEO_MS))}
            />
          </Suspense>
        ) : (
          <Image
            source={reachable(address)}
            contentFit="contain"
            accessibilityLabel={`Story by ${name}`}
            onLoad={() => onReady(USUAL_MS)}
            onError={() => onReady(USUAL_MS)}
            style={styles.fill}
          />
        )}
        <View style={[styles.fill, { pointerEvents: 'none' }]}>
          <StoryStickers stickers={story.stickers} />
          <OverlayText story={story} />
        </View>
      </View>
    </View>
  )
}

interface OverlayPlaceProps {
  /** Which share of the room beside and around the words lies left of them, and over them. */
  x: number
  /**
   * Like `x`, from 0 to 1. With 264 to fill and words 164 wide, 100 is left over: an `x` of 0.25
   * puts 25 of it on the left and 75 on the right.
   */
  y: number
  children: ReactNode
}

/** Where words lie on a photo or video: in the middle at 0.5, and wholly within the frame wherever they are put. */
export const OverlayPlace = ({ x, y, children }: OverlayPlaceProps) => (
  <View style={styles.overlay}>
    <View style={{ flexGrow: x }} />
    <View style={styles.column}>
      <View style={{ flexGrow: y }} />
      {children}
      <View style={{ flexGrow: 1 - y }} />
    </View>
    <View style={{ flexGrow: 1 - x }} />
  </View>
)

/** The share of its frame that words can take. */
export const OVERLAY_ROOM = 0.88

export const overlayPlate = {
  paddingHorizontal: 12,
  paddingVertical: 8,
  borderRadius: 12,
  backgroundColor: '#00000040',
} as const

/**
 * Words of nothing but spaces draw no plate. White stands last in the styles so that it wins over
 * a colour set by the text effect.
 */
function OverlayText({ story }: Pick<StoryContentProps, 'story'>) {
  if (!story.text_content?.trim()) return null
  return (
    <OverlayPlace x={story.text_position_x} y={story.text_position_y}>
      <View style={overlayPlate}>
        <Text
          align="center"
          style={[
            getFittingStyle(story.text_style, story.text_content),
            getTextEffectStyle(story.text_effect, story.background_color ?? '#000000'),
            { color: '#FFFFFF' },
          ]}
        >
          {story.text_content}
        </Text>
      </View>
    </OverlayPlace>
  )
}

/**
 * Half of what the words can't take, for each side: (1 - 0.88) / 2 is about 6%.
 */
const edge = `${((1 - OVERLAY_ROOM) / 2) * 100}%` as const

const styles = StyleSheet.create({
  fill: { position: 'absolute', width: '100%', height: '100%', overflow: 'hidden' },
  centre: { alignItems: 'center', justifyContent: 'center' },
  overlay: { position: 'absolute', inset: edge, flexDirection: 'row', pointerEvents: 'box-none' },
  column: { flexShrink: 1, pointerEvents: 'box-none' },
})
