import { getRandomBytes } from 'expo-crypto'
import { askFunction, FunctionFailure } from '#/lib/askFunction'
import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'
import { pause, withTimeout } from '#/lib/timing'
import { LONG_FROM, readWords } from './danger/danger'
import {
  CRISIS_HELP,
  crisisReply,
  getFallbackResponse,
  greeting,
  isCrisis,
  withEmergencyServices,
} from './fallback'
import {
  analyzeConversationForLearnings,
  getUserLearnings,
  type HistoryEntry,
  updateUserLearnings,
} from './learnings'
import { acceptedReply, answerToOffer, declinedReply, listeningReply } from './offer'
import { buildPersonalizedSystemPrompt } from './prompt'

/** What the assistant answers. Who asked stores it as the assistant's message. */
export interface AIResponse {
  success: boolean
  message?: string
  /** Why there is no reply, as the member may read it. */
  error?: string
  /** Text when not given. */
  contentType?: 'text' | 'image' | 'document'
  imageUrl?: string
  documentUrl?: string
  documentName?: string
  suggestProfessionalHelp?: boolean
  suggestedProfessionalType?: string
  /** The member has agreed to be connected: the request for live help opens. */
  opensRequest?: boolean
}

interface Asker {
  id: string
  fullName: string
  username?: string | undefined
}

const MODEL_LIMIT_MS = 30_000
const ATTEMPTS = 3
const RETRY_PAUSE_MS = 1000
const HISTORY_SENT = 10
const LEARNINGS_LIMIT_MS = 200
/** Nobody in danger waits longer for the model. */
const CRISIS_LIMIT_MS = 5000

export const isFirstMessage = (history: HistoryEntry[]) => !history.length

/** The key of the language model lies on the backend alone, so there is nothing to read anew after it was changed. */
export const refreshOpenAIKeyCache = async () => {}

/**
 * Answers the member's newest text, which is also the last entry of the history. Somebody who may be in danger is
 * answered before anything else is looked at.
 */
export async function getAIResponse(
  userMessage: string,
  history: HistoryEntry[],
  isFirst: boolean,
  asker: Asker,
): Promise<AIResponse> {
  const name = asker.fullName || asker.username || 'there'
  try {
    const toOffer = answerToOffer(userMessage, history)
    if (toOffer === 'yes') return acceptedReply(history)
    if (isCrisis(userMessage)) return await answerCrisis(userMessage, history, asker)
    // Who begins with a long story has more to say than hello, and may only hint at danger.
    const tellsStory = readWords(userMessage).length >= LONG_FROM
    if ((isFirst || isFirstMessage(history)) && !tellsStory) {
      return { success: true, contentType: 'text', message: greeting(name) }
    }
    if (IMAGE_REQUESTS.some(pattern => pattern.test(userMessage))) return await generateImage(userMessage)
    if (DOCUMENT_REQUESTS.some(pattern => pattern.test(userMessage))) {
      return await generateDocument(userMessage, history)
    }

    const learnings = await withTimeout(getUserLearnings(asker.id), LEARNINGS_LIMIT_MS, 'learnings').catch(
      () => null,
    )
    void learn(userMessage, history, asker.id)
    const prompt = buildPersonalizedSystemPrompt(asker.fullName, asker.username, learnings)
    const answer = await askModel(userMessage, history, prompt, asker.id)
    if (answer.isForMembers) return { success: false, error: answer.error ?? '' }
    if (!answer.success || !answer.message?.trim()) {
      if (toOffer === 'no') return declinedReply(history)
      const byRule = getFallbackResponse(userMessage, history, name, learnings)
      return byRule.success ? byRule : (listeningReply(history) ?? byRule)
    }
    if (answer.danger && !COMMAND.test(answer.message)) return withHelp(answer, userMessage)
    return await carryOut(answer, history)
  } catch (error) {
    console.error('Error getting AI response:', error)
    return { success: false, error: (error as Error).message || 'Failed to get AI response' }
  }
}

