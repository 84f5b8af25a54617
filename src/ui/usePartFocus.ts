import type { RefObject } from 'react'
import type { View } from 'react-native'

/** A phone has no focus to move. */
export function usePartFocus(_part: string | number | undefined, _content: RefObject<View | null>) {}
