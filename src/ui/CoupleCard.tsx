/*
 * Shows two faces side by side with a heart between them, a heading above, words below and further
 * facts under the picture. Whether the relationship is verified picks the colours; verified and
 * new together add the gold rings, waves, sparks and the joint headline. One clock drives all
 * movement: each animated style is derived from it once, and the views pick the styles that suit
 * their state. The layers depend on their order in the markup, as later ones are drawn over
 * earlier ones.
 */
import { type ReactNode, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { Avatar } from './Avatar'
import { course, moments, useComingTogether } from './comingTogether'
import { gradient } from './gradient'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, shadow, space } from './metrics'
import { Rings } from './Rings'
import { Sparks } from './Sparks'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { mix, type ToneName, themedStyles, useTheme } from './theme'

/**
 * Spread as it is into `Face`; without `onPress` the picture can't be pressed.
 */
interface Person {
  fullName: string
  profilePicture?: string | null | undefined
  /** Leads to their profile. */
  onPress?: () => void
}

/**
 * The `lines` appear only when there are `words` or a name to head them. Their text is their React
 * key, so no two of them may be the same.
 */
interface Props {
  /**
   * Decides the strong ground, the white ink and the filled heart; without it `isNew` doesn't
   * bring up the celebration.
   */
  isVerified: boolean
  /** They have just become a couple: lets them come together before the reader's eyes, under both their names. */
  isNew?: boolean
  /** Heads the card. */
  heading?: { icon: IconName; title: string; tone?: ToneName } | undefined
  /** Whose relationship it is. */
  owner: Person
  /** Paler until they agreed. */
  partner: Person
  /** Leads up to the title. */
  opening?: string | undefined
  /** Under the two, in large letters. */
  title?: string
  /** Below it; empty ones are left out. */
  lines?: string[] | undefined
  /** In place of title and lines. */
  words?: ReactNode
  /** What else is known, below the picture. */
  children: ReactNode
}

/** Two people who are together, or waiting for one of them to say so. */
export function CoupleCard({
  isVerified,
  isNew = false,
  heading: { icon, title: head, tone = 'primary' } = {
    icon: 'shield-checkmark',
    title: 'Relationship Status',
  },
  owner,
  partner,
  opening,
  title,
  lines = [],
  words,
  children,
}: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  // The celebration needs both: a new couple that isn't verified yet keeps the ordinary opening
  // and title.
  const isJoined = isVerified && isNew
  const lead = isJoined ? 'It’s official' : opening
  // When joined, both full names replace `title`, which is then not shown at all.
  const name = isJoined ? `${owner.fullName} & ${partner.fullName}` : title
  // White stands on the verified ground, the primary ink on the pale tint that shows without it.
  const ink = isVerified ? 'white' : 'primary'
  const clock = useComingTogether(isVerified, isNew, [owner.profilePicture, partner.profilePicture])
  // Built once, from the clock of the first render, so that later renders keep the same animated
  // values. This relies on the hook handing back the same clock each time; another one would be
  // ignored here.
  const [motion] = useState(() => movementsOf(clock))

  return (
    <View style={styles.card}>
      <View style={styles.hero}>
        {isJoined && <Animated.View style={[styles.dawn, motion.dawn]} />}
        {isVerified && <Animated.View style={[styles.verified, motion.ground]} />}
        <View style={styles.watermark} needsOffscreenAlphaCompositing>
          <Rings
            size={230}
            color={isVerified ? '#FFFFFF' : tones.primary.fill}
            softColor={isVerified ? '#FFFFFF' : tones.primary.fill}
          />
        </View>
        <Animated.View style={[styles.head, isVerified && motion.head]}>
          <Icon name={icon} size={20} color={isVerified ? '#FFFFFF' : tones[tone].text} />
          <Text variant="strong" level={2} color={ink}>
            {head}
          </Text>
        </Animated.View>
        <Animated.View style={[styles.couple, isJoined && motion.joined]}>
          {isJoined && (
            <>
              <Animated.View style={[styles.wave, motion.firstWave]} />
              <Animated.View style={[styles.wave, motion.secondWave]} />
              <Sparks clock={clock} />
            </>
          )}
          <Animated.View style={[styles.person, styles.first, motion.owner]}>
            {isJoined && <Animated.View style={[styles.ring, motion.ring]} />}
            <Face {...owner} />
          </Animated.View>
          <Animated.View style={[styles.person, motion.partner]}>
            {isJoined && <Animated.View style={[styles.ring, motion.ring]} />}
            <Face {...partner} />
            <Animated.View style={[styles.veil, motion.veil]} />
          </Animated.View>
          {isJoined && (
            <Animated.View style={[styles.upperRing, motion.owner]}>
              <Animated.View style={[styles.line, motion.ring]} />
            </Animated.View>
          )}
          <Animated.View style={[styles.heart, isVerified && motion.heart]}>
            <Icon
              name={isVerified ? 'heart' : 'heart-outline'}
              size={26}
              color={isVerified ? '#D93025' : tones.danger.text}
            />
          </Animated.View>
        </Animated.View>
        {(words || name) && (
          <Animated.View
            aria-live={isNew ? 'polite' : undefined}
            style={[styles.words, isVerified && motion.words, isJoined && { marginTop: space.m }]}
          >
            {words}
            {lead && (
              <Text
                variant={isJoined ? 'heading' : 'body'}
                level={null}
                color={ink}
                style={isJoined && { color: GOLD }}
              >
                {lead}
              </Text>
            )}
            {name && (
              <Text variant="title" level={3} color={ink} align="center">
                {name}
              </Text>
            )}
            {lines.filter(Boolean).map((line, index) => (
              <Text key={line} variant={index ? 'small' : 'strong'} color={ink} align="center">
                {line}
              </Text>
            ))}
          </Animated.View>
        )}
      </View>
      <View style={styles.facts}>{children}</View>
    </View>
  )
}

