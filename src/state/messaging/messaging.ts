import { getOrCreateAIUser } from '#/lib/assistant/replies'
import { attempt } from '#/lib/attempt'
import { changedRow } from '#/lib/changedRow'
import type { Database } from '#/lib/database.types'
import { newId } from '#/lib/newId'
import { oneAtATime } from '#/lib/oneAtATime'
import { supabase } from '#/lib/supabase'
import { tellMember } from '#/state/notifications/notifications'
import {
  type Conversation,
  isDeletedFor,
  MESSAGE_COLUMNS,
  type Message,
  type MessageType,
  messagePreview,
  toConversation,
  toMessage,
} from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'
import { type ChatExtras, chatExtras } from './chatExtras'
import { EARLIER_PAGE, readMessages, refusedMessages, storeMessage } from './messageRows'

/** How many conversations are read at once, each with its newest messages. */
const PAGE = 30
/** As many as the backend gives of each conversation. Where fewer are held, there are no others. */
export const MESSAGES_READ = 20

const held = {
  /** Newest first. */
  conversations: [] as Conversation[],
  /** The newest messages of each held conversation, oldest first. */
  conversationMessages: {} as Record<string, Message[]>,
  /** The time of the oldest message of each conversation in which the member looked further back. */
  messagesReadTo: {} as Record<string, string>,
  /** The time of the last conversation that the list was read to; empty when that was the end. */
  conversationsReadTo: '',
}

interface Actions {
  loadConversations(): Promise<void>
  /** Reads only what was written since the newest held message. */
  loadNewMessages(): Promise<void>
  /** Reads on where the held conversations end. True when there may be more. */
  loadEarlierConversations(): Promise<boolean>
  /** Holds one conversation, with its newest messages. Null when there is none that the member takes part in. */
  loadConversation(conversationId: string): Promise<Conversation | null>
  /** Holds the page before the oldest held message. True when there may be more. */
  loadEarlierMessages(conversationId: string): Promise<boolean>
  createOrGetConversation(otherUserId: string): Promise<Conversation | null>
  getConversation(conversationId: string): Conversation | undefined
  getMessages(conversationId: string): Message[]
  /** Whoever sends the same message again gives the same id. */
  sendMessage(
    conversationId: string,
    receiverId: string,
    content: string,
    mediaUrl?: string | null,
    documentUrl?: string | null,
    documentName?: string | null,
    messageType?: MessageType,
    stickerId?: string | null,
    statusId?: string | null,
    statusPreviewUrl?: string | null,
    id?: string,
  ): Promise<Message | null>
  /** For the member alone, or, when they sent it, for everyone. */
  deleteMessage(messageId: string, conversationId: string, forEveryone?: boolean): Promise<boolean>
  /** For both sides; across a block, for the member alone. */
  deleteConversation(conversationId: string): Promise<boolean>
  /** For live changes. */
  receiveMessage(row: MessageRow): Promise<void>
  receiveMessageChange(row: MessageRow): Promise<void>
  dropConversation(conversationId: string): void
}

type MessageRow = Parameters<typeof toMessage>[0]
type ConversationRow = Database['public']['Views']['member_conversations']['Row']

export type MessagingSlice = typeof held & Actions & ChatExtras

const NO_MESSAGES: Message[] = []

