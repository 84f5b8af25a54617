import { type RefObject, useEffect, useRef } from 'react'
import type { View } from 'react-native'

/** Takes the keyboard along to a screen's next part, or it would go on at the button beneath. */
export function usePartFocus(part: string | number | undefined, content: RefObject<View | null>) {
  const last = useRef(part)
  useEffect(() => {
    if (last.current === part) return
    last.current = part
    const element = content.current as unknown as HTMLElement | null
    // A field may have taken it already.
    if (!element?.contains(document.activeElement)) element?.focus({ preventScroll: true })
  }, [part, content])
}
