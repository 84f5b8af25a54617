import type { ProfessionalRole } from '#/state/professionals/roles'

/** One text of a conversation with the assistant: the member's own are of the `user`, all others the `assistant`'s. */
export interface Turn {
  role: 'user' | 'assistant'
  content: string
}

/** Fewer meaningful messages say too little about a member's need. */
const ENOUGH = 5
const LONGEST = 200

const GREETING =
  /^(hi|hello|hey|good morning|good afternoon|good evening|thanks|thank you|bye|goodbye)[\s!.,]*$/i

export const saysEnough = (history: Turn[]) =>
  history.filter(
    ({ role, content }) => role === 'user' && content.trim().length > 10 && !GREETING.test(content.trim()),
  ).length >= ENOUGH

/** What a professional reads of the conversation before they accept. */
export function summarizeConversationForProfessional(history: Turn[]) {
  if (!saysEnough(history)) {
    return 'The user is just starting the conversation. More context is needed to provide a meaningful summary for a professional.'
  }
  const latest = history.findLast(({ role }) => role === 'user')?.content
  if (!latest) return 'User is seeking professional assistance.'
  return latest.length > LONGEST ? `${latest.slice(0, LONGEST)}...` : latest
}

/** Words in a conversation that speak for a category of roles. */
const CATEGORIES: { of: string[]; words: string[] }[] = [
  { of: ['mental', 'therapy'], words: ['depress', 'anxiety', 'stress', 'therapy', 'counsel'] },
  { of: ['legal'], words: ['legal', 'lawyer', 'attorney', 'contract', 'lawsuit'] },
  { of: ['coach'], words: ['goal', 'motivation', 'career', 'life coach'] },
  {
    of: ['business', 'mentor'],
    words: [
      'business',
      'mentor',
      'career',
      'professional development',
      'startup',
      'entrepreneur',
      'work',
      'job',
    ],
  },
  { of: ['relationship'], words: ['relationship', 'partner', 'marriage', 'couple'] },
]

type MatchedRole = Pick<ProfessionalRole, 'id' | 'name' | 'category' | 'ai_matching_rules'>

/** The role that fits the conversation; the first of those that do. */
export function suggestProfessionalRole<Role extends MatchedRole>(
  roles: Role[],
  summary: string,
  history: Turn[],
) {
  const text = [...history.map(({ content }) => content), summary].join(' ').toLowerCase()
  const has = (words: string[]) => words.some(word => text.includes(word.toLowerCase()))
  const isOf = ({ category }: Role, kinds: string[]) =>
    kinds.some(kind => category.toLowerCase().includes(kind))

  return (
    roles.find(role => {
      const rules = role.ai_matching_rules as { keywords?: string[] } | null
      return has(rules?.keywords ?? []) || CATEGORIES.some(({ of, words }) => isOf(role, of) && has(words))
    }) ??
    roles.find(role => isOf(role, ['mental']) || role.name.toLowerCase().includes('counselor')) ??
    roles[0]
  )
}
