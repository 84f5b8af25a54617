/*
 * Lets members like, comment on and share an ad by way of the post or reel it promotes.
 * `usePromoted` supplies that item, and each action works on it first and is then recorded as
 * engagement of the ad. Likes and closed comments are followed by a `refresh`, so that the numbers
 * on the buttons are read again. An ad that promotes nothing still shows the buttons, but pressing
 * them only explains why they do not work.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { CommentSheet } from '#/features/comments/CommentSheet'
import { sharePublication } from '#/features/publishing/sharePublication'
import { alert } from '#/lib/dialogs'
import type { AdEngagement } from '#/state/ads/ads'
import type { Advertisement } from '#/state/records'
import { useApp } from '#/state/store'
import { ActionButton } from '#/ui/ActionButton'
import { space } from '#/ui/metrics'
import { usePromoted } from './usePromoted'

/** Like, comment, share: they go to the post or reel that the ad promotes, and count for the ad. */
export function AdReactions({ ad }: { ad: Advertisement }) {
  const { kind, item, isLoading, refresh } = usePromoted(ad)
  // Read once without subscribing: these are actions, and the card need not be drawn again when
  // the store changes.
  const { toggleLike, toggleReelLike, recordAdEngagement } = useApp.getState()
  const [isCommenting, setCommenting] = useState(false)

  // The store takes the post's id third and the reel's fourth, so a reel passes null in the post's
  // place.
  const engage = (type: AdEngagement, id: string) =>
    kind === 'post' ? recordAdEngagement(ad.id, type, id) : recordAdEngagement(ad.id, type, null, id)
  // `what` brings its own verb, so that "Sharing is" and "Comments are" both fit the sentence.
  const refuse = (what: string) =>
    alert('Error', `This ad is not linked to a post or reel. ${what} not available for standalone ads.`)

  const handleAdLike = async () => {
    if (!item) return refuse('Engagement is')
    // Posts and reels are liked through different actions of the store, both taking the item's id.
    await (kind === 'post' ? toggleLike : toggleReelLike)(item.id)
    // `item` is still the one from before the toggle. Not liked then means that this press liked
    // it; taking a like back records nothing.
    if (!item.liked) await engage('like', item.id)
    await refresh()
  }
  const handleAdShare = async () => {
    if (!item) return refuse('Sharing is')
    // Only a post has `content`, which tells the two types apart. A reel's caption may be missing,
    // and then the text is empty.
    const text = 'content' in item ? item.content : (item.caption ?? '')
    await sharePublication(kind, { id: item.id, text, author: item.userName })
    // Reached only once sharing has resolved; if it throws, no share is recorded.
    await engage('share', item.id)
  }

  // While there is no item the counts are 0, and a 0 is falsy, so the buttons read 'Like' and
  // 'Comment' instead of a number.
  const { liked, likeCount = 0, commentCount = 0 } = item ?? {}
  return (
    <View style={styles.row}>
      <ActionButton
        icon={liked ? 'heart' : 'heart-outline'}
        label={`${liked ? 'Unlike' : 'Like'}, ${likeCount}`}
        text={likeCount || 'Like'}
        tone={liked ? 'primary' : undefined}
        disabled={isLoading}
        onPress={handleAdLike}
      />
      <ActionButton
        icon="chatbubble-outline"
        label={`Comments, ${commentCount}`}
        text={commentCount || 'Comment'}
        disabled={isLoading}
        onPress={() => (item ? setCommenting(true) : refuse('Comments are'))}
      />
      <ActionButton
        icon="share-social-outline"
        label="Share"
        text="Share"
        disabled={isLoading}
        onPress={handleAdShare}
      />
      {isCommenting && item && (
        <CommentSheet
          on={kind}
          itemId={item.id}
          onClose={() => {
            setCommenting(false)
            // Comments may have been added while the sheet was open, so the count is read again.
            void refresh()
          }}
          onAdded={comment => {
            // Replies have a parent and are not counted for the ad, only comments on the item
            // itself.
            if (!comment.parentCommentId) void engage('comment', item.id)
          }}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.xs, paddingHorizontal: space.s, paddingBottom: space.xs },
})
