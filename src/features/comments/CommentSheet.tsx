/*
 * Brings together the list of comments, the composer beneath it and the dialog for reports, and
 * holds the state that they share. useComments supplies the comments and the actions, and
 * CommentThread draws each comment with its replies. Choosing Reply in a thread sets replyingTo,
 * which the composer shows and handleSubmit reads when the text is sent. Edits and opened threads
 * are kept here too, above the list, and go into its extraData so that rows are drawn anew when
 * they change.
 */
import type { FlashListRef } from '@shopify/flash-list'
import { useRef, useState } from 'react'
import type { Comment } from '#/state/records'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { held, List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { ReportContentModal } from '#/ui/ReportContentModal'
import { Sheet } from '#/ui/Sheet'
import { CommentComposer } from './CommentComposer'
import type { Editing } from './CommentRow'
import { CommentThread } from './CommentThread'
import { sayNotAdded } from './sayNotAdded'
import { useComments } from './useComments'

interface CommentSheetProps {
  /** What the comments are on, and its id. It need not be held by the shared state. */
  on: 'post' | 'reel'
  itemId: string
  onClose: () => void
  /** After the member's comment or reply was stored. */
  onAdded?: (comment: Comment) => void
}

/** The comments on a post or reel, and where members write them. Render it only while it is open. */
export function CommentSheet({ on, itemId, onClose, onAdded }: CommentSheetProps) {
  // `on` decides whether the actions for posts or for reels are used; the rest of the sheet is the
  // same for both.
  const comments = useComments(on, itemId)
  const reportContent = useApp(state => state.reportContent)
  const list = useRef<FlashListRef<Comment>>(null)
  const [editing, setEditing] = useState<Editing | null>(null)
  // Null means that the composer writes a comment of its own. Pressing Reply on the comment that
  // is already being answered sets it back to null.
  const [replyingTo, setReplyingTo] = useState<Comment | null>(null)
  // The whole comment is kept, because the report needs both its id and its author's. The dialog
  // is mounted only while this is set.
  const [reported, setReported] = useState<Comment | null>(null)
  // Ids of the comments whose replies are shown. A thread starts closed.
  const [expanded, setExpanded] = useState<readonly string[]>([])

  const toggle = (id: string) =>
    setExpanded(expanded.includes(id) ? expanded.filter(one => one !== id) : [...expanded, id])

  /** True when it was stored, so that a text that wasn't stays where it is. */
  const handleSubmit = async (text: string, stickerId?: string) => {
    // Without replyingTo the parent id is undefined, which makes it a comment of its own. The kind
    // follows from the sticker: an id gives 'sticker', no id gives 'text'.
    const comment = await comments.add(
      itemId,
      text,
      replyingTo?.id,
      stickerId,
      stickerId ? 'sticker' : 'text',
    )
    // Leaves before any state changes, so the reply stays open and the composer, getting false,
    // keeps its text and sticker.
    if (!comment) {
      sayNotAdded()
      return false
    }
    if (replyingTo) {
      // Opens the thread so that the new reply can be seen. The id may be in the list already:
      // ['c1'] becomes ['c1', 'c1'], which does no harm, since toggle filters out every copy.
      setExpanded([...expanded, replyingTo.id])
      setReplyingTo(null)
    } else {
      // Only for a comment of its own. After a reply the list stays where it is, as the reply
      // belongs to a thread that may be far from the end.
      list.current?.scrollToEnd({ animated: true })
    }
    onAdded?.(comment)
    return true
  }

  return (
    <Sheet
      visible
      title="Comments"
      onClose={onClose}
      closesOnBack
      fixed
      footer={
        <CommentComposer
          replyingTo={replyingTo}
          onCancelReply={() => setReplyingTo(null)}
          onSubmit={handleSubmit}
        />
      }
    >
      <List
        ref={list}
        query={held(comments.comments, { loading: comments.isLoading })}
        gap={space.m}
        header={
          comments.hasEarlier ? (
            <Button
              title="View earlier comments"
              size="small"
              variant="plain"
              onPress={comments.loadEarlier}
            />
          ) : null
        }
        empty={
          <EmptyState
            icon="chatbubbles-outline"
            tone="neutral"
            title="No comments yet"
            text="Be the first to comment!"
          />
        }
        extraData={[editing, expanded]}
        renderItem={comment => (
          <CommentThread
            key={comment.id}
            {...{ comment, itemId, comments, editing }}
            onEdit={setEditing}
            isExpanded={expanded.includes(comment.id)}
            onToggle={() => toggle(comment.id)}
            onReply={() => setReplyingTo(replyingTo?.id === comment.id ? null : comment)}
            onReport={() => setReported(comment)}
          />
        )}
      />
      {reported && (
        <ReportContentModal
          visible
          onClose={() => setReported(null)}
          contentType="comment"
          contentId={reported.id}
          reportedUserId={reported.userId}
          onReport={reportContent}
        />
      )}
    </Sheet>
  )
}
