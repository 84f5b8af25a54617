/*
 * Holds what a member is writing until it is sent, either a text or a sticker. Drafts are kept by
 * place, which is the id of the comment being answered or 'new'. Typing drops the chosen sticker,
 * and choosing a sticker drops the drafts of all places. Sending hands the trimmed text and the
 * sticker's id to onSubmit and clears both when that gives true; after false they stay for another
 * try.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { StickerPicker } from '#/features/stories/StickerPicker'
import type { Comment } from '#/state/records'
import { ComposerField } from '#/ui/ComposerField'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'

interface Props {
  /** The comment that is being answered, if any. */
  replyingTo: Comment | null
  onCancelReply: () => void
  /** Gives true when the text, or the sticker in its place, was stored. */
  onSubmit: (text: string, stickerId?: string) => Promise<boolean>
}

/** Where comments are written. An answer leaves alone what was begun as a comment of its own. */
export function CommentComposer({ replyingTo, onCancelReply, onSubmit }: Props) {
  // Keyed by comment id or 'new': { new: 'Nice', c7: 'Thanks' } shows 'Thanks' while c7 is
  // answered and 'Nice' again once that reply is cancelled. A place without an entry reads as ''.
  const [texts, setTexts] = useState<Record<string, string>>({})
  // One for all places, unlike the texts, so it stays chosen when the member turns to another
  // comment or cancels a reply.
  const [sticker, setSticker] = useState<{ id: string; imageUrl: string } | null>(null)
  const [isPicking, setPicking] = useState(false)
  const [isSending, setSending] = useState(false)
  const place = replyingTo?.id ?? 'new'
  const text = texts[place] ?? ''
  const placeholder = replyingTo ? `Reply to ${replyingTo.userName}...` : 'Write a comment...'

  // Builds on the latest map, since after the await in send the texts of that render may be out of
  // date.
  const write = (next: string) => setTexts(before => ({ ...before, [place]: next }))

  const send = async () => {
    setSending(true)
    const isStored = await onSubmit(text.trim(), sticker?.id)
    setSending(false)
    if (!isStored) return
    // Clears the place that was current when send began. The parent may have reset replyingTo by
    // now, but this closure keeps the old place, so a draft under 'new' is left alone.
    write('')
    setSticker(null)
  }

  return (
    <View style={styles.composer}>
      {replyingTo && (
        <View style={styles.reply}>
          <Text variant="small" color="secondary" numberOfLines={1} style={styles.grow}>
            Replying to {replyingTo.userName}
          </Text>
          <IconButton icon="close" label="Cancel reply" size={18} onPress={onCancelReply} />
        </View>
      )}
      {sticker && (
        <View style={styles.chosen}>
          <Photo uri={sticker.imageUrl} label="Chosen sticker" contentFit="contain" style={styles.sticker} />
          <IconButton icon="close" label="Remove sticker" size={18} onPress={() => setSticker(null)} />
        </View>
      )}
      <View style={styles.row}>
        <IconButton
          icon="happy-outline"
          label="Choose a sticker"
          disabled={isSending}
          onPress={() => setPicking(true)}
        />
        <ComposerField
          key={place}
          label={placeholder}
          placeholder={placeholder}
          value={text}
          onChange={next => {
            // A comment is one or the other.
            setSticker(null)
            write(next)
          }}
          onSend={send}
          ready={sticker !== null}
          busy={isSending}
        />
      </View>
      <StickerPicker
        visible={isPicking}
        onClose={() => setPicking(false)}
        onSelectSticker={chosen => {
          setSticker(chosen)
          // Replaces the whole map, so that no draft of another place goes out together with the
          // sticker.
          setTexts({})
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  composer: { flex: 1 },
  row: { flexDirection: 'row', alignItems: 'flex-end', marginLeft: -space.m },
  chosen: { flexDirection: 'row', alignItems: 'center', marginBottom: space.s },
  sticker: { width: 60, height: 60, backgroundColor: 'transparent' },
  reply: { flexDirection: 'row', alignItems: 'center', gap: space.s, marginTop: -space.m },
  grow: { flex: 1 },
})
