/*
 * Draws one search result as a card, with the person above and their relationship below. The id
 * decides what the card can do: with one it opens the profile, shows a chevron and looks up the
 * presence; without one it can't be pressed. Relationship builds on the text from relationshipLine
 * and takes one of three forms: nothing without a text, a quiet line when no type is given, or a
 * line with badges.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import type { SearchResult } from '#/state/search/searchResults'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'
import { VerifiedMark } from '#/ui/VerifiedMark'
import { relationshipLine } from './relationshipLine'

/** Somebody found, and whether they are together with anybody. Members open their profile. */
export function ResultCard({ result }: { result: SearchResult }) {
  const { id, fullName, username, phoneNumber, profilePicture, facePhotoUrl, isRegisteredUser } = result
  const styles = useStyles()
  const { colors } = useTheme()
  // Somebody without an id has no entry to look up, so the avatar gets no status.
  const presence = useApp(state => (id ? state.userStatuses[id]?.statusType : undefined))
  const contact = [username && `@${username}`, formatPhoneNumberForDisplay(phoneNumber)].filter(Boolean)

  // The "Not Registered" badge is left out only when both isRegisteredUser and the id are there,
  // while the id alone is enough to open the profile. The picture falls back with ||, so an empty
  // profile picture also gives way to the face photo.
  return (
    <Card onPress={id ? () => router.push(`/profile/${id}`) : undefined} style={styles.card}>
      <View style={styles.person}>
        <Avatar name={fullName} uri={profilePicture || facePhotoUrl} size={56} status={presence} />
        <View style={styles.text}>
          <View style={styles.name}>
            <Text variant="heading" level={null} style={styles.shrink}>
              {fullName}
            </Text>
            {result.verifications.phone && <VerifiedMark label="Phone verified" />}
          </View>
          {contact.length > 0 && (
            <Text variant="small" color="secondary">
              {contact.join('  ·  ')}
            </Text>
          )}
          {!(isRegisteredUser && id) && <Badge title="Not Registered" />}
        </View>
        {id && <Icon name="chevron-forward" size={18} color={colors.text.secondary} />}
      </View>
      <Relationship result={result} />
    </Card>
  )
}

function Relationship({ result }: { result: SearchResult }) {
  const styles = useStyles()
  const { colors, tones } = useTheme()
  const { relationshipType, relationshipStatus, relationshipId, isRegisteredUser, similarityScore } = result
  const line = relationshipLine(result)
  // Comes after the hooks, which have to run on every render.
  if (!line) return null
  // Without a type the status only picks the icon: a lock for "private", an hourglass for any
  // other status, and none when there is no status.
  if (!relationshipType) {
    return (
      <View style={[styles.relationship, styles.line]}>
        {relationshipStatus && (
          <Icon
            name={relationshipStatus === 'private' ? 'lock-closed-outline' : 'hourglass-outline'}
            size={18}
            color={colors.text.secondary}
          />
        )}
        <Text variant="small" color="secondary" style={styles.none}>
          {line}
        </Text>
      </View>
    )
  }
  // Every status but "verified" is drawn as pending from here on, with the hourglass and the
  // pending badge. A verified one gets its badge only for a registered user or with a
  // relationshipId; otherwise the heart alone shows it.
  const isVerified = relationshipStatus === 'verified'
  // A similarityScore of 0.873 reads "Match: 87%"; a score of 0 or none gives no badge. Boolean()
  // is needed because a bare 0 would be rendered as a child, and React Native allows text only
  // inside a Text.
  return (
    <View style={styles.relationship}>
      <View style={styles.line}>
        <Icon
          name={isVerified ? 'heart' : 'hourglass-outline'}
          size={20}
          color={isVerified ? tones.danger.fill : tones.pendingText}
        />
        <Text variant="strong" style={styles.shrink}>
          {line}
        </Text>
      </View>
      <View style={styles.badges}>
        {!isVerified && <Badge title="Pending Verification" tone="pending" icon="time-outline" />}
        {isVerified && (isRegisteredUser || relationshipId) && (
          <Badge title="Verified Relationship" tone="verified" icon="shield-checkmark" />
        )}
        {Boolean(similarityScore) && (
          <Badge title={`Match: ${Math.round((similarityScore ?? 0) * 100)}%`} tone="primary" icon="scan" />
        )}
      </View>
    </View>
  )
}

/**
 * In React Native children don't shrink by default. With shrink, a long name or line gives way
 * inside its row and doesn't push the mark beside it out of the card.
 */
const useStyles = themedStyles(({ colors }) => ({
  card: { gap: space.m },
  person: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  text: { flex: 1, gap: 2 },
  name: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrink: { flexShrink: 1 },
  relationship: { gap: space.s, paddingTop: space.m, borderTopWidth: 1, borderTopColor: colors.border.light },
  none: { flexShrink: 1, fontStyle: 'italic' },
  line: { flexDirection: 'row', gap: space.s },
  badges: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
}))
