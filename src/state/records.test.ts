/*
 * Checks the row mappers and small helpers of `records` on rows written by hand, without a
 * database. The shared `messageRow` is a text message from 'a' to 'b' that 'b' deleted; the tests
 * spread it and override a few columns, so its empty `content` and its date matter to several of
 * them.
 */
import * as records from './records'

const author = { full_name: 'Ana', profile_picture: null }

const messageRow = {
  id: '1',
  conversation_id: 'c',
  sender_id: 'a',
  receiver_id: 'b',
  content: '',
  media_url: null,
  document_url: null,
  document_name: null,
  message_type: 'text',
  deleted_for_sender: false,
  deleted_for_receiver: true,
  read: false,
  created_at: '2025-01-02',
  status_id: null,
  status_preview_url: null,
}

test('a message has a type and its flags, and is gone only for the one who deleted it', () => {
  const message = records.toMessage(messageRow)
  expect(message).toMatchObject({
    conversationId: 'c',
    messageType: 'text',
    content: '',
    deletedForSender: false,
  })
  // The null `media_url` has to come out as undefined, not null.
  expect(message.mediaUrl).toBeUndefined()
  expect(records.isDeletedFor('b', message)).toBe(true)
  expect(records.isDeletedFor('a', message)).toBe(false)
})

// The image ignores its content 'x', a document without a name gets a general label, and a sticker
// that has text shows the text.
test.each([
  ['image', null, 'x', '📷 Image'],
  ['document', 'plan.pdf', '', '📄 plan.pdf'],
  ['document', null, '', '📄 Document'],
  ['sticker', null, 'wave', 'wave'],
])('the preview of a %s named %s', (type, name, content, preview) => {
  const message = records.toMessage({ ...messageRow, message_type: type, document_name: name, content })
  expect(records.messagePreview(message)).toBe(preview)
})

test('a conversation names its participants in order and shows its newest message', () => {
  const row = {
    id: 'c',
    participant_ids: ['b', 'a'],
    last_message: 'old',
    last_message_at: '2025-01-01',
    created_at: null,
  }
  // Its date, '2025-01-02' from `messageRow`, also has to win over the row's `last_message_at`.
  const newest = records.toMessage({ ...messageRow, content: 'new' })
  expect(records.toConversation(row, [{ id: 'a', ...author }], newest)).toEqual({
    id: 'c',
    participants: ['b', 'a'],
    participantNames: ['Unknown', 'Ana'],
    participantAvatars: [undefined, undefined],
    lastMessage: 'new',
    lastMessageAt: '2025-01-02',
    unreadCount: 0,
    withAssistant: false,
    asProfessional: false,
  })
  // `messageRow` has empty content, so its preview is '' and the row's 'old' is used.
  expect(records.toConversation(row, [], records.toMessage(messageRow)).lastMessage).toBe('old')
})

test('plain records are their row, with empty columns left out', () => {
  // `more` isn't in `FOLLOW_COLUMNS`, so it must not reach the record.
  const row = { id: '1', follower_id: 'a', following_id: 'b', created_at: 'now', more: 1 }
  expect(records.toFollow(row)).toEqual({ id: '1', followerId: 'a', followingId: 'b', createdAt: 'now' })
})
