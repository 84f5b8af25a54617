/*
 * Runs the fade as an endless CSS animation, at half opacity midway through each 1.4 seconds,
 * without state or effects.
 */
import { View, type ViewStyle } from 'react-native'
import type { PulseProps } from './Pulse'

const breathing = {
  animationKeyframes: { '50%': { opacity: 0.5 } },
  animationDuration: '1.4s',
  animationIterationCount: 'infinite',
} as ViewStyle

export const Pulse = ({ style, children }: PulseProps) => <View style={[style, breathing]}>{children}</View>
