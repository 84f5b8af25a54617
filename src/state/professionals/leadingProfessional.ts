import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'

/**
 * While a professional leads a conversation, the assistant keeps to the background. Answers for the time at which a
 * message was written: what was said to the professional isn't the assistant's to answer later, either.
 */
export const wasProfessionalLeading = (conversationId: string, writtenAt: string): Promise<boolean> =>
  attempt('Error reading the live session:', false, async () => {
    const { data } = await supabase
      .from('professional_sessions')
      .select('id')
      .eq('conversation_id', conversationId)
      .eq('ai_observer_mode', true)
      .lte('professional_joined_at', writtenAt)
      .or(`professional_ended_at.is.null,professional_ended_at.gt.${writtenAt}`)
      .limit(1)
      .throwOnError()
    return data.length > 0
  })

/** Ends the member's session if nothing was said in it for too long. The backend also looks by itself, each minute. */
export const checkActiveSessionsForInactivity = () =>
  attempt('Error checking session inactivity:', undefined, async () => {
    await supabase.rpc('check_my_live_help').throwOnError()
  })