/**
 * The touchable is as round as the picture it holds, and takes its label from the name, since the
 * picture carries no visible text.
 */
function Face({ fullName, profilePicture, onPress }: Person) {
  const picture = <Avatar name={fullName} uri={profilePicture} size={PICTURE} />
  if (!onPress) return picture
  return (
    <Touchable aria-label={`Profile of ${fullName}`} onPress={onPress} style={{ borderRadius: radius.round }}>
      {picture}
    </Touchable>
  )
}

/**
 * Width and height of a face, without its frame.
 */
const PICTURE = 104
/**
 * Used twice, and both must agree: as the padding that leaves a rim around the picture, where the
 * gold behind it shows, and as the border width of the ring drawn on top.
 */
const RING = 5
/**
 * A face with its rim on both sides: 104 + 2 * 5 = 114. The upper ring takes this size at the left
 * top corner of the pair, and so covers the first frame exactly.
 */
const FRAME = PICTURE + 2 * RING
/**
 * How far the second frame reaches over the first. The pair is 114 + 114 - 14 = 200 + 14 = 214
 * wide at rest.
 */
const OVERLAP = 14
/** How far each stands from their place beside the other while they wait, and before they come together. */
const APART = 22
/**
 * The distance each draws back to before they meet. With 46 to either side and the overlap of 14,
 * the frames are 92 - 14 = 78 apart, against 44 - 14 = 30 at `APART`.
 */
const FARTHEST = 46

/**
 * Starts fast and slows down towards the end of a step.
 */
const soft = Easing.out(Easing.cubic)

