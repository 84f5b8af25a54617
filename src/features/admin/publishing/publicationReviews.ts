/*
 * Reads posts and reels for moderation and writes what staff decide about them. Rows of both
 * tables are brought into one ReviewItem shape, so the screens needn't know which table an item
 * came from. Each write goes through decideAsSeen, which repeats the status and edit time of that
 * item as conditions and so touches the row only if both are still the same. An item must
 * therefore be passed back as it was read.
 */
import { carryOut } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { changedRow, NothingChanged } from '#/lib/changedRow'
import { confirm } from '#/lib/dialogs'
import { isVideo } from '#/lib/isVideo'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'

export type Kind = 'post' | 'reel'

/**
 * Both the type and the filters of the queue come from this list. A status added here also needs a
 * tone and a list of decisions in ReviewCard, which looks up both by status.
 */
export const moderationStatuses = ['pending', 'approved', 'rejected', 'resubmit'] as const
export type ModerationStatus = (typeof moderationStatuses)[number]

const COLUMNS = 'id, user_id, moderation_status, moderation_reason, created_at, updated_at'

/** A post or reel as staff judge it. */
export interface ReviewItem {
  id: string
  userName: string
  userAvatar: string | undefined
  /** A post's text or a reel's caption. */
  text: string
  photos: string[]
  videos: string[]
  moderationStatus: ModerationStatus
  moderationReason: string | null
  created_at: string
  /** The last edit: a decision is about this version. */
  updated_at: string | null
}

interface Row {
  id: string
  moderation_status: string
  moderation_reason: string | null
  created_at: string
  /**
   * Can be null, and decideAsSeen then compares with `is` instead of `eq`, because in SQL nothing
   * equals null.
   */
  updated_at: string | null
  author: { full_name: string; profile_picture: string | null } | null
}

/**
 * An author who is missing or has an empty name becomes 'Unknown'. Media keep their order within
 * photos and within videos, but not between the two: a photo, a video and a photo become two
 * photos and one video. The status is cast, not checked.
 */
const toItem = (row: Row, text: string | null, media: string[]): ReviewItem => ({
  id: row.id,
  userName: row.author?.full_name || 'Unknown',
  userAvatar: row.author?.profile_picture ?? undefined,
  text: text ?? '',
  photos: media.filter(url => !isVideo(url)),
  videos: media.filter(isVideo),
  moderationStatus: row.moderation_status as ModerationStatus,
  moderationReason: row.moderation_reason,
  created_at: row.created_at,
  updated_at: row.updated_at,
})

async function readPosts(status: ModerationStatus | null, last: ReviewItem | null) {
  const posts = supabase
    .from('posts')
    .select(`${COLUMNS}, content, media_urls, author:users!posts_user_id_fkey(full_name, profile_picture)`)
  // The last item is a ReviewItem and not a row, so created_at has to keep its column name there
  // for paging to find it.
  const rows = await readBehind(
    last,
    'created_at',
    status ? posts.eq('moderation_status', status) : posts,
    PAGE,
  )
  return rows.map(row => toItem(row, row.content, row.media_urls ?? []))
}

async function readReels(status: ModerationStatus | null, last: ReviewItem | null) {
  const reels = supabase
    .from('reels')
    .select(`${COLUMNS}, caption, video_url, author:users!reels_user_id_fkey(full_name, profile_picture)`)
  const rows = await readBehind(
    last,
    'created_at',
    status ? reels.eq('moderation_status', status) : reels,
    PAGE,
  )
  // A reel has a single file that is a video by definition. It is put in directly, so it shows as
  // one even if isVideo wouldn't recognise its address.
  return rows.map(row => ({ ...toItem(row, row.caption, []), videos: [row.video_url] }))
}

/** Newest first; all of them without a status. */
export const useReviewItems = (kind: Kind, status: ModerationStatus | null) =>
  useStaffPages<ReviewItem>([`${kind}s`, status], last =>
    kind === 'post' ? readPosts(status, last) : readReels(status, last),
  )

const Named = { post: 'Post', reel: 'Reel' }

/**
 * The keys are also the statuses that handleModerate accepts, which is why 'pending' can't be
 * passed to it.
 */
const outcomes = { approved: 'approved', rejected: 'rejected', resubmit: 'marked for resubmission' }

// Both tables have the same columns here.
const table = (kind: Kind) => supabase.from(`${kind}s` as 'posts')

/**
 * Carries out a decision about an item as staff saw it. What its author edited or a colleague decided about meanwhile is
 * left alone.
 */
const decideAsSeen = (
  kind: Kind,
  write: () =>
    | ReturnType<ReturnType<typeof table>['update']>
    | ReturnType<ReturnType<typeof table>['delete']>,
  { id, moderationStatus, updated_at }: ReviewItem,
  { done, failed }: { done: string; failed: string },
) =>
  carryOut(
    () =>
      changedRow(
        write()
          .match({ id, moderation_status: moderationStatus })
          .filter('updated_at', updated_at ? 'eq' : 'is', updated_at)
          .select('id'),
      ),
    {
      done,
      // A write whose conditions match no row isn't an error to Supabase; it just returns an empty
      // list. NothingChanged sets that case apart, so that staff are told to look again instead of
      // that the request failed.
      failed: error =>
        error instanceof NothingChanged
          ? `This ${kind} has changed since you opened it. Please look at it again.`
          : failed,
    },
  )

/** Without a reason the one that is stored stays. */
export const handleModerate = (kind: Kind, item: ReviewItem, status: keyof typeof outcomes, reason = '') =>
  decideAsSeen(
    kind,
    () => table(kind).update({ moderation_status: status, ...(reason && { moderation_reason: reason }) }),
    item,
    { done: `${Named[kind]} ${outcomes[status]}`, failed: `Failed to moderate ${kind}` },
  )

/**
 * Unlike handleModerate this always replaces the stored reason: an empty one becomes 'Rejected by
 * admin', so a reason from an earlier round can't pass for the present one.
 */
export const rejectApproved = (kind: Kind, item: ReviewItem, reason: string) =>
  decideAsSeen(
    kind,
    () =>
      table(kind).update({ moderation_status: 'rejected', moderation_reason: reason || 'Rejected by admin' }),
    item,
    { done: `${Named[kind]} rejected successfully`, failed: `Failed to reject ${kind}` },
  )

const questions = {
  post: 'Are you sure you want to delete this approved post? This action cannot be undone.',
  reel: 'Are you sure you want to delete this reel?',
}

/**
 * Asks first, and a declined question gives false before anything is sent. The delete carries the
 * same conditions as an update, so a post edited while the question was open is kept.
 */
export async function deleteApproved(kind: Kind, item: ReviewItem) {
  const title = `Delete ${Named[kind]}`
  if (!(await confirm({ title, message: questions[kind], yes: 'Delete', destructive: true }))) return false
  return decideAsSeen(kind, () => table(kind).delete(), item, {
    done: `${Named[kind]} deleted successfully`,
    failed: `Failed to delete ${kind}`,
  })
}
