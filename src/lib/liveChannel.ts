import type { RealtimePostgresChangesPayload } from '@supabase/supabase-js'
import { supabase } from './supabase'

type Change = RealtimePostgresChangesPayload<Record<string, unknown>>

export interface Listener {
  table: string
  event: 'INSERT' | 'UPDATE' | 'DELETE' | '*'
  filter?: string
  hear(change: Change): void
}

interface Connection {
  /** From now on changes are heard. Comes again after every interruption: time to read what was missed. */
  ready(): void
  lost?(): void
}

/** Listens to changes of tables. Returns a function that ends it and answers when the name is free again. */
export function openChannel(name: string, listeners: Listener[], { ready, lost }: Connection) {
  let isOpen = true
  const channel = supabase.channel(name)
  for (const { hear, ...changes } of listeners) {
    channel.on(
      'postgres_changes',
      { schema: 'public', ...changes } as { schema: string; event: '*' },
      change => {
        if (isOpen) hear(change as Change)
      },
    )
  }
  const tell = (isHeard: boolean) => {
    if (!isOpen) return
    if (isHeard) ready()
    else lost?.()
  }
  // The channel is joined a moment before the database's changes arrive on it.
  channel.on('system', {}, ({ status }: { status: string }) => tell(status === 'ok'))
  channel.subscribe(status => {
    if (status !== 'SUBSCRIBED') tell(false)
  })
  return async () => {
    isOpen = false
    await supabase.removeChannel(channel)
  }
}
