/*
 * Draws a large picture card for a dating profile, with name, age, city, number of photos and
 * compatibility laid over it. The layers stack in the order they are written: the photo or a
 * placeholder, then a shade that darkens the lower half, then the white text, which so stays
 * readable on a bright photo. Everything comes from the props; no state is kept.
 */
import { StyleSheet, View } from 'react-native'
import { gradient } from '#/ui/gradient'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { VerifiedMark } from '#/ui/VerifiedMark'
import { type DatingProfile, mainPhoto } from './datingProfiles'

interface Props {
  profile: DatingProfile
  /** From 0 to 100, once it is known. */
  compatibility: number | undefined
}

/**
 * `Boolean(compatibility)` below matters for 0: `0 && ...` would yield the number itself, and
 * React Native does not allow bare text outside a Text. Both 0 and undefined therefore show no
 * pill.
 */
export function ProfileHero({ profile, compatibility }: Props) {
  // `user` and `age` can be missing; with neither, the heading reads 'Unknown, ?'.
  const { user, photos, age, location_city } = profile
  const photo = mainPhoto(profile)
  // Either check is enough for the mark, the identity or the phone number.
  const isVerified = user?.id_verified || user?.phone_verified
  return (
    <View style={styles.hero}>
      {photo ? (
        <Photo
          uri={photo}
          label={`Photo of ${user?.full_name || 'this member'}`}
          style={StyleSheet.absoluteFill}
        />
      ) : (
        <View style={[StyleSheet.absoluteFill, styles.empty]}>
          <Icon name="image-outline" size={72} color="#FFFFFF99" />
        </View>
      )}
      <View style={styles.shade} />
      {photos.length > 0 && (
        <View style={[styles.pill, styles.count]}>
          <Icon name="images-outline" size={16} color="#FFFFFF" />
          <Text variant="label" color="white">
            {photos.length}
          </Text>
        </View>
      )}
      <View style={styles.about}>
        <View style={styles.line}>
          <Text variant="title" level={2} color="white" numberOfLines={2} style={styles.shrink}>
            {user?.full_name || 'Unknown'}, {age ?? '?'}
          </Text>
          {isVerified && <VerifiedMark label="Verified" size={24} color="#7DB4FF" />}
        </View>
        {location_city && (
          <View style={styles.line}>
            <Icon name="location" size={18} color="#FFFFFF" />
            <Text color="white" numberOfLines={2} style={styles.shrink}>
              {location_city}
            </Text>
          </View>
        )}
        {Boolean(compatibility) && (
          <View style={styles.pill}>
            <Icon name="heart" size={14} color="#FFFFFF" />
            <Text variant="label" color="white">
              {compatibility}% compatible
            </Text>
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * The hero is 1.2 times as high as it is wide, 360 for a width of 300. Its hidden overflow cuts
 * photo and shade to the rounded corners. `count` holds only a position and relies on `pill` for
 * its looks, so the two are applied together.
 */
const styles = StyleSheet.create({
  hero: { width: '100%', aspectRatio: 1 / 1.2, borderRadius: radius.xl, overflow: 'hidden' },
  empty: { alignItems: 'center', justifyContent: 'center', backgroundColor: '#3A4358' },
  shade: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    height: '50%',
    ...gradient('to bottom, rgba(0, 0, 0, 0), rgba(0, 0, 0, 0.7)'),
  },
  count: { position: 'absolute', top: space.m, right: space.m },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: space.xs,
    borderRadius: radius.round,
    backgroundColor: '#00000099',
  },
  about: { position: 'absolute', left: space.l, right: space.l, bottom: space.l, gap: space.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrink: { flexShrink: 1 },
})
