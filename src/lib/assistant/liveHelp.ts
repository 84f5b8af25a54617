import type { Row } from '#/lib/database.types'
import { isCrisis } from './fallback'
import type { HistoryEntry } from './learnings'

/** What the assistant does for live help: it sums up, suggests whom to ask, and keeps quiet while somebody else leads. */

const GREETING =
  /^(hi|hello|hey|good morning|good afternoon|good evening|thanks|thank you|bye|goodbye)[\s!.,]*$/i
const MEANINGFUL_TEXTS = 5
const LONGEST_SUMMARY = 200

/** Whether a conversation tells enough of the member's need to be summed up. */
export const saysEnough = (history: HistoryEntry[]) =>
  history.filter(
    ({ role, content }) => role === 'user' && content.trim().length > 10 && !GREETING.test(content.trim()),
  ).length >= MEANINGFUL_TEXTS

/** What a professional reads before they accept. Whoever is in danger needn't say more first. */
export function summarizeConversationForProfessional(history: HistoryEntry[], latestMessage: string): string {
  if (!saysEnough(history) && !isCrisis(latestMessage)) {
    return 'The user is just starting the conversation. More context is needed to provide a meaningful summary for a professional.'
  }
  if (latestMessage.length > LONGEST_SUMMARY) return `${latestMessage.slice(0, LONGEST_SUMMARY)}...`
  return latestMessage || 'User is seeking professional assistance.'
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

const ADDRESSED = [
  /(?:^|\s)(?:ai|tethervow ai|you)(?:\s|$|,|!|\.|\?)/i,
  /ask (?:you|ai|tethervow ai)/i,
  /tell (?:you|ai|tethervow ai)/i,
  /(?:what|how|why|when|where|can|do|does|is|are|will|would) (?:you|ai|tethervow ai)/i,
]
const QUESTION =
  /^(?:(?:what|how|why|when|where|can|do|does|is|are|will|would) |tell me about |explain |describe )/i
const SHORT_QUESTION = 50
const SILENCE_MS = 120_000

/** Whether the assistant answers a text while a professional leads the conversation. */
export function shouldAIRespondInObserverMode(
  userMessage: string,
  _conversationId: string,
  professionalLastWroteAt?: string,
): boolean {
  if (isCrisis(userMessage) || ADDRESSED.some(pattern => pattern.test(userMessage))) return true
  if (professionalLastWroteAt && Date.now() - Date.parse(professionalLastWroteAt) >= SILENCE_MS) return true
  return QUESTION.test(userMessage.trim()) && userMessage.length < SHORT_QUESTION
}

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
