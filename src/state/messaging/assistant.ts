import { loadWeights } from '#/lib/assistant/danger/weights'
import { emergencyServices, isCrisis } from '#/lib/assistant/fallback'
import type { HistoryEntry } from '#/lib/assistant/learnings'
import {
  detectNonAgreementAndSuggestAlternative,
  shouldAIRespondInObserverMode,
} from '#/lib/assistant/liveHelp'
import { type AIResponse, getAIResponse, getOrCreateAIUser } from '#/lib/assistant/replies'
import { isRefusal } from '#/lib/failure'
import { supabase } from '#/lib/supabase'
import { pause } from '#/lib/timing'
import { readProfessionalsOf } from '#/state/professionals/conversationProfessionals'
import {
  checkActiveSessionsForInactivity,
  wasProfessionalLeading,
} from '#/state/professionals/leadingProfessional'
import { isDeletedFor, type Message } from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'

/** Text that the assistant is answering now. */
interface AwaitedReply {
  id: string
  conversationId: string
  since: string
}

interface SuggestedHelp {
  /** The kind of professional. */
  type: string
  /** The member has said yes already. */
  isAccepted: boolean
}

const held = {
  awaitedReplies: [] as AwaitedReply[],
  /** By conversation, whom the newest reply proposes to bring in. */
  suggestedHelp: {} as Record<string, SuggestedHelp>,
}

interface Actions {
  /** Has the assistant answer a stored text of the member, whatever screen they look at meanwhile. */
  answerAsAssistant(message: Message): Promise<void>
  /** The app was closed before the answer came: has the newest text answered after all. */
  answerLostQuestion(): Promise<void>
  forgetSuggestedHelp(conversationId: string): void
}

export type AssistantSlice = typeof held & Actions

const HISTORY = 20
/** Until then another device of the member may still be answering. */
const LONGEST_REPLY_MS = 100_000
const STILL_OF_INTEREST_MS = 86_400_000
/** Who may be in danger would rather have two answers than wait for one. */
const LONGEST_CRISIS_REPLY_MS = 15_000
const STORE_TRIES = 60
const STORE_PAUSE_MS = 5000
/** So many of the newest messages are in sight. */
const ON_SCREEN = 6
/** The reply is read first. */
const SUGGESTION_PAUSE_MS = 1000

