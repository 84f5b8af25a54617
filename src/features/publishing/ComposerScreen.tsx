import type { ReactNode } from 'react'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { ListRow } from '#/ui/ListRow'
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
      footer={<Button title={action} {...post} />}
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
