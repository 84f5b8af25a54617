/*
 * Shows the couple's names and day count above a card of anniversary reminders. The route's id
 * selects the reminders, while the names and start date come from the member's own relationship,
 * so the two halves load independently. The screen settles its loading and no-relationship cases
 * first and only then mounts the reminders, which have loading, error and empty states of their
 * own. Day differences carry a sign that decides both the wording and the colours of a row.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { type CalendarDate, daysSince, longDate } from '#/lib/dates'
import { counted, inFigures } from '#/lib/text'
import { Button } from '#/ui/Button'
import { brandGround } from '#/ui/brand'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { AddAnniversary } from './AddAnniversary'
import { calculateDaysUntil, deleteAnniversary, useAnniversaries } from './anniversaries'
import { useOwnRelationship } from './useOwnRelationship'

/** How long a couple has been together, and the days they want to be reminded of. */
export function AnniversaryScreen() {
  const { relationshipId } = useLocalSearchParams<{ relationshipId: string }>()
  const { me, relationship, isLoading } = useOwnRelationship()

  // Has to come before the check for a relationship: while loading there may be none yet, and the
  // screen would claim that none was found.
  if (isLoading || !me) {
    return (
      <Screen title="Anniversaries">
        <Spinner size="large" style={{ flexGrow: 1 }} />
      </Screen>
    )
  }
  if (!relationship) {
    return (
      <Screen title="Anniversaries">
        <EmptyState icon="heart-outline" title="No relationship found" />
      </Screen>
    )
  }
  return (
    <Screen title="Anniversaries">
      <Summary names={`${me.fullName} & ${relationship.partnerName}`} since={relationship.startDate} />
      <Reminders relationshipId={relationshipId} />
    </Screen>
  )
}

/**
 * Without a start date the block shrinks to the heart and the names, as both the day count and the
 * date line hang on it.
 */
function Summary({ names, since }: { names: string; since: string | undefined }) {
  return (
    <View
      style={{
        alignItems: 'center',
        gap: space.s,
        padding: space.xl,
        borderRadius: radius.xl,
        ...brandGround,
      }}
    >
      <Icon name="heart" size={40} color="#FFFFFF" />
      <Text variant="heading" color="white" align="center">
        {names}
      </Text>
      {since && (
        <>
          <Text variant="title" level={null} color="white" align="center">
            {`Together for ${inFigures(daysSince(since))} days`}
          </Text>
          <Text color="white" align="center">{`Since ${longDate(since)}`}</Text>
        </>
      )}
    </View>
  )
}

function Reminders({ relationshipId }: { relationshipId: string }) {
  const { data: dates, isPending, refetch } = useAnniversaries(relationshipId)
  // The add form is mounted only while this is true, so closing it drops whatever state it held
  // and the next opening starts afresh.
  const [isAdding, setAdding] = useState(false)

  // A function so that early returns can pick one state, while the card and its Add button stay in
  // place in each of them. The order matters: missing data counts as an error only once nothing is
  // pending, and the length can be read only after that.
  const content = () => {
    if (isPending) return <Loading rows={2} />
    if (!dates) return <ErrorState onRetry={refetch} />
    if (dates.length === 0) {
      return (
        <EmptyState
          icon="notifications-outline"
          title="No Reminders Yet"
          text="Add anniversary reminders to celebrate your special moments"
        />
      )
    }
    return dates.map(({ id, anniversary_date }) => (
      <Reminder key={id} date={anniversary_date} onDelete={() => deleteAnniversary(relationshipId, id)} />
    ))
  }

  return (
    <Card
      title="Anniversary Reminders"
      action={<Button title="Add" icon="add" size="small" variant="tinted" onPress={() => setAdding(true)} />}
    >
      {content()}
      {isAdding && <AddAnniversary relationshipId={relationshipId} onClose={() => setAdding(false)} />}
    </Card>
  )
}

/**
 * The sign becomes words and the number loses it: -3 gives "3 days ago", 5 gives "In 5 days". Zero
 * is taken first, or it would read as lying ahead.
 */
function daysText(days: number) {
  if (days === 0) return 'Today! 🎉'
  const distance = counted(Math.abs(days), 'day', 'days')
  return days < 0 ? `${distance} ago` : `In ${distance}`
}

function Reminder({ date, onDelete }: { date: CalendarDate; onDelete: () => void }) {
  const { tones } = useTheme()
  const days = calculateDaysUntil(date)
  // Matters for today and later only; a negative count overrides it below with a faint icon and no
  // background.
  const tone = days === 0 ? tones.danger : tones.primary
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
      <View
        style={{ padding: 10, borderRadius: radius.m, backgroundColor: days < 0 ? undefined : tone.tint }}
      >
        <Icon name="calendar-outline" size={22} color={days < 0 ? tones.faint : tone.text} />
      </View>
      <View style={{ flex: 1 }}>
        <Text variant="strong">{longDate(date)}</Text>
        <Text
          variant={days === 0 ? 'label' : 'small'}
          color={days === 0 ? 'on-danger' : days < 0 ? 'faint' : 'secondary'}
        >
          {daysText(days)}
        </Text>
      </View>
      <IconButton icon="close" label={`Delete ${longDate(date)}`} size={20} onPress={onDelete} />
    </View>
  )
}
