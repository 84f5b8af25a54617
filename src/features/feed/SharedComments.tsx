/*
 * Lists the comments of a shared post in a card, oldest at the top. useSharedComments does the
 * fetching and the ordering; what is left here is to choose between placeholder rows, the line for
 * an empty list and the comments themselves. Earlier comments are put before those already shown,
 * which is why the button that loads them stands above the list.
 */
import { StyleSheet, View } from 'react-native'
import { commentTime } from '#/features/comments/commentTime'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useSharedComments } from './sharedPost'

/** What others wrote about a shared post; replies are read in the feed. */
export function SharedComments({ postId }: { postId: string }) {
  // `isPending` covers the first load alone. Later pages are reported by `isFetchingNextPage`, so
  // the comments stay in view and only the button shows that something is loading.
  const { comments, isPending, hasNextPage, isFetchingNextPage, fetchNextPage } = useSharedComments(postId)
  return (
    <Card title="Comments">
      {isPending && <Loading rows={2} />}
      {!isPending && comments.length === 0 && <Text color="secondary">No comments yet.</Text>}
      {hasNextPage && (
        <Button
          title="View earlier comments"
          size="small"
          variant="plain"
          loading={isFetchingNextPage}
          onPress={() => fetchNextPage()}
        />
      )}
      {comments.map(comment => {
        // Also covers a comment whose author came back as null. Further down, a comment with a
        // sticker address shows the picture in place of its content.
        const name = comment.author?.full_name || 'User'
        return (
          <View key={comment.id} style={styles.comment}>
            <Avatar name={name} uri={comment.author?.profile_picture} size={36} />
            <View style={styles.body}>
              <Text variant="label">
                {name}
                <Text variant="caption" color="secondary">
                  {`  ${commentTime(comment.created_at).replace(' ago', '')}`}
                </Text>
              </Text>
              {comment.sticker_image_url ? (
                <Photo
                  uri={comment.sticker_image_url}
                  label="Sticker"
                  contentFit="contain"
                  style={styles.sticker}
                />
              ) : (
                <LinkifiedText>{comment.content}</LinkifiedText>
              )}
            </View>
          </View>
        )
      })}
    </Card>
  )
}

/**
 * The body takes the width that the avatar leaves, so long comments wrap beside it. Stickers are
 * fitted uncropped into a fixed square of 96.
 */
const styles = StyleSheet.create({
  comment: { flexDirection: 'row', gap: space.m },
  body: { flex: 1 },
  sticker: { width: 96, height: 96, backgroundColor: 'transparent' },
})
