import { useState } from 'react'
import { View } from 'react-native'
import { buildPostLink, buildReelLink } from '#/lib/links'
import { share } from '#/state/sharing'
import { useApp } from '#/state/store'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { LoginPromptModal } from '#/ui/LoginPromptModal'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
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
  const { tones } = useTheme()
  const member = useMember()
  const [isAsked, setIsAsked] = useState(false)
  const { liked, likeCount, commentCount, isLiking, toggleLike } = reactions
  const forMembers = (act: () => unknown) => () => (member ? act() : setIsAsked(true))

  /** Works for what the feed doesn't hold, too. */
  const shareItem = async () => {
    const links = kind === 'post' ? buildPostLink(item.id) : buildReelLink(item.id)
    if (await share({ kind, text: item.text, author: item.author, links }))
      await useApp.getState().logActivity(`share_${kind}`, kind, item.id)
  }

  return (
    <View style={styles.row}>
      <Reaction
        icon={liked ? 'heart' : 'heart-outline'}
        title={String(likeCount)}
        label={`${liked ? 'Unlike' : 'Like'}, ${likeCount} likes`}
        color={liked ? tones.danger.text : undefined}
        disabled={isLiking}
        onPress={forMembers(toggleLike)}
      />
      <Reaction
        icon="chatbubble-outline"
        title={String(commentCount)}
        label={`Comments, ${commentCount}`}
        onPress={forMembers(onComment)}
      />
      <Reaction icon="share-social-outline" title="Share" onPress={forMembers(shareItem)} />
      <LoginPromptModal visible={isAsked} onClose={() => setIsAsked(false)} />
    </View>
  )
}

interface ReactionProps {
  icon: IconName
  title: string
  label?: string
  color?: string | undefined
  disabled?: boolean
  onPress: () => void
}

function Reaction({ icon, title, label, color, disabled, onPress }: ReactionProps) {
  const styles = useStyles()
  const { colors } = useTheme()
  const ink = color ?? colors.text.secondary
  return (
    <Touchable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={styles.reaction}
      activeStyle={styles.active}
    >
      <Icon name={icon} size={22} color={ink} />
      <Text variant="label" style={{ color: ink }}>
        {title}
      </Text>
    </Touchable>
  )
}

const useStyles = themedStyles(({ colors }) => ({
  row: {
    flexDirection: 'row',
    paddingTop: space.s,
    borderTopWidth: 1,
    borderTopColor: colors.border.light,
  },
  reaction: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    minHeight: TOUCH,
    borderRadius: radius.m,
  },
  active: { backgroundColor: colors.background.tertiary },
}))
