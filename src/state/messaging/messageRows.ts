import type { Database } from '#/lib/database.types'
import { alert } from '#/lib/dialogs'
import { isRefusal } from '#/lib/failure'
import { isDuplicate } from '#/lib/isDuplicate'
import { supabase } from '#/lib/supabase'
import { MESSAGE_COLUMNS, type Message, toMessage } from '#/state/records'

/** How many messages come at once when a member looks further back. */
export const EARLIER_PAGE = 40

interface Range {
  from?: string
  before?: string
}

/** The newest messages of a time that the member still has, oldest first. */
export async function readMessages(
  memberId: string,
  conversationId: string,
  { from = '-infinity', before = 'infinity' }: Range,
  limit = 1000,
): Promise<Message[]> {
  const { data, error } = await supabase
    .from('messages')
    .select(MESSAGE_COLUMNS)
    .eq('conversation_id', conversationId)
    .or(`sender_id.neq.${memberId},deleted_for_sender.is.false`)
    .or(`receiver_id.neq.${memberId},deleted_for_receiver.is.false`)
    .gte('created_at', from)
    .lt('created_at', before)
    .order('created_at', { ascending: false })
    .limit(limit)
  if (error) throw error
  return data.map(toMessage).reverse()
}

/** Messages that the backend won't take, however often they are sent. */
export const refusedMessages = new Set<string>()

/** Stores a message. One that had arrived before, and only its answer got lost, counts as stored. */
export async function storeMessage(
  row: Database['public']['Tables']['messages']['Insert'] & { id: string },
): Promise<Message> {
  const sent = await supabase.from('messages').insert(row).select(MESSAGE_COLUMNS).single()
  const { data, error } = isDuplicate(sent.error)
    ? await supabase.from('messages').select(MESSAGE_COLUMNS).eq('id', row.id).single()
    : sent
  if (error && isRefusal(error)) refusedMessages.add(row.id)
  if (error?.code === '42501') alert('Message Not Sent', "You can't send messages to this member.")
  // Very many at once, or to somebody who never answers.
  if (error?.code === '22023') alert('Message Not Sent', error.message)
  if (error) throw error
  return toMessage(data)
}
