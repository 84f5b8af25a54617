import { useQuery } from '@tanstack/react-query'
import { useCallback, useEffect, useState } from 'react'
import { getOrCreateAIUser } from '#/lib/assistant/replies'
import { openChannel } from '#/lib/liveChannel'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import type { MessageWarning } from '#/state/records'
import { useApp } from '#/state/store'
import type { Rating } from './AssistantParts'

/** What a chat shows beside its messages, which the shared state keeps current. */

const backgroundKey = (conversationId: string) => ['chat background', conversationId]
const warningsKey = (conversationId: string) => ['message warnings', conversationId]

/** The member's own; the other side has another. */
export const useChatBackground = (conversationId: string) =>
  useQuery({
    queryKey: backgroundKey(conversationId),
    queryFn: () => useApp.getState().getChatBackground(conversationId),
  }).data

export const reloadChatBackground = (conversationId: string) =>
  queryClient.invalidateQueries({ queryKey: backgroundKey(conversationId) })

/** Undefined until it is known, and then for good. */
export const useAssistantId = () =>
  useQuery({ queryKey: ['assistant'], queryFn: getOrCreateAIUser, staleTime: Number.POSITIVE_INFINITY }).data
    ?.id

/** What the member thinks of replies of the assistant, by message. */
export function useRatings(conversationId: string) {
  const [ratings, setRatings] = useState<Record<string, Rating>>({})
  const rate = useCallback(
    async (messageId: string, rating: Rating) => {
      const { currentUser } = useApp.getState()
      if (!currentUser) return
      setRatings(known => ({ ...known, [messageId]: rating }))
      const { error } = await supabase.from('ai_message_feedback').upsert({
        user_id: currentUser.id,
        conversation_id: conversationId,
        message_id: messageId,
        rating,
      })
      if (error) console.error('Failed to submit AI feedback:', error.message)
    },
    [conversationId],
  )
  return { ratings, rate }
}

/** By the message they are about, the newest of each that nobody has dismissed. */
export function useWarnings(conversationId: string) {
  const { data } = useQuery({
    queryKey: warningsKey(conversationId),
    queryFn: () => useApp.getState().getMessageWarnings(conversationId),
  })
  const open = data?.filter(({ acknowledged }) => !acknowledged) ?? []
  return new Map(open.reverse().map(warning => [warning.messageId, warning]))
}

export async function dismissWarning({ id, conversationId }: MessageWarning) {
  if (!(await useApp.getState().acknowledgeWarning(id))) return
  queryClient.setQueryData<MessageWarning[]>(warningsKey(conversationId), warnings =>
    warnings?.map(one => (one.id === id ? { ...one, acknowledged: true } : one)),
  )
}

/** The words of warnings, by severity, as staff wrote them. */
export const useWarningTemplates = () =>
  useQuery({
    queryKey: ['warning templates'],
    queryFn: async () => {
      const { data, error } = await supabase
        .from('warning_templates')
        .select('severity, in_chat_warning_template')
        .eq('active', true)
      if (error) throw error
      return data
    },
  }).data

/** Follows both while the chat is open. */
export function useLiveChat(conversationId: string) {
  useEffect(() => {
    const reload = (queryKey: string[]) => () => void queryClient.invalidateQueries({ queryKey })
    const reloadBackground = reload(backgroundKey(conversationId))
    const reloadWarnings = reload(warningsKey(conversationId))
    const filter = `conversation_id=eq.${conversationId}`
    const close = openChannel(
      // The name of the channel before may not be free yet.
      `conversation:${conversationId}:${Date.now()}`,
      [
        { table: 'chat_backgrounds', event: '*', filter, hear: reloadBackground },
        { table: 'message_warnings', event: '*', filter, hear: reloadWarnings },
      ],
      {
        ready: () => {
          reloadBackground()
          reloadWarnings()
        },
      },
    )
    return () => void close()
  }, [conversationId])
}
