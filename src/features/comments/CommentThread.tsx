/*
 * Puts a comment above a button that opens and closes its replies. Whether it is open is decided
 * by the parent, through isExpanded and onToggle. Replies are drawn by the same CommentRow, but
 * without onReply and onReport, so they can't be answered and threads stay one level deep.
 */
import { StyleSheet, View } from 'react-native'
import { Button } from '#/ui/Button'
import { space } from '#/ui/metrics'
import { CommentRow, type CommentRowProps } from './CommentRow'

interface Props extends CommentRowProps {
  isExpanded: boolean
  onToggle: () => void
  onReply: () => void
  onReport: () => void
}

/** A comment with its replies, which wait until somebody wants to read them. */
export function CommentThread({ isExpanded, onToggle, onReply, onReport, ...row }: Props) {
  // replyCount is the total and `replies` what is held so far. With a count of 5 and 3 held, the
  // toggle says "View 5 replies" and the opened thread offers earlier ones until 5 are held.
  const { id, replies, replyCount } = row.comment
  return (
    <View>
      <CommentRow {...row} onReply={onReply} onReport={onReport} />
      {replyCount > 0 && (
        <Button
          title={`${isExpanded ? 'Hide' : 'View'} ${replyCount} ${replyCount === 1 ? 'reply' : 'replies'}`}
          size="small"
          variant="plain"
          onPress={onToggle}
          style={styles.toggle}
        />
      )}
      {isExpanded && (
        <View style={styles.replies}>
          {replies.length < replyCount && (
            <Button
              title="View earlier replies"
              size="small"
              variant="plain"
              onPress={() => row.comments.loadEarlierReplies(id)}
              style={styles.earlier}
            />
          )}
          {replies.map(reply => (
            <CommentRow key={reply.id} {...row} comment={reply} />
          ))}
        </View>
      )}
    </View>
  )
}

/**
 * Replies begin this far from the left. Both buttons end up at INDENT - space.l: the toggle by its
 * own margin, the one for earlier replies by stepping back from the indented block.
 */
const INDENT = 50

const styles = StyleSheet.create({
  toggle: { alignSelf: 'flex-start', marginLeft: INDENT - space.l },
  replies: { marginLeft: INDENT, gap: space.s, paddingTop: space.s },
  earlier: { alignSelf: 'flex-start', marginLeft: -space.l },
})
