/*
 * Draws one conversation with its partner, last message, time and unread count, and lets the
 * member open or delete it. Partner, status and count are worked out from the store here, so a row
 * follows changes in them by itself. Opening is handed to the caller, while deleting is done here:
 * ask, dim and lock the row, wait for the store, then unlock it. The delete button is a sibling of
 * the pressable part and not inside it, so pressing it doesn't open the conversation.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import type { Conversation } from '#/state/records'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { getOtherParticipant } from './partner'
import { formatTimeAgo } from './times'

interface Props {
  conversation: Conversation
  /** It stands open beside the list. */
  open: boolean
  onOpen: (conversationId: string) => void
}

/**
 * The highest count that is written out: 9 unread shows "9", 10 shows "9+".
 */
const MOST_COUNTED = 9

export function ConversationRow({ conversation, open, onOpen }: Props) {
  const styles = useStyles()
  const { colors, tones } = useTheme()
  // True while the store is deleting. It dims the row and disables both opening and the delete
  // button, so a second deletion can't be started from here.
  const [deleting, setDeleting] = useState(false)
  const memberId = useApp(state => state.currentUser?.id)
  const partner = getOtherParticipant(conversation, memberId)
  // Someone whose status the store doesn't hold counts as offline.
  const status = useApp(state => state.userStatuses[partner?.id ?? '']?.statusType ?? 'offline')
  // The selector gives a plain number, so a change elsewhere in the store redraws the row for this
  // only when the count itself differs.
  const unread = useApp(state => state.countUnseenMessages(conversation.id))
  const name = partner?.name ?? 'Unknown'

  const handleDeleteConversation = async () => {
    const isSure = await confirm({
      title: 'Delete Conversation',
      message: 'Are you sure you want to delete this conversation? All messages will be permanently deleted.',
      yes: 'Delete',
      destructive: true,
    })
    if (!isSure) return
    setDeleting(true)
    // The result tells whether it worked. The row is unlocked before the alert, so after a failure
    // the member can try again.
    const deleted = await useApp.getState().deleteConversation(conversation.id)
    setDeleting(false)
    if (!deleted) alert('Error', 'Failed to delete conversation')
  }

  // The "14" added to the text colour is a two-digit hex alpha, 20 of 255 or about 8%, which needs
  // a colour written as six hex digits. The badge tests unread > 0 because a bare 0 would itself
  // be rendered. A conversation held as a professional gets no delete button.
  return (
    <View style={[styles.row, open && styles.open, deleting && styles.deleting]}>
      <Touchable
        aria-current={open ? 'page' : undefined}
        disabled={deleting}
        onPress={() => onOpen(conversation.id)}
        style={styles.main}
        activeStyle={!open && { backgroundColor: `${colors.text.secondary}14` }}
      >
        <Avatar uri={partner?.avatar} name={name} size={52} status={status} />
        <View style={styles.text}>
          <View style={styles.line}>
            <Text variant="strong" numberOfLines={1} style={styles.grow}>
              {name}
            </Text>
            <Text variant="caption" color={unread ? 'on-primary' : 'secondary'}>
              {formatTimeAgo(conversation.lastMessageAt)}
            </Text>
          </View>
          <View style={styles.line}>
            <Text
              variant="small"
              color={unread ? 'primary' : 'secondary'}
              numberOfLines={1}
              style={[styles.grow, unread > 0 && styles.bold]}
            >
              {conversation.lastMessage}
            </Text>
            {unread > 0 && (
              <View style={styles.badge}>
                <Text variant="caption" color="white" aria-label={`${unread} unread`} style={styles.bold}>
                  {unread > MOST_COUNTED ? `${MOST_COUNTED}+` : unread}
                </Text>
              </View>
            )}
          </View>
        </View>
      </Touchable>
      {!conversation.asProfessional && (
        <IconButton
          icon="trash-outline"
          label={`Delete conversation with ${name}`}
          size={20}
          color={deleting ? colors.text.secondary : tones.danger.text}
          disabled={deleting}
          onPress={handleDeleteConversation}
        />
      )}
    </View>
  )
}

/**
 * The row's negative margin equals the padding of main, so the avatar lines up with the content
 * around the list while the tint of an open row reaches a little further out.
 */
const useStyles = themedStyles(({ tones }) => ({
  row: { flexDirection: 'row', alignItems: 'center', marginHorizontal: -space.s, borderRadius: radius.l },
  open: { backgroundColor: tones.primary.tint },
  deleting: { opacity: 0.5 },
  main: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    padding: space.s,
    borderRadius: radius.l,
  },
  text: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  grow: { flex: 1 },
  bold: { fontWeight: '700' },
  badge: {
    minWidth: 22,
    alignItems: 'center',
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: radius.round,
    backgroundColor: tones.primary.fill,
  },
}))
