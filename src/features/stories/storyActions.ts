/*
 * Talks to the backend about stories that exist: who saw them, who may see them, how members
 * reacted, and their archiving and deletion. Most calls run in `attempt`, with a line for the log
 * and a fallback such as false or 0; `throwOnError` turns a backend's refusal into the exception
 * that it needs. The list of viewers and the two calls that set or remove a reaction are not
 * wrapped, so their callers must handle errors.
 */
import { attempt } from '#/lib/attempt'
import { changedRow } from '#/lib/changedRow'
import { supabase } from '#/lib/supabase'
import type { PrivacyLevel, ReactionType, StatusOwner } from './story'
import { markSeenInStrips, refreshStrips } from './storyFeed'

/** Tells its owner that the member has looked. */
export const markStatusAsViewed = (statusId: string) =>
  attempt('Story view not stored:', false, async () => {
    // Comes before the request, so the strips needn't wait for the backend.
    markSeenInStrips(statusId)
    await supabase.rpc('view_status', { status: statusId }).throwOnError()
    return true
  })

/** For its owner; others count nobody. */
export const getStatusViewCount = (statusId: string) =>
  attempt('Story views not counted:', 0, async () => {
    // With `head` just the number is fetched, not the rows.
    const { count } = await supabase
      .from('status_views')
      .select('id', { count: 'exact', head: true })
      .eq('status_id', statusId)
      .throwOnError()
    return count ?? 0
  })

/**
 * Put together by `getStatusViewers` from views, reactions and messages. `id` is that of the view,
 * `viewer_id` that of the member.
 */
export interface StatusViewer {
  id: string
  viewer_id: string
  viewed_at: string
  reaction_type: string | null
  /** They have answered the story. */
  has_message: boolean
  user: StatusOwner
}

/**
 * Both the limit of a request and the test for a further page; the two must stay equal, or the
 * list ends too early or never pages on.
 */
export const VIEWERS_PAGE = 50

/** Who has seen a story, the latest first, for its owner. `before` asks for those who looked earlier. */
export async function getStatusViewers(statusId: string, before = 'infinity'): Promise<StatusViewer[]> {
  const { data: views } = await supabase
    .from('status_views')
    .select(
      'id, viewer_id, viewed_at, user:users!status_views_viewer_id_fkey(id, full_name, profile_picture)',
    )
    .eq('status_id', statusId)
    .lt('viewed_at', before)
    .order('viewed_at', { ascending: false })
    .limit(VIEWERS_PAGE)
    .overrideTypes<Pick<StatusViewer, 'id' | 'viewer_id' | 'viewed_at' | 'user'>[], { merge: false }>()
    .throwOnError()
  const ids = views.map(({ viewer_id }) => viewer_id)
  // Asked for this page's viewers alone, and side by side. Neither throws: if one fails, its
  // `data` is null and the viewers are still listed, without reactions or reply marks.
  const [reactions, replies] = await Promise.all([
    supabase
      .from('status_reactions')
      .select('user_id, reaction_type')
      .eq('status_id', statusId)
      .in('user_id', ids),
    supabase.from('messages').select('sender_id').eq('status_id', statusId).in('sender_id', ids),
  ])
  // Mapping over the views keeps the latest first. Somebody who answered three times is in
  // `replies` three times but stays one row here.
  return views.map(view => ({
    ...view,
    user: view.user ?? { id: view.viewer_id, full_name: 'Unknown User', profile_picture: null },
    reaction_type: reactions.data?.find(({ user_id }) => user_id === view.viewer_id)?.reaction_type ?? null,
    has_message: replies.data?.some(({ sender_id }) => sender_id === view.viewer_id) ?? false,
  }))
}

/**
 * Level and chosen members go in one call; without a list, an empty one is sent.
 */
export const updateStatusPrivacy = (statusId: string, level: PrivacyLevel, allowed: string[] = []) =>
  attempt('Story audience not changed:', false, async () => {
    await supabase.rpc('set_status_audience', { status: statusId, level, allowed }).throwOnError()
    return true
  })

export const archiveStatus = (statusId: string) =>
  attempt('Story not archived:', false, async () => {
    await supabase.rpc('archive_status', { status: statusId }).throwOnError()
    // Reached just when the call went through, and not awaited, so the result doesn't wait for the
    // strips.
    void refreshStrips()
    return true
  })

/** The backend removes its files behind it. */
export const deleteStatus = (statusId: string) =>
  attempt('Story not deleted:', false, async () => {
    // Deleting nothing is no error to the backend, so the removed ids are asked for and handed to
    // `changedRow`.
    await changedRow(supabase.from('statuses').delete().eq('id', statusId).select('id'))
    void refreshStrips()
    return true
  })

/**
 * A new kind of reaction has to be added to the fallback and the counts below, or they no longer
 * compile.
 */
export type StatusReactionCounts = Record<ReactionType, number>

/** How many members reacted to a story in each way, as far as the reader may see it. */
export async function getStatusReactionCounts(statusId: string): Promise<StatusReactionCounts> {
  const count = async (reaction: ReactionType) => {
    const { count: found } = await supabase
      .from('status_reactions')
      .select('id', { count: 'exact', head: true })
      .match({ status_id: statusId, reaction_type: reaction })
      .throwOnError()
    return found ?? 0
  }
  return attempt('Story reactions not counted:', { heart: 0, like: 0, laugh: 0 }, async () => {
    // One failed count rejects all three, so a partial result such as 5 hearts beside a missing
    // number of likes isn't returned.
    const [heart, like, laugh] = await Promise.all([count('heart'), count('like'), count('laugh')])
    return { heart, like, laugh }
  })
}

/** One reaction a member: another takes its place. Throws when it is refused. */
export async function reactToStatus(statusId: string, reaction: ReactionType) {
  await supabase.rpc('react_to_status', { status: statusId, reaction }).throwOnError()
}

/**
 * Filters by story and member, so others' reactions stay. Removing where there is none passes
 * quietly.
 */
export async function removeStatusReaction(statusId: string, memberId: string) {
  await supabase
    .from('status_reactions')
    .delete()
    .eq('status_id', statusId)
    .eq('user_id', memberId)
    .throwOnError()
}
