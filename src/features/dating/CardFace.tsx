/*
 * Lays a member's details over a picture that fills the card. The picture is the first child and
 * the dots, proofs and text panel follow, so they are painted on top of it. Missing details are
 * left out or replaced: a card without a picture gets an icon, and one without a name says
 * 'Someone'. Nothing here keeps state; the whole face follows from the profile.
 */
import { StyleSheet, View } from 'react-native'
import { gradient } from '#/ui/gradient'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import type { DatingProfile } from './datingProfiles'

/**
 * Further interests are summed up in a last chip, which keeps the panel low however many there
 * are.
 */
const INTERESTS_SHOWN = 4

/** What a card shows of a member. It takes no touches: an image that can be dragged away would spoil the swipe. */
export function CardFace({ profile }: { profile: DatingProfile }) {
  // `photos` has to be an array, though it may be empty; the user, and the interests below, may be
  // missing.
  const { photos, user, age, location_city, bio } = profile
  const interests = profile.interests ?? []
  // With 6 interests this is 2, and a chip "+2" follows the first four. With 4 it is 0 and with 3
  // it is -1, and neither shows that chip.
  const further = interests.length - INTERESTS_SHOWN
  // An empty name is replaced as well, not just a missing one. The panel adds the age when there
  // is one: "Someone, 31", otherwise "Someone" alone.
  const name = user?.full_name || 'Someone'
  // The first photo is the one shown, with the account's picture as the fallback. The dots above
  // it tell how many photos there are: with three, one long dot and two short ones, and with a
  // single photo none.
  const picture = photos[0]?.photo_url ?? user?.profile_picture

  return (
    <View style={styles.face}>
      {picture ? (
        <Photo uri={picture} label="" transition={200} style={StyleSheet.absoluteFill} />
      ) : (
        <View style={[StyleSheet.absoluteFill, styles.noPicture]}>
          <Icon name="person" size={140} color="#FFFFFF66" />
        </View>
      )}
      {photos.length > 1 && (
        <View style={styles.dots}>
          {photos.map(({ id }, index) => (
            <View key={id} style={[styles.dot, index === 0 && styles.shownDot]} />
          ))}
        </View>
      )}
      <Proofs profile={profile} />
      <View style={styles.panel}>
        <Text variant="title" level={2} color="white" numberOfLines={2}>
          {age ? `${name}, ${age}` : name}
        </Text>
        {location_city && (
          <View style={styles.line}>
            <Icon name="location" size={16} color="#FFFFFF" />
            <Text color="white" numberOfLines={1} style={styles.shrink}>
              {location_city}
            </Text>
          </View>
        )}
        {bio && (
          <Text color="white" numberOfLines={2}>
            {bio}
          </Text>
        )}
        {interests.length > 0 && (
          <View style={styles.interests}>
            {interests.slice(0, INTERESTS_SHOWN).map(interest => (
              <Interest key={interest} title={interest} />
            ))}
            {further > 0 && <Interest title={`+${further}`} />}
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * Draws a plain title, so that the count of further interests can use the same chip as an
 * interest.
 */
const Interest = ({ title }: { title: string }) => (
  <View style={styles.interest}>
    <Text variant="caption" color="white">
      {title}
    </Text>
  </View>
)

/**
 * One badge for each check the member has passed, in a fixed order: phone, email, ID. Without a
 * user no flag can be read and the row stays empty. The ID badge has its own icon and colour, to
 * stand out from the other two.
 */
function Proofs({ profile: { user } }: { profile: DatingProfile }) {
  const { colors } = useTheme()
  return (
    <View style={styles.proofs}>
      {user?.phone_verified && <Proof of="Phone" color={colors.success} />}
      {user?.email_verified && <Proof of="Email" color={colors.success} />}
      {user?.id_verified && <Proof of="ID" icon="shield-checkmark" color={colors.primary} />}
    </View>
  )
}

interface ProofProps {
  /**
   * Used twice: as the visible word, and in the spoken label, where 'Phone' becomes "Phone
   * verified".
   */
  of: string
  icon?: 'checkmark-circle' | 'shield-checkmark'
  color: string
}

/**
 * The icon carries half of the meaning for those who see it, so the badge is announced as one
 * image whose label says it in words.
 */
const Proof = ({ of, icon = 'checkmark-circle', color }: ProofProps) => (
  <View role="img" aria-label={`${of} verified`} style={styles.proof}>
    <Icon name={icon} size={18} color={color} />
    <Text variant="caption" style={styles.proofTitle}>
      {of}
    </Text>
  </View>
)

/**
 * `face` clips the picture to the rounded corners and turns touches off for everything in it.
 * Colours over the picture are fixed instead of taken from the theme, because the picture behind
 * them doesn't change with it.
 */
const styles = StyleSheet.create({
  face: { flex: 1, borderRadius: radius.xl, overflow: 'hidden', pointerEvents: 'none' },
  noPicture: { alignItems: 'center', justifyContent: 'center', backgroundColor: '#3A4358' },
  dots: {
    position: 'absolute',
    top: space.m,
    left: 0,
    right: 0,
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 6,
  },
  dot: { width: 8, height: 6, borderRadius: 3, backgroundColor: '#FFFFFF80' },
  shownDot: { width: 24, backgroundColor: '#FFFFFF' },
  proofs: {
    position: 'absolute',
    top: space.xxl,
    right: space.m,
    flexDirection: 'row',
    gap: space.xs,
  },
  proof: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingVertical: 2,
    paddingLeft: 3,
    paddingRight: space.s,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFFE6',
  },
  proofTitle: { color: '#1B2233', fontWeight: '600' },
  panel: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    gap: space.xs,
    padding: space.l,
    // Room in which the shade grows dark before the text begins.
    paddingTop: 96,
    ...gradient('to bottom, rgba(0, 0, 0, 0), rgba(0, 0, 0, 0.6) 96px, rgba(0, 0, 0, 0.85)'),
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  shrink: { flexShrink: 1 },
  interests: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, paddingTop: space.xs },
  interest: {
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF33',
  },
})
