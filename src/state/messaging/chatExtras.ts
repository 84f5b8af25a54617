/*
 * Reads and writes, straight in Supabase, a member's background for a conversation, and reads and
 * acknowledges its warnings. Nothing of this goes into the store: `get` only tells who is signed
 * in at the moment of a call. Without a member no query runs, and the answer is the same fallback
 * that is handed to `attempt`.
 */
import { attempt } from '#/lib/attempt'
import type { Row } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'
import { MESSAGE_WARNING_COLUMNS, type MessageWarning, toMessageWarning } from '#/state/records'
import type { AppState } from '#/state/store'

/** What a chat shows around its messages: the member's own background, and the backend's warnings. */
export interface ChatExtras {
  getChatBackground(conversationId: string): Promise<Row<'chat_backgrounds'> | null>
  /** Opacity and overlay stay as stored when they are not given. */
  setChatBackground(
    conversationId: string,
    backgroundType: 'color' | 'image',
    backgroundValue: string,
    opacity?: number,
    overlayColor?: string,
  ): Promise<boolean>
  /** Newest first. */
  getMessageWarnings(conversationId: string): Promise<MessageWarning[]>
  /** One side's answer counts for both. */
  acknowledgeWarning(warningId: string): Promise<boolean>
}

export const chatExtras = (get: () => AppState): ChatExtras => ({
  getChatBackground: conversationId =>
    attempt('Get chat background error:', null, async () => {
      const me = get().currentUser
      if (!me) return null
      const { data, error } = await supabase
        .from('chat_backgrounds')
        .select()
        .match({ user_id: me.id, conversation_id: conversationId })
        .maybeSingle()
      // Supabase hands a failed query back as `error` and doesn't throw by itself; without this
      // line `attempt` would see a success.
      if (error) throw error
      // Null when there is no row: `maybeSingle` doesn't count that as an error.
      return data
    }),

  setChatBackground: (conversationId, backgroundType, backgroundValue, opacity, overlayColor) =>
    attempt('Set chat background error:', false, async () => {
      const me = get().currentUser
      if (!me) return false
      // A second choice for the same member and conversation overwrites the first, by
      // `onConflict`. The optional columns are tested against undefined, not for truth, so an
      // opacity of 0 is written.
      const { error } = await supabase.from('chat_backgrounds').upsert(
        {
          user_id: me.id,
          conversation_id: conversationId,
          background_type: backgroundType,
          background_value: backgroundValue,
          ...(opacity !== undefined && { opacity }),
          ...(overlayColor !== undefined && { overlay_color: overlayColor }),
        },
        { onConflict: 'user_id,conversation_id' },
      )
      if (error) throw error
      return true
    }),

  getMessageWarnings: conversationId =>
    attempt('Get message warnings error:', [], async () => {
      if (!get().currentUser) return []
      // At most the 100 newest come; the descending order makes it the oldest that drop out.
      const { data, error } = await supabase
        .from('message_warnings')
        .select(MESSAGE_WARNING_COLUMNS)
        .eq('conversation_id', conversationId)
        .order('created_at', { ascending: false })
        .limit(100)
      if (error) throw error
      return data.map(toMessageWarning)
    }),

  acknowledgeWarning: warningId =>
    attempt('Acknowledge warning error:', false, async () => {
      if (!get().currentUser) return false
      const { error } = await supabase
        .from('message_warnings')
        .update({ acknowledged: true })
        .eq('id', warningId)
      if (error) throw error
      return true
    }),
})
