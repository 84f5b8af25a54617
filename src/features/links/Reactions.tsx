/*
 * Draws the row of buttons under a shared post or reel. Counts and the like action come from the
 * caller's useReactions result, so the caller and this row work on the same state. Each press
 * passes through forMembers, which either runs the action or opens the login prompt.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { sharePublication } from '#/features/publishing/sharePublication'
import { ActionButton } from '#/ui/ActionButton'
import { LikeButton } from '#/ui/LikeButton'
import { LoginPromptModal } from '#/ui/LoginPromptModal'
import { space } from '#/ui/metrics'
import { themedStyles } from '#/ui/theme'
import { useMember, type useReactions } from './useReactions'

interface Props {
  kind: 'post' | 'reel'
  item: { id: string; text: string; author: string }
  reactions: ReturnType<typeof useReactions>
  /** For members: to where they read and write comments. */
  onComment: () => void
}

/** Like, comment, share. A visitor is asked in first. */
export function Reactions({ kind, item, reactions, onComment }: Props) {
  const styles = useStyles()
  const member = useMember()
  const [isAsked, setIsAsked] = useState(false)
  const { commentCount, isLiking, toggleLike } = reactions
  // Wraps an action into a press handler. With a member it runs the action; without one it drops
  // the action and shows the prompt, so the visitor has to press again after signing in.
  const forMembers = (act: () => unknown) => () => (member ? act() : setIsAsked(true))

  return (
    <View style={styles.row}>
      <LikeButton item={reactions} disabled={isLiking} onPress={forMembers(toggleLike)} />
      <ActionButton
        icon="chatbubble-outline"
        label={`Comments, ${commentCount}`}
        text={commentCount}
        onPress={forMembers(onComment)}
      />
      <ActionButton
        icon="share-social-outline"
        label="Share"
        text="Share"
        onPress={forMembers(() => sharePublication(kind, item))}
      />
      <LoginPromptModal visible={isAsked} onClose={() => setIsAsked(false)} />
    </View>
  )
}

const useStyles = themedStyles(({ colors }) => ({
  row: {
    flexDirection: 'row',
    justifyContent: 'space-around',
    paddingTop: space.s,
    borderTopWidth: 1,
    borderTopColor: colors.border.light,
  },
}))
