/*
 * Lets a reader answer a story by a written message, by one of the reactions, or open a menu of
 * things to create. A reaction is shown at once in the cached stories and put back if the server
 * call fails. Writing pauses the player, and a sent message leads on to its conversation.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { newId } from '#/lib/newId'
import { refusedMessages } from '#/state/messaging/messageRows'
import { useApp } from '#/state/store'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { type ReactionType, reactions, type StatusRecord } from './story'
import { reactToStatus, removeStatusReaction } from './storyActions'
import { changeStories } from './userStories'
import type { StoryPlayer } from './useStoryPlayer'

interface Props {
  story: StatusRecord
  player: StoryPlayer
}

/** What a reader can do with somebody's story. */
export function ReplyBar({ story, player }: Props) {
  const [isMenuOpen, setMenuOpen] = useState(false)
  // Only the first reaction counts as the reader's choice; undefined means there is none.
  const own = story.reactions[0]?.reaction_type

  // Rewrites this one story in its owner's cached list, leaving the others as they are. The new
  // list of reactions holds one entry or none, so a new choice replaces the old one.
  const mark = (type: string | undefined) =>
    changeStories(story.user_id, stories =>
      stories.map(one =>
        one.id === story.id ? { ...one, reactions: type ? [{ reaction_type: type }] : [] } : one,
      ),
    )

  // Pressing the chosen reaction again takes it back; pressing another one replaces it. Without a
  // signed-in user nothing happens.
  const handleReaction = async (type: ReactionType) => {
    const me = useApp.getState().currentUser
    if (!me) return
    const isTakenBack = own === type
    mark(isTakenBack ? undefined : type)
    try {
      // The mark is already drawn by now, so the reader doesn't wait for the answer.
      if (isTakenBack) await removeStatusReaction(story.id, me.id)
      else await reactToStatus(story.id, type)
    } catch (error) {
      console.error('Error reacting to status:', error)
      // This closure still holds the reaction from before the press, so a failure restores exactly
      // that. Failing to take one back shows no alert, only the mark returning.
      mark(own)
      if (!isTakenBack) alert('Error', 'Failed to react to status.')
    }
  }

  return (
    <View style={styles.bar}>
      <ReplyField story={story} player={player} />
      {reactions.map(({ type, emoji, name }) => (
        <Touchable
          key={type}
          role="checkbox"
          aria-checked={own === type}
          aria-label={name}
          onPress={() => handleReaction(type)}
          style={[styles.round, own === type && styles.chosen]}
        >
          <Text color="white" style={styles.emoji}>
            {emoji}
          </Text>
        </Touchable>
      ))}
      <IconButton
        icon="add"
        label="More"
        color="#FFFFFF"
        onPress={() => setMenuOpen(true)}
        style={styles.round}
      />
      <PlusMenu visible={isMenuOpen} onClose={() => setMenuOpen(false)} />
    </View>
  )
}

/** What is written belongs to the story under it, which waits meanwhile. */
function ReplyField({ story, player }: Props) {
  // Drafts by story id. The field stays mounted while the player moves from story to story, so a
  // single text would follow the reader to the wrong one.
  const [texts, setTexts] = useState<Record<string, string>>({})
  const [isSending, setSending] = useState(false)
  const text = texts[story.id] ?? ''
  const write = (next: string) => setTexts(before => ({ ...before, [story.id]: next }))

  // Finds or makes the conversation first, then sends the trimmed text with the story's id and
  // media path. Blank text and a second submit during sending are ignored.
  const handleSendMessage = async () => {
    const written = text.trim()
    if (!written || isSending) return
    const app = useApp.getState()
    // Made before sending, so that a failed message can be looked up among the refused ones
    // afterwards.
    const messageId = newId()
    setSending(true)
    const conversation = await app.createOrGetConversation(story.user_id)
    const message =
      conversation &&
      (await app.sendMessage(
        conversation.id,
        story.user_id,
        written,
        null,
        null,
        null,
        'text',
        null,
        story.id,
        story.media_path,
        messageId,
      ))
    // The field is read-only until here, so the text can't change while it is on its way.
    setSending(false)
    // The draft is cleared only on success; after a failure the text stays for another try. The
    // write goes to the story the message was sent from, even if another one is shown by now.
    if (message) {
      write('')
      player.setPaused(false)
      router.push(`/messages/${conversation.id}`)
    } else if (!conversation) alert('Error', 'Could not start conversation. Please try again.')
    // Who may not write has been told why.
    else if (!refusedMessages.has(messageId)) alert('Error', 'Failed to send message. Please try again.')
  }

  return (
    <TextInput
      aria-label="Send message..."
      placeholder="Send message..."
      placeholderTextColor="#FFFFFFCC"
      keyboardAppearance="dark"
      returnKeyType="send"
      submitBehavior="submit"
      readOnly={isSending}
      maxLength={1000}
      value={text}
      onChangeText={write}
      onFocus={() => {
        // Infinity says that the writing has no end yet; leaving the field replaces it with the
        // actual time.
        player.wroteUntil.current = Number.POSITIVE_INFINITY
        player.setPaused(true)
      }}
      onBlur={() => {
        player.wroteUntil.current = Date.now()
        // A draft that isn't blank keeps the story paused after the keyboard has gone. Spaces
        // alone let it play on.
        if (!text.trim()) player.setPaused(false)
      }}
      onSubmitEditing={handleSendMessage}
      style={styles.field}
    />
  )
}

/**
 * Returns a handler instead of showing the alert, so it can stand in the table below next to a
 * real action.
 */
const soon = (title: string, text: string) => () => alert(title, text)

/**
 * The const assertion keeps the icon names as literals rather than plain strings. Titles serve as
 * list keys and so must differ.
 */
const options = [
  { title: 'Create story', icon: 'add-circle-outline', act: () => router.push('/status/create') },
  {
    title: 'Create with music',
    icon: 'musical-notes-outline',
    act: soon('Coming Soon', 'Create story with music feature is coming soon!'),
  },
  {
    title: 'Imagine',
    icon: 'sparkles-outline',
    act: soon('Coming Soon', 'AI image generation feature is coming soon!'),
  },
  {
    title: 'Reshare story',
    icon: 'repeat-outline',
    act: soon('Reshare Story', 'Resharing stories feature is coming soon!'),
  },
  {
    title: 'Share story',
    icon: 'share-social-outline',
    act: soon('Share Story', 'Sharing stories feature is coming soon!'),
  },
] as const

const PlusMenu = ({ visible, onClose }: { visible: boolean; onClose: () => void }) => (
  <Sheet visible={visible} title="Create" onClose={onClose}>
    <View>
      {options.map(({ title, icon, act }) => (
        <ListRow
          key={title}
          title={title}
          icon={icon}
          onPress={() => {
            // The sheet is told to close first, so that it doesn't stay open over the alert or
            // screen that follows.
            onClose()
            act()
          }}
        />
      ))}
    </View>
  </Sheet>
)

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    padding: space.m,
    backgroundColor: '#00000080',
  },
  field: {
    flex: 1,
    minWidth: 0,
    height: TOUCH,
    paddingHorizontal: space.l,
    borderWidth: 1,
    borderColor: '#FFFFFF80',
    borderRadius: radius.round,
    fontSize: 16,
    color: '#FFFFFF',
    outlineColor: '#FFFFFF',
  },
  round: {
    width: TOUCH,
    height: TOUCH,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF26',
  },
  chosen: { borderWidth: 2, borderColor: '#FFFFFF', backgroundColor: '#FFFFFF59' },
  emoji: { fontSize: 20, lineHeight: 26 },
})
