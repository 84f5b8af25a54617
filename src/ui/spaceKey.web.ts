import type { KeyboardEvent } from 'react'
import type { PressableProps } from 'react-native'

const switched = new Set<PressableProps['role']>(['checkbox', 'radio', 'switch'])

/** What is ticked or switched answers to the space bar too, as in any form. */
export function spaceKey(role: PressableProps['role'], onPress: PressableProps['onPress']): PressableProps {
  if (!switched.has(role)) return {}
  const press = (event: KeyboardEvent) => {
    if (event.key !== ' ') return
    event.preventDefault()
    onPress?.(event as unknown as Parameters<NonNullable<typeof onPress>>[0])
  }
  return { onKeyDown: press } as PressableProps
}
