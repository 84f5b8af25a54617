/*
 * Holds the posts of the feed and keeps them in step with the backend. `loadPosts` replaces the
 * list, while `receivePostChange` reads a single post again and puts it in its place or drops it.
 * Creating, editing and deleting write to the backend first and change the list afterwards, so it
 * never runs ahead of a write that throws. After reads and after creating a post, `isHere` checks
 * that the same member is still signed in, because the list includes posts that only their author
 * may see.
 */
import { attempt } from '#/lib/attempt'
import { changedRow } from '#/lib/changedRow'
import type { Row } from '#/lib/database.types'
import { oneAtATime } from '#/lib/oneAtATime'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'
import { tellMember } from '#/state/notifications/notifications'
import { changeLike, isLiked, withLike } from '#/state/publishing/likes'
import { share } from '#/state/publishing/sharing'
import { type Post, toPost } from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'

/**
 * Limits the first load alone; posts that are created or arrive live can take the list beyond it.
 */
const HELD_POSTS = 50

/** What an edit makes of a post or reel, whatever staff said before. */
export const IN_REVIEW = { moderationStatus: 'pending', moderationReason: undefined }

/** What `feed_changes` tells of a post or reel: whether members may read it now. */
export type FeedChange = Pick<Row<'feed_changes'>, 'item_id' | 'visible'>

const held = {
  /** Approved posts and the member's own, newest first. */
  posts: [] as Post[],
}

interface Actions {
  loadPosts(): Promise<void>
  /** For live changes of `feed_changes` with the kind "post". */
  receivePostChange(change: FeedChange): Promise<void>
  createPost(content: string, mediaUrls: string[], mediaType: string): Promise<Post | null>
  editPost(
    postId: string,
    content: string,
    mediaUrls: string[],
    mediaType: string,
  ): Promise<Row<'posts'> | null>
  deletePost(postId: string): Promise<boolean>
  toggleLike(postId: string): Promise<void>
  sharePost(postId: string): Promise<void>
}

export type PostsSlice = typeof held & Actions

