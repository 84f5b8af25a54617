import { type DimensionValue, View } from 'react-native'
import { radius, space } from './metrics'
import { Pulse } from './Pulse'
import { useTheme } from './theme'

interface Props {
  width?: DimensionValue
  height?: number
  round?: boolean
}

/** Stands where something is about to be. */
export function Skeleton({ width = '100%', height = 16, round = false }: Props) {
  const { colors } = useTheme()
  return (
    <Pulse
      style={{
        width,
        height,
        borderRadius: round ? height / 2 : radius.s,
        backgroundColor: colors.background.tertiary,
      }}
    />
  )
}

/** A person or thing with two lines, as most lists have them. */
const SkeletonRow = () => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m, paddingVertical: space.m }}>
    <Skeleton width={44} height={44} round />
    <View style={{ flex: 1, gap: space.s }}>
      <Skeleton width="55%" />
      <Skeleton width="80%" height={12} />
    </View>
  </View>
)

/** A screen or card whose content is on its way. */
export const Loading = ({ label = 'Loading', rows = 4 }: { label?: string; rows?: number }) => (
  <View role="status" aria-label={label} aria-busy>
    {Array.from({ length: rows }, (_, row) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
      <SkeletonRow key={row} />
    ))}
  </View>
)
