/*
 * Turns what a member writes into traits and keeps these in the database between conversations.
 * analyzeConversationForLearnings asks a model through an edge function and falls back on a word
 * search when that yields nothing usable; both ways give the same Traits shape, which
 * updateUserLearnings sends to the backend and getUserLearnings reads back as a stored row.
 * Analysing saves nothing by itself: the caller has to pass the traits on. No state is held here.
 */
import { attempt } from '#/lib/attempt'
import type { Database, Json } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'

/** What the assistant remembers of a member, to serve them better next time. */
export type UserLearnings = Database['public']['Tables']['ai_user_learnings']['Row']

export interface HistoryEntry {
  /**
   * Only entries of "user" are analysed, so neither the assistant's words nor a professional's are
   * taken for traits of the member.
   */
  role: 'user' | 'assistant' | 'professional'
  content: string
  /** Of a professional who helped in the conversation. */
  name?: string
}

/**
 * Every field is optional, and a missing one means that nothing was learned about it, not that the
 * member has none.
 */
interface Traits {
  communication_style?: string
  preferred_topics?: string[]
  interests?: string[]
  goals?: string[]
  relationship_status?: string
  concerns?: string[]
  response_preferences?: Json
}

export const getUserLearnings = (userId: string): Promise<UserLearnings | null> =>
  attempt('Error getting user learnings:', null, async () => {
    // A member without a row gives null and no error; more than one row for the same member would
    // be an error.
    const { data, error } = await supabase
      .from('ai_user_learnings')
      .select()
      .eq('user_id', userId)
      .maybeSingle()
    // The client returns a failed query instead of throwing it, so without this line attempt would
    // not learn of it.
    if (error) throw error
    return data
  })

const contents = (history: HistoryEntry[]) =>
  history.filter(({ role }) => role === 'user').map(({ content }) => content)

/**
 * Limits the prompt to the member's last ten messages. The key "topics" asked for here becomes
 * preferred_topics in toTraits, so the two have to be changed together.
 */
const question = (userMessage: string, history: HistoryEntry[]) =>
  `Analyze this conversation and extract user characteristics. Respond ONLY with valid JSON:
{
  "communication_style": "formal|casual|friendly|direct",
  "interests": ["interest1", "interest2"],
  "topics": ["topic1", "topic2"],
  "goals": ["goal1"],
  "relationship_status": "single|dating|married|etc",
  "concerns": ["concern1"],
  "response_preferences": {"length": "short|medium|long", "tone": "supportive|direct|etc"}
}

User messages: ${contents(history).slice(-10).join('\n')}
Latest message: ${userMessage}`

/** Asks the model what a conversation tells of its member; without an answer, a few words do. */
export async function analyzeConversationForLearnings(
  userMessage: string,
  history: HistoryEntry[],
): Promise<Traits> {
  try {
    const { data, error } = await supabase.functions.invoke('ai-traits', {
      body: {
        model: 'gpt-3.5-turbo',
        temperature: 0.3,
        max_tokens: 500,
        messages: [
          {
            role: 'system',
            content:
              'You are an expert at analyzing conversations and extracting user characteristics. Respond only with valid JSON.',
          },
          { role: 'user', content: question(userMessage, history) },
        ],
      },
    })
    // An empty answer counts as a success without traits and does not start the word search.
    // Unreadable JSON throws inside this try, is logged below and does lead to it.
    if (!error && data?.success) return toTraits(data.message || '{}')
  } catch (error) {
    const log =
      error instanceof SyntaxError ? 'Error parsing analysis JSON:' : 'Error analyzing conversation:'
    console.error(log, (error as Error).message)
  }
  // Reached after an exception, a returned error or an answer without success, so the caller gets
  // traits in each case.
  return analyzeConversationPatterns(userMessage, history)
}

/** A model may put anything where a text or a list was asked for. */
function toTraits(json: string): Traits {
  // The text "null" is valid JSON, and reading a field of it would throw; the empty object
  // prevents that.
  const found = JSON.parse(json) ?? {}
  const text = (value: unknown) => (typeof value === 'string' ? value : undefined)
  // Keeps the strings of a mixed list, so ["music", 3] gives ["music"]; a bare "music" is no list
  // and is dropped.
  const list = (value: unknown) =>
    Array.isArray(value) ? value.filter(one => typeof one === 'string') : undefined
  return {
    communication_style: text(found.communication_style),
    preferred_topics: list(found.topics),
    interests: list(found.interests),
    goals: list(found.goals),
    relationship_status: text(found.relationship_status),
    concerns: list(found.concerns),
    response_preferences: found.response_preferences,
  }
}

export function analyzeConversationPatterns(userMessage: string, history: HistoryEntry[]): Traits {
  const message = userMessage.toLowerCase()
  const said = contents(history).join(' ').toLowerCase()
  const has = (text: string, ...words: string[]) => words.some(word => text.includes(word))
  // No hit gives undefined instead of an empty list, so that the last step can remove the field.
  const found = (topics: Record<string, boolean>) => {
    const names = Object.keys(topics).filter(name => topics[name])
    return names.length ? names : undefined
  }

  // The first match wins: "hey, thank you" is formal, and length matters only when no listed word
  // occurs.
  const style = has(message, 'please', 'thank you', 'appreciate')
    ? 'formal'
    : has(message, 'hey', "what's up", 'lol')
      ? 'casual'
      : message.length < 20
        ? 'direct'
        : undefined
  const traits: Traits = {
    communication_style: style,
    preferred_topics: found({
      relationships: has(said, 'relationship', 'partner'),
      business: has(said, 'business', 'work', 'career'),
      health: has(said, 'health', 'fitness', 'exercise'),
    }),
    interests: found({
      travel: has(said, 'travel', 'vacation'),
      music: has(said, 'music', 'song'),
      food: has(said, 'food', 'cooking', 'recipe'),
    }),
    concerns: found({
      stress: has(said, 'stressed', 'worried', 'anxious'),
      emotional: has(said, 'sad', 'depressed', 'down'),
      relationship_issues: has(said, 'relationship') && has(said, 'problem', 'issue'),
    }),
  }
  return Object.fromEntries(Object.entries(traits).filter(([, value]) => value !== undefined))
}

/** The backend adds this to what it has. */
export const updateUserLearnings = (userId: string, traits: Traits, satisfactionScore?: number) =>
  attempt('Error updating user learnings:', false, async () => {
    // An empty text or a score of 0 becomes undefined and is left out of the request, just like a
    // value that was not given.
    const { error } = await supabase.rpc('update_ai_learnings', {
      p_user_id: userId,
      p_communication_style: traits.communication_style || undefined,
      p_preferred_topics: traits.preferred_topics,
      p_interests: traits.interests,
      p_goals: traits.goals,
      p_relationship_status: traits.relationship_status || undefined,
      p_concerns: traits.concerns,
      p_response_preferences: traits.response_preferences ?? undefined,
      p_satisfaction_score: satisfactionScore || undefined,
    })
    if (error) throw error
    return true
  })
