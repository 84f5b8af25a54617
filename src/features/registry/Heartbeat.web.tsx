/*
 * Leaves the pulse to a CSS animation, so no JavaScript runs for each beat.
 */
import type { ReactNode } from 'react'
import { View, type ViewStyle } from 'react-native'

/**
 * ViewStyle doesn't know these keys, hence the cast. The missing ends of the keyframes come from
 * the element's own scale.
 */
const beating = {
  animationKeyframes: { '50%': { transform: [{ scale: 1.08 }] } },
  animationDuration: '3s',
  animationTimingFunction: 'ease-in-out',
  animationIterationCount: 'infinite',
} as unknown as ViewStyle

export const Heartbeat = ({ children }: { children: ReactNode }) => <View style={beating}>{children}</View>
