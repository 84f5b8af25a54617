/*
 * Answers a member from fixed texts, and adds whom to call to a reply when somebody may be in
 * danger. A message is first checked for danger as it was written; only if there is none is it
 * simplified and tried against a list of English rules, from top to bottom. Danger leads to a
 * reply in the language of the message, and its urgency decides whether the call for help stands
 * before or after the rest. The functions that add the call take any reply, so they serve texts
 * written elsewhere too. Nothing is remembered between calls: history and interests come in as
 * arguments.
 */
import { findDanger, readWords, type SpokenLanguage } from './danger/danger'
import { isEmergency } from './danger/emergency'
import { likelyLanguages } from './danger/signs'
import type { HistoryEntry, UserLearnings } from './learnings'
import type { AIResponse } from './replies'

/** What the assistant says when no model answers. The first rule that fits decides. */

/** Somebody may be in danger: nothing else that the text asks for comes first. */
export const isCrisis = (text: string) => findDanger(text) !== undefined

/** The language to answer a text in, as far as its words tell. */
export const languageOf = (text: string): SpokenLanguage =>
  findDanger(text) ?? likelyLanguages(readWords(text))[0] ?? 'en'

/**
 * The tests look for the first words of each of these, so a new wording has to be changed there as
 * well.
 */
const CALL_NOW: Record<SpokenLanguage, string> = {
  en: 'Please call your local emergency services now, before anything else. They will tell you what to do until help arrives.',
  es: 'Llama ahora mismo a los servicios de emergencia de tu zona, antes que nada. Te dirán qué hacer hasta que llegue la ayuda.',
  fr: "Appelle tout de suite les services d'urgence près de chez toi, avant toute autre chose. Ils te diront quoi faire en attendant les secours.",
}
/**
 * Worded as a condition, because this is also what a text gets in which no danger was found, if a
 * caller asks for it.
 */
const CALL_IF_NEEDED: Record<SpokenLanguage, string> = {
  en: 'If you are in danger right now, please call your local emergency services.',
  es: 'Si estás en peligro ahora mismo, llama a los servicios de emergencia de tu zona.',
  fr: "Si tu es en danger en ce moment, appelle les services d'urgence près de chez toi.",
}
/**
 * Looks for all three languages at once, whatever the member writes in. The texts of
 * CALL_IF_NEEDED match it themselves, so a reply that is not urgent does not get the call twice
 * when it passes through here again.
 */