export const assistantSlice: Slice<AssistantSlice> = (set, get) => {
  const isHere = isSignedInNow(get)

  /** Without a connection the reply waits for the next one. */
  const store = async ({ conversationId, senderId, createdAt }: Message, reply: AIResponse) => {
    const row = toParameters(reply)
    const isStored = () =>
      get()
        .getMessages(conversationId)
        .some(one => one.createdAt > createdAt && one.senderId !== senderId && one.content === row.p_content)
    for (let tried = 1; isHere(senderId) && !(tried > 1 && isStored()); tried += 1) {
      const { error } = await supabase.rpc('send_ai_message', {
        p_conversation_id: conversationId,
        p_receiver_id: senderId,
        ...row,
      })
      if (error && (isRefusal(error) || tried === STORE_TRIES)) throw error
      if (error) await pause(STORE_PAUSE_MS)
      // The live connection may be down, and of a stored reply only the answer may have got lost.
      await get().loadNewMessages()
      if (!error) return
    }
  }

  return {
    ...held,

    answerAsAssistant: async message => {
      const { conversationId, senderId, content } = message
      const me = get().currentUser
      await loadWeights()
      // What stands beside a picture is answered only when its member may be in danger.
      if (!content || (message.messageType !== 'text' && !isCrisis(content)) || me?.id !== senderId) return
      const assistant = (await getOrCreateAIUser())?.id
      if (message.receiverId !== assistant) return
      if (get().awaitedReplies.some(({ id }) => id === message.id)) return

      const earlier = get()
        .getMessages(conversationId)
        .filter(one => one.createdAt < message.createdAt && !isDeletedFor(me.id, one))
      const newest = [...earlier, message].slice(-HISTORY)
      const isOfProfessional = (one: Message) => one.senderId !== me.id && one.senderId !== assistant
      const professionals = newest.some(isOfProfessional) ? await readProfessionalsOf(conversationId) : {}
      const history = newest.map((one): HistoryEntry => {
        const name = professionals[one.senderId]?.name
        return {
          role: one.senderId === me.id ? 'user' : isOfProfessional(one) ? 'professional' : 'assistant',
          content: one.content,
          ...(name && { name }),
        }
      })
      const isLedByProfessional = await wasProfessionalLeading(conversationId, message.createdAt)
      if (isLedByProfessional && isCrisis(content)) {
        // Somebody is there to talk with. What is left to say is whom to call, unless that still stands there.
        const advice = emergencyServices(content)
        const isSaid = newest
          .slice(-ON_SCREEN)
          .some(one => one.senderId === assistant && one.content === advice)
        if (!isSaid) await store(message, { success: true, message: advice }).catch(logFailure)
        return
      }
      if (isLedByProfessional && !shouldAIRespondInObserverMode(content)) return watchSession(history)

      const awaited = { id: message.id, conversationId, since: new Date().toISOString() }
      set(({ awaitedReplies }) => ({ awaitedReplies: [...awaitedReplies, awaited] }))
      try {
        const reply = await getAIResponse(content, history, !earlier.length, me)
        if (!isHere(me.id)) return
        await store(message, reply)
        if (reply.suggestProfessionalHelp || reply.opensRequest) {
          setTimeout(() => {
            if (!isHere(me.id)) return
            const help = {
              type: reply.suggestedProfessionalType || 'professional',
              isAccepted: reply.opensRequest === true,
            }
            set(({ suggestedHelp }) => ({ suggestedHelp: { ...suggestedHelp, [conversationId]: help } }))
          }, SUGGESTION_PAUSE_MS)
        }
      } catch (error) {
        logFailure(error)
      } finally {
        set(({ awaitedReplies }) => ({ awaitedReplies: awaitedReplies.filter(one => one !== awaited) }))
      }
    },

    answerLostQuestion: async () => {
      const me = get().currentUser
      if (!me) return
      const newestOf = (conversationId: string) =>
        get()
          .getMessages(conversationId)
          .findLast(one => !isDeletedFor(me.id, one))
      const ageOf = ({ createdAt }: Message) => Date.now() - Date.parse(createdAt)
      const unanswered = get()
        .conversations.flatMap(({ id }) => newestOf(id) ?? [])
        .filter(one => one.senderId === me.id && ageOf(one) < STILL_OF_INTEREST_MS)
      if (!unanswered.length) return
      const assistant = await getOrCreateAIUser()
      const question = unanswered.find(({ receiverId }) => receiverId === assistant?.id)
      if (!question) return
      const longest = isCrisis(question.content) ? LONGEST_CRISIS_REPLY_MS : LONGEST_REPLY_MS
      await pause(Math.max(0, longest - ageOf(question)))
      if (isHere(me.id) && newestOf(question.conversationId)?.id === question.id) {
        await get().answerAsAssistant(question)
      }
    },

    forgetSuggestedHelp: conversationId =>
      set(({ suggestedHelp: { [conversationId]: _, ...others } }) => ({ suggestedHelp: others })),
  }
}

const logFailure = (error: unknown) => console.error('Error sending AI response:', (error as Error).message)

/** What the assistant does in the background while a professional leads the conversation. */
function watchSession(history: HistoryEntry[]) {
  void checkActiveSessionsForInactivity()
  const { shouldEscalate, suggestion } = detectNonAgreementAndSuggestAlternative(history)
  if (shouldEscalate) console.log('Non-agreement detected, escalation suggested:', suggestion)
}

const LONGEST_TEXT = 20_000

/** A longer text would be refused. Half of a sign made of two stays behind as well. */
const storable = (text: string) => text.slice(0, LONGEST_TEXT).replace(/[\ud800-\udbff]$/, '')

function toParameters({
  success,
  message,
  error,
  contentType = 'text',
  imageUrl,
  documentUrl,
  documentName,
}: AIResponse) {
  if (!success) {
    const text = error || "I'm sorry, I encountered an error. Please try again."
    return { p_message_type: 'text', p_content: storable(text) }
  }
  return {
    p_message_type: contentType,
    p_content: storable(message ?? ''),
    ...(contentType === 'image' && { p_media_url: imageUrl }),
    ...(contentType === 'document' && {
      p_document_url: documentUrl,
      p_document_name: documentName || 'document.txt',
    }),
  }
}
