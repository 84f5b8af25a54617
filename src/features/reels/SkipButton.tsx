/*
 * Shows the seconds left until SKIP_AFTER_MS has passed since openedAt, and then a button in their
 * place. What is left is worked out from the clock at each tick, so late ticks or a new mount
 * don't prolong the wait.
 */
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { TOUCH } from '#/ui/metrics'
import { SKIP_AFTER_MS } from './useOverlayAds'

interface Props {
  openedAt: number
  /** Once it can be pressed. */
  title: string
  onSkip: () => void
}

/**
 * Opened 4.4 seconds ago, 10,600 ms remain and read as 11; zero comes once less than half a second
 * is left.
 */
const secondsLeft = (openedAt: number) =>
  Math.max(0, Math.round((openedAt + SKIP_AFTER_MS - Date.now()) / 1000))

/** Counts down, and then lets the member go on. */
export function SkipButton({ openedAt, title, onSkip }: Props) {
  const [left, setLeft] = useState(() => secondsLeft(openedAt))
  useEffect(() => {
    // The state's initializer ran at mount only, so a new openedAt must be taken over here,
    // without waiting a second for the first tick.
    setLeft(secondsLeft(openedAt))
    const timer = setInterval(() => setLeft(secondsLeft(openedAt)), 1000)
    return () => clearInterval(timer)
  }, [openedAt])

  return (
    <View style={{ minHeight: TOUCH, justifyContent: 'center' }}>
      {left ? (
        <Badge title={`Skip in ${left}s`} />
      ) : (
        <Button title={title} size="small" variant="white" onPress={onSkip} />
      )}
    </View>
  )
}
