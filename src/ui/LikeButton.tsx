/*
 * Shows whether an item is liked and how often, without state of its own: the heart and the count
 * change only when the caller passes a changed `item`. The spoken label names what a press will
 * do.
 */
import { inFigures } from '#/lib/text'
import { ActionButton } from './ActionButton'

interface Props {
  /** The post or comment. */
  item: { liked: boolean; likeCount: number }
  size?: 'regular' | 'small'
  disabled?: boolean
  onPress: () => void
}

export const LikeButton = ({ item: { liked, likeCount }, ...rest }: Props) => (
  <ActionButton
    {...rest}
    icon={liked ? 'heart' : 'heart-outline'}
    label={`${liked ? 'Unlike' : 'Like'}, ${inFigures(likeCount)}`}
    text={inFigures(likeCount)}
    tone={liked ? 'danger' : undefined}
  />
)
