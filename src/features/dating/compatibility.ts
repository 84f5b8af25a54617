import type { Row } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'
import type { DatingProfile } from './datingProfiles'

/** How well the member and another one agree, from 0 to 100. The backend computes it once for each two. */
export async function calculateCompatibility(member: string) {
  const { data } = await supabase.rpc('dating_compatibility', { member }).throwOnError()
  return data
}

/** The latest first. */
export async function getUserBadges(member: string): Promise<Row<'user_dating_badges'>[]> {
  const { data } = await supabase
    .from('user_dating_badges')
    .select()
    .eq('user_id', member)
    .order('earned_at', { ascending: false })
    .throwOnError()
  return data
}

/** The question that members answer at the moment; null when there is none. */
export async function getDailyQuestion() {
  const { data } = await supabase
    .from('daily_questions')
    .select()
    .eq('is_active', true)
    .order('display_order')
    .limit(1)
    .maybeSingle()
  return data
}

const MOST_STARTERS = 3
const QUOTED = 40

/** Up to three first lines to somebody, drawn from their profile. */
export function getConversationStarters(profile: DatingProfile): string[] {
  const { headline, local_food, interests, values } = profile
  const [interest] = interests ?? []
  const [value] = values ?? []
  return [
    ...(profile.prompts ?? []).slice(0, 2).map(({ question }) => question),
    profile.what_makes_me_different && 'What makes you different?',
    headline &&
      (headline.length > QUOTED
        ? `Tell me more about "${headline.slice(0, QUOTED)}..."`
        : 'Tell me more about your headline'),
    profile.local_spot && `What's your favorite spot in ${profile.location_city || 'your city'}?`,
    local_food && `Tell me about ${local_food}`,
    profile.weekend_style && 'How do you spend your weekends?',
    profile.local_slang && 'Teach me some local slang!',
    interest && `What do you love about ${interest}?`,
    value && `Tell me about ${value}`,
  ]
    .filter(line => typeof line === 'string' && line !== '')
    .slice(0, MOST_STARTERS) as string[]
}
