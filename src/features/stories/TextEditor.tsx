/*
 * Draws the editor of a text story: a stage with the draft's background, text and stickers, and
 * over it the tools, the style bar and the sheets. How the story looks is held in the draft that
 * the parent hands in, and the tools here write to it through `change`, naming just the fields
 * that differ. The editor's own state tells no more than which sheet is open. The stage waits
 * until `useStage` has measured the screen. Sending is the parent's work, started by `onPost`.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { KeyboardAvoidingView, Platform, ScrollView, StyleSheet, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { pickMedia } from '#/lib/media'
import { Button } from '#/ui/Button'
import { ListRow } from '#/ui/ListRow'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useInsets } from '#/ui/useInsets'
import { DraftText } from './DraftText'
import { PlacedStickers } from './PlacedStickers'
import { StickerPicker } from './StickerPicker'
import { StoryTool } from './StoryTool'
import { useStage } from './stage'
import {
  backgroundColors,
  getTextStyle,
  next,
  sideOf,
  type TextAlignment,
  textAlignments,
  textEffects,
  textStyles,
} from './textStyles'
import type { StoryDraft } from './useStoryDraft'

interface Props {
  /**
   * Handed on whole to the text, the stickers and the background sheet, so that they all work on
   * the same draft.
   */
  story: StoryDraft
  /**
   * Turns Done into a spinner and blocks it, so a second press can't send the story twice.
   */
  isPosting: boolean
  onBack: () => void
  onPost: () => void
}

/**
 * Needs nothing from the editor and leaves the draft as it is.
 */
const musicToCome = () => alert('Music', 'Music feature coming soon!')

/** Where a text story is written and dressed. */
export function TextEditor({ story, isPosting, onBack, onPost }: Props) {
  const { draft, change } = story
  // `stage` is undefined until `onLayout` has run once, so that handler has to sit on the
  // outermost view, which is drawn without a stage. A room of 1200 by 800 gives a stage 450 wide
  // (800 × 9 / 16), centred on black; one of 390 by 844 is used in its full width.
  const { onLayout, stage } = useStage()
  const insets = useInsets()
  // One value for all three sheets, so opening one closes another, and null means that none is
  // open.
  const [sheet, setSheet] = useState<'background' | 'stickers' | 'more' | null>(null)
  const close = () => setSheet(null)
  // Text made of spaces or line breaks alone trims to nothing and keeps Done disabled, even when
  // stickers or a photo are there.
  const canPost = !isPosting && draft.text.trim() !== ''

  // The sheets are siblings of the stage, not children, so its `overflow: 'hidden'` doesn't cut
  // them. The sticker and "more" sheets stay mounted and follow `visible`, while the background
  // sheet is `visible` from the start and is therefore mounted just while it is open.
  return (
    <KeyboardAvoidingView
      enabled={Platform.OS !== 'web'}
      behavior="padding"
      onLayout={onLayout}
      style={styles.screen}
    >
      {stage && (
        <View style={[styles.stage, { width: stage.width, backgroundColor: draft.backgroundColor }]}>
          {draft.backgroundImage && (
            <Image
              source={draft.backgroundImage}
              contentFit="cover"
              accessibilityLabel=""
              style={styles.fill}
            />
          )}
          <DraftText story={story} />
          <PlacedStickers story={story} area={stage} />

          <View style={[styles.header, { top: insets.top + space.s }]}>
            <StoryTool size={TOUCH} icon="arrow-back" label="Back" onPress={onBack} />
            <View style={styles.grow} />
            <StoryTool
              size={TOUCH}
              icon="happy-outline"
              label="Add a sticker"
              onPress={() => setSheet('stickers')}
            />
            <StoryTool
              size={TOUCH}
              icon="ellipsis-vertical"
              label="More options"
              onPress={() => setSheet('more')}
            />
          </View>

          <View style={styles.tools}>
            <StoryTool label="Background" onPress={() => setSheet('background')}>
              <View style={[styles.dot, { backgroundColor: draft.backgroundColor }]} />
            </StoryTool>
            <StoryTool
              text="Aa"
              label={`Text effect: ${draft.textEffect}`}
              onPress={() => change({ textEffect: next(textEffects, draft.textEffect) })}
            />
            <StoryTool
              label={`Alignment: ${draft.textAlignment}`}
              onPress={() => change({ textAlignment: next(textAlignments, draft.textAlignment) })}
            >
              <AlignmentMark alignment={draft.textAlignment} />
            </StoryTool>
            <StoryTool icon="musical-notes-outline" label="Music" onPress={musicToCome} />
            <StoryTool icon="happy-outline" label="Sticker" onPress={() => setSheet('stickers')} />
            <Touchable
              aria-label="Done"
              aria-busy={isPosting}
              disabled={!canPost}
              onPress={onPost}
              style={styles.done}
            >
              {isPosting ? (
                <Spinner color="#FFFFFF" />
              ) : (
                <Text variant="label" color="white">
                  Done
                </Text>
              )}
            </Touchable>
          </View>

          <StyleBar value={draft.textStyle} onChange={textStyle => change({ textStyle })} />
        </View>
      )}
      <StickerPicker visible={sheet === 'stickers'} onClose={close} onSelectSticker={story.addSticker} />
      {sheet === 'background' && <BackgroundSheet story={story} onClose={close} />}
      <MoreSheet visible={sheet === 'more'} onClose={close} />
    </KeyboardAvoidingView>
  )
}

