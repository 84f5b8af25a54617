import { useState } from 'react'
import { Animated, Easing, View } from 'react-native'
import { course, moments } from './comingTogether'
import { Icon } from './Icon'

const COLORS = ['#FFFFFF', '#FFD98A', '#FF9DB0']

/** Spread so that no two look alike. Those that come to rest beside the faces stay there, faintly. */
const sparks = Array.from({ length: 26 }, (_, index) => {
  const angle = ((index + 0.35) / 26) * 2 * Math.PI
  const reach = (index * 47) % 40
  const x = Math.cos(angle) * (138 + reach)
  // Clear of the words: none sinks to those below, and those above are soon out of the card.
  const height = Math.sin(angle) * (78 + reach) - 14
  const y = height < -66 ? height - 50 : Math.min(height, 56 - reach / 2)
  return {
    index,
    x,
    y,
    size: 10 + ((index * 5) % 12),
    color: COLORS[index % COLORS.length],
    isHeart: index % 3 !== 1,
    late: (index * 29) % 160,
    rest: Math.abs(x) > 128 && y > -66 && y < 50 ? 0.6 : 0,
  }
})

/** Hearts and lights that fly from where two faces touch, once. */
export function Sparks({ clock }: { clock: Animated.Value }) {
  const [flying] = useState(() =>
    sparks.map(spark => {
      const start = moments.touch + spark.late
      const end = moments.over - 500 + spark.late
      const flight = (to: number) => course(clock, 0, [start, 0], [end, to, Easing.out(Easing.poly(4))])
      return {
        ...spark,
        opacity: course(clock, 0, [start, 0], [start + 80, 1], [end - 900, 1], [end, spark.rest]),
        transform: [
          { translateX: flight(spark.x) },
          { translateY: flight(spark.y) },
          { scale: course(clock, 0.2, [start, 0.2], [start + 300, 1], [end, 0.7]) },
        ],
      }
    }),
  )
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={{ position: 'absolute', left: '50%', top: '50%', pointerEvents: 'none' }}
    >
      {flying.map(({ index, size, color, isHeart, opacity, transform }) => (
        <Animated.View
          key={index}
          style={{ position: 'absolute', left: -size / 2, top: -size / 2, opacity, transform }}
        >
          {isHeart ? (
            <Icon name="heart" size={size} color={color} />
          ) : (
            <View style={{ width: size / 2, height: size / 2, borderRadius: size, backgroundColor: color }} />
          )}
        </Animated.View>
      ))}
    </View>
  )
}
