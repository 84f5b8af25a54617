import { queryOptions } from '@tanstack/react-query'
import { attempt } from '#/lib/attempt'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { withTimeout } from '#/lib/timing'

/** Who wrote in a member's conversation with the assistant to help there. */
export interface HelpingProfessional {
  name: string
  /** "Counselor" */
  role: string | undefined
}

/** Those who have helped in a conversation or do now, by their member id. Words keep their author after a session. */
export const professionalsOf = (conversationId: string) =>
  queryOptions({
    // Begins like the key of the conversation's sessions, with which it is read anew.
    queryKey: ['live help', conversationId, 'professionals'],
    queryFn: async () => {
      const { data } = await supabase
        .from('professional_sessions')
        .select(
          `role:professional_roles(name),
           professional:session_professionals!professional_sessions_professional_id_fkey(user_id, full_name)`,
        )
        .eq('conversation_id', conversationId)
        .eq('session_type', 'live_chat')
        .in('status', ['active', 'ended'])
        .order('created_at')
        .throwOnError()
      return Object.fromEntries(
        data.flatMap(({ professional, role }): [string, HelpingProfessional][] =>
          professional ? [[professional.user_id, { name: professional.full_name, role: role?.name }]] : [],
        ),
      )
    },
  })

const LONGEST_WAIT_MS = 2000

/** The same for whoever can't wait long. Without an answer, nobody is known by name. */
export const readProfessionalsOf = (conversationId: string): Promise<Record<string, HelpingProfessional>> =>
  attempt('Error reading who helped in the conversation:', {}, () =>
    withTimeout(queryClient.fetchQuery(professionalsOf(conversationId)), LONGEST_WAIT_MS, 'professionals'),
  )
