/*
 * Stacks all that belongs to one reel: the player at the bottom, then either a cover or the
 * controls with an optional overlay, and last the menu and comments. Playback, sound and the
 * caption being edited are decided by the caller and come in as props; only which sheet is open is
 * kept here. Presses on the film are handed up together with whether it was playing.
 */
import { lazy, type ReactNode, Suspense, useState } from 'react'
import { KeyboardAvoidingView, Platform, StyleSheet, View } from 'react-native'
import { CommentSheet } from '#/features/comments/CommentSheet'
import { PublicationMenu } from '#/features/publishing/PublicationMenu'
import { ReviewState } from '#/features/publishing/ReviewState'
import type { Reel } from '#/state/records'
import { gradient } from '#/ui/gradient'
import { space } from '#/ui/metrics'
import { type CaptionEdit, CaptionEditor } from './CaptionEditor'
import type { Command } from './playback'
import { ReelActions } from './ReelActions'
import { ReelByline, ReelCaption } from './ReelByline'

/**
 * Loaded on first use; until then Suspense shows nothing in its place, while the controls are
 * already there.
 */
const ReelPlayer = lazy(() => import('./ReelPlayer'))

interface Props {
  reel: Reel
  command: Command
  isMuted: boolean
  onMute: () => void
  onPressVideo: (isPlaying: boolean) => void
  /** The caption's new text while its author changes it. */
  edit: CaptionEdit | null
  onEdit: (edit: CaptionEdit | null) => void
  /** Covers the reel and all its controls. */
  cover?: ReactNode
  /** Stands over the reel while that plays on. */
  overlay?: ReactNode
}

/** One reel, as large as the screen, with all that can be done about it. */
export function ReelPage({
  reel,
  command,
  isMuted,
  onMute,
  onPressVideo,
  edit,
  onEdit,
  cover,
  overlay,
}: Props) {
  // A single value instead of two flags, so comments and menu can't be open together.
  const [open, setOpen] = useState<'comments' | 'menu' | null>(null)
  const close = () => setOpen(null)
  // The player stays mounted beneath a cover, so closing the cover doesn't load the film anew. A
  // cover of false or undefined falls through to the controls. The box-none wrappers take no
  // touches themselves, so a tap between the controls reaches the player behind them. Choosing to
  // edit starts from the present caption, or from empty text if there is none.
  return (
    <>
      <Suspense fallback={null}>
        <ReelPlayer
          uri={reel.videoUrl}
          author={reel.userName}
          command={command}
          isMuted={isMuted}
          onPress={onPressVideo}
        />
      </Suspense>
      {cover || (
        <>
          <KeyboardAvoidingView
            enabled={Platform.OS !== 'web'}
            behavior="position"
            pointerEvents="box-none"
            style={styles.bottom}
          >
            <View style={styles.shade} pointerEvents="box-none">
              <View style={styles.words}>
                <ReviewState item={reel} />
                <ReelByline reel={reel} />
                {edit ? <CaptionEditor edit={edit} onChange={onEdit} /> : <ReelCaption reel={reel} />}
              </View>
              <ReelActions
                reel={reel}
                isMuted={isMuted}
                onMute={onMute}
                onComments={() => setOpen('comments')}
                onMenu={() => setOpen('menu')}
              />
            </View>
          </KeyboardAvoidingView>
          {overlay}
        </>
      )}
      <PublicationMenu
        kind="reel"
        item={reel}
        visible={open === 'menu'}
        onClose={close}
        onEdit={() => onEdit({ reelId: reel.id, text: reel.caption ?? '' })}
      />
      {open === 'comments' && <CommentSheet on="reel" itemId={reel.id} onClose={close} />}
    </>
  )
}

/**
 * The shade runs from clear to 70 percent black (0xB3 of 0xFF), which keeps white text readable on
 * a bright film. Its top padding of 96 gives the gradient room to fade in above the words.
 */
const styles = StyleSheet.create({
  bottom: { position: 'absolute', bottom: 0, width: '100%' },
  shade: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'space-between',
    gap: space.m,
    paddingTop: 96,
    paddingHorizontal: space.l,
    paddingBottom: space.l,
    ...gradient('to bottom, #00000000, #000000B3'),
  },
  words: { flexShrink: 1, width: '70%', gap: space.s },
})
