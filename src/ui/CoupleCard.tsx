import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Avatar } from './Avatar'
import { gradient } from './gradient'
import { Icon } from './Icon'
import { radius, shadow, space } from './metrics'
import { Rings } from './Rings'
import { Text } from './Text'
import { mix, themedStyles, useTheme } from './theme'

interface Person {
  fullName: string
  profilePicture?: string | null | undefined
}

interface Props {
  isVerified: boolean
  /** Whose relationship it is. */
  owner: Person
  partner: Person
  /** Leads up to the title. */
  opening?: string
  /** Under the two, in large letters. */
  title?: string
  /** Below it; empty ones are left out. */
  lines?: string[]
  /** What else is known, below the picture. */
  children: ReactNode
}

/** Two people who are together, or waiting for one of them to say so. */
export function CoupleCard({ isVerified, owner, partner, opening, title, lines = [], children }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  const ink = isVerified ? 'white' : 'primary'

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
            <Avatar name={partner.fullName} uri={partner.profilePicture} size={PICTURE} />
          </View>
          <View style={styles.heart}>
            <Icon name="heart" size={26} color={isVerified ? '#D93025' : tones.danger.text} />
          </View>
        </View>
        {title && (
          <View style={styles.words}>
            {opening && <Text color={ink}>{opening}</Text>}
            <Text variant="title" level={3} color={ink} align="center">
              {title}
            </Text>
            {lines.filter(Boolean).map((line, index) => (
              <Text key={line} variant={index ? 'small' : 'strong'} color={ink} align="center">
                {line}
              </Text>
            ))}
          </View>
        )}
      </View>
      <View style={styles.facts}>{children}</View>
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
  facts: { gap: space.m, padding: space.l },
}))
