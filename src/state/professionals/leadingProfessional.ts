import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'

/**
 * While a professional leads a conversation, the assistant keeps to the background. Answers when that professional
 * last wrote there, or joined; null when nobody leads.
 */
export const readProfessionalsLastWord = (conversationId: string): Promise<string | null> =>
  attempt('Error reading the live session:', null, async () => {
    const { data: session } = await supabase
      .from('professional_sessions')
      .select(
        'professional_joined_at, professional:session_professionals!professional_sessions_professional_id_fkey(user_id)',
      )
      .eq('conversation_id', conversationId)
      .eq('status', 'active')
      .eq('ai_observer_mode', true)
      .maybeSingle()
      .throwOnError()
    if (!session?.professional || !session.professional_joined_at) return null
    const { data: written } = await supabase
      .from('messages')
      .select('created_at')
      .eq('conversation_id', conversationId)
      .eq('sender_id', session.professional.user_id)
      .gt('created_at', session.professional_joined_at)
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError()
    return written[0]?.created_at ?? session.professional_joined_at
  })

/** Ends the member's session if nothing was said in it for too long. The backend also looks by itself, each minute. */
export const checkActiveSessionsForInactivity = () =>
  attempt('Error checking session inactivity:', undefined, async () => {
    await supabase.rpc('check_my_live_help').throwOnError()
  })
