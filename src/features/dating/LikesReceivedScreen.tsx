import { router } from 'expo-router'
import { shortDate } from '#/lib/dates'
import { counted } from '#/lib/text'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { useTheme } from '#/ui/theme'
import { ListHeading } from './ListHeading'
import { PersonRow } from './PersonRow'
import { type ReceivedLike, useLikesCount, useLikesReceived } from './receivedLikes'
import { useRefetchOnNotice } from './useRefetchOnNotice'

const notices = ['dating_like', 'dating_super_like']

/** Everybody who likes the member. */
export function LikesReceivedScreen() {
  const likes = useLikesReceived()
  const { data: count, refetch: countAnew } = useLikesCount()
  useRefetchOnNotice(notices, () => Promise.all([likes.refetch(), countAnew()]))
  return (
    <Screen title="Likes" fixed>
      <List
        query={likes}
        renderItem={like => <LikeCard like={like} />}
        gap={space.m}
        header={
          count ? <ListHeading title="People Who Liked You" text={counted(count, 'like', 'likes')} /> : null
        }
        empty={
          <EmptyState
            icon="heart-outline"
            title="No Likes Yet"
            text="Keep swiping! When someone likes you, they'll appear here."
            action={<Button title="Start Swiping" onPress={goBack} />}
          />
        }
      />
    </Screen>
  )
}

function LikeCard({ like: { liker, created_at, is_super_like } }: { like: ReceivedLike }) {
  const { tones } = useTheme()
  return (
    <Card>
      <PersonRow
        person={liker}
        onPress={() => router.push(`/dating/user-profile?userId=${liker.id}`)}
        sparkles={is_super_like}
        mark="heart"
        note={shortDate(created_at)}
      >
        <IconButton
          icon="heart"
          label="Like back in the dating tab"
          color={tones.danger.text}
          onPress={() => router.push('/(tabs)/dating')}
          style={{ backgroundColor: tones.danger.tint }}
        />
      </PersonRow>
    </Card>
  )
}
