import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'
import type { Entry } from './entries'

export interface Actor {
  id: string
  name: string
}

/** Authors of what is held: their names needn't be asked for. */
type Author = { userId: string; userName: string }

/** The names under which notices keep who acted, by rank. */
const ACTOR_KEYS = [
  'userId',
  'followerId',
  'senderId',
  'fromUserId',
  'from_user_id',
  'liker_id',
  'matched_user_id',
] as const

const actorId = ({ data }: Entry) => {
  const id = ACTOR_KEYS.map(key => data[key]).find(Boolean)
  return typeof id === 'string' ? id : undefined
}

/** Letters of the English alphabet only: a name with others is found by its member's id. */
const FULL_NAME = /[A-Z][a-z]+ [A-Z][a-z]+/

/** Who did what a notification tells. Nobody when the message alone leaves a doubt. */
export function actorOf(entry: Entry, names: Map<string, string>, authors: Author[]): Actor | undefined {
  const id = actorId(entry)
  const known = id && (names.get(id) || authors.find(({ userId }) => userId === id)?.userName)
  if (id && known) return { id, name: known }

  const name = FULL_NAME.exec(entry.message)?.[0]
  const namesakes = new Set(authors.filter(({ userName }) => userName === name).map(({ userId }) => userId))
  const [only] = namesakes
  return name && only && namesakes.size === 1 ? { id: only, name } : undefined
}

async function readNames(ids: string[]) {
  const { data } = await supabase.from('users').select('id, full_name').in('id', ids).throwOnError()
  return data
}

const MOST_AT_ONCE = 100

/** Finds the actor of any of the entries; names that aren't held are read all at once. */
export function useActors(entries: Entry[]) {
  const posts = useApp(state => state.posts)
  const reels = useApp(state => state.reels)
  const authors: Author[] = [...posts, ...reels]
  const held = new Set(authors.map(({ userId }) => userId))
  const missing = [...new Set(entries.map(actorId))].filter(
    id => id !== undefined && !held.has(id),
  ) as string[]
  const asked = missing.slice(0, MOST_AT_ONCE).sort()

  const { data } = useQuery({
    queryKey: ['notification actors', asked],
    queryFn: () => readNames(asked),
    enabled: asked.length > 0,
    staleTime: Number.POSITIVE_INFINITY,
    placeholderData: before => before,
  })
  const names = new Map(data?.map(({ id, full_name }) => [id, full_name ?? '']))
  return (entry: Entry) => actorOf(entry, names, authors)
}

/** The message around the first place that names the actor, whatever its letter case; null when none does. */
export function splitAtName(message: string, name: string) {
  const literal = name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
  const found = new RegExp(literal, 'i').exec(message)
  if (!found) return null
  const end = found.index + found[0].length
  return { before: message.slice(0, found.index), name: found[0], after: message.slice(end) }
}
