import { type ColorValue, View } from 'react-native'

interface Props {
  /** Height; the pair is one and a half times as wide. */
  size?: number
  color: ColorValue
  /** The second ring. */
  softColor: ColorValue
}

/** Tethervow's mark: two rings, each passing once over the other. */
export function Rings({ size = 48, color, softColor }: Props) {
  const ring = {
    position: 'absolute',
    width: size,
    height: size,
    borderRadius: size / 2,
    borderWidth: size * 0.16,
  } as const
  const first = { ...ring, left: 0, top: 0, borderColor: color }

  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={{ width: size * 1.475, height: size }}
    >
      <View style={first} />
      <View style={{ ...ring, left: size * 0.475, top: 0, borderColor: softColor }} />
      {/* The first ring again, above the second in their upper crossing only. */}
      <View style={{ position: 'absolute', width: size, height: size / 2, overflow: 'hidden' }}>
        <View style={first} />
      </View>
    </View>
  )
}
