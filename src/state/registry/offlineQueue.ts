/*
 * Keeps a list of unsent changes in AsyncStorage and replays it against the backend. A change
 * enters through queueRelationshipChange, which stamps it; syncOfflineQueue later walks the list,
 * and the outcome from processQueuedChange decides whether the entry leaves it. Only updates are
 * compared with the stored row, and the resolver is asked when that row is newer. Conflicts have a
 * second list, which saveConflict fills and resolveConflict clears. List writes go through
 * oneAtATime under their storage key, a whole sync under a key of its own, so it can remove
 * entries without waiting for itself.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { attempt } from '#/lib/attempt'
import { changedRow } from '#/lib/changedRow'
import type { Database, Row } from '#/lib/database.types'
import { alert } from '#/lib/dialogs'
import { isRefusal } from '#/lib/failure'
import { oneAtATime } from '#/lib/oneAtATime'
import { supabase } from '#/lib/supabase'
import { acceptRequest, type Registration, register, rejectRequest, requestEnd } from './registry'

/** Relationship changes that didn't reach the backend. They wait on the device and are made when it can be reached. */

type Details = Database['public']['Tables']['relationships']['Update']

/**
 * The type decides which registry call replays the change and what relationshipId means. A create
 * has none yet, since its new id is inside data.
 */
type Change =
  | { type: 'create'; relationshipId?: undefined; data: Registration }
  | { type: 'update'; relationshipId: string; data: Details }
  | { type: 'end' | 'delete'; relationshipId: string; data: { id: string; description?: string } }
  /** Here the id is the request's. */
  | { type: 'accept' | 'reject'; relationshipId: string; data?: { status: string } }

export type QueuedRelationshipChange = Change & {
  id: string
  memberId: string
  deviceId: string
  /** Milliseconds, when it was queued. */
  timestamp: number
}

export interface SyncConflict {
  relationshipId: string
  localChange: QueuedRelationshipChange
  serverChange: Row<'relationships'>
  timestamp: number
  resolved: boolean
}

type Choice = 'local' | 'server' | 'merge'
type ConflictResolver = (conflict: SyncConflict) => Choice | Promise<Choice>

// Lists on the device

const QUEUE = '@relationship_offline_queue'
const CONFLICTS = '@relationship_sync_conflicts'
const DEVICE_ID = '@device_id'

/**
 * A key that was never written reads as an empty list. Broken JSON rejects, and the callers decide
 * what that means.
 */
async function readList<Item>(key: string): Promise<Item[]> {
  return JSON.parse((await AsyncStorage.getItem(key)) ?? '[]')
}

/** One change of a list after the other, or two at the same moment would lose one. */
const changeList = <Item>(key: string, change: (items: Item[]) => Item[]) =>
  oneAtATime(key, async () => {
    // A list that can't be read counts as empty here, so that a new change can still be stored.
    const items = await readList<Item>(key).catch(() => [])
    await AsyncStorage.setItem(key, JSON.stringify(change(items)))
  })

const uniqueNow = () => {
  // Math.random stays below 1, so the digit is 0 to 35 and gives exactly one character: 0.5
  // becomes 18, which is "i" in base 36.
  const letters = Array.from({ length: 9 }, () => Math.floor(Math.random() * 36).toString(36))
  return `${Date.now()}-${letters.join('')}`
}

async function getDeviceId() {
  try {
    const known = await AsyncStorage.getItem(DEVICE_ID)
    if (known) return known
    const made = `device-${uniqueNow()}`
    await AsyncStorage.setItem(DEVICE_ID, made)
    return made
  } catch {
    // When storage fails, the change still gets a device id, but this one isn't kept and the next
    // call makes another.
    return `device-${Date.now()}`
  }
}

// The queue

export const getOfflineQueue = () =>
  attempt('Failed to get offline queue:', [], () => readList<QueuedRelationshipChange>(QUEUE))

export const queueRelationshipChange = (change: Change & { memberId: string }) =>
  attempt('Failed to queue relationship change:', undefined, async () => {
    // The time is taken before anything is awaited. It matters later: update compares it with the
    // row's updated_at.
    const entry = { ...change, id: uniqueNow(), timestamp: Date.now(), deviceId: await getDeviceId() }
    await changeList<QueuedRelationshipChange>(QUEUE, queue => [...queue, entry])
  })

export const removeFromQueue = (id: string) =>
  attempt('Failed to remove from queue:', undefined, () =>
    changeList<QueuedRelationshipChange>(QUEUE, queue => queue.filter(entry => entry.id !== id)),
  )

/**
 * Runs under the same key as changeList, so the removal can't fall between another change's read
 * and write and be undone by it.
 */
export const clearOfflineQueue = () =>
  attempt('Failed to clear offline queue:', undefined, () =>
    oneAtATime(QUEUE, () => AsyncStorage.removeItem(QUEUE)),
  )

/** Connectivity is not probed: a write that fails says enough. */
export const isOnline = async () => true

