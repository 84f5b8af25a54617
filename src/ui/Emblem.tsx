/*
 * Draws a fixed-size round badge from two icons, a white shield in the middle and a small red
 * heart on a white disc.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import { radius, shadow } from './metrics'

/** The shield with the heart, on the brand's blue. */
export const Emblem = () => (
  <View style={styles.circle}>
    <Icon name="shield-outline" size={46} color="#FFFFFF" />
    <View style={styles.heart}>
      <Icon name="heart" size={16} color="#D93025" />
    </View>
  </View>
)

/**
 * The heart is placed absolutely, so it overlaps the circle's lower right without pushing the
 * shield off centre. The circle's white has an alpha of `26`, about 15 %, and lets the ground
 * behind show through.
 */
const styles = StyleSheet.create({
  circle: {
    width: 92,
    height: 92,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFFFFF26',
  },
  heart: {
    position: 'absolute',
    right: 0,
    bottom: 2,
    width: 30,
    height: 30,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFFFFF',
    ...shadow.card,
  },
})
