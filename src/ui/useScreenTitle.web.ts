/*
 * Sets the tab's title only while its screen has focus, so screens kept mounted beneath don't
 * overwrite it.
 */
import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'

const PRODUCT = 'Tethervow'

export function useScreenTitle(title: string) {
  const isFocused = useIsFocused()
  useEffect(() => {
    if (isFocused) document.title = title && title !== PRODUCT ? `${title} · ${PRODUCT}` : PRODUCT
  }, [isFocused, title])
}
