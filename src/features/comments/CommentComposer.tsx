import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Comment } from '#/state/records'
import { ComposerField } from '#/ui/ComposerField'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

interface Props {
  /** The comment that is being answered, if any. */
  replyingTo: Comment | null
  onCancelReply: () => void
  /** Gives true when the text was stored. */
  onSubmit: (text: string) => Promise<boolean>
}

/** Where comments are written. An answer leaves alone what was begun as a comment of its own. */
export function CommentComposer({ replyingTo, onCancelReply, onSubmit }: Props) {
  const [texts, setTexts] = useState<Record<string, string>>({})
  const [isSending, setSending] = useState(false)
  const place = replyingTo?.id ?? 'new'
  const text = texts[place] ?? ''
  const placeholder = replyingTo ? `Reply to ${replyingTo.userName}...` : 'Write a comment...'

  const write = (next: string) => setTexts(before => ({ ...before, [place]: next }))

  const send = async () => {
    setSending(true)
    const isStored = await onSubmit(text.trim())
    setSending(false)
    if (isStored) write('')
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
      <ComposerField
        key={place}
        label={placeholder}
        placeholder={placeholder}
        value={text}
        onChange={write}
        onSend={send}
        busy={isSending}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  composer: { flex: 1 },
  reply: { flexDirection: 'row', alignItems: 'center', gap: space.s, marginTop: -space.m },
  grow: { flex: 1 },
})
