import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { openChannel } from '#/lib/liveChannel'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

/** Sessions in which a professional helps in a member's conversation with the assistant. */

const keyOf = (conversationId: string) => ['live help', conversationId]
const REQUESTS = ['session requests']

/** The newest of a conversation: what waits or runs, and the last one that ended. */
async function readSessions(conversationId: string) {
  const { data } = await supabase
    .from('professional_sessions')
    .select(
      `id, status, user_id, professional_id, professional_joined_at,
       professional:session_professionals!professional_sessions_professional_id_fkey(user_id, full_name),
       role:professional_roles(name), reviews:professional_reviews(id),
       escalations:escalation_events(id, result)`,
    )
    .eq('conversation_id', conversationId)
    .eq('session_type', 'live_chat')
    .in('status', ['pending_acceptance', 'active', 'ended'])
    .order('created_at', { ascending: false })
    .limit(2)
    .throwOnError()
  return data
}
export type LiveSession = Awaited<ReturnType<typeof readSessions>>[number]

export function useLiveHelp(conversationId: string) {
  const withAssistant = useApp(state => state.getConversation(conversationId)?.withAssistant)
  const { data = [] } = useQuery({
    queryKey: keyOf(conversationId),
    queryFn: () => readSessions(conversationId),
    enabled: withAssistant === true,
    staleTime: 0,
  })
  return {
    session: data.find(({ status }) => status !== 'ended'),
    /** The last session, when the member has not said yet how it was. */
    unrated: data.find(({ status, reviews }) => status === 'ended' && !reviews.length),
  }
}

export const reloadLiveHelp = (conversationId: string) =>
  queryClient.invalidateQueries({ queryKey: keyOf(conversationId) })

/** Follows the other side while the conversation is open. */
export function useLiveHelpChanges(conversationId: string) {
  useEffect(() => {
    const reload = () => void reloadLiveHelp(conversationId)
    const close = openChannel(
      `professional-session-${conversationId}:${Date.now()}`,
      [
        {
          table: 'professional_sessions',
          event: '*',
          filter: `conversation_id=eq.${conversationId}`,
          hear: reload,
        },
      ],
      { ready: reload },
    )
    return () => void close()
  }, [conversationId])
}

/* A professional's requests ----------------------------------------------------------------------------------- */

async function readRequests(profileId: string) {
  const { data } = await supabase
    .from('session_details')
    .select('id, conversation_id, ai_summary, created_at')
    .eq('professional_id', profileId)
    .eq('status', 'pending_acceptance')
    .order('created_at', { ascending: false })
    .throwOnError()
  return data
}
export type SessionRequest = Awaited<ReturnType<typeof readRequests>>[number]

/** Those that wait for the professional's answer, the newest first. */
export function useSessionRequests(profileId: string | undefined) {
  useEffect(() => {
    if (!profileId) return
    const reload = () => void reloadRequests()
    const close = openChannel(
      `professional-session-requests:${Date.now()}`,
      [
        {
          table: 'professional_sessions',
          event: '*',
          filter: `professional_id=eq.${profileId}`,
          hear: reload,
        },
      ],
      { ready: reload },
    )
    return () => void close()
  }, [profileId])

  return useQuery({
    queryKey: [...REQUESTS, profileId],
    queryFn: () => readRequests(profileId ?? ''),
    enabled: profileId !== undefined,
    staleTime: 0,
    // A request that went on to somebody else is not among the changes that are heard.
    refetchInterval: 30_000,
  })
}

export const reloadRequests = () => queryClient.invalidateQueries({ queryKey: REQUESTS })

/* Changes. Each throws what the backend says against it. ------------------------------------------------------ */

interface Request {
  /** Made once a request, so that sending it again makes no second one. */
  id: string
  conversationId: string
  professionalId: string
  roleId: string
  aiSummary: string
  /** Whom to call, in the member's language. They read it when nobody comes. */
  emergencyAdvice: string
  userConsentGiven: boolean
}

export const createProfessionalSession = (request: Request) =>
  supabase
    .rpc('request_live_help', {
      p_id: request.id,
      p_conversation_id: request.conversationId,
      p_professional_id: request.professionalId,
      p_role_id: request.roleId,
      p_summary: request.aiSummary,
      p_consent: request.userConsentGiven,
      p_emergency_advice: request.emergencyAdvice,
    })
    .throwOnError()

export const acceptProfessionalSession = (id: string) =>
  supabase.rpc('accept_live_help', { p_id: id }).throwOnError()
export const declineProfessionalSession = (id: string) =>
  supabase.rpc('decline_live_help', { p_id: id }).throwOnError()
/** `reschedule`: why the member would like another time. */
export const cancelProfessionalSession = (id: string, reschedule?: string) =>
  supabase.rpc('cancel_live_help', { p_id: id, p_reschedule: reschedule }).throwOnError()
export const endProfessionalSession = (id: string) =>
  supabase.rpc('end_live_help', { p_id: id }).throwOnError()
export const requestSessionAddress = (id: string, note: string) =>
  supabase.rpc('request_session_address', { p_id: id, p_note: note }).throwOnError()
/** The member's answer to whether another professional shall be asked. */
export const answerEscalation = (id: string, accept: boolean) =>
  supabase.rpc('answer_escalation', { p_id: id, p_accept: accept }).throwOnError()
