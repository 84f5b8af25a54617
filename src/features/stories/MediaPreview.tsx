/*
 * Shows the chosen photo or video in a measured frame, with stickers and words over it and the
 * controls for sharing around it. The draft in `story` is the one source for what is drawn: the
 * tools, the drag of the words and their editor write to it through `change`, and the new draft is
 * rendered. What stays here is which sheet is open and, inside Overlay, the state of a running
 * drag. Going back, choosing the audience and posting are left to the parent's callbacks.
 */
import { Image } from 'expo-image'
import { lazy, Suspense, useRef, useState } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { space, TOUCH } from '#/ui/metrics'
import { Progress } from '#/ui/Progress'
import { Sheet } from '#/ui/Sheet'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useInsets } from '#/ui/useInsets'
import { audiences } from './audiences'
import { grabbed } from './grabbed'
import { PlacedStickers } from './PlacedStickers'
import { StickerPicker } from './StickerPicker'
import { OVERLAY_ROOM, OverlayPlace, overlayPlate } from './StoryContent'
import { StoryTool } from './StoryTool'
import { type Size, useStage } from './stage'
import { getFittingStyle, getTextEffectStyle, MOST_CHARACTERS } from './textStyles'
import type { StoryDraft } from './useStoryDraft'

/**
 * Loaded when a video is first shown, so a photo doesn't need its code. It has to stand inside
 * Suspense.
 */
const PreviewVideo = lazy(() => import('./PreviewVideo'))

interface Props {
  story: StoryDraft
  /**
   * Also disables Share, so that a second press can't post the story again while the first is
   * under way.
   */
  isPosting: boolean
  /** Which share of the photo or video has left, from 0 to 1. */
  progress: number
  onBack: () => void
  onPrivacy: () => void
  onPost: () => void
}

/** The chosen photo or video, with what is laid over it. */
export function MediaPreview({ story, isPosting, progress, onBack, onPrivacy, onPost }: Props) {
  const { draft, change } = story
  // Until there is a frame, the picture, its overlays and its tools are not drawn: they are all
  // placed by its size. The header and the audience badge don't wait for it.
  const { onLayout, frame } = useStage()
  const insets = useInsets()
  // One value for both sheets, so opening one closes the other.
  const [sheet, setSheet] = useState<'text' | 'stickers' | null>(null)
  const close = () => setSheet(null)
  const audience = audiences.find(({ level }) => level === draft.privacyLevel)
  const { mediaUri = '' } = draft

  return (
    <View onLayout={onLayout} style={styles.screen}>
      {frame && (
        <View style={frame}>
          {draft.contentType === 'video' ? (
            <Suspense fallback={<Spinner size="large" color="#FFFFFF" />}>
              <PreviewVideo key={mediaUri} uri={mediaUri} />
            </Suspense>
          ) : (
            <Image
              source={mediaUri}
              contentFit="contain"
              accessibilityLabel="Your photo"
              style={styles.fill}
            />
          )}
          <PlacedStickers story={story} area={frame} />
          {draft.hasOverlay && <Overlay story={story} frame={frame} onPress={() => setSheet('text')} />}
          <View style={styles.tools}>
            <StoryTool
              size={TOUCH}
              text="Aa"
              label="Add text"
              onPress={() => {
                // The words are switched on before the editor opens. Closed without typing, it
                // leaves the overlay in the picture with its prompt, and a tap there opens the
                // editor again.
                change({ hasOverlay: true })
                setSheet('text')
              }}
            />
            {draft.hasOverlay && (
              <StoryTool
                size={TOUCH}
                icon="close"
                label="Remove text"
                onPress={() => change({ hasOverlay: false, text: '' })}
              />
            )}
            <StoryTool
              size={TOUCH}
              icon="happy-outline"
              label="Sticker"
              onPress={() => setSheet('stickers')}
            />
            {draft.stickers.length > 0 && (
              <StoryTool
                size={TOUCH}
                text="✕"
                label="Remove last sticker"
                onPress={() => story.removeSticker(draft.stickers.length - 1)}
              />
            )}
          </View>
        </View>
      )}
      <View style={[styles.header, { top: insets.top }]}>
        <StoryTool size={TOUCH} icon="arrow-back" label="Back" onPress={onBack} />
        <Text variant="heading" level={1} color="white" align="center" style={styles.grow}>
          Preview
        </Text>
        <Button title="Share" size="small" loading={isPosting} disabled={isPosting} onPress={onPost} />
      </View>
      {isPosting && progress > 0 && (
        <View style={[styles.progress, { top: insets.top + TOUCH + space.l }]}>
          <Progress value={progress} label="Uploading" />
        </View>
      )}
      <Touchable
        aria-label={`Story privacy: ${audience?.title}`}
        onPress={onPrivacy}
        style={[styles.badge, { bottom: insets.bottom + space.m }]}
      >
        <Text variant="label" color="white">
          {audience?.emoji} {audience?.title}
        </Text>
      </Touchable>
      <StickerPicker visible={sheet === 'stickers'} onClose={close} onSelectSticker={story.addSticker} />
      {sheet === 'text' && <OverlayEditor story={story} onClose={close} />}
    </View>
  )
}