export const messagingSlice: Slice<MessagingSlice> = (set, get) => {
  const isHere = isSignedInNow(get)

  /** Changes the held messages of a conversation, and with them what the list of conversations shows. */
  const changeMessages = (conversationId: string, change: (messages: Message[]) => Message[]) =>
    set(({ currentUser, conversationMessages, conversations }) => {
      const messages = change(conversationMessages[conversationId] ?? NO_MESSAGES)
      const newest = messages.findLast(message => !isDeletedFor(currentUser?.id ?? '', message))
      const preview = {
        lastMessage: newest ? messagePreview(newest) : '',
        lastMessageAt: newest?.createdAt ?? new Date().toISOString(),
      }
      return {
        conversationMessages: { ...conversationMessages, [conversationId]: messages },
        conversations: conversations
          .map(one => (one.id === conversationId ? { ...one, ...preview } : one))
          .sort(newestFirst),
      }
    })

  const holdMessage = async (message: Message) => {
    const { conversationId } = message
    changeMessages(conversationId, messages =>
      [...messages.filter(({ id }) => id !== message.id), message].sort(oldestFirst),
    )
    // The first message of somebody new, or of an old conversation further down the list.
    await oneAtATime(`conversation ${conversationId}`, async () => {
      if (!get().getConversation(conversationId)) await get().loadConversation(conversationId)
    })
  }

  /**
   * Holds what a read gives. Messages that arrived while it ran are kept; `isStale` says which of the conversations
   * that were held before and are missing from the answer are gone.
   */
  const read = async (
    query: PromiseLike<{ data: ConversationRow[] | null; error: Error | null }>,
    isStale: (conversation: Conversation, answer: Conversation[]) => boolean = () => false,
  ) => {
    const me = get().currentUser
    const before = get()
    const { data, error } = await query
    if (error) throw error
    if (!me || !data) return []
    // As far back as the member has looked: some of it may be deleted by now.
    const histories = new Map<string, Message[]>()
    await Promise.all(
      data.map(async ({ id }) => {
        const from = before.messagesReadTo[id]
        if (from) histories.set(id, await readMessages(me.id, id, { from }))
      }),
    )
    if (!isHere(me.id)) return []

    const messages: Record<string, Message[]> = {}
    for (const row of data) {
      const known = before.conversationMessages[row.id] ?? NO_MESSAGES
      const newest = ((row.messages ?? []) as unknown as MessageRow[]).map(toMessage)
      const readNow = histories.get(row.id) ?? newest
      const arrived = get()
        .getMessages(row.id)
        .filter(({ id }) => ![...known, ...readNow].some(message => message.id === id))
      messages[row.id] = [...readNow, ...arrived].sort(oldestFirst)
    }
    const answer = data.map(row =>
      toConversation(
        // What the other side still sees of it is none of this member's business.
        { ...row, last_message: null, last_message_at: null },
        row.people as unknown as Parameters<typeof toConversation>[1],
        messages[row.id]?.at(-1),
      ),
    )
    set(state => {
      const kept = state.conversations.filter(
        one =>
          !answer.some(({ id }) => id === one.id) &&
          !(before.conversations.some(({ id }) => id === one.id) && isStale(one, answer)),
      )
      // Deleted or left while it was being read.
      const gone = before.conversations.filter(({ id }) => !state.conversations.some(one => one.id === id))
      const current = answer.filter(({ id }) => !gone.some(one => one.id === id))
      return {
        conversations: [...current, ...kept].sort(newestFirst),
        conversationMessages: { ...state.conversationMessages, ...messages },
      }
    })
    return answer
  }

  const readPage = async (before: string, isStale?: Parameters<typeof read>[1]) => {
    const answer = await read(
      supabase
        .from('member_conversations')
        .select()
        .lt('newest_at', before)
        .order('newest_at', { ascending: false })
        .limit(PAGE),
      isStale,
    )
    const conversationsReadTo = answer.length < PAGE ? '' : (answer.at(-1)?.lastMessageAt ?? '')
    if (get().currentUser) set({ conversationsReadTo })
    return Boolean(conversationsReadTo)
  }

  return {
    ...held,
    ...chatExtras(get),

    loadConversations: () =>
      attempt('Load conversations error:', undefined, async () => {
        if (!get().currentUser) return
        await readPage('infinity', (conversation, answer) => {
          // Just opened, with nothing written yet.
          if (!get().getMessages(conversation.id).length) return false
          const last = answer.at(-1)
          return answer.length < PAGE || !last || conversation.lastMessageAt > last.lastMessageAt
        })
        await get().recallSeenMessages()
      }),

    loadNewMessages: () =>
      attempt('Load new messages error:', undefined, async () => {
        if (!get().currentUser) return
        const newest = get().conversations[0]?.lastMessageAt ?? '-infinity'
        await read(supabase.from('member_conversations').select().gt('newest_at', newest).limit(PAGE))
      }),

    loadEarlierConversations: () =>
      attempt('Load earlier conversations error:', false, async () => {
        const { conversationsReadTo } = get()
        return conversationsReadTo ? readPage(conversationsReadTo) : false
      }),

    loadConversation: conversationId =>
      attempt('Load conversation error:', null, async () => {
        const [conversation] = await read(
          supabase.from('member_conversations').select().eq('id', conversationId),
          ({ id }) => id === conversationId,
        )
        return conversation ?? null
      }),

    loadEarlierMessages: conversationId =>
      attempt('Load earlier messages error:', true, async () => {
        const me = get().currentUser
        const oldest = get().getMessages(conversationId)[0]
        if (!me || !oldest) return false
        const earlier = await readMessages(me.id, conversationId, { before: oldest.createdAt }, EARLIER_PAGE)
        const [first] = earlier
        if (!first || !isHere(me.id)) return false
        set(({ messagesReadTo }) => ({
          messagesReadTo: { ...messagesReadTo, [conversationId]: first.createdAt },
        }))
        changeMessages(conversationId, messages => [
          ...earlier.filter(({ id }) => !messages.some(message => message.id === id)),
          ...messages,
        ])
        return earlier.length === EARLIER_PAGE
      }),

    createOrGetConversation: otherUserId =>
      attempt('Create or get conversation error:', null, async () => {
        const me = get().currentUser
        if (!me) return null
        const pair = [me.id, otherUserId].sort().join()
        const known = get().conversations.find(({ participants }) => [...participants].sort().join() === pair)
        if (known) return known
        const { data, error } = await supabase.rpc('open_conversation', { other_id: otherUserId })
        if (error) throw error
        return get().loadConversation(data)
      }),

    getConversation: conversationId => get().conversations.find(({ id }) => id === conversationId),

    getMessages: conversationId => get().conversationMessages[conversationId] ?? NO_MESSAGES,

    sendMessage: (
      conversationId,
      receiverId,
      content,
      mediaUrl,
      documentUrl,
      documentName,
      messageType = 'text',
      stickerId,
      statusId,
      statusPreviewUrl,
      id = newId(),
    ) =>
      attempt('Send message error:', null, async () => {
        const me = get().currentUser
        if (!me) return null
        // Nobody is kept from the assistant.
        const isToAssistant = receiverId === (await getOrCreateAIUser())?.id
        if (!isToAssistant && (await get().isRestrictedFrom('messages'))) {
          refusedMessages.add(id)
          return null
        }
        const message = await storeMessage({
          id,
          conversation_id: conversationId,
          sender_id: me.id,
          receiver_id: receiverId,
          content: content || '',
          message_type: messageType,
          media_url: mediaUrl || null,
          document_url: documentUrl || null,
          document_name: documentUrl ? documentName || 'Document' : null,
          sticker_id: stickerId || null,
          status_id: statusId || null,
          status_preview_url: statusPreviewUrl || null,
        })
        if (isHere(me.id)) await holdMessage(message)
        if (isToAssistant) return message
        // The message stands, whether or not its notice gets through.
        await attempt('Message notification error:', undefined, () =>
          tellMember(get(), receiverId, 'message', { conversationId, messageId: message.id }),
        )
        return message
      }),

    deleteMessage: (messageId, conversationId, forEveryone = false) =>
      attempt('Delete message error:', false, async () => {
        const me = get().currentUser
        const message = get()
          .getMessages(conversationId)
          .find(({ id }) => id === messageId)
        if (!me || !message || ![message.senderId, message.receiverId].includes(me.id)) return false

        const isSender = message.senderId === me.id
        const changes = {
          ...(isSender ? { deleted_for_sender: true } : { deleted_for_receiver: true }),
          ...(isSender && forEveryone && { deleted_for_receiver: true, content: 'This message was deleted' }),
        }
        const row = await changedRow(
          supabase.from('messages').update(changes).eq('id', messageId).select(MESSAGE_COLUMNS),
        )
        if (!isHere(me.id)) return true
        changeMessages(conversationId, messages =>
          messages.map(one => (one.id === messageId ? toMessage(row) : one)),
        )
        const messages = get().getMessages(conversationId)
        if (messages.length >= MESSAGES_READ && messages.every(one => isDeletedFor(me.id, one)))
          await get().loadConversation(conversationId)
        return true
      }),

    deleteConversation: conversationId =>
      attempt('Delete conversation error:', false, async () => {
        if (!get().currentUser) return false
        await supabase.rpc('delete_conversation', { p_id: conversationId }).throwOnError()
        get().dropConversation(conversationId)
        return true
      }),

    receiveMessage: async row => {
      const me = get().currentUser
      const message = toMessage(row)
      if (me && isHere(me.id) && !isDeletedFor(me.id, message)) await holdMessage(message)
    },

    receiveMessageChange: async row => {
      const me = get().currentUser
      const message = toMessage(row)
      const isHeld = get()
        .getMessages(message.conversationId)
        .some(({ id }) => id === message.id)
      if (!me || !isHere(me.id) || !isHeld) return
      changeMessages(message.conversationId, messages =>
        isDeletedFor(me.id, message)
          ? messages.filter(({ id }) => id !== message.id)
          : messages.map(one => (one.id === message.id ? message : one)),
      )
      // Older ones may be left that were not held.
      if (!get().getMessages(message.conversationId).length)
        await get().loadConversation(message.conversationId)
    },

    dropConversation: conversationId =>
      set(({ conversations, conversationMessages: { [conversationId]: _, ...others } }) => ({
        conversations: conversations.filter(({ id }) => id !== conversationId),
        conversationMessages: others,
      })),
  }
}

const newestFirst = (one: Conversation, other: Conversation) =>
  Date.parse(other.lastMessageAt) - Date.parse(one.lastMessageAt)

const oldestFirst = (one: Message, other: Message) => Date.parse(one.createdAt) - Date.parse(other.createdAt)
