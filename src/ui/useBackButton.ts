import { useNavigation } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { BackHandler } from 'react-native'

/**
 * What the phone's back button does inside a screen; without `onBack` it leaves the screen. A screen that was opened above
 * this one has its own way back.
 */
export function useBackButton(onBack: (() => void) | undefined) {
  const navigation = useNavigation()
  const isNeeded = Boolean(onBack)
  const goBack = useEffectEvent(() => {
    if (!navigation.isFocused()) return false
    onBack?.()
    return true
  })
  useEffect(() => {
    if (!isNeeded) return
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => goBack())
    return () => subscription.remove()
  }, [isNeeded])
}
