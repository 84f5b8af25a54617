/*
 * Draws the foot of a chat: the pending attachment, the buttons that add one, and the text field.
 * Text, attachment and sending are held by `useComposer`; this component keeps just what concerns
 * the layout, such as whether the buttons are unfolded. During an upload, the attachment buttons
 * and the removal of the attachment are disabled, and the field is told that it is busy.
 */
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { StickerPicker } from '#/features/stories/StickerPicker'
import { ComposerField } from '#/ui/ComposerField'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'
import type { Attachment } from './attachments'
import { useComposer } from './useComposer'
import { useKeyboardShown } from './useKeyboardShown'

interface Props {
  conversationId: string
  receiverId: string
  /**
   * Handed on to `useComposer`. The chat uses it to scroll to the new message.
   */
  onSent: () => void
  /** Whether there is text in the field. */
  onWriting: (isWriting: boolean) => void
}

/**
 * `AskBar` uses it as well, so a question to the assistant has the same limit as a message in a
 * chat.
 */
export const LONGEST_TEXT = 1000

export function Composer({ conversationId, receiverId, onSent, onWriting }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  const composer = useComposer(conversationId, receiverId, onSent)
  const { attachment, uploading } = composer
  // With the keyboard hidden, the attachment buttons are shown and the toggle isn't needed. With
  // it shown, they fold away unless `opened` is set.
  const typing = useKeyboardShown()
  // Outlives the keyboard: unfolded once, the buttons are still unfolded when the keyboard comes
  // back.
  const [opened, setOpened] = useState(false)
  // Compared untrimmed, so a single space already counts as writing.
  const isWriting = composer.text !== ''
  // Depends on the flag and not on the text: the parent hears about it on mount and when the field
  // turns from empty to filled or back, not at each keystroke. An `onWriting` that changed with
  // every render would be called every time.
  useEffect(() => onWriting(isWriting), [isWriting, onWriting])
  const [isPicking, setPicking] = useState(false)
  // While somebody types, the field has the room.
  const expanded = opened || !typing

  // `ready` tells the field that an attachment is waiting, even if there is no text. A sticker
  // goes to `composer.attach` directly with its id and address, whereas pictures and documents
  // have handlers of their own in `useComposer`.
  return (
    <View style={styles.composer}>
      {attachment && (
        <Pending attachment={attachment} disabled={uploading} onRemove={composer.removeAttachment} />
      )}
      <View style={styles.row}>
        {typing && (
          <IconButton
            icon={expanded ? 'chevron-down' : 'chevron-up'}
            label={expanded ? 'Hide attachments' : 'Show attachments'}
            onPress={() => setOpened(!opened)}
          />
        )}
        {expanded && (
          <>
            <IconButton
              icon="image-outline"
              label="Attach a picture"
              color={tones.primary.text}
              disabled={uploading}
              onPress={composer.handlePickImage}
              style={styles.button}
            />
            <IconButton
              icon="document-attach-outline"
              label="Attach a document"
              color={tones.primary.text}
              disabled={uploading}
              onPress={composer.handlePickDocument}
              style={styles.button}
            />
            <IconButton
              icon="happy-outline"
              label="Attach a sticker"
              color={tones.primary.text}
              disabled={uploading}
              onPress={() => setPicking(true)}
              style={styles.button}
            />
          </>
        )}
        <ComposerField
          label="Message"
          placeholder="Type a message..."
          value={composer.text}
          onChange={composer.setText}
          onSend={composer.handleSend}
          ready={attachment !== null}
          busy={uploading}
          maxLength={LONGEST_TEXT}
        />
      </View>
      <StickerPicker
        visible={isPicking}
        onClose={() => setPicking(false)}
        onSelectSticker={({ id, imageUrl }) => composer.attach({ kind: 'sticker', id, imageUrl })}
      />
    </View>
  )
}

interface PendingProps {
  attachment: Attachment
  disabled: boolean
  onRemove: () => void
}

/**
 * Shows what will go out with the next message. Pictures and stickers appear as themselves, a
 * sticker uncropped through `contain`. The last branch takes any other kind to be a document with
 * a `name`, so a new kind of attachment needs a branch before it.
 */
function Pending({ attachment, disabled, onRemove }: PendingProps) {
  const styles = useStyles()
  const { colors } = useTheme()
  return (
    <View style={styles.pending}>
      {attachment.kind === 'image' ? (
        <Photo uri={attachment.media.uri} label="Attached picture" style={styles.picture} />
      ) : attachment.kind === 'sticker' ? (
        <Photo
          uri={attachment.imageUrl}
          label="Attached sticker"
          contentFit="contain"
          style={styles.sticker}
        />
      ) : (
        <>
          <Icon name="document-text-outline" size={22} color={colors.text.secondary} />
          <Text numberOfLines={1} style={styles.name}>
            {attachment.name}
          </Text>
        </>
      )}
      <IconButton icon="close" label="Remove attachment" size={20} disabled={disabled} onPress={onRemove} />
    </View>
  )
}

/**
 * `flex-end` keeps the buttons at the bottom when the field is taller than they are. `flexShrink`
 * lets a long document name give way within `maxWidth`, so that the button for removing it keeps
 * its place.
 */
const useStyles = themedStyles(({ colors }) => ({
  composer: { gap: space.s },
  row: { flexDirection: 'row', alignItems: 'flex-end' },
  button: { marginLeft: -space.xs },
  pending: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.s,
    maxWidth: '100%',
    padding: space.xs,
    paddingLeft: space.s,
    borderRadius: radius.m,
    backgroundColor: colors.background.tertiary,
  },
  picture: { width: 72, height: 54, borderRadius: radius.s },
  sticker: { width: 60, height: 60, backgroundColor: 'transparent' },
  name: { flexShrink: 1 },
}))