/** Three lines that stand as the text does. */
const AlignmentMark = ({ alignment }: { alignment: TextAlignment }) => (
  <View style={{ gap: 4, width: 20, alignItems: sideOf(alignment) }}>
    {[20, 12, 17].map(width => (
      <View key={width} style={{ width, height: 2, borderRadius: 1, backgroundColor: '#FFFFFF' }} />
    ))}
  </View>
)

/**
 * Offers the text styles as one radio group, each title drawn in its own style. Taps persist so
 * that a style can be chosen while the keyboard is up, without the first tap being spent on
 * closing it. The hook inside the style prop runs on every render and must stay unconditional.
 */
const StyleBar = ({ value, onChange }: { value: string; onChange: (value: string) => void }) => (
  <View
    role="radiogroup"
    aria-label="Text style"
    style={[styles.styleBar, { bottom: useInsets().bottom + space.xxl }]}
  >
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      contentContainerStyle={styles.styleChoices}
    >
      {textStyles.map(style => {
        const isChosen = style.value === value
        // The order of the tests matters: a chosen style is black on its white pill, neon too, and
        // neon is cyan just while it isn't chosen. The size and colour come after `getTextStyle`
        // in the style array and so win over what it sets.
        const color = isChosen ? '#000000' : style.value === 'neon' ? '#00FFFF' : '#FFFFFF'
        return (
          <Touchable
            key={style.value}
            role="radio"
            aria-checked={isChosen}
            onPress={() => onChange(style.value)}
            style={[styles.styleChoice, isChosen && styles.chosen]}
          >
            <Text style={[getTextStyle(style.value), { fontSize: 14, lineHeight: 20, color }]}>
              {style.title}
            </Text>
          </Touchable>
        )
      })}
    </ScrollView>
  </View>
)

/**
 * A colour and a photo don't show together: choosing a colour drops the photo, while a photo
 * leaves the colour in the draft beneath it. Colours keep the sheet open so that several can be
 * tried; adding or removing a photo closes it.
 */
