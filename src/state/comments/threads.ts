/*
 * Reads, writes and likes threaded comments for posts and reels alike, with a `Family` supplying
 * what differs between them. `load` replaces everything held, `refresh` renews the newest page of
 * one item, and `loadEarlier` puts a page in front. Adding, editing and removing go to the backend
 * first and touch the held threads afterwards, so a write that throws leaves them as they were.
 * The comment count is kept on the post or reel and has to be changed alongside the threads. After
 * a read, `isHere` must confirm that the same member is still signed in before anything is stored.
 */
import { changedRow } from '#/lib/changedRow'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'
import { tellMember } from '#/state/notifications/notifications'
import { changeLike, withLike } from '#/state/publishing/likes'
import { type Comment, toComment, type User } from '#/state/records'
import { isSignedInNow } from '#/state/slice'
import type { AppState } from '#/state/store'

/** Top-level comments by the post or reel they are on, oldest first, each with its newest replies. */
export type Threads = Record<string, Comment[]>

/** What the comments of posts and those of reels do differently. */
export interface Family {
  noun: 'post' | 'reel'
  feature: 'comments' | 'reel_comments'
  /** The column that names the post or reel, and the field that notifications carry it in. */
  column: 'post_id' | 'reel_id'
  field: 'postId' | 'reelId'
  likes: 'comment_likes' | 'reel_comment_likes'
  held(state: AppState): Threads
  hold(threads: Threads): Partial<AppState>
  /** The author of a held post or reel, and ids of all that are held. */
  authorOf(state: AppState, itemId: string): string | undefined
  heldItems(state: AppState): string[]
  /** Changes the number of comments on a held post or reel. */
  count(state: AppState, itemId: string, change: (count: number) => number): Partial<AppState>
}

type Get = () => AppState
type Set = (change: (state: AppState) => Partial<AppState>) => void

/** As many as the backend answers in one page, of threads and of replies. */
const PAGE = 10

/**
 * Threads are searched before replies, and nothing deeper than a reply is found.
 */
const find = (comments: Comment[], id: string) =>
  comments.find(comment => comment.id === id) ??
  comments.flatMap(comment => comment.replies).find(reply => reply.id === id)

/** The comments with one of them changed, or left out when the change gives null. Looks two levels deep. */
function withChanged(
  comments: Comment[],
  id: string,
  change: (comment: Comment) => Comment | null,
): Comment[] {
  // With `flatMap` a change that gives null becomes `[]` and so leaves no trace in the list.
  return comments.flatMap(comment => {
    if (comment.id === id) return change(comment) ?? []
    // Threads that aren't concerned keep their identity, so a comparison by reference sees just
    // the changed one.
    if (!comment.replies.some(reply => reply.id === id)) return comment
    const replies = withChanged(comment.replies, id, change)
    // `replyCount` also covers replies that aren't held, so it is lowered by the difference and
    // not set to the length. With 25 replies, 10 of them held, removing one gives 10 - 9 = 1 and a
    // count of 24. A mere change gives 0.
    const gone = comment.replies.length - replies.length
    return { ...comment, replies, replyCount: comment.replyCount - gone }
  })
}

const withReply = (comment: Comment, reply: Comment): Comment => ({
  ...comment,
  replies: [...comment.replies, reply],
  replyCount: comment.replyCount + 1,
})

