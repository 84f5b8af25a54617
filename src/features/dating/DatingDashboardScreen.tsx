/*
 * Gives a member the numbers of their dating and links to its screens. The three counts come from
 * the hooks that load matches, likes and date requests, and each is used twice: on a tile at the
 * top and in the text of a row below. Tiles and rows differ in looks but both push the path that
 * they are given.
 */
import { type Href, router } from 'expo-router'
import { View } from 'react-native'
import { counted, inFigures } from '#/lib/text'
import { useApp } from '#/state/store'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { useDateRequests } from './dateRequests'
import { useMatches } from './matches'
import { useLikesCount } from './receivedLikes'

/** What goes on in a member's dating, and the ways to all of it. */
export function DatingDashboardScreen() {
  const me = useApp(state => state.currentUser?.id)
  // Missing data counts as 0 here and in the two counts below, so the page is drawn at once and
  // the numbers follow.
  const matches = useMatches().data?.length ?? 0
  const likes = useLikesCount().data ?? 0
  // Counts what waits for this member's answer. With two pending requests received and one sent,
  // it is 2: the sent one waits for somebody else.
  const waiting =
    useDateRequests().data?.filter(({ status, to_user_id }) => status === 'pending' && to_user_id === me)
      .length ?? 0

  // The row for a new date request needs a match to send it to, so it appears once at least one
  // match is loaded. The other rows don't depend on the counts.
  return (
    <Screen title="Dating">
      <View style={{ flexDirection: 'row', gap: space.m }}>
        <Count icon="sparkles" count={matches} title="Matches" path="/dating/matches" />
        <Count icon="heart" count={likes} title="Likes" path="/dating/likes-received" />
        <Count icon="calendar" count={waiting} title="Dates" path="/dating/date-requests" />
      </View>
      <Card title="Quick Actions">
        <Action icon="search" title="Discover" text="Swipe and find matches" path="/(tabs)/dating" />
        <Action
          icon="sparkles"
          title="My Matches"
          text={counted(matches, 'match', 'matches')}
          path="/dating/matches"
        />
        <Action
          icon="heart"
          title="Who Liked Me"
          text={counted(likes, 'like', 'likes')}
          path="/dating/likes-received"
        />
        <Action
          icon="calendar"
          title="Date Requests"
          text={`${waiting} pending`}
          path="/dating/date-requests"
        />
        <Action
          icon="create-outline"
          title="Edit Profile"
          text="Update your dating profile"
          path="/dating/profile-setup"
        />
        <Action
          icon="eye-outline"
          title="Preview Profile"
          text="See how others see your profile"
          path="/dating/profile-preview"
        />
        {matches > 0 && (
          <Action
            icon="add"
            title="Create Date Request"
            text="Send a date request to a match"
            path="/dating/create-date-request"
          />
        )}
      </Card>
    </Screen>
  )
}

interface CountProps {
  icon: IconName
  count: number
  title: string
  /**
   * A plain string, which the router's typed push doesn't take without the cast to Href. The
   * compiler therefore won't notice a mistyped path.
   */
  path: string
}

/**
 * A tile with a number that opens the list behind it. Its flex of 1 makes the tiles in the row
 * equally wide.
 */
function Count({ icon, count, title, path }: CountProps) {
  const { tones } = useTheme()
  return (
    <Card onPress={() => router.push(path as Href)} style={{ flex: 1, alignItems: 'center', gap: space.xs }}>
      <Icon name={icon} size={24} color={tones.primary.text} />
      <Text variant="title" level={null}>
        {inFigures(count)}
      </Text>
      <Text variant="small" color="secondary">
        {title}
      </Text>
    </Card>
  )
}

interface ActionProps {
  icon: IconName
  title: string
  text: string
  /**
   * Cast to Href on pressing, as in Count, so a renamed route has to be changed by hand here.
   */
  path: string
}

const Action = ({ icon, title, text, path }: ActionProps) => (
  <ListRow icon={icon} title={title} subtitle={text} onPress={() => router.push(path as Href)} />
)
