import { checkUserLegalAcceptances } from '#/lib/legalAcceptance'
import { supabase } from '#/lib/supabase'
import { together } from '#/lib/together'
import { USER_COLUMNS } from '#/state/records'

/** What both the session and the shared state must know of a member who has just come. */

export const readAccount = together(async (userId: string) => {
  const { data } = await supabase
    .from('accounts')
    .select(USER_COLUMNS)
    .eq('id', userId)
    .maybeSingle()
    .throwOnError()
  return data
})

export const readIsOnboarded = together(async (userId: string) => {
  const { data } = await supabase
    .from('user_onboarding_data')
    .select('has_completed_onboarding')
    .eq('user_id', userId)
    .maybeSingle()
    .throwOnError()
  return data?.has_completed_onboarding ?? false
})

export const readAcceptances = together(checkUserLegalAcceptances)