async function answerCrisis(userMessage: string, history: HistoryEntry[], asker: Asker): Promise<AIResponse> {
  const prompt = buildPersonalizedSystemPrompt(asker.fullName, asker.username, null)
  const answer = await askModel(userMessage, history, prompt, asker.id, {
    attempts: 1,
    limitMs: CRISIS_LIMIT_MS,
  })
  if (!answer.success || !answer.message?.trim() || COMMAND.test(answer.message))
    return crisisReply(userMessage)
  return withHelp(answer, userMessage)
}

const withHelp = (
  { message = '', suggestedProfessionalType = CRISIS_HELP, danger }: ModelAnswer,
  userMessage: string,
): AIResponse => ({
  success: true,
  message: withEmergencyServices(message, userMessage, danger === 'now' || undefined),
  suggestProfessionalHelp: true,
  suggestedProfessionalType,
})

const learn = (userMessage: string, history: HistoryEntry[], userId: string) =>
  attempt('Error updating learnings:', undefined, async () => {
    const traits = await analyzeConversationForLearnings(userMessage, history)
    if (Object.keys(traits).length) await updateUserLearnings(userId, traits)
  })

/** The model knows two sides. What a professional said is told by name, so that it takes it for nobody else's words. */
const asTold = (history: HistoryEntry[]) =>
  history.map(({ role, content, name }) =>
    role === 'professional'
      ? { role: 'user', content: `[${name || 'A professional'}, who joined to help, wrote:] ${content}` }
      : { role, content },
  )

interface ModelAnswer extends AIResponse {
  /** The error is in words for members. */
  isForMembers?: boolean
  /** The model understands hints that `isCrisis` doesn't hear. */
  danger?: 'now' | 'possible'
}

/** Again after a lost connection or a model that took too long, not after a refusal. */
async function askModel(
  userMessage: string,
  history: HistoryEntry[],
  systemPrompt: string,
  userId: string,
  { attempts, limitMs } = { attempts: ATTEMPTS, limitMs: MODEL_LIMIT_MS },
): Promise<ModelAnswer> {
  const conversationHistory = asTold(history.slice(-HISTORY_SENT))
  for (let tried = 1; ; tried += 1) {
    const { data, error } = await supabase.functions
      .invoke('ai-chat', {
        body: { userMessage, conversationHistory, systemPrompt, userId },
        timeout: limitMs,
      })
      .catch((thrown: Error) => ({ data: null, error: thrown }))
    if (!error && data?.success) {
      return {
        success: true,
        message: String(data.message ?? ''),
        suggestProfessionalHelp: Boolean(data.suggestProfessionalHelp),
        ...(data.suggestedProfessionalType && { suggestedProfessionalType: data.suggestedProfessionalType }),
        ...(data.danger && { danger: data.danger }),
      }
    }
    const reason: string = error ? error.message : data?.error || 'AI function failed'
    const wasCutOff = error?.name === 'FunctionsFetchError'
    if (tried === attempts || !(wasCutOff || /timeout|network|fetch/.test(reason))) {
      console.error('[AI Service] ai-chat function error after retries:', reason)
      return {
        success: false,
        error: reason || 'AI function error',
        isForMembers: data?.isForMembers === true,
      }
    }
    console.log(`[AI Service] Retry attempt ${tried}/${attempts - 1} after error:`, reason)
    await pause(tried * RETRY_PAUSE_MS)
  }
}

// Pictures and documents

const IMAGE_REQUESTS = [
  /generate (an? )?image (of|for|showing)/i,
  /create (an? )?(picture|image|photo) (of|for|showing)/i,
  /show me (an? )?(picture|image|photo) (of|for)/i,
  /draw (me )?(an? )?(picture|image) (of|for)/i,
  /make (an? )?(picture|image) (of|for)/i,
]

const DOCUMENT_REQUESTS = [
  /generate (an? )?document/i,
  /create (an? )?(document|pdf|contract|agreement|proposal|report)/i,
  /write (an? )?(document|contract|agreement|proposal|report)/i,
  /make (an? )?(document|pdf)/i,
]

