import glyphs from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Ionicons.json'
import { Text } from 'react-native'
import type { IconProps } from './iconProps'

/** The font is declared in public/index.html, so the browser fetches it beside the code. */
export function Icon({ name, size = 22, color }: IconProps) {
  return (
    <Text
      aria-hidden
      selectable={false}
      style={{
        fontFamily: 'ionicons',
        fontSize: size,
        lineHeight: size,
        width: size,
        height: size,
        color,
        textAlign: 'center',
        overflow: 'hidden',
        flexShrink: 0,
      }}
    >
      {String.fromCodePoint(glyphs[name])}
    </Text>
  )
}
