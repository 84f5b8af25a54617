/*
 * Finds out which match is to be asked and leaves the fields, checks and alerts to
 * DateRequestForm. The match comes from the route's matchId or from a pick in MatchChoice; either
 * way its id lands in chosen, and match is looked up from that in the loaded matches. Until the
 * lookup succeeds the form gets no person, which keeps its button disabled.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { useRepeatableId } from '#/lib/useRepeatableId'
import { Avatar } from '#/ui/Avatar'
import { Choices } from '#/ui/Choices'
import { ErrorState } from '#/ui/EmptyState'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import { DateRequestForm } from './DateRequestForm'
import { createDateRequest, type DateDetails } from './dateRequests'
import { type Match, useMatches } from './matches'
import { nameOf } from './PersonRow'

/** Where a member asks a match for a date. */
export function CreateDateRequestScreen() {
  const { matchId } = useLocalSearchParams<{ matchId?: string }>()
  const matches = useMatches()
  // The route's matchId is just the starting value; without one, MatchChoice sets it.
  const [chosen, setChosen] = useState(matchId)
  const match = matches.data?.find(({ id }) => id === chosen)
  const idFor = useRepeatableId()

  const send = async (date: DateDetails) => {
    // A second guard behind the disabled button; the form catches the throw and shows an error
    // alert.
    if (!match) throw new Error('Match not found')
    const recipient = match.matched_user.id
    // The recipient goes into the key beside the details, so the same plan for somebody else makes
    // another key.
    await createDateRequest(idFor([recipient, date]), recipient, date)
  }

  return (
    <DateRequestForm
      title="Create Date Request"
      person={match?.matched_user}
      button={{ title: 'Send Date Request' }}
      send={send}
      done="Date request sent!"
      failed="Failed to create date request"
    >
      {matches.isLoadingError ? (
        <ErrorState title="Your matches didn't load" onRetry={matches.refetch} />
      ) : matchId ? (
        matches.data && !match && <Notice tone="warning" title="Match not found" />
      ) : (
        <MatchChoice matches={matches.data} value={chosen} onChange={setChosen} />
      )}
    </DateRequestForm>
  )
}

interface ChoiceProps {
  matches: Match[] | undefined
  value: string | undefined
  onChange: (matchId: string) => void
}

/** For whoever comes without having chosen a match. */
function MatchChoice({ matches, value, onChange }: ChoiceProps) {
  if (!matches) return null
  if (!matches.length) return <Notice title="You can plan a date as soon as you have a match." />
  // Once somebody is picked, the form's own card shows them and the list gives way.
  if (value) return null
  return (
    <>
      <Text variant="label">Who would you like to ask?</Text>
      <Choices
        label="Who would you like to ask?"
        value={value}
        onChange={onChange}
        options={matches.map(({ id, matched_user }) => ({
          value: id,
          title: nameOf(matched_user),
          leading: <Avatar name={nameOf(matched_user)} uri={matched_user.profile_picture} />,
        }))}
      />
    </>
  )
}
