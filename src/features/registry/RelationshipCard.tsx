import { View } from 'react-native'
import { longDate } from '#/lib/dates'
import type { Relationship } from '#/state/records'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { gradient } from '#/ui/gradient'
import { Icon } from '#/ui/Icon'
import { radius, shadow, space } from '#/ui/metrics'
import { Rings } from '#/ui/Rings'
import { Text } from '#/ui/Text'
import { mix, themedStyles, useTheme } from '#/ui/theme'
import { relationshipLabel } from './relationshipTypes'

interface Props {
  relationship: Pick<Relationship, 'partnerName' | 'type' | 'status' | 'startDate'>
  /** Whose relationship it is. */
  owner: { fullName: string; profilePicture?: string | undefined }
  partnerPicture: string | undefined
}

/** Two people who are together, or waiting for one of them to say so. */
export function RelationshipCard({ relationship, owner, partnerPicture }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  const { partnerName, type, status, startDate } = relationship
  const isVerified = status === 'verified'
  const ink = isVerified ? 'white' : 'primary'
  const since = longDate(startDate)

  return (
    <View style={styles.card}>
      <View style={[styles.hero, isVerified && styles.verified]}>
        <View style={styles.watermark} needsOffscreenAlphaCompositing>
          <Rings
            size={230}
            color={isVerified ? '#FFFFFF' : tones.primary.fill}
            softColor={isVerified ? '#FFFFFF' : tones.primary.fill}
          />
        </View>
        <View style={styles.head}>
          <Icon name="shield-checkmark" size={20} color={isVerified ? '#FFFFFF' : tones.primary.text} />
          <Text variant="strong" level={2} color={ink}>
            Relationship Status
          </Text>
        </View>
        <View style={styles.couple}>
          <View style={[styles.person, styles.first]}>
            <Avatar name={owner.fullName} uri={owner.profilePicture} size={PICTURE} />
          </View>
          <View style={[styles.person, !isVerified && styles.expected]}>
            <Avatar name={partnerName} uri={partnerPicture} size={PICTURE} />
          </View>
          <View style={styles.heart}>
            <Icon name="heart" size={26} color={isVerified ? '#D93025' : tones.danger.text} />
          </View>
        </View>
        <View style={styles.words}>
          <Text variant="title" level={3} color={ink} align="center">
            {partnerName}
          </Text>
          <Text variant="strong" color={ink} align="center">
            {relationshipLabel(type)}
          </Text>
          {since !== '' && (
            <Text variant="small" color={ink} align="center">
              Since {since}
            </Text>
          )}
        </View>
      </View>
      <View style={styles.facts}>
        <Text variant="label" color="secondary" style={styles.grow}>
          Status
        </Text>
        {isVerified ? (
          <Badge title="Verified" tone="verified" icon="checkmark-circle" />
        ) : (
          <Badge title="Pending Confirmation" tone="pending" icon="time-outline" />
        )}
      </View>
      {status === 'pending' && (
        <Text variant="small" color="secondary" style={styles.note}>
          Waiting for {partnerName} to confirm this relationship
        </Text>
      )}
    </View>
  )
}

const PICTURE = 104

const useStyles = themedStyles(({ colors, tones }) => ({
  card: {
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
    overflow: 'hidden',
    ...shadow.card,
  },
  hero: {
    gap: space.l,
    padding: space.l,
    paddingBottom: space.xl,
    overflow: 'hidden',
    backgroundColor: tones.primary.tint,
  },
  verified: {
    backgroundColor: tones.primary.fill,
    ...gradient(
      `155deg, ${tones.primary.fill} 0%, ${mix(tones.primary.fill, '#000000', 0.25)} 60%, ${mix(tones.primary.fill, '#000000', 0.45)} 100%`,
    ),
  },
  watermark: { position: 'absolute', right: -70, bottom: -60, opacity: 0.07 },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  couple: { flexDirection: 'row', alignSelf: 'center' },
  person: {
    padding: 4,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF',
    ...shadow.raised,
  },
  first: { marginRight: -14 },
  expected: { opacity: 0.75 },
  heart: {
    position: 'absolute',
    left: '50%',
    bottom: -10,
    width: 46,
    height: 46,
    marginLeft: -23,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF',
    ...shadow.card,
  },
  words: { alignItems: 'center', gap: 2, marginTop: space.xs },
  facts: { flexDirection: 'row', alignItems: 'center', gap: space.m, padding: space.l },
  grow: { flex: 1 },
  note: { paddingHorizontal: space.l, paddingBottom: space.l, marginTop: -space.xs },
}))
