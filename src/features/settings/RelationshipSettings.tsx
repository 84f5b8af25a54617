/*
 * Lists the details of one relationship, and offers its certificate and the taking back of
 * registrations that still wait for the partner. The details come from the `relationship` prop,
 * while the waiting registrations are picked from the store's list, so the two may concern
 * different records. Rows without data to show are left out.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { longDate } from '#/lib/dates'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import type { Relationship, User } from '#/state/records'
import { takeBackRegistration } from '#/state/registry/takeBackRegistration'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { ListRow } from '#/ui/ListRow'
import { ProfileVisibilityRow } from './ProfileVisibilityRow'
import { Section } from './Section'

interface Props {
  me: User
  relationship: Relationship
}

/** The member's relationship as it is registered. */
export function RelationshipSettings({ me, relationship }: Props) {
  const { id, status, partnerName, partnerPhone, startDate } = relationship
  // The whole list is selected and narrowed below, during rendering, because filtering in the
  // selector would give a new array on each run.
  const relationships = useApp(state => state.userRelationships)
  // Also one beside a relationship that is confirmed.
  const waiting = relationships.filter(one => one.userId === me.id && one.status === 'pending')
  // Decides the badge and whether the certificate row appears. A status that is neither "verified"
  // nor "pending" is shown as "Ended".
  const isVerified = status === 'verified'
  // An empty string here hides the anniversary row, so it doesn't appear with a blank date.
  const since = longDate(startDate)
  // Each waiting registration gets its own row, so there may be none or several. Its text uses
  // that registration's partner name, which can differ from the one shown above, and falls back to
  // "Your partner" when the name is empty.
  return (
    <Section icon="heart-outline" title="Relationship Settings">
      <ListRow
        icon="ribbon-outline"
        title="Relationship Status"
        trailing={
          <View>
            {isVerified ? (
              <Badge title="Verified" tone="verified" icon="checkmark-circle" />
            ) : (
              <Badge title={status === 'pending' ? 'Pending' : 'Ended'} tone="pending" icon="time-outline" />
            )}
          </View>
        }
      />
      <ListRow icon="person-outline" title="Partner Name" subtitle={partnerName} />
      {partnerPhone !== '' && (
        <ListRow
          icon="call-outline"
          title="Partner Phone"
          subtitle={formatPhoneNumberForDisplay(partnerPhone)}
        />
      )}
      {since !== '' && <ListRow icon="calendar-outline" title="Anniversary Date" subtitle={since} />}
      <ProfileVisibilityRow me={me} icon="eye-outline" title="Who Can See My Relationship?" />
      {isVerified && (
        <ListRow
          icon="download-outline"
          title="Download Certificate"
          onPress={() => router.push(`/certificates/${id}`)}
        />
      )}
      {waiting.map(registration => (
        <ListRow
          key={registration.id}
          icon="arrow-undo"
          tone="danger"
          title="Take Back Registration"
          subtitle={`${registration.partnerName || 'Your partner'} hasn't accepted yet`}
          onPress={() => takeBackRegistration(registration)}
        />
      ))}
    </Section>
  )
}