/** They draw back, meet, and from where they touch the card takes its colour. */
function movementsOf(clock: Animated.Value) {
  // The steps in each course below run from early to late. Whoever changes these moments has to
  // keep that order, also for the sums: `settled + 900` in the heart's course must not come after
  // `over`.
  const { drawnApart, touch, settled, told, over } = moments
  // Movement of one face, mirrored by `side`: -1 is the left one, 1 the right one. The owner goes
  // from -22 out to -46, then past their place to 7 at `touch`, and back to 0 with a slight
  // overshoot. As the partner is at -7 by then, the frames overlap by 28 instead of 14 for that
  // moment. The tilt is counted in plain numbers and turned into degrees at the end, because a
  // rotation has to be a string with a unit.
  const way = (side: 1 | -1) => ({
    transform: [
      {
        translateX: course(
          clock,
          side * APART,
          [drawnApart, side * FARTHEST, soft],
          [touch, side * -7, Easing.in(Easing.cubic)],
          [settled, 0, Easing.out(Easing.back(2.4))],
        ),
      },
      {
        rotate: course(clock, 0, [drawnApart, side * 5], [touch, side * -4], [settled, 0, soft]).interpolate({
          inputRange: [-10, 10],
          outputRange: ['-10deg', '10deg'],
        }),
      },
    ],
  })
  // A circle that spreads from between the faces and fades. It stays invisible until `touch +
  // delay`, is at half opacity 60 later and gone after 1100, while its scale goes from 0.5 to 2.6:
  // from 75 to 390 across, for a width of 150. With a delay of 260 the second one begins while the
  // first still spreads.
  const wave = (delay: number) => ({
    opacity: course(clock, 0, [touch + delay, 0], [touch + delay + 60, 0.5], [touch + delay + 1100, 0, soft]),
    transform: [{ scale: course(clock, 0.5, [touch + delay, 0.5], [touch + delay + 1100, 2.6, soft]) }],
  })
  // Fades in from `start` to `end`. The first step repeats the 0, so that nothing shows early. As
  // such a style begins invisible, the heading and the words take theirs only when verified;
  // otherwise they are drawn without it.
  const appears = (start: number, end: number) => course(clock, 0, [start, 0], [end, 1])
  return {
    owner: way(-1),
    partner: way(1),
    veil: { opacity: course(clock, 0.4, [drawnApart, 0.4], [touch, 0]) },
    dawn: {
      opacity: course(clock, 1, [told, 1], [over, 0]),
      transform: [{ scale: course(clock, 0, [touch - 40, 0], [settled, 1, soft]) }],
    },
    ground: { opacity: appears(settled - 250, told) },
    head: { opacity: appears(touch + 150, settled) },
    heart: {
      transform: [
        {
          scale: course(
            clock,
            1,
            [drawnApart, 0, Easing.in(Easing.quad)],
            [touch, 0],
            [touch + 420, 1, Easing.out(Easing.back(3))],
            [settled + 200, 1],
            [settled + 340, 1.22],
            [settled + 520, 1],
            [settled + 640, 1.16],
            [settled + 900, 1],
            [over, 1],
          ),
        },
      ],
    },
    words: {
      opacity: appears(touch + 350, told),
      transform: [{ translateY: course(clock, 22, [touch + 350, 22], [told, 0, soft]) }],
    },
    joined: { transform: [{ scale: course(clock, 1, [touch, 1], [settled, 1.14, soft]) }] },
    ring: { opacity: appears(touch, settled) },
    firstWave: wave(0),
    secondWave: wave(260),
  }
}

/**
 * Marks the new couple: the line above their names, the fill behind the faces and the ring on top.
 */
const GOLD = '#FFD98A'
/**
 * Diameter of the circle of colour that grows from the faces over the picture. It is cut off at
 * the edges of `hero`, which hides its overflow.
 */
const DAWN = 1000
/**
 * Where the middle of that circle lies, counted from the top of `hero`: its `top` is 112 - 500 =
 * -388. The number is fixed, so it has to follow when the heading, padding or gap above the faces
 * changes.
 */
const FACES_AT = 112

/**
 * The offsets that go with `left: '50%'` are half of the width each time, such as -75 for the wave
 * of 150 and -23 for the heart of 46. Change them together, or the shape leaves the middle.
 */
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
  dawn: {
    position: 'absolute',
    left: '50%',
    top: FACES_AT - DAWN / 2,
    width: DAWN,
    height: DAWN,
    marginLeft: -DAWN / 2,
    borderRadius: DAWN / 2,
    backgroundColor: tones.primary.fill,
  },
  verified: {
    ...StyleSheet.absoluteFill,
    backgroundColor: tones.primary.fill,
    ...gradient(
      `155deg, ${tones.primary.fill} 0%, ${mix(tones.primary.fill, '#000000', 0.25)} 60%, ${mix(tones.primary.fill, '#000000', 0.45)} 100%`,
    ),
  },
  watermark: { position: 'absolute', right: -70, bottom: -60, opacity: 0.07 },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  couple: { flexDirection: 'row', alignSelf: 'center' },
  wave: {
    position: 'absolute',
    left: '50%',
    top: '50%',
    width: 150,
    height: 150,
    marginLeft: -75,
    marginTop: -75,
    borderRadius: 75,
    borderWidth: 3,
    borderColor: '#FFFFFF',
  },
  person: {
    padding: RING,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF',
    ...shadow.raised,
  },
  first: { marginRight: -OVERLAP },
  // Makes the face paler. Were the face itself half transparent, browsers would draw the frame's shadow into its corners.
  veil: {
    ...StyleSheet.absoluteFill,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF',
    pointerEvents: 'none',
  },
  ring: { ...StyleSheet.absoluteFill, borderRadius: radius.round, backgroundColor: GOLD },
  // Linked like the brand's two: the first ring shows over the second face, and the heart hides where it would end.
  upperRing: { position: 'absolute', left: 0, top: 0, width: FRAME, height: FRAME },
  line: { flex: 1, borderRadius: FRAME / 2, borderWidth: RING, borderColor: GOLD },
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