function BackgroundSheet({ story, onClose }: { story: StoryDraft; onClose: () => void }) {
  const { draft, change } = story
  const handleBackgroundImageUpload = async () => {
    // Cropped to 9:16, the shape of the stage in a wide window. On a phone of another shape
    // `contentFit="cover"` fills the stage and cuts what is left over.
    const photo = await pickMedia({ crop: [9, 16], refused: 'We need access to your photos.' }).catch(() =>
      alert('Error', 'Failed to select media. Please try again.'),
    )
    // Reached without a photo when none was picked and after the error dialog; the draft and the
    // open sheet then stay as they were.
    if (!photo) return
    change({ backgroundImage: photo.uri })
    onClose()
  }
  // Swatches are compared by colour, not by position, so a colour that is offered twice gets its
  // ring in both places.
  return (
    <Sheet visible title="Background" onClose={onClose}>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.swatches}>
        {backgroundColors.map((color, index) => (
          <Touchable
            // biome-ignore lint/suspicious/noArrayIndexKey: some colours are offered twice
            key={index}
            role="radio"
            aria-label={color}
            aria-checked={color === draft.backgroundColor}
            onPress={() => change({ backgroundColor: color, backgroundImage: undefined })}
            style={[styles.swatch, color === draft.backgroundColor && styles.ringed]}
          >
            <View style={[styles.swatchColor, { backgroundColor: color }]} />
          </Touchable>
        ))}
      </ScrollView>
      <Button
        title="Upload background image"
        icon="image-outline"
        variant="tinted"
        onPress={handleBackgroundImageUpload}
      />
      {draft.backgroundImage && (
        <Button
          title="Remove background image"
          variant="plain"
          tone="danger"
          onPress={() => {
            // Just the photo goes; the stage shows the draft's background colour again.
            change({ backgroundImage: undefined })
            onClose()
          }}
        />
      )}
    </Sheet>
  )
}

/**
 * Both rows close the sheet before their dialog opens, so dismissing the dialog leads back to the
 * editor and not to this list.
 */
const MoreSheet = ({ visible, onClose }: { visible: boolean; onClose: () => void }) => (
  <Sheet visible={visible} title="More options" onClose={onClose}>
    <View>
      <ListRow
        title="Help"
        icon="help-circle-outline"
        onPress={() => {
          onClose()
          alert('Help', 'Story help coming soon!')
        }}
      />
      <ListRow
        title="Report a Problem"
        icon="flag-outline"
        onPress={() => {
          onClose()
          alert('Report', 'Report feature coming soon!')
        }}
      />
    </View>
  </Sheet>
)

/**
 * Header, tools and style bar are positioned absolutely, so they take no room from the text; their
 * distance from the notch or home bar is added where they are drawn. A swatch has a transparent
 * border of 3 that `ringed` merely colours, so it measures 56 (44 + 2 × 3 + 2 × 3) chosen or not
 * and the row doesn't shift.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', backgroundColor: '#000000' },
  stage: { flex: 1, overflow: 'hidden' },
  fill: { position: 'absolute', width: '100%', height: '100%' },
  grow: { flex: 1 },
  header: { position: 'absolute', left: space.m, right: space.m, flexDirection: 'row', gap: space.s },
  tools: { position: 'absolute', right: space.m, top: '30%', gap: space.m },
  dot: { width: 28, height: 28, borderRadius: 14, borderWidth: 2, borderColor: '#FFFFFF' },
  done: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.round,
    backgroundColor: '#D92D2D',
  },
  styleBar: { position: 'absolute', left: 0, right: 0 },
  styleChoices: { gap: space.s, paddingHorizontal: space.m },
  styleChoice: {
    minHeight: TOUCH,
    justifyContent: 'center',
    paddingHorizontal: space.l,
    borderRadius: radius.round,
    backgroundColor: '#000000A6',
  },
  chosen: { backgroundColor: '#FFFFFF' },
  swatches: { gap: space.s, paddingVertical: 2 },
  swatch: { padding: 3, borderRadius: radius.round, borderWidth: 3, borderColor: 'transparent' },
  ringed: { borderColor: '#1A73E8' },
  swatchColor: { width: 44, height: 44, borderRadius: 22, borderWidth: 1, borderColor: '#00000033' },
})
