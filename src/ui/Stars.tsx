/*
 * Draws a rating as a row of icons that screen readers meet as one image with one label.
 */
import { View } from 'react-native'
import { Icon } from './Icon'
import { useTheme } from './theme'

/** Five stars, as many of them filled as somebody gave. */
export function Stars({ rating, size = 18 }: { rating: number; size?: number }) {
  const { tones } = useTheme()
  // A star is filled when its number is at most the rating: 3.7 fills three, while the label still
  // says 3.7.
  return (
    <View role="img" aria-label={`${rating} of 5 stars`} style={{ flexDirection: 'row', gap: 1 }}>
      {[1, 2, 3, 4, 5].map(star => (
        <Icon
          key={star}
          name={star <= rating ? 'star' : 'star-outline'}
          size={size}
          color={tones.warning.text}
        />
      ))}
    </View>
  )
}
