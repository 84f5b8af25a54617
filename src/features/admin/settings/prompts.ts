import { useQuery } from '@tanstack/react-query'
import { askFunction } from '#/lib/askFunction'
import { wholeNumber } from '#/lib/numbers'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'

const PENDING_SHOWN = 20

/** The newest version of the assistant's prompt. Read once, so that what is typed doesn't change under one's hands. */
export const useCurrentPrompt = () =>
  useQuery({
    queryKey: ['assistant prompt'],
    queryFn: async () => {
      const { data } = await supabase
        .from('ai_prompt_versions')
        .select('prompt, rollout_percent')
        .eq('is_active', true)
        .order('created_at', { ascending: false })
        .limit(1)
        .throwOnError()
      return data[0] ?? null
    },
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
  })

const pendingSuggestions = () =>
  supabase
    .from('ai_prompt_suggestions')
    .select('id, suggested_prompt, rationale')
    .eq('status', 'pending')
    .order('created_at', { ascending: false })
    .limit(PENDING_SHOWN)
    .throwOnError()

export type Suggestion = Awaited<ReturnType<typeof pendingSuggestions>>['data'][number]

export const usePromptSuggestions = () =>
  useQuery({
    queryKey: ['prompt suggestions'],
    queryFn: async () => (await pendingSuggestions()).data,
    gcTime: 0,
    retry: false,
  })

/** The share of members, from what was typed: 0 to 100, and everybody where that is no number. */
export function rolloutOf(typed: string): number {
  const percent = wholeNumber(typed)
  return percent === null ? 100 : Math.min(100, Math.max(0, percent))
}

export const savePrompt = (prompt: string, rollout: number) =>
  storeOnce('ai_prompt_versions', { prompt, rollout_percent: rollout })

/** An approved suggestion becomes the newest version. */
export const reviewSuggestion = (suggestion: string, approve: boolean, rollout: number) =>
  supabase.rpc('review_prompt_suggestion', { suggestion, approve, rollout }).throwOnError()

export const generateSuggestion = () => askFunction('ai-suggest-prompts', {}, 'Suggestion failed')
