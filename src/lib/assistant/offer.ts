/*
 * Recognizes when the assistant has just offered a person, reads the member's short answer as yes,
 * no or neither, and words the replies. `answerToOffer` decides from the last two entries of the
 * history, so the member's text must already be in it. The replies look further back through
 * `wordsOfNeed`, so that a bare "yes" is still tied to the danger told before it.
 */
import { readWords, type SpokenLanguage } from './danger/danger'
import { CRISIS_HELP, isCrisis, languageOf, withEmergencyServices } from './fallback'
import type { HistoryEntry } from './learnings'
import type { AIResponse } from './replies'

/** The assistant asks whether to bring in a person, and the member answers in a word or two. */

const HELPER =
  /counsel|therap|profession|psycholog|lawyer|advis|terap|profesion|psic[oó]log|consejer|abogad|thérap|psy|conseill|avocat/i
const WISH =
  /would you like|do you want|shall i|should i|can i|may i|quieres|quiere que|te gustaría|puedo|veux-tu|voulez-vous|aimerais-tu|souhaites|puis-je/i

/**
 * Wish and helper must meet in one question. "A counselor can help. Did you sleep?" yields only
 * "Did you sleep?" for testing, which has neither.
 */
const isOffer = (text: string) =>
  (text.match(/[^.!?¿\n]+\?/g) ?? []).some(question => WISH.test(question) && HELPER.test(question))

const wordsIn = (text: string) => new Set(text.split(/\s+/))
/**
 * One of these is needed for a plain yes. They are written without apostrophes, as `answerToOffer`
 * removes those first: "d'accord" is looked up as "daccord".
 */
const YES = wordsIn(`
  yes yess yeah yep yea yup ya ye y sure ok okay k alright sounds please pls do definitely absolutely id want need would go help 👍
  si claro vale bueno dale favor porfa porfavor quiero necesito gustaria acepto ayuda ayudame
  oui ouais ui daccord volontiers stp svp veux aimerais jaimerais besoin bien absolument aide aidez`)
/**
 * Allowed next to a yes, but no yes by themselves: "thanks" alone stays undecided. A word in
 * neither list spoils the agreement, as "he" and "hits" do in "yes he hits me", so adding words
 * here makes more texts count as consent.
 */
const BESIDE_YES = wordsIn(`
  i im me you it that this to a of course like love talk speak connect with someone somebody person counselor
  therapist professional now right thanks thank very much so really ahead lets could can be good great nice helpful
  por que me te lo eso hablar con alguien una un persona consejero terapeuta ahora gracias mucho encantaria esta
  je j le la ca cest te plait vous sil daide moi aider parler a avec quelquun quelqu une conseiller therapeute maintenant
  merci beaucoup plaisir`)
/**
 * These must be the entire answer, because their words don't agree when they stand in a longer
 * text.
 */
const HALF_YES =
  /^(why not|i (think|guess|suppose) so|i guess|maybe|(y )?por ?que no|creo que si|quiza|tal vez|pourquoi pas|je crois|peut etre)$/
/**
 * Found anywhere in the answer, and stronger than a yes: "yes but not now" is a no.
 */
const LATER = /\b(not now|not yet|later|luego|mas tarde|ahora no|todavia no|plus tard|pas maintenant)\b/
/**
 * Counts only as the first word. "ahora no" is caught by `LATER` instead.
 */
const NO = wordsIn('no nope nah not non nan pas')
const LONGEST_ANSWER = 10

/** What a text answers to the offer that the assistant made just before. The text is the last of the history. */
export function answerToOffer(text: string, history: HistoryEntry[]): 'yes' | 'no' | undefined {
  // The last entry is the answer itself, so the offer has to be the one before. A history of one
  // entry, or another person's message in between, gives undefined.
  const before = history.at(-2)
  if (before?.role !== 'assistant' || !isOffer(before.content)) return undefined
  // Hearts and folded hands say neither.
  const words = readWords(text)
    .map(word => word.replaceAll("'", ''))
    .filter(word => /\w|\?/.test(word) || YES.has(word))
  // Checked before yes and no, so a text of eleven words is undecided even if it begins with "no".
  if (words.length > LONGEST_ANSWER) return undefined
  const said = words.join(' ')
  // Refusal goes first: "maybe later" is neither a half yes nor made of words from the lists, and
  // would otherwise end as undecided. An answer left without words passes on and ends as
  // undefined.
  if (NO.has(words[0] ?? '') || LATER.test(said)) return 'no'
  const agrees =
    HALF_YES.test(said) ||
    (words.some(word => YES.has(word)) && words.every(word => YES.has(word) || BESIDE_YES.has(word)))
  return agrees ? 'yes' : undefined
}