export const postsSlice: Slice<PostsSlice> = (set, get) => {
  const isHere = isSignedInNow(get)

  const changePost = (postId: string, change: (post: Post) => Post) =>
    set(state => ({ posts: state.posts.map(post => (post.id === postId ? change(post) : post)) }))

  const dropPost = (postId: string) =>
    set(state => ({ posts: state.posts.filter(post => post.id !== postId) }))

  // Judges by the held list, so a post that isn't held is refused as well. Throwing ends the
  // action before its request is sent.
  const requireOwnPost = (postId: string) => {
    const post = get().posts.find(({ id }) => id === postId)
    if (!post || post.userId !== get().currentUser?.id) throw new Error('Unauthorized')
  }

  return {
    ...held,

    loadPosts: async () => {
      const me = get().currentUser
      if (!me) return
      const { data } = await supabase
        .from('feed_posts')
        .select('*')
        .or(`moderation_status.eq.approved,user_id.eq.${me.id}`)
        .order('created_at', { ascending: false })
        .limit(HELD_POSTS)
        .throwOnError()
      // A failed read has thrown by now, which leaves the earlier list in place.
      if (isHere(me.id)) set({ posts: data.map(toPost) })
    },

    // In turn: a post that is approved and withdrawn at once must not come back with the slower answer.
    receivePostChange: change =>
      oneAtATime(`post ${change.item_id}`, async () => {
        const me = get().currentUser
        if (!me || get().isSigningOut) return
        // Authors keep theirs, and see what staff decided.
        const isOwn = get().posts.some(({ id, userId }) => id === change.item_id && userId === me.id)
        // Somebody else's withdrawn post goes without a request. The member's own is read again
        // instead, which brings its new moderation status.
        if (!change.visible && !isOwn) return dropPost(change.item_id)

        const { data, error } = await supabase
          .from('feed_posts')
          .select('*')
          .eq('id', change.item_id)
          .maybeSingle()
        // A failed read says nothing about the post, so the held one stays. A successful read
        // without a row means it can no longer be read, and it goes.
        if (error || !isHere(me.id)) return
        if (!data) return dropPost(change.item_id)
        // Taken after the read, so that changes made meanwhile are kept. Leaving out the old copy
        // prevents a duplicate, and sorting is needed because approval can come late: a post from
        // 9:00 approved at 10:00 belongs below one from 9:30.
        const others = get().posts.filter(post => post.id !== change.item_id)
        set({ posts: [toPost(data), ...others].sort(newestFirst) })
      }),

    createPost: (content, mediaUrls, mediaType) =>
      attempt('Create post error:', null, async () => {
        const me = get().currentUser
        if (!me || (await get().isRestrictedFrom('posts'))) return null
        const data = await storeOnce('posts', {
          user_id: me.id,
          content,
          media_urls: mediaUrls,
          media_type: mediaType,
        })

        // Put together from the arguments; just the id and the date come from the stored row. It
        // starts as pending, since others see it once it is approved.
        const post: Post = {
          id: data.id,
          userId: me.id,
          userName: me.fullName,
          userAvatar: me.profilePicture,
          content,
          mediaUrls,
          mediaType,
          moderationStatus: 'pending',
          likeCount: 0,
          liked: false,
          commentCount: 0,
          createdAt: data.created_at,
        }
        // The live change may have brought the same post already, so a copy with this id is taken
        // out before the new one goes in front.
        if (isHere(me.id))
          set(state => ({ posts: [post, ...state.posts.filter(({ id }) => id !== post.id)] }))
        return post
      }),

    editPost: (postId, content, mediaUrls, mediaType) =>
      attempt('Edit post error:', null, async () => {
        if (!get().currentUser || (await get().isRestrictedFrom('posts'))) return null
        requireOwnPost(postId)
        const changes = { content, media_urls: mediaUrls, media_type: mediaType }
        const row = await changedRow(supabase.from('posts').update(changes).eq('id', postId).select())
        // `IN_REVIEW` is spread last to win over the old status, and its undefined reason wipes
        // what staff gave for the former text.
        changePost(postId, post => ({ ...post, content, mediaUrls, mediaType, ...IN_REVIEW }))
        await get().logActivity('edit_post', 'post', postId)
        return row
      }),

    deletePost: postId =>
      attempt('Delete post error:', false, async () => {
        if (!get().currentUser) return false
        requireOwnPost(postId)
        await changedRow(supabase.from('posts').delete().eq('id', postId).select('id'))
        dropPost(postId)
        await get().logActivity('delete_post', 'post', postId)
        return true
      }),

    toggleLike: postId =>
      attempt('Toggle like error:', undefined, async () => {
        const me = get().currentUser
        if (!me) return
        const like = { post_id: postId, user_id: me.id }
        const post = get().posts.find(({ id }) => id === postId)
        // For a held post its own flag tells the present state. For any other the backend is
        // asked, and `changePost` then finds nothing to change.
        const liked = !(post ? post.liked : await isLiked('post_likes', like))
        await changeLike(
          'post_likes',
          like,
          liked,
          liked => changePost(postId, post => withLike(post, liked)),
          get().isRestrictedFrom,
        )
        // The author hears of a new like only: not of one taken back, nor of their own. Without a
        // held post the author isn't known here.
        if (!liked || !post || post.userId === me.id) return
        await tellMember(get(), post.userId, 'post_like', { postId })
      }),

    sharePost: async postId => {
      const id = postId.trim()
      const post = get().posts.find(post => post.id === id)
      if (!post) return
      const shared = await share({ kind: 'post', id, text: post.content, author: post.userName })
      if (shared) await get().logActivity('share_post', 'post', id)
    },
  }
}

/**
 * Negative when `one` is the newer, which puts it first.
 */
const newestFirst = (one: Post, other: Post) => Date.parse(other.createdAt) - Date.parse(one.createdAt)