export function threadActions(family: Family, set: Set, get: Get) {
  // Both tables have the same columns but one, so that the client's types of one serve for both.
  const table = () => supabase.from(family.feature as 'comments')
  const view = () => supabase.from(`feed_${family.feature}` as 'feed_comments')

  // Without `before` the newest page is read. A failed read gives null instead of throwing, and
  // callers then leave what is held alone.
  const readThreads = async (items: string[], before?: string) => {
    const { data } = await (family.noun === 'post'
      ? supabase.rpc('post_threads', { of_posts: items, before })
      : supabase.rpc('reel_threads', { of_reels: items, before }))
    return data && (data as unknown as Parameters<typeof toComment>[0][]).map(toComment)
  }

  const isHere = isSignedInNow(get)

  // Takes the threads from the state at the moment of the change, so that whatever came in during
  // an awaited request isn't overwritten by an older copy.
  const changeItem = (itemId: string, change: (comments: Comment[]) => Comment[]) =>
    set(state => {
      const threads = family.held(state)
      return family.hold({ ...threads, [itemId]: change(threads[itemId] ?? []) })
    })

  // Looks through the held threads of all items, since callers know just the comment's id. A
  // comment that isn't held is refused like one of somebody else, before any request is made.
  const requireOwn = (commentId: string) => {
    for (const [itemId, comments] of Object.entries(family.held(get()))) {
      const comment = find(comments, commentId)
      if (comment && comment.userId === get().currentUser?.id) return { itemId, comment }
      if (comment) break
    }
    throw new Error('Unauthorized')
  }

  // A reply is told to the author of its thread, a top-level comment to the author of the post or
  // reel. Nobody is told of their own writing.
  const notify = async (me: User, comment: Comment, itemId: string, parent?: Comment) => {
    const recipient = comment.parentCommentId ? parent?.userId : family.authorOf(get(), itemId)
    if (!recipient || recipient === me.id) return
    await tellMember(get(), recipient, 'post_comment', { commentId: comment.id })
  }

  return {
    /** The newest threads of everything that is held. */
    load: async () => {
      const me = get().currentUser
      if (!me) return
      const comments = await readThreads(family.heldItems(get()))
      if (!comments || !isHere(me.id)) return
      // Starts empty, so earlier pages read before and items no longer held drop out.
      const threads: Threads = {}
      for (const comment of comments) {
        const itemId = comment[family.field] ?? ''
        threads[itemId] = [...(threads[itemId] ?? []), comment]
      }
      set(() => family.hold(threads))
    },

    /** What others wrote since an item's comments were read. True when there may be earlier ones than are held. */
    refresh: async (itemId: string) => {
      const me = get().currentUser
      if (!me) return false
      // Taken before the reads. An id that is held later but missing here must have come in while
      // they ran.
      const known = new Set(family.held(get())[itemId]?.map(({ id }) => id))
      // The number is asked for separately, because a page of threads doesn't tell it. It includes
      // replies, which carry the same item column; `head` leaves out the rows themselves.
      const [newest, { count }] = await Promise.all([
        readThreads([itemId]),
        table()
          .select('id', { count: 'exact', head: true })
          .eq(family.column as 'post_id', itemId),
      ])
      if (!newest || !isHere(me.id)) return false

      // A page that isn't full is the whole discussion, so a formerly known thread missing from it
      // has been removed and isn't kept.
      const isWhole = newest.length < PAGE
      // More than a page is new: what is held would stand behind a gap.
      const isGap = !newest.some(({ id }) => known.has(id))
      // With threads 1 to 12 held and 4 to 13 read, 1 to 3 stay in front and the rest comes from
      // the answer. If 20 to 29 are read, none is known, and 1 to 12 are dropped, to be read again
      // by `loadEarlier`.
      const isEarlier = (comment: Comment) =>
        !isWhole && !isGap && comment.createdAt < (newest[0]?.createdAt ?? '')
      const isNew = ({ id }: Comment) => !known.has(id) && !newest.some(comment => comment.id === id)
      changeItem(itemId, comments => [
        ...comments.filter(isEarlier),
        ...newest,
        // Written here meanwhile.
        ...comments.filter(isNew),
      ])
      // Null when counting failed; the held number then stays.
      if (count !== null) set(state => family.count(state, itemId, () => count))
      return !isWhole
    },

    /** The page before the oldest held thread, or before the oldest held reply. True when there may be more. */
    loadEarlier: async (itemId: string, parentId?: string) => {
      const me = get().currentUser
      if (!me) return false
      const threads = family.held(get())[itemId] ?? []
      const shown = parentId ? (find(threads, parentId)?.replies ?? []) : threads
      // With nothing held there is no date to start from, and both reads give the newest page.
      const earlier = parentId
        ? await readReplies(parentId, shown[0]?.createdAt)
        : await readThreads([itemId], shown[0]?.createdAt)
      if (!earlier || !isHere(me.id)) return false

      // Two overlapping calls may read the same page; comparing ids keeps the second from adding
      // it twice. `held` is the list at the moment of the change, which may have grown since
      // `shown` was taken.
      const before = (held: Comment[]) => [
        ...earlier.filter(comment => !held.some(({ id }) => id === comment.id)),
        ...held,
      ]
      changeItem(itemId, comments =>
        parentId
          ? withChanged(comments, parentId, parent => ({ ...parent, replies: before(parent.replies) }))
          : before(comments),
      )
      // If exactly 10 were left this still says true, and the next call finds nothing and says
      // false.
      return earlier.length === PAGE
    },

    add: async (
      itemId: string,
      content: string,
      parentId?: string | null,
      stickerId?: string | null,
      messageType: 'text' | 'sticker' = 'text',
    ) => {
      const me = get().currentUser
      if (!me || (await get().isRestrictedFrom(family.feature))) return null
      const isSticker = messageType === 'sticker'
      const row = {
        [family.column]: itemId,
        user_id: me.id,
        content: isSticker ? '' : content,
        message_type: messageType,
        parent_comment_id: parentId || null,
        sticker_id: isSticker ? stickerId || null : null,
      }
      const data = await storeOnce(family.feature, row as never)

      // The stored row lacks what `toComment` takes from the feed view, so the author, sticker
      // image and zero counts are filled in here.
      const comment = toComment({
        ...data,
        author_name: me.fullName,
        author_picture: me.profilePicture ?? null,
        sticker_image_url: data.sticker_id && (await readStickerImage(data.sticker_id)),
        like_count: 0,
        liked: false,
        reply_count: 0,
      })
      if (!isHere(me.id)) return comment

      const parent = family.held(get())[itemId]?.find(({ id }) => id === comment.parentCommentId)
      if (parent)
        changeItem(itemId, comments => withChanged(comments, parent.id, it => withReply(it, comment)))
      else if (!comment.parentCommentId) changeItem(itemId, comments => [...comments, comment])
      // Replies count too, even one whose thread isn't held and which therefore isn't shown.
      set(state => family.count(state, itemId, count => count + 1))

      // Not awaited: a notification that fails is logged, and the comment still counts as added.
      notify(me, comment, itemId, parent).catch(error =>
        console.error(`Failed to send ${failedNotice(family, comment)} notification:`, error),
      )
      return comment
    },

    edit: async (commentId: string, content: string) => {
      if (!get().currentUser || (await get().isRestrictedFrom(family.feature))) return null
      const { itemId, comment } = requireOwn(commentId)
      if (comment.messageType === 'sticker') throw new Error('Sticker comments cannot be edited')
      const row = await changedRow(table().update({ content }).eq('id', commentId).select())
      changeItem(itemId, comments => withChanged(comments, commentId, comment => ({ ...comment, content })))
      return row
    },

    remove: async (commentId: string) => {
      if (!get().currentUser) return false
      // The comment is fetched before the removal because its `replyCount` is needed afterwards. A
      // count of 10 and a thread with 3 replies give 10 - 1 - 3 = 6.
      const { itemId, comment } = requireOwn(commentId)
      await changedRow(table().delete().eq('id', commentId).select('id'))
      changeItem(itemId, comments => withChanged(comments, commentId, () => null))
      // The replies to it went with it.
      set(state => family.count(state, itemId, count => count - 1 - comment.replyCount))
      return true
    },

    toggleLike: async (commentId: string, itemId: string) => {
      const me = get().currentUser
      const comment = find(family.held(get())[itemId] ?? [], commentId)
      if (!me || !comment) return false
      // The wanted state is the opposite of the held one, so a comment that isn't held can't be
      // toggled.
      const like = { comment_id: commentId, user_id: me.id }
      await changeLike(
        family.likes,
        like,
        !comment.liked,
        liked =>
          changeItem(itemId, comments =>
            withChanged(comments, commentId, comment => withLike(comment, liked)),
          ),
        get().isRestrictedFrom,
      )
      return true
    },
  }

  // `infinity` is later than any date in Postgres, so the first page needs no query of its own.
  // Sorting newest first makes the limit keep the replies closest to `before`; reversing restores
  // the held order, oldest first.
  async function readReplies(parentId: string, before = 'infinity') {
    const { data } = await view()
      .select()
      .eq('parent_comment_id', parentId)
      .lt('created_at', before)
      .order('created_at', { ascending: false })
      .limit(PAGE)
    return data?.map(row => toComment(row)).reverse()
  }
}

async function readStickerImage(stickerId: string) {
  const { data } = await supabase.from('stickers').select('image_url').eq('id', stickerId).maybeSingle()
  return data?.image_url ?? null
}

/**
 * Gives "comment" or "reply" for posts, "reel comment" or "reel reply" for reels; the `false` for
 * posts is filtered out.
 */
const failedNotice = (family: Family, comment: Comment) =>
  [family.noun === 'reel' && 'reel', comment.parentCommentId ? 'reply' : 'comment'].filter(Boolean).join(' ')
