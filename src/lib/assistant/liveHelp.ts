import type { Row } from '#/lib/database.types'
import { isCrisis } from './fallback'
import type { HistoryEntry } from './learnings'

/** What the assistant does for live help: it sums up, suggests whom to ask, and keeps quiet while somebody else leads. */

const GREETING =
  /^(hi|hello|hey|good morning|good afternoon|good evening|thanks|thank you|bye|goodbye)[\s!.,]*$/i
const MEANINGFUL_TEXTS = 5
const LONGEST_SUMMARY = 200
const MOST_LINES = 10

/** Whether a conversation tells enough of the member's need to be summed up. */
export const saysEnough = (history: HistoryEntry[]) =>
  history.filter(
    ({ role, content }) => role === 'user' && content.trim().length > 10 && !GREETING.test(content.trim()),
  ).length >= MEANINGFUL_TEXTS

const shortened = (text: string) =>
  text.length > LONGEST_SUMMARY ? `${text.slice(0, LONGEST_SUMMARY)}...` : text

/**
 * What a professional reads before they accept: the latest message, or what the member has said so far while that is
 * little. The backend takes the lines of a message out again when it is deleted.
 */
export function summarizeConversationForProfessional(history: HistoryEntry[], latestMessage: string): string {
  const said = history.flatMap(({ role, content }) => (role === 'user' && content.trim() ? [content] : []))
  const told = saysEnough(history) || isCrisis(latestMessage) ? [latestMessage] : said.slice(-MOST_LINES)
  return told.map(shortened).join('\n') || 'User is seeking professional assistance.'
}

/** By what the category of a role contains, and what the conversation does. */
const TOPICS: [categories: string[], words: string[]][] = [
  [
    ['mental', 'therapy'],
    ['depress', 'anxiety', 'stress', 'therapy', 'counsel'],
  ],
  [['legal'], ['legal', 'lawyer', 'attorney', 'contract', 'lawsuit']],
  [['coach'], ['goal', 'motivation', 'career', 'life coach']],
  [
    ['business', 'mentor'],
    ['business', 'mentor', 'career', 'professional development', 'startup', 'entrepreneur', 'work', 'job'],
  ],
  [['relationship'], ['relationship', 'partner', 'marriage', 'couple']],
]

type Role = Pick<Row<'professional_roles'>, 'id' | 'name' | 'category' | 'ai_matching_rules'>

/** Whoever listens to troubles can help with any, so these are one field. */
const FIELDS = [
  /mental|psych|therap|counsel|relationship|crisis|abuse|violence|social work/i,
  /legal|law|attorney/i,
  /coach/i,
  /business|career|mentor/i,
]

/**
 * The roles that are the kind of professional the assistant proposed, such as "Mental Health Professional": the one of
 * that name first, then those of the same field.
 */
export function rolesOfKind<Offered extends Role>(roles: Offered[], kind: string): Offered[] {
  const isNamed = ({ name }: Role) => name.toLowerCase() === kind.toLowerCase()
  const isOfField = ({ name, category }: Role) =>
    FIELDS.some(field => field.test(kind) && field.test(`${name} ${category}`))
  return [...roles.filter(isNamed), ...roles.filter(role => !isNamed(role) && isOfField(role))]
}

/** Which of the roles fits the conversation. Undefined only when there is none. */
export function suggestProfessionalRole<Offered extends Role>(
  roles: Offered[],
  summary: string,
  history: HistoryEntry[],
): Offered | undefined {
  const text = [...history.map(({ content }) => content), summary].join(' ').toLowerCase()
  const has = (words: string[]) => words.some(word => text.includes(word.toLowerCase()))

  const fitting = roles.find(role => {
    const { keywords = [] } = (role.ai_matching_rules ?? {}) as { keywords?: string[] }
    const category = role.category.toLowerCase()
    return (
      has(keywords) ||
      TOPICS.some(([categories, words]) => categories.some(one => category.includes(one)) && has(words))
    )
  })
  const usual = roles.find(
    ({ category, name }) =>
      category.toLowerCase().includes('mental') || name.toLowerCase().includes('counselor'),
  )
  return fitting ?? usual ?? roles[0]
}

/**
 * The roles to propose, the best first: of the kind that the assistant has in mind, else by what was said, once that is
 * enough.
 */
export function rolesToPropose<Offered extends Role>(
  roles: Offered[],
  kind: string | undefined,
  history: HistoryEntry[],
): Offered[] {
  const ofKind = kind ? rolesOfKind(roles, kind) : []
  if (ofKind.length || !(kind || saysEnough(history))) return ofKind
  const suggested = suggestProfessionalRole(roles, '', history)
  return suggested ? rolesOfKind(roles, suggested.name) : []
}

/** "Tethervow AI" anywhere; "AI" and "Tethervow" alone only where somebody is called, as both are also spoken about. */
const CALLED =
  /\btethervow ai\b|^\W*(?:(?:hey|hi|hello|ok|okay) (?:ai|tethervow)\b|(?:ai|tethervow)\s*[,:!?])/i

/** Whether the assistant answers a text while a professional leads the conversation: only its name calls it. */
export const shouldAIRespondInObserverMode = (userMessage: string) => CALLED.test(userMessage)

const UNHAPPY = [
  /not (helping|working|good|satisfied|happy|clear)/,
  /doesn't (understand|help|work|make sense)/,
  /can't (help|understand|figure out)/,
  /wrong|incorrect|inaccurate/,
  /disappointed|frustrated|confused|stuck/,
  /try (a|another) (different|other) (professional|person|therapist|counselor|mentor)/,
  /want (a|another) (different|other) (professional|person|therapist|counselor|mentor)/,
  /this (isn't|is not) (working|helping)/,
]

/** Whether the member seems unhappy with the professional. */
export function detectNonAgreementAndSuggestAlternative(history: HistoryEntry[]): {
  shouldEscalate: boolean
  suggestion?: string
} {
  const newest = history.slice(-10)
  if (newest.length < 3) return { shouldEscalate: false }
  const said = newest
    .filter(({ role }) => role === 'user')
    .map(({ content }) => content)
    .join(' ')
    .toLowerCase()
  if (!UNHAPPY.some(pattern => pattern.test(said))) return { shouldEscalate: false }
  return {
    shouldEscalate: true,
    suggestion:
      'I notice you might benefit from speaking with a different professional. Would you like me to find another professional who might be a better match?',
  }
}
