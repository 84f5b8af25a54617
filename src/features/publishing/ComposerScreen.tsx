import type { ReactNode } from 'react'
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Progress } from '#/ui/Progress'
import { Screen } from '#/ui/Screen'

interface Props {
  title: string
  /** Beside the member's picture: what this is, and for whom. */
  heading: string
  line: string
  badge?: ReactNode
  /** What the large button says. */
  action: string
  /** Whether there is something to post. */
  isReady: boolean
  isPosting: boolean
  /** Which share of the files has left, from 0 to 1. */
  progress: number
  onPost: () => void
  children: ReactNode
}

/** Where a member writes a post or reel. Closing it asks nothing and keeps nothing. */
export function ComposerScreen({
  title,
  heading,
  line,
  badge,
  action,
  isReady,
  isPosting,
  progress,
  onPost,
  children,
}: Props) {
  const member = useApp(state => state.currentUser)
  const post = { disabled: !isReady, loading: isPosting, onPress: onPost }
  return (
    <Screen
      title={title}
      backIcon="close"
      actions={<Button title="Post" size="small" variant="plain" {...post} />}
      footer={
        <View style={{ flex: 1, gap: space.m }}>
          {isPosting && progress > 0 && <Progress value={progress} label="Uploading" />}
          <Button title={action} {...post} />
        </View>
      }
    >
      <ListRow
        leading={
          <Avatar uri={member?.profilePicture} name={member?.fullName || member?.username || 'U'} size={48} />
        }
        title={heading}
        subtitle={line}
        trailing={badge}
      />
      {children}
    </Screen>
  )
}
