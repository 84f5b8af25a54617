/*
 * Draws the couple's certificate from plain props, with no loading and no state of its own. A
 * faint watermark lies under a framed column of seal, names, badge, facts, optional photo and
 * number. Colours are fixed constants instead of theme tones, and the styles at the end combine
 * them with the shared spacing, radius, gradient and shadow helpers.
 */
import { StyleSheet, View } from 'react-native'
import { longDate } from '#/lib/dates'
import { relationshipTypes } from '#/state/registry/relationshipTypes'
import { gradient } from '#/ui/gradient'
import { Icon } from '#/ui/Icon'
import { radius, shadow, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Rings } from '#/ui/Rings'
import { Text } from '#/ui/Text'

interface Props {
  /**
   * The printed number is made from its first eight characters, in capitals, with a space before
   * the last four: "a1b2c3d4-e5" becomes "A1B2 C3D4".
   */
  id: string
  names: [string, string]
  /**
   * Looked up among the relationship types by value to print the title; a value not in that list
   * leaves the fact blank.
   */
  type: string
  since: string | undefined
  issued: string
  /**
   * Null leaves the photo out altogether, frame included.
   */
  photo: string | null
}

/** Short enough to be read out, and its own for every certificate. */
const numberOf = (id: string) =>
  id
    .slice(0, 8)
    .toUpperCase()
    .replace(/(?=.{4}$)/, ' ')

/** A document to keep and to show: ivory, ink and gold in every theme, like paper. */
export function Certificate({ id, names, type, since, issued, photo }: Props) {
  // Label and value pairs, printed in this order. The label doubles as the React key, so no two
  // rows may share one.
  const facts = [
    ['Relationship Type:', relationshipTypes.find(({ value }) => value === type)?.title ?? ''],
    ['Since:', longDate(since)],
    ['Issued:', longDate(issued)],
  ]
  // The watermark comes before the frame so that the text is painted over it, and its absolute
  // position keeps it from taking up room in the layout.
  return (
    <View role="article" aria-label="Official Couple Certificate" style={styles.paper}>
      <View style={styles.watermark}>
        <Rings size={190} color="#F9F2E0" softColor="#FBF6E9" />
      </View>
      <View style={styles.frame}>
        <Seal />
        <Text variant="label" level={2} align="center" style={styles.title}>
          Official Couple Certificate
        </Text>
        <View style={styles.names}>
          <Name>{names[0]}</Name>
          <Text variant="title" level={null} style={{ color: GOLD_INK }}>
            &
          </Text>
          <Name>{names[1]}</Name>
        </View>
        <View style={styles.badge}>
          <Icon name="checkmark-circle" size={16} color={GREEN} />
          <Text variant="label" style={{ color: GREEN }}>
            Verified Couple
          </Text>
        </View>
        <View style={styles.facts}>
          {facts.map(([name, fact]) => (
            <View key={name} style={styles.fact}>
              <Text variant="small" style={{ color: SOFT_INK }}>
                {name}
              </Text>
              <Text variant="label" align="right" style={styles.value}>
                {fact}
              </Text>
            </View>
          ))}
        </View>
        {photo && <Photo uri={photo} label={`${names[0]} and ${names[1]}`} style={styles.photo} />}
        <Text variant="caption" align="center" style={styles.number}>
          {`Tethervow · No. ${numberOf(id)}`}
        </Text>
      </View>
    </View>
  )
}

const Name = ({ children }: { children: string }) => (
  <Text variant="title" level={null} align="center" style={{ color: INK }}>
    {children}
  </Text>
)

/** The two rings on an award's rosette. */
const Seal = () => (
  <View style={styles.seal}>
    {[0, 30, 60].map(turn => (
      <View key={turn} style={[styles.petals, { transform: [{ rotate: `${turn}deg` }] }]} />
    ))}
    <View style={styles.medal}>
      <Rings size={30} color="#FFFFFF" softColor="#F0CF86" />
    </View>
  </View>
)

/**
 * These constants must stay above the style sheet, which reads them as soon as the module loads.
 * The components further up may use them all the same, since their bodies run only at render, when
 * everything here is set.
 */
const PAPER = '#FFFCF4'
const INK = '#14284B'
const SOFT_INK = '#5B6478'
const GOLD = '#C9993A'
const GOLD_INK = '#855E12'
const GREEN = '#137333'

/**
 * The seal's sizes depend on each other. Three squares of 62, turned by 0, 30 and 60 degrees, make
 * twelve evenly spaced tips, because a square looks the same after 90. With corners rounded by 10
 * the tips reach about 40 from the centre, inside the 84 box. The medal's radius of 33 covers the
 * squares' sides, which lie 31 out, and leaves about 7 of each tip showing. On the paper, the
 * hidden overflow clips the watermark to the rounded corners.
 */
const styles = StyleSheet.create({
  paper: {
    padding: 10,
    borderRadius: radius.l,
    backgroundColor: PAPER,
    overflow: 'hidden',
    ...gradient('160deg, #FFFEFA 0%, #FFFCF4 45%, #FBF3DF 100%'),
    ...shadow.raised,
  },
  watermark: { position: 'absolute', top: 60, left: 0, right: 0, alignItems: 'center' },
  frame: {
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingTop: space.xl,
    paddingBottom: space.m,
    borderWidth: 1.5,
    borderColor: GOLD,
    borderRadius: radius.s,
    outlineWidth: 1,
    outlineStyle: 'solid',
    outlineColor: '#E7D2A0',
    outlineOffset: -6,
  },
  seal: { width: 84, height: 84, alignItems: 'center', justifyContent: 'center' },
  petals: { position: 'absolute', width: 62, height: 62, borderRadius: 10, backgroundColor: GOLD },
  medal: {
    width: 66,
    height: 66,
    borderRadius: radius.round,
    borderWidth: 2,
    borderColor: '#F6E3B4',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#1557B0',
    ...gradient('150deg, #1F6FD6, #0F3F86'),
  },
  title: { color: GOLD_INK, letterSpacing: 1.6, textTransform: 'uppercase' },
  // Breaks between the names rather than within one.
  names: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    columnGap: space.s,
    maxWidth: '100%',
  },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.m,
    paddingVertical: space.xs,
    borderRadius: radius.round,
    backgroundColor: '#E6F4EA',
  },
  facts: { alignSelf: 'stretch' },
  fact: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: space.m,
    paddingVertical: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: '#E0CFA5',
  },
  value: { flex: 1, color: INK },
  photo: {
    width: '100%',
    aspectRatio: 4 / 3,
    borderRadius: radius.s,
    borderWidth: 4,
    borderColor: '#FFFFFF',
  },
  number: { color: GOLD_INK, letterSpacing: 0.6 },
})
