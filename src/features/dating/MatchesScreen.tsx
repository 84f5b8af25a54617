/*
 * Lists the member's matches, each with its chat, date planning and a way to end it. A card takes
 * everything from its match: the person's id opens the chat, while the match's own id is what
 * unmatching needs. The list follows the matches query, and the cards hold no copy of it.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { timeAgo } from '#/lib/dates'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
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
import { MatchButtons } from './MatchButtons'
import { type Match, unmatchUser, useMatches } from './matches'
import { nameOf, PersonRow } from './PersonRow'
import { useChatWith } from './useChatWith'

/** Everybody with whom the member likes one another. */
export function MatchesScreen() {
  const matches = useMatches()
  // Undefined while loading and zero when empty; both leave the heading out.
  const count = matches.data?.length
  return (
    <Screen title="Matches" fixed>
      <List
        query={matches}
        renderItem={match => <MatchCard key={match.id} match={match} />}
        gap={space.m}
        header={count ? <ListHeading title="Your Matches" text={counted(count, 'match', 'matches')} /> : null}
        empty={
          <EmptyState
            icon="sparkles"
            title="No Matches Yet"
            text={
              "Start swiping to find your perfect match!\nWhen you both like each other, you'll see them here."
            }
            action={<Button title="Start Swiping" onPress={goBack} />}
          />
        }
      />
    </Screen>
  )
}

function MatchCard({ match }: { match: Match }) {
  const { tones } = useTheme()
  const person = match.matched_user
  const { isOpening, write } = useChatWith(person.id)
  const name = nameOf(person)

  // Only an explicit yes goes on. After a success nothing is done here, since the card shows for
  // as long as the query's data holds the match; after a failure the card stays and the reason is
  // shown.
  const unmatch = async () => {
    const isSure = await confirm({
      title: 'Unmatch',
      message: `You and ${name} will never match again, and dates that you are planning are cancelled. ${name} isn't told.`,
      yes: 'Unmatch',
      destructive: true,
    })
    if (!isSure) return
    try {
      await unmatchUser(match.id)
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to unmatch'))
    }
  }

  // Pressing the row opens the chat, just as the Message button does, and the row is disabled
  // while that chat is opening. MatchButtons returns two loose buttons, so the View supplies their
  // row. The list button opens all date requests, without passing this match.
  return (
    <Card>
      <PersonRow
        person={person}
        onPress={write}
        disabled={isOpening}
        sparkles
        mark="sparkles"
        note={`Matched ${timeAgo(match.matched_at)}`}
      >
        <IconButton icon="heart-dislike-outline" label={`Unmatch ${name}`} onPress={unmatch} />
      </PersonRow>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
        <MatchButtons match={match} size="small" />
        <IconButton
          icon="list-outline"
          label="Date requests"
          color={tones.primary.text}
          onPress={() => router.push('/dating/date-requests')}
          style={{ backgroundColor: tones.primary.tint }}
        />
      </View>
    </Card>
  )
}
