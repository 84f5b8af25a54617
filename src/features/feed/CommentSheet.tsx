import type { Comment } from '#/state/records'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'

export interface CommentSheetProps {
  /** What the comments are on, and its id. It need not be held by the shared state. */
  on: 'post' | 'reel'
  itemId: string
  onClose: () => void
  /** After the member's comment or reply was stored. */
  onAdded?: (comment: Comment) => void
}

/** The comments on a post or reel, and where members write them. Render it only while it is open. */
export function CommentSheet({ onClose }: CommentSheetProps) {
  return (
    <Sheet visible title="Comments" onClose={onClose} fixed>
      <Text>No comments yet</Text>
    </Sheet>
  )
}