/** The model asks for one itself, in these words. */
const COMMAND = /^\s*GENERATE_(IMAGE|DOCUMENT):\s*([\s\S]*)$/

async function carryOut(answer: AIResponse, history: HistoryEntry[]): Promise<AIResponse> {
  const [, kind, request] = answer.message?.match(COMMAND) ?? []
  if (!kind || !request?.trim()) return answer
  return kind === 'IMAGE' ? generateImage(request.trim()) : generateDocument(request.trim(), history)
}

function wordsForMembers(error: unknown, otherwise: string, withoutModel: string) {
  if (!(error instanceof FunctionFailure)) return otherwise
  if (error.hasNoModel) return withoutModel
  return error.isForMembers ? error.message : otherwise
}

async function generateImage(userMessage: string): Promise<AIResponse> {
  try {
    const rest = IMAGE_REQUESTS.reduce((text, pattern) => text.replace(pattern, ''), userMessage).trim()
    const prompt = rest || userMessage
    const format = { model: 'dall-e-3', n: 1, size: '1024x1024', quality: 'standard' }
    const { imageUrl } = await askFunction<{ imageUrl?: string }>('openai-image', { prompt, ...format })
    if (!imageUrl) throw new Error('No image URL returned from DALL-E')
    const message = `I've generated an image for you: "${prompt}"`
    return { success: true, contentType: 'image', imageUrl, message }
  } catch (error) {
    console.error('Image generation error:', error)
    return {
      success: false,
      error: wordsForMembers(
        error,
        'Failed to generate image. Please try again.',
        "I can't draw pictures yet.",
      ),
    }
  }
}

const WRITER =
  "You are a professional document writer. Based on the user's request, generate a well-structured document. The document should be professional, clear, and comprehensive. Format it as plain text that can be converted to PDF. Include appropriate sections, headings, and content based on the document type requested."

async function generateDocument(userMessage: string, history: HistoryEntry[]): Promise<AIResponse> {
  try {
    const { message: text } = await askFunction<{ message?: string }>('openai-chat', {
      messages: [
        { role: 'system', content: WRITER },
        ...asTold(history.slice(-5)),
        { role: 'user', content: `Please generate a document based on this request: ${userMessage}` },
      ],
      temperature: 0.7,
      max_tokens: 2000,
    })
    if (!text) throw new Error('No document content generated')
    const asked = userMessage.toLowerCase()
    const kind =
      ['contract', 'agreement', 'proposal', 'report', 'letter'].find(one => asked.includes(one)) ?? 'document'
    const documentName = `${kind}.txt`
    return {
      success: true,
      contentType: 'document',
      documentUrl: await storeDocument(text, documentName),
      documentName,
      message: `I've generated a ${kind} for you. You can download it from the message.`,
    }
  } catch (error) {
    console.error('Document generation error:', error)
    return {
      success: false,
      error: wordsForMembers(
        error,
        'Failed to generate document. Please try again.',
        "I can't write documents yet.",
      ),
    }
  }
}

/** Public by its address, so nobody must be able to guess that. */
async function storeDocument(text: string, name: string): Promise<string> {
  const files = supabase.storage.from('media')
  const secret = Array.from(getRandomBytes(16), byte => byte.toString(16).padStart(2, '0')).join('')
  const path = `ai-documents/${secret}/${name}`
  // The mark at the beginning tells browsers how the letters are encoded.
  const bytes = new TextEncoder().encode(`\ufeff${text}`)
  const { error } = await files.upload(path, bytes, { contentType: 'text/plain' })
  if (error) throw error
  return files.getPublicUrl(path).data.publicUrl
}

// Who the assistant is

let aiUser: { id: string } | undefined

/** The assistant's own account; null when the backend has none. It never changes, so it is asked for once. */
export const getOrCreateAIUser = async (): Promise<{ id: string } | null> => {
  if (!aiUser) {
    const { data, error } = await supabase.rpc('create_ai_user')
    if (error) console.error('Error getting/creating AI user:', error.message)
    if (data) aiUser = { id: data }
  }
  return aiUser ?? null
}
