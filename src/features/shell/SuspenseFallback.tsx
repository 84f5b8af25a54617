import { useEffect, useState } from 'react'
import { ActivityIndicator, View } from 'react-native'

const PATIENCE_MS = 300

/**
 * Stands in a screen's place while its script is on the way. Used in place of the router's own, which shows nothing,
 * see metro.config.js. It comes with the first script, so it brings nothing along.
 */
export function SuspenseFallback() {
  const [isSlow, setIsSlow] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setIsSlow, PATIENCE_MS, true)
    return () => clearTimeout(timer)
  }, [])
  return (
    <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
      {isSlow && <ActivityIndicator size="large" color="#1A73E8" aria-label="Loading" />}
    </View>
  )
}