const OPENING: Record<SpokenLanguage, string> = {
  en: "Of course. I'm opening the request: choose who should help you, and send it.",
  es: 'Claro que sí. Te abro la solicitud: elige quién quieres que te ayude y envíala.',
  fr: "Bien sûr. J'ouvre la demande : choisis qui doit t'aider, puis envoie-la.",
}
const DECLINED: Record<SpokenLanguage, string> = {
  en: 'That\'s alright. I\'m here whenever you want to talk, and "Live Help" brings a person at any time.',
  es: 'Está bien. Estoy aquí cuando quieras hablar, y con "Live Help" puedes pedir una persona en cualquier momento.',
  fr: "D'accord. Je suis là quand tu veux parler, et « Live Help » te met en contact avec une personne à tout moment.",
}

/** For whoever spoke of danger and now writes what no rule has an answer to. */
const LISTENING: Record<SpokenLanguage, string> = {
  en: "I'm here, and I'm listening. You don't have to go through this alone: \"Live Help\" brings a person at any time.",
  es: 'Estoy aquí y te escucho. No tienes que pasar por esto a solas: con "Live Help" puedes pedir una persona en cualquier momento.',
  fr: "Je suis là et je t'écoute. Tu n'as pas à traverser ça sans personne : « Live Help » te met en contact avec quelqu'un à tout moment.",
}

/**
 * Counted in the member's own messages, not in entries of the history.
 */
const RECENT = 10

/** What the member wrote last, or what they wrote of danger shortly before: "yes please" tells nobody what is wrong. */
export const wordsOfNeed = (history: HistoryEntry[]) => {
  const said = history.flatMap(({ role, content }) => (role === 'user' ? [content] : []))
  // The newest text of danger wins over the newest text: after "mi marido me pega" and "si", the
  // first is returned. With no danger it is the last text, and '' when the member wrote nothing.
  return said.slice(-RECENT).findLast(isCrisis) ?? said.at(-1) ?? ''
}

const answer = (texts: Record<SpokenLanguage, string>, history: HistoryEntry[]) => {
  // The language is that of the assistant's offer, since an answer such as "ok" doesn't tell it.
  const text = texts[languageOf(history.at(-2)?.content ?? '')]
  const need = wordsOfNeed(history)
  return isCrisis(need) ? withEmergencyServices(text, need) : text
}

/**
 * `getAIResponse` uses this for a "no" only when the model gave no usable answer. It leaves
 * `opensRequest` unset, so no request opens.
 */
export const declinedReply = (history: HistoryEntry[]): AIResponse => ({
  success: true,
  message: answer(DECLINED, history),
})

/** Undefined for those who spoke of no danger lately. */
export function listeningReply(history: HistoryEntry[]): AIResponse | undefined {
  const need = wordsOfNeed(history)
  if (!isCrisis(need)) return undefined
  // Here the language comes from the member's own words, as no offer needs to have come before.
  return { success: true, message: withEmergencyServices(LISTENING[languageOf(need)], need) }
}

/**
 * Returned for a "yes" before the model is asked. Danger outranks the topic: the relationship
 * therapist is proposed only when the need is no crisis and the offer itself spoke of a
 * relationship.
 */
export const acceptedReply = (history: HistoryEntry[]): AIResponse => ({
  success: true,
  message: answer(OPENING, history),
  opensRequest: true,
  suggestedProfessionalType:
    !isCrisis(wordsOfNeed(history)) && /relationship/i.test(history.at(-2)?.content ?? '')
      ? 'Relationship Therapist'
      : CRISIS_HELP,
})
