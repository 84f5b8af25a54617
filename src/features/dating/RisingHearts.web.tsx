import { StyleSheet, View, type ViewStyle } from 'react-native'
import { Icon } from '#/ui/Icon'
import { heartColor, risingHearts } from './heartsThatRise'

const styles = StyleSheet.create({
  // The browser moves them by itself, however busy the page is.
  rising: {
    animationKeyframes: {
      '0%': { transform: 'translateY(100vh)', opacity: 0 },
      '15%': { opacity: 1 },
      '70%': { opacity: 1 },
      '100%': { transform: 'translateY(-40px)', opacity: 0 },
    },
    animationIterationCount: 'infinite',
    animationTimingFunction: 'linear',
    opacity: 0,
  } as ViewStyle,
})

/** Hearts that go up behind everything else, one after the other. */
export const RisingHearts = () => (
  <View aria-hidden style={[StyleSheet.absoluteFill, { pointerEvents: 'none', overflow: 'hidden' }]}>
    {risingHearts.map(({ left, size, duration, delay }) => (
      <View
        key={left}
        style={[
          { position: 'absolute', left },
          styles.rising,
          { animationDuration: `${duration}ms`, animationDelay: `${delay}ms` } as ViewStyle,
        ]}
      >
        <Icon name="heart" size={size} color={heartColor} />
      </View>
    ))}
  </View>
)
