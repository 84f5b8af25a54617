import { useEffect, useEffectEvent } from 'react'
import { BackHandler } from 'react-native'

/** What the phone's back button does inside a screen; without `onBack` it leaves the screen. */
export function useBackButton(onBack: (() => void) | undefined) {
  const isNeeded = Boolean(onBack)
  const goBack = useEffectEvent(() => {
    onBack?.()
    return true
  })
  useEffect(() => {
    if (!isNeeded) return
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => goBack())
    return () => subscription.remove()
  }, [isNeeded])
}
