/*
 * Draws a single comment or reply and turns presses into calls on the actions in `comments`. The
 * author gets buttons to edit and delete; replying and reporting depend on the callbacks that the
 * parent gives. While the shared `editing` value carries this comment's id, the text gives way to
 * a field. What is typed there goes back up through onEdit, and the stored comment changes only
 * when Save calls the edit action.
 */
import { StyleSheet, View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { alertFailure } from '#/state/alertFailure'
import type { Comment } from '#/state/records'
import { useApp } from '#/state/store'
import { ActionButton } from '#/ui/ActionButton'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { IconButton } from '#/ui/IconButton'
import { LikeButton } from '#/ui/LikeButton'
import { space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { commentTime } from './commentTime'
import type { Comments } from './useComments'

/** The comment whose text is being changed, one at a time. */
export interface Editing {
  /**
   * Compared with each row's comment id to find the row that shows the field.
   */
  id: string
  /**
   * The unsaved text, which starts as a copy of the comment's content and is replaced at every
   * change in the field.
   */
  text: string
}

/**
 * Shared by a thread and its rows. The thread passes these on as they are, except that for a reply
 * it puts the reply in place of `comment`.
 */
export interface CommentRowProps {
  comment: Comment
  /**
   * The post or reel that the comment is on; toggleLike needs it beside the comment's own id.
   */
  itemId: string
  comments: Comments
  /**
   * Held above the rows, so that starting an edit in one row ends the edit in another. Null while
   * nothing is being edited.
   */
  editing: Editing | null
  onEdit: (editing: Editing | null) => void
}

/**
 * The presence of onReply also picks the avatar's size: 38 with it, 30 without, which sets replies
 * apart from the comment they answer.
 */
interface Props extends CommentRowProps {
  /** Absent for a reply, which is neither answered nor reported. */
  onReply?: () => void
  onReport?: () => void
}

/** One comment or reply, with what the reader may do with it. */
export function CommentRow({ comment, itemId, comments, editing, onEdit, onReply, onReport }: Props) {
  const { colors } = useTheme()
  // With nobody signed in, the left side is undefined, so the buttons to edit and delete stay away
  // from a comment that has a user id.
  const isOwn = useApp(state => state.currentUser?.id === comment.userId)
  const isEdited = editing?.id === comment.id

  const handleEditComment = () => {
    // A sticker comment is shown by its image, so there is no text to put into the field; the
    // member is told to delete it instead.
    if (comment.messageType === 'sticker') {
      return alert('Cannot Edit', 'Sticker comments cannot be edited. You can delete them instead.')
    }
    // Replaces an edit that was open in another row, whose unsaved text is then gone.
    onEdit({ id: comment.id, text: comment.content })
  }

  const handleDeleteComment = async () => {
    const isSure = await confirm({
      title: 'Delete Comment',
      message: 'Are you sure you want to delete this comment?',
      yes: 'Delete',
      destructive: true,
    })
    // The removal runs only after a yes. A dismissed question ends here without a message, while a
    // falsy result from remove brings up the error.
    if (isSure && !(await comments.remove(comment.id))) alert('Error', 'Failed to delete comment')
  }

  return (
    <View style={styles.row}>
      <Avatar name={comment.userName} uri={comment.userAvatar} size={onReply ? 38 : 30} />
      <View style={styles.body}>
        <View style={styles.head}>
          <Text variant="label" style={styles.name}>
            {comment.userName}
            <Text variant="caption" color="secondary">
              {`  ${commentTime(comment.createdAt)}`}
            </Text>
          </Text>
          {isOwn && !isEdited && (
            <View style={styles.own}>
              <IconButton
                icon="pencil-outline"
                label="Edit comment"
                size={17}
                color={colors.text.secondary}
                onPress={handleEditComment}
              />
              <IconButton
                icon="trash-outline"
                label="Delete comment"
                size={17}
                color={colors.text.secondary}
                onPress={handleDeleteComment}
              />
            </View>
          )}
        </View>
        {isEdited ? (
          <EditComment editing={editing} save={comments.edit} onEdit={onEdit} />
        ) : comment.messageType === 'sticker' && comment.stickerImageUrl ? (
          <Photo uri={comment.stickerImageUrl} label="Sticker" contentFit="contain" style={styles.sticker} />
        ) : (
          <Text>{comment.content}</Text>
        )}
        <View style={styles.actions}>
          <LikeButton item={comment} size="small" onPress={() => comments.toggleLike(comment.id, itemId)} />
          {onReply && (
            <ActionButton
              icon="chatbubble-outline"
              label={`Reply to ${comment.userName}`}
              text="Reply"
              size="small"
              onPress={onReply}
            />
          )}
          {onReport && !isOwn && (
            <ActionButton icon="flag-outline" label="Report comment" size="small" onPress={onReport} />
          )}
        </View>
      </View>
    </View>
  )
}

/**
 * `save` is the edit action of useComments, already the right one for a post or a reel.
 */
interface EditProps {
  editing: Editing
  save: Comments['edit']
  onEdit: (editing: Editing | null) => void
}

/**
 * Keeps no state of its own: the text lives in `editing`, above the list, and so outlasts this row
 * when scrolling unmounts it. Cancel passes null without calling save, which leaves the stored
 * comment as it was.
 */
function EditComment({ editing, save, onEdit }: EditProps) {
  const handleSaveEdit = async () => {
    // The field closes only after a truthy result. On failure `editing` is not touched, so the
    // member's text is still there to be saved again.
    if (await save(editing.id, editing.text)) onEdit(null)
    else alertFailure('Failed to update comment')
  }
  return (
    <View style={styles.edit}>
      <Field
        label="Your comment"
        hideLabel
        lines={2}
        autoFocus
        value={editing.text}
        onChangeText={text => onEdit({ ...editing, text })}
      />
      <View style={styles.buttons}>
        <Button title="Cancel" size="small" variant="plain" tone="neutral" onPress={() => onEdit(null)} />
        <Button title="Save" size="small" onPress={handleSaveEdit} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.m },
  body: { flex: 1 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: space.s },
  name: { flex: 1 },
  // As high as the name's line, though fingers find more.
  own: { flexDirection: 'row', marginVertical: -space.m, marginRight: -space.s },
  sticker: { width: 120, height: 120, marginTop: space.xs, backgroundColor: 'transparent' },
  actions: { flexDirection: 'row', alignItems: 'center', marginLeft: -space.m },
  edit: { gap: space.s, paddingTop: space.s },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: space.s },
})
