import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { openChannel } from '#/lib/liveChannel'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import type { MessageWarning } from '#/state/records'
import { useApp } from '#/state/store'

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
