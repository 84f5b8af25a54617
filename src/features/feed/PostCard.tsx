/*
 * Draws one feed post as a card: author row, review state, then either the text and media or the
 * inline editor, and the actions below. Ownership, comments and the author's presence are read
 * from the app store, while the edit state comes from the parent through `editing`. Its `edit` is
 * compared with this post's id, so the editor opens in the matching card and the others go on
 * showing their content. The card itself keeps nothing but whether its menu is open; choosing to
 * edit there calls `editing.begin`, which brings the editor in on the next render.
 */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { PublicationMenu } from '#/features/publishing/PublicationMenu'
import { ReviewState } from '#/features/publishing/ReviewState'
import { timeAgo } from '#/lib/dates'
import { commentCount } from '#/state/comments/commentCount'
import type { Post } from '#/state/records'
import { useApp } from '#/state/store'
import { ActionButton } from '#/ui/ActionButton'
import { Avatar } from '#/ui/Avatar'
import { Card } from '#/ui/Card'
import { IconButton } from '#/ui/IconButton'
import { LikeButton } from '#/ui/LikeButton'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { BoostRow } from './BoostRow'
import { PostEditor } from './PostEditor'
import { PostMedia } from './PostMedia'
import type { PostEditing } from './usePostEdit'

interface Props {
  post: Post
  editing: PostEditing
  onOpenPhoto: (place: number) => void
  onOpenComments: () => void
}

/** One post of the feed, with all that its reader can do. */
export function PostCard({ post, editing, onOpenPhoto, onOpenComments }: Props) {
  // Decides whether the boost row is shown. With nobody signed in the left side is undefined,
  // which matches no real user id, so the row stays away.
  const isOwn = useApp(state => state.currentUser?.id === post.userId)
  const threads = useApp(state => state.getComments(post.id))
  // Taken with getState() and not through a selector, so reading the actions subscribes the card
  // to nothing.
  const { toggleLike, sharePost } = useApp.getState()
  const [isMenuOpen, setMenuOpen] = useState(false)
  // Null while no post is being edited; `edit?.postId` is then undefined and the content is drawn.
  const { edit } = editing
  const comments = commentCount(threads, post)

  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Author post={post} />
        <IconButton icon="ellipsis-vertical" label="More actions" onPress={() => setMenuOpen(true)} />
      </View>
      <ReviewState item={post} style={styles.text} />
      {edit?.postId === post.id ? (
        <PostEditor edit={edit} editing={editing} />
      ) : (
        <>
          {post.content !== '' && (
            <View style={styles.text}>
              <LinkifiedText>{post.content}</LinkifiedText>
            </View>
          )}
          {post.mediaUrls.length > 0 && (
            <PostMedia urls={post.mediaUrls} author={post.userName} onOpenPhoto={onOpenPhoto} />
          )}
        </>
      )}
      <View style={styles.actions}>
        <LikeButton item={post} onPress={() => toggleLike(post.id)} />
        <ActionButton
          icon="chatbubble-outline"
          label={`Comments, ${comments}`}
          text={comments}
          onPress={onOpenComments}
        />
        <ActionButton icon="share-social-outline" label="Share" onPress={() => sharePost(post.id)} />
      </View>
      {isOwn && <BoostRow postId={post.id} />}
      <PublicationMenu
        kind="post"
        item={post}
        visible={isMenuOpen}
        onClose={() => setMenuOpen(false)}
        onEdit={() => editing.begin(post)}
      />
    </Card>
  )
}

/**
 * The part of the head that opens the author's profile. It is a component of its own, so a change
 * of presence redraws this row and not the whole card.
 */
function Author({ post }: { post: Post }) {
  const presence = useApp(state => state.userStatuses[post.userId]?.statusType)
  const isKnown = presence !== undefined
  // Asks for the status only while the store has none for this author. The dependency is `isKnown`
  // and not the status itself, so going from one status to another doesn't run the effect again,
  // while a different author does.
  useEffect(() => {
    if (!isKnown) void useApp.getState().getUserStatus(post.userId)
  }, [post.userId, isKnown])
  return (
    <Touchable role="link" onPress={() => router.push(`/profile/${post.userId}`)} style={styles.author}>
      <Avatar name={post.userName} uri={post.userAvatar} status={presence} />
      <View style={styles.byline}>
        <Text variant="strong">{post.userName}</Text>
        <Text variant="caption" color="secondary">
          {timeAgo(post.createdAt)}
        </Text>
      </View>
    </Touchable>
  )
}

/**
 * `flex: 1` on the author row pushes the menu button to the far edge, and on the byline it keeps a
 * long name within the space beside the avatar.
 */
const styles = StyleSheet.create({
  // Pictures reach its edges; everything else keeps its distance by itself.
  card: { gap: 0, padding: 0, overflow: 'hidden' },
  head: { flexDirection: 'row', alignItems: 'center', paddingRight: space.xs },
  author: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    padding: space.m,
    paddingLeft: space.l,
    borderRadius: radius.l,
  },
  byline: { flex: 1 },
  text: { paddingHorizontal: space.l, paddingBottom: space.m },
  actions: { flexDirection: 'row', gap: space.xs, padding: space.xs, paddingLeft: space.s },
})
