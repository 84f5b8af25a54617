/*
 * Opens one of two dialogs, depending on whether the member wrote the message, and deletes it once
 * a button is pressed. Only the author is offered deletion for everyone.
 */
import { alert, showDialog } from '#/lib/dialogs'
import type { Message } from '#/state/records'
import { useApp } from '#/state/store'

/** Asks how a message is to be deleted, and does it. What somebody else wrote can be reported there instead. */
export function handleDeleteMessage({ id, conversationId, senderId }: Message, onReport: () => void) {
  // Returns a handler instead of deleting at once: `remove(false)` in a button list merely fixes
  // the choice, and the store is called on the press.
  const remove = (forEveryone: boolean) => async () => {
    const removed = await useApp.getState().deleteMessage(id, conversationId, forEveryone)
    if (!removed) alert('Error', 'Failed to delete message')
  }
  const cancel = { text: 'Cancel', style: 'cancel' } as const
  // With nobody signed in the id is undefined, which matches no sender, so the narrower dialog
  // opens.
  if (senderId === useApp.getState().currentUser?.id) {
    showDialog({
      title: 'Delete Message',
      message: 'How would you like to delete this message?',
      buttons: [
        cancel,
        { text: 'Delete for me', onPress: remove(false) },
        { text: 'Delete for everyone', style: 'destructive', onPress: remove(true) },
      ],
    })
  } else {
    showDialog({
      title: 'Delete Message',
      message: 'Delete this message for yourself?',
      buttons: [
        cancel,
        { text: 'Report', onPress: onReport },
        { text: 'Delete', style: 'destructive', onPress: remove(false) },
      ],
    })
  }
}
