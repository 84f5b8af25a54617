import { callProcedure } from '../_shared/databaseOnly.ts'
import {
  answered,
  type ChatMessage,
  complete,
  countRequest,
  RefusalForMembers,
  readMessages,
} from '../_shared/languageModel.ts'
import { memberOnly } from '../_shared/memberOnly.ts'
import { toPlainText } from '../_shared/plainText.ts'

/**
 * The assistant's reply to a member.
 *
 *     { userMessage, conversationHistory, systemPrompt }
 *       → { success, message, suggestProfessionalHelp, suggestedProfessionalType?, danger?: 'now' | 'possible', error? }
 */

const MODEL = 'gpt-4o-mini'
const HISTORY = 10
/** The app's own reach this length. A member who sends other ones gets no room for more. */
const LONGEST_INSTRUCTIONS = 18_500

const HELP = /^[\s-]*PROFESSIONAL_HELP:\s*(.{1,80}?)\s*$/m
const WHEN_TO_SUGGEST_HELP = `When the member asks for a professional, may be in danger, or is in a situation that needs more than a conversation with you, end your reply with one more line: "PROFESSIONAL_HELP: " and the kind of professional, for example "Relationship Therapist", "Mental Health Professional" or "Legal Adviser". The member doesn't see that line. Leave it out otherwise.`
const DANGER = /^[\s-]*DANGER:\s*(now|possible)\b.*$/im
const WHEN_TO_TELL_DANGER = `People in danger often only hint at it, play it down, or mention it between everyday matters. When the member or anybody they write about may be in danger (of dying by their own hand, of being hurt, threatened, controlled or abused, or of their health), speak of that first, and end your reply with one more line: "DANGER: now" when somebody needs an ambulance or the police at this moment, else "DANGER: possible". The member doesn't see that line. Jokes, films, games, sport and everyday complaints are no danger.`
const PLAIN = 'Write plain text, without Markdown: your reply is shown as it is.'

export default memberOnly(({ userMessage, conversationHistory, systemPrompt }, member, env) =>
  answered(async () => {
    if (String(systemPrompt ?? '').length > LONGEST_INSTRUCTIONS) {
      throw new RefusalForMembers('The request is too long.')
    }
    const history = readMessages([...asList(conversationHistory), { role: 'user', content: userMessage }])
    // The app gives the newest message as the last of the history too.
    if (history.at(-2)?.role === 'user' && history.at(-2)?.content === userMessage) history.pop()
    const messages = readMessages([...instructions(systemPrompt), ...history])
    await countRequest(env, { member, kind: 'reply', anHour: 100 })
    // Set by super admins, so it doesn't count towards what the member may send.
    const prompt = await callProcedure(env, 'get_assistant_prompt', { member })
    if (prompt) messages.unshift({ role: 'system', content: prompt })
    const text = toPlainText(
      await complete(env, { model: MODEL, messages, temperature: 0.7, max_tokens: 1000 }),
    )
    const help = text.match(HELP)?.[1]
    const danger = text.match(DANGER)?.[1]?.toLowerCase()
    return {
      message: text.replace(HELP, '').replace(DANGER, '').trim(),
      suggestProfessionalHelp: Boolean(help),
      ...(help && { suggestedProfessionalType: help }),
      ...(danger && { danger }),
    }
  }),
)

/** What the model is told before the conversation, the weightiest first. */
const instructions = (systemPrompt: unknown): ChatMessage[] =>
  [systemPrompt, PLAIN, WHEN_TO_SUGGEST_HELP, WHEN_TO_TELL_DANGER].flatMap(content =>
    typeof content === 'string' && content ? [{ role: 'system' as const, content }] : [],
  )

/** A member's device can't put instructions among what was said. */
const asList = (history: unknown) =>
  (Array.isArray(history) ? history : []).filter(one => one?.role !== 'system').slice(-HISTORY)