const NAMES_EMERGENCY =
  /emergency (services|number)|(servicios|número) de emergencias?|(services|numéro) d['’]urgence/i

/** Somebody needs an ambulance or the police now. */
const isUrgent = (written: string) => isCrisis(written) && isEmergency(written)

/** Whom to call, in the language of what somebody wrote. */
export const emergencyServices = (written: string, isNow = isUrgent(written)) =>
  (isNow ? CALL_NOW : CALL_IF_NEEDED)[languageOf(written)]

/** When every minute counts they come first, whatever else the reply says. */
export const withEmergencyServices = (reply: string, written: string, isNow = isUrgent(written)) => {
  // isNow is handed on, so that the wording of the call and its place agree even if the caller
  // decides the urgency. The language follows what the member wrote, not the reply.
  const call = emergencyServices(written, isNow)
  // Stands before the look at NAMES_EMERGENCY: a reply that mentions the services in its last
  // sentence must not keep the urgent call from coming first.
  if (isNow) return `${call}\n\n${reply}`
  return NAMES_EMERGENCY.test(reply) ? reply : `${reply}\n\n${call}`
}

export const CRISIS_HELP = 'Mental Health Professional'

/**
 * None of these names the emergency services, so withEmergencyServices adds CALL_IF_NEEDED below.
 * A wording that named them would make that addition disappear.
 */
const CONCERN: Record<SpokenLanguage, string> = {
  en: "I'm really concerned about what you're going through. These feelings are serious, and I think speaking with a mental health professional could be very helpful. Would you like me to connect you with a counselor or therapist? They're trained to provide the support you need.",
  es: 'Me preocupa mucho lo que estás pasando. Es algo serio, y creo que hablar con un profesional de la salud mental puede ayudarte mucho. ¿Quieres que te ponga en contacto con un consejero o terapeuta? Están preparados para darte el apoyo que necesitas.',
  fr: "Je m'inquiète vraiment pour ce que tu traverses. C'est sérieux, et je pense que parler avec un professionnel de la santé mentale pourrait beaucoup t'aider. Veux-tu que je te mette en contact avec un conseiller ou un thérapeute ? Ils sont formés pour t'apporter le soutien dont tu as besoin.",
}

/** After the call for help. */
const COMPANY: Record<SpokenLanguage, string> = {
  en: 'I am here with you. Once help is on its way: would you like me to connect you with a counselor, so that you are not alone with this?',
  es: 'Estoy aquí contigo. Cuando la ayuda esté en camino: ¿quieres que te ponga en contacto con un consejero, para que no pases por esto a solas?',
  fr: "Je suis là. Une fois les secours en route : veux-tu que je te mette en contact avec un conseiller, pour que quelqu'un t'accompagne ?",
}

/**
 * Does not check for danger itself; that is up to the caller. "mon mari me frappe" is not urgent,
 * so it gets the French concern, a blank line and the French CALL_IF_NEEDED. An urgent text gets
 * CALL_NOW first and COMPANY after it. Both halves take urgency and language from the same text,
 * so they fit together.
 */
export const crisisReply = (written: string): AIResponse => ({
  success: true,
  message: withEmergencyServices((isUrgent(written) ? COMPANY : CONCERN)[languageOf(written)], written),
  suggestProfessionalHelp: true,
  suggestedProfessionalType: CRISIS_HELP,
})

/**
 * The rules compare lower-case words with single spaces, and "has" minds the case, so a text has
 * to pass through here first: "  What  ARE you" becomes "what are you".
 */
const plain = (text: string) => text.trim().toLowerCase().replace(/’/g, "'").replace(/\s+/g, ' ')
/** Whether one of them stands in the text as a word of its own, or as its plural. */
const has = (text: string, ...words: string[]) =>
  new RegExp(`(^|[^\\p{L}])(${words.join('|')})s?($|[^\\p{L}])`, 'u').test(text)

const JOKES = `Yes — I can tell jokes. Here are a few:

1) Why don’t programmers like nature? Too many bugs.
2) I told my computer I needed a break… and it said: “No problem, I’ll go to sleep.”
3) Why did the scarecrow get promoted? He was outstanding in his field.

Want clean jokes, dark humor, or dad jokes?`

/**
 * These become part of a regular expression as they stand, so they must be lower-case and free of
 * signs that have a meaning there. Each has to end where a word ends: "tell me about your day"
 * does not fit "tell me about you".
 */
const ABOUT = [
  'tell me about yourself',
  'tell me about you',
  'tell me more about you',
  'about yourself',
  'about your self',
  'who are you',
  'what are you',
  'talk about you',
]

/**
 * The history serves only to decide whether help is proposed, the name and the learnings only to
 * greet. Since the first fitting rule returns, moving one changes the answer to texts that fit
 * several.
 */
export function getFallbackResponse(
  userMessage: string,
  history: HistoryEntry[],
  name: string,
  learnings: UserLearnings | null,
): AIResponse {
  if (isCrisis(userMessage)) return crisisReply(userMessage)
  const text = plain(userMessage)
  // Without help both fields are left out. With it the type is given even if suggested is false,
  // so the type alone does not mean that help is proposed.
  const reply = (message: string, help?: { type: string; suggested: boolean }): AIResponse => ({
    success: true,
    message,
    ...(help && { suggestProfessionalHelp: help.suggested, suggestedProfessionalType: help.type }),
  })

  // Before the rule for "can you", which "can you tell me about yourself" would fit as well.
  if (has(text, ...ABOUT)) {
    return reply(
      "I'm Tethervow AI, an intelligent AI assistant designed to be your companion, advisor, and friend. I can help you with relationship advice, life guidance, business questions, or just be someone to talk to. I learn from our conversations to better understand you and provide more personalized help. I'm always here when you need someone to talk to or when you need advice. What would you like to know more about me, or how can I help you today?",
    )
  }
  // Counts only at the beginning of the text. It also takes requests that would fit a later rule,
  // such as "can you help me".
  if (/^(can you|could you|are you able)\b/.test(text)) {
    return reply(
      has(text, 'joke')
        ? JOKES
        : 'Yes, I can help with that. Tell me exactly what you want (and any constraints or details), and I’ll respond directly.',
    )
  }
  if (has(text, 'relationship', 'partner', 'boyfriend', 'girlfriend', 'spouse')) {
    // The serious words count only beside one of the words above; "divorce" alone does not lead
    // here.
    return has(text, 'abuse', 'violence', 'cheating', 'divorce', 'custody')
      ? reply(
          "I understand you're dealing with a serious relationship issue. While I can offer support, this might be a good time to speak with a relationship therapist or counselor who can provide specialized guidance. Would you like me to connect you with a professional?",
          { type: 'Relationship Therapist', suggested: true },
        )
      : reply(
          "Relationships require open communication and mutual respect. It's important to express your feelings honestly while also listening to your partner's perspective. Remember, every relationship has challenges, but working through them together can strengthen your bond. What specific aspect would you like to discuss?",
        )
  }
  // "an argument with my partner" does not come this far, as the rule above has already answered
  // it. Help is proposed from four entries on, whoever wrote them.
  if (has(text, 'breakup', 'break up', 'fighting', 'argument')) {
    return reply(
      "I'm sorry you're going through a difficult time. Conflicts and breakups are painful, but they can also be opportunities for growth. Take time to process your emotions, and remember that it's okay to feel hurt. Would you like to talk more about what happened?",
      { type: 'Relationship Therapist', suggested: history.length > 3 },
    )
  }
  if (has(text, 'lonely', 'sad', 'depressed', 'down')) {
    // Only what the member wrote counts, and it is simplified here because the history holds it as
    // it came. "down" sets off the rule but is not counted: it takes two texts with a plainer
    // word, in a history of at least six entries.
    const lowTexts = history.filter(
      ({ role, content }) => role === 'user' && has(plain(content), 'sad', 'depressed', 'lonely'),
    )
    return reply(
      "I hear you, and your feelings are valid. It's completely normal to feel this way sometimes. Remember that you're not alone, and there are people who care about you. Is there something specific that's been weighing on you?",
      { type: 'Counselor', suggested: history.length > 5 && lowTexts.length >= 2 },
    )
  }
  // The second pattern takes a whole message of "h" and up to three more signs, such as "heya".
  // "help" would fit too and is kept out, so that it reaches the rule below.
  if (has(text, 'hello', 'hi', 'hey') || /^h(?!elp)\S{0,3}$/.test(text)) {
    const interests = learnings?.interests?.slice(0, 2) ?? []
    // The space in front belongs to this part, so a greeting without interests ends cleanly. One
    // interest stands alone; two are joined: "music and travel".
    const remembered = interests.length ? ` I remember you're interested in ${interests.join(' and ')}.` : ''
    return reply(`${greeting(name)}${remembered}`)
  }
  if (has(text, 'advice', 'help', 'what should', 'how do')) {
    return reply(
      "I'm here to help! Every situation is unique, so I'd love to understand more about what you're dealing with. Could you share a bit more detail? I'll do my best to provide thoughtful guidance.",
    )
  }
  // The one result without success: it carries an error and no message, so a caller has to look at
  // success before showing anything.
  return {
    success: false,
    error:
      'I apologize, but my advanced features are currently unavailable. In the meantime, I can help with basic questions - feel free to ask me anything!',
  }
}

export const greeting = (name: string) => `Hello ${name}! I'm Tethervow AI. How can I help you today?`
