/*
 * Lists the people who like the member, with their number above. Each card opens the profile and
 * has one button, which depends on the matches: a chat for somebody already matched, otherwise a
 * way to the swiping deck with that person's card. Likes, count and matches come from three
 * separate queries, and new like notices refetch the first two.
 */
import { router } from 'expo-router'
import { shortDate } from '#/lib/dates'
import { counted } from '#/lib/text'
import { useRefetchOnNotice } from '#/state/notifications/useRefetchOnNotice'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { useTheme } from '#/ui/theme'
import { getDatingProfile } from './datingProfiles'
import { showCard } from './deck'
import { ListHeading } from './ListHeading'
import { useMatches } from './matches'
import { nameOf, PersonRow } from './PersonRow'
import { type ReceivedLike, useLikesCount, useLikesReceived } from './receivedLikes'
import { useChatWith } from './useChatWith'

/**
 * Kept outside the component, so each render passes the same array.
 */
const notices = ['dating_like', 'dating_super_like']

/** Everybody who likes the member. */
export function LikesReceivedScreen() {
  const likes = useLikesReceived()
  // The count has its own query; at zero, or before it arrives, the list has no heading.
  const { data: count, refetch: countAnew } = useLikesCount()
  const matches = useMatches().data
  // Both are fetched again together, since a new like changes the list as well as the number above
  // it.
  useRefetchOnNotice(notices, () => Promise.all([likes.refetch(), countAnew()]))
  return (
    <Screen title="Likes" fixed>
      <List
        query={likes}
        renderItem={like => (
          <LikeCard like={like} isMatch={matches?.some(match => match.matched_user.id === like.liker.id)} />
        )}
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

interface CardProps {
  like: ReceivedLike
  /**
   * Undefined until the matches have loaded; the card then shows the heart, as for somebody who
   * isn't a match.
   */
  isMatch: boolean | undefined
}

function LikeCard({ like: { liker, created_at, is_super_like }, isMatch }: CardProps) {
  const { tones } = useTheme()
  const { isOpening, write } = useChatWith(liker.id)
  const openProfile = () => router.push(`/dating/user-profile?userId=${liker.id}`)

  const showInStack = async () => {
    // A failed request becomes null, so it takes the same way as a missing profile: to the profile
    // page.
    const profile = await getDatingProfile(liker.id).catch(() => null)
    // The page says what is wrong.
    if (!profile) return openProfile()
    // Awaited before the tab opens, so the card has been handed to the deck by then. The like
    // itself isn't sent here.
    await showCard(profile)
    router.push('/(tabs)/dating')
  }
  return (
    <Card>
      <PersonRow
        person={liker}
        onPress={openProfile}
        sparkles={is_super_like}
        mark="heart"
        note={shortDate(created_at)}
      >
        {isMatch ? (
          <IconButton
            icon="chatbubble-outline"
            label={`Message ${nameOf(liker)}`}
            color={tones.primary.text}
            disabled={isOpening}
            onPress={write}
            style={{ backgroundColor: tones.primary.tint }}
          />
        ) : (
          <IconButton
            icon="heart"
            label={`Like ${nameOf(liker)} back in the dating tab`}
            color={tones.danger.text}
            onPress={showInStack}
            style={{ backgroundColor: tones.danger.tint }}
          />
        )}
      </PersonRow>
    </Card>
  )
}
