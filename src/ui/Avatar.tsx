import { Image } from 'expo-image'
import { useState } from 'react'
import { View } from 'react-native'
import { reachable } from '#/lib/reachable'
import { StatusIndicator } from './StatusIndicator'
import { Text } from './Text'
import { useTheme } from './theme'

interface Props {
  uri?: string | null | undefined
  /** Whose picture it is; its first letter stands in for a missing one. */
  name: string | null | undefined
  size?: number
  /** A presence status puts a dot on the corner. */
  status?: string | undefined
}

/** Decoration beside the person's name. */
export function Avatar({ uri, name, size = 44, status }: Props) {
  const { tones } = useTheme()
  const [broken, setBroken] = useState<string>()
  const round = { width: size, height: size, borderRadius: size / 2 }
  // Where a circle is nearest to its square's corner, less half a dot.
  const edge = Math.max(0, size * 0.146 - 5)
  const [initial = '?'] = name?.trim() ?? ''

  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={{ width: size, height: size }}>
      {uri && uri !== broken ? (
        <Image
          source={reachable(uri)}
          onError={() => setBroken(uri)}
          contentFit="cover"
          transition={150}
          alt=""
          recyclingKey={uri}
          style={[round, { backgroundColor: tones.neutral.tint }]}
        />
      ) : (
        <View
          style={[
            round,
            { alignItems: 'center', justifyContent: 'center', backgroundColor: tones.primary.fill },
          ]}
        >
          <Text
            variant="strong"
            color="white"
            allowFontScaling={false}
            style={{ fontSize: size * 0.42, lineHeight: size * 0.6 }}
          >
            {initial.toUpperCase()}
          </Text>
        </View>
      )}
      {status !== undefined && (
        <View style={{ position: 'absolute', right: edge, bottom: edge }}>
          <StatusIndicator status={status} size={size >= 64 ? 'medium' : 'small'} />
        </View>
      )}
    </View>
  )
}