/** Makes the changes that the signed-in member queued, oldest first. Those of others wait for their member. */
export const syncOfflineQueue = (resolver?: ConflictResolver) =>
  oneAtATime('sync offline queue', async () => {
    const counts = { synced: 0, conflicts: 0, errors: 0 }
    // Walks a copy read once. What is queued during the pass waits for the next one.
    for (const change of await getOfflineQueue()) {
      // The session is asked for again before each change, because the member may sign out or
      // switch while earlier ones are being sent. Without a session nothing matches and every
      // entry stays.
      const { data } = await supabase.auth.getSession()
      if (data.session?.user.id !== change.memberId) continue
      const outcome = await processQueuedChange(change, resolver)
      if (outcome === 'conflict') counts.conflicts += 1
      else if (outcome === 'synced') counts.synced += 1
      else counts.errors += 1
      // Conflicts and errors stay queued for the next pass. A refused change is counted among the
      // errors but leaves the queue, or the member would be told of it again at every sync.
      if (outcome === 'synced' || outcome === 'refused') await removeFromQueue(change.id)
    }
    return counts
  })

type Outcome = 'synced' | 'conflict' | 'error' | 'refused'

/** "error" is tried again later. "refused" is final, and the member has been told. */
export async function processQueuedChange(
  change: QueuedRelationshipChange,
  resolver?: ConflictResolver,
): Promise<Outcome> {
  try {
    // The await is needed: without it a rejected replay would pass by the catch below and end the
    // whole sync.
    return await replay(change, resolver)
  } catch (error) {
    if (!isRefusal(error)) {
      console.error('Error processing queued change:', error)
      return 'error'
    }
    alert('Change Not Accepted', `What you did while offline could not be done: ${(error as Error).message}`)
    return 'refused'
  }
}

async function replay(change: QueuedRelationshipChange, resolver?: ConflictResolver): Promise<Outcome> {
  switch (change.type) {
    case 'create':
      await register(change.data)
      return 'synced'
    case 'end':
    case 'delete':
      await requestEnd({ ...change.data, relationship_id: change.relationshipId })
      return 'synced'
    case 'accept':
      await acceptRequest(change.relationshipId)
      return 'synced'
    case 'reject':
      await rejectRequest(change.relationshipId)
      return 'synced'
    case 'update':
      return update(change.relationshipId, change.data, change, resolver)
    default:
      // Entries come from stored JSON, which the types can't vouch for. An unknown type is kept
      // rather than dropped.
      return 'error'
  }
}

// Details of a row may have been changed on another device meanwhile

async function update(
  relationshipId: string,
  details: Details,
  localChange: QueuedRelationshipChange,
  resolver?: ConflictResolver,
): Promise<Outcome> {
  const { data: row, error } = await supabase
    .from('relationships')
    .select()
    .eq('id', relationshipId)
    .maybeSingle()
  if (error) throw error
  // Both sides are milliseconds. A change queued at 5000 conflicts with a row updated at 8000, but
  // not with one updated at 5000 or earlier.
  if (row && Date.parse(row.updated_at) > localChange.timestamp) {
    const conflict = {
      relationshipId,
      localChange,
      serverChange: row,
      timestamp: Date.now(),
      resolved: false,
    }
    const choice = await resolver?.(conflict)
    // Without a resolver, or without an answer from it, nothing is written and the change stays
    // queued.
    if (!choice) return 'conflict'
    // The newer row stands, so there is nothing to write. "synced" lets the queue drop the change.
    if (choice === 'server') return 'synced'
  }
  await saveDetails(relationshipId, details)
  return 'synced'
}

const saveDetails = (relationshipId: string, details: Details) =>
  changedRow(supabase.from('relationships').update(details).eq('id', relationshipId).select('id'))

export const getConflicts = () =>
  attempt('Failed to get conflicts:', [], async () =>
    (await readList<SyncConflict>(CONFLICTS)).filter(conflict => !conflict.resolved),
  )

export const saveConflict = (conflict: SyncConflict) =>
  attempt('Failed to save conflict:', undefined, () =>
    changeList<SyncConflict>(CONFLICTS, conflicts => [...conflicts, conflict]),
  )

/** The key is the relationship's id or the queued change's. */
export const resolveConflict = (key: string, choice: Choice, merged?: Details) =>
  attempt('Failed to resolve conflict:', undefined, async () => {
    const conflict = (await getConflicts()).find(
      ({ relationshipId, localChange }) => relationshipId === key || localChange.id === key,
    )
    if (!conflict) return
    // Choosing the server's side gives undefined, and so does a merge without merged details. Then
    // nothing is written and only the conflict is cleared.
    const details = choice === 'merge' ? merged : choice === 'local' ? conflict.localChange.data : undefined
    // Saved before the conflict is removed: if saving throws, the conflict is still there to be
    // resolved again.
    if (details) await saveDetails(conflict.relationshipId, details as Details)
    await changeList<SyncConflict>(CONFLICTS, conflicts =>
      conflicts.filter(other => !other.resolved && other.localChange.id !== conflict.localChange.id),
    )
  })