/**
 * Holds a value within 0 and 1: 1.3 becomes 1 and -0.2 becomes 0.
 */
const share = (value: number) => Math.min(1, Math.max(0, value))
/** A finger that moves less has tapped. */
const TAP = 5

interface OverlayProps {
  story: StoryDraft
  frame: Size
  onPress: () => void
}

/** The words over the picture. A tap opens their editor, a drag moves them. */
function Overlay({ story: { draft, change }, frame, onPress }: OverlayProps) {
  // Blank words would leave nothing to tap or drag, so a prompt takes their place. It is display
  // only; the draft keeps its own text.
  const text = draft.text.trim() ? draft.text : 'Tap to add text'
  // Where the finger and the words were when the touch began. Refs, because these values change
  // during a gesture and need no render of their own.
  const start = useRef({ pageX: 0, pageY: 0, ...draft.overlay, hasMoved: false })
  const size = useRef({ width: 0, height: 0 })
  // Each gesture starts from a fresh snapshot. The view takes the touch at once and refuses to
  // give it up when others ask, so a drag isn't cut off by a surrounding view that wants the
  // touch.
  const begin = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    start.current = { pageX, pageY, ...draft.overlay, hasMoved: false }
  }
  // Distances are measured from the start of the touch and not from the last move. So a finger
  // that went past the edge and comes back finds the words where it left them.
  const move = ({ nativeEvent }: GestureResponderEvent) => {
    const from = start.current
    const [x, y] = [nativeEvent.pageX - from.pageX, nativeEvent.pageY - from.pageY]
    // A move by (3, 3) is about 4.2 long and still a tap; (3, 4) is 5 and starts a drag. Once
    // started, it stays a drag even if the finger returns to its first place, so the release won't
    // open the editor.
    if (!from.hasMoved && Math.hypot(x, y) < TAP) return
    from.hasMoved = true
    // So that the words stay under the finger.
    const room = (side: 'width' | 'height') => Math.max(1, frame[side] * OVERLAY_ROOM - size.current[side])
    // The position is a share of the free room, which is the frame's part for overlays less the
    // size of the words. With 200 free, a drag of 50 from 0.5 gives 0.5 + 50 / 200 = 0.75. The
    // least room of 1 prevents a division by zero, or a reversed drag, when the words are as large
    // as their room.
    change({ overlay: { x: share(from.x + x / room('width')), y: share(from.y + y / room('height')) } })
  }
  return (
    <OverlayPlace {...draft.overlay}>
      <View
        role="button"
        aria-label={`Edit text: ${text}`}
        onLayout={({ nativeEvent }) => {
          // Measured after each layout, because other words or another style change the room left
          // for dragging.
          size.current = nativeEvent.layout
        }}
        onStartShouldSetResponder={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={begin}
        onResponderMove={move}
        onResponderRelease={() => {
          if (!start.current.hasMoved) onPress()
        }}
        style={[overlayPlate, grabbed]}
      >
        <Text
          align="center"
          selectable={false}
          style={[
            getFittingStyle(draft.textStyle, text),
            getTextEffectStyle(draft.textEffect, draft.backgroundColor),
            { color: '#FFFFFF' },
          ]}
        >
          {text}
        </Text>
      </View>
    </OverlayPlace>
  )
}

/**
 * Writes each keystroke straight to the draft, so the picture behind follows at once and Done has
 * nothing to save. Typing also sets `hasOverlay`, so words in the draft are shown.
 */
const OverlayEditor = ({ story: { draft, change }, onClose }: { story: StoryDraft; onClose: () => void }) => (
  <Sheet
    visible
    title="Add text"
    onClose={onClose}
    footer={
      <>
        <Button
          title="Remove"
          variant="tinted"
          tone="danger"
          onPress={() => {
            // The text is emptied as well as hidden; otherwise the old words would be back with
            // the next "Add text".
            change({ hasOverlay: false, text: '' })
            onClose()
          }}
        />
        <Button title="Done" onPress={onClose} style={styles.grow} />
      </>
    }
  >
    <Field
      label="Text"
      hideLabel
      lines={3}
      autoFocus
      maxLength={MOST_CHARACTERS}
      placeholder="Type something…"
      hint="Tip: tap and drag the text on the preview to move it."
      value={draft.text}
      onChangeText={text => change({ text, hasOverlay: true })}
    />
  </Sheet>
)

/**
 * `tools` is placed against the picture's frame. `header`, `progress` and `badge` are placed
 * against the whole screen and get their top or bottom from the insets when rendered.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
  header: {
    position: 'absolute',
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    padding: space.m,
  },
  progress: { position: 'absolute', left: space.l, right: space.l },
  grow: { flex: 1 },
  fill: { position: 'absolute', width: '100%', height: '100%' },
  tools: { position: 'absolute', top: space.l, right: space.l, gap: space.s },
  badge: {
    position: 'absolute',
    justifyContent: 'center',
    minHeight: TOUCH,
    paddingHorizontal: space.l,
    borderRadius: TOUCH / 2,
    backgroundColor: '#FFFFFF26',
  },
})
