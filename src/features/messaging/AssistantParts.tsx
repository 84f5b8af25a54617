/*
 * Draws the row that stands in for an answer still to come, and the pair of buttons that rate one
 * that has. Both depend on the store's `awaitedReplies`: `AskBar` shows the row while it has
 * entries, and the buttons are locked for as long. The chosen rating belongs to the parent, which
 * gets presses through `onRate`.
 */
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'

/** What the assistant's rows have beside those of people. */

const THOUGHTS = ['Tethervow AI is thinking…', 'Analyzing your message…', 'Generating response…']
const THOUGHT_MS = 1500

export function Thinking() {
  const { tones } = useTheme()
  const [thought, setThought] = useState(0)
  useEffect(() => {
    // The updater form reads the current index, so the effect can run once with no dependencies.
    // The remainder wraps it: 0, 1, 2, then 0 again after 4.5 seconds.
    const timer = setInterval(() => setThought(one => (one + 1) % THOUGHTS.length), THOUGHT_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <View role="status" style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
      <Spinner color={tones.primary.fill} />
      <Text color="secondary">{THOUGHTS[thought]}</Text>
    </View>
  )
}

export type Rating = 1 | -1

interface RatingProps {
  /** The beginning of the answer, so that a screen reader tells the buttons of several apart. */
  about: string
  rating: Rating | undefined
  /**
   * Also called when the pressed rating is the one already given; what that means is up to the
   * parent.
   */
  onRate: (rating: Rating) => void
}

const CHOICES = [
  { rating: 1, label: 'Good answer', icon: 'thumbs-up-outline', given: 'thumbs-up' },
  { rating: -1, label: 'Bad answer', icon: 'thumbs-down-outline', given: 'thumbs-down' },
] as const

export function RatingButtons({ about, rating: chosen, onRate }: RatingProps) {
  const { colors, tones } = useTheme()
  // Looks at replies awaited anywhere, not just at the answer these buttons belong to.
  const busy = useApp(state => state.awaitedReplies.length > 0)
  return CHOICES.map(({ rating, label, icon, given }) => {
    // With no rating yet, neither button matches, so both show their outline icon and count as
    // unpressed.
    const isChosen = rating === chosen
    return (
      <Touchable
        key={rating}
        aria-label={`${label}: ${about}`}
        aria-pressed={isChosen}
        disabled={busy}
        onPress={() => onRate(rating)}
        hitSlop={8}
        style={{ padding: 6, borderRadius: radius.round }}
        activeStyle={{ backgroundColor: `${colors.text.secondary}1F` }}
      >
        <Icon
          name={isChosen ? given : icon}
          size={16}
          color={isChosen ? tones.primary.text : colors.text.secondary}
        />
      </Touchable>
    )
  })
}
