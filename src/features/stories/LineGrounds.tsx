import { StyleSheet, Text, type TextStyle, View } from 'react-native'
import { lineGroundOf, sideOf, type TextAlignment } from './textStyles'

interface Props {
  text: string
  effect: string | null
  alignment: TextAlignment
  /** Of the words that stand before them. */
  textStyle: TextStyle
  /** How far a ground reaches beyond its words. */
  reach?: { x: number; y: number }
}

const REACH = { x: 12, y: 8 }

/** A ground behind each line of words, as long as its line. Lay it under a text of the same style, width and padding. */
export function LineGrounds({ text, effect, alignment, textStyle, reach = REACH }: Props) {
  const color = lineGroundOf(effect)
  if (!color || !text) return null
  const lines = text.split('\n')
  return (
    <View aria-hidden style={styles.lines}>
      {lines.map((line, index) => {
        const isShown = line.trim() !== '' || lines.length === 1
        return (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place
            key={index}
            style={{
              maxWidth: '100%',
              alignSelf: sideOf(alignment),
              paddingHorizontal: reach.x,
              paddingVertical: reach.y,
              // Each line of words follows the last without a gap; the grounds reach into one another.
              marginTop: index ? -2 * reach.y : 0,
              backgroundColor: isShown ? color : undefined,
              ...corners[alignment],
            }}
          >
            <Text style={[textStyle, { textAlign: alignment, opacity: 0 }]}>{line.trim() || ' '}</Text>
          </View>
        )
      })}
    </View>
  )
}

const corners = {
  left: { borderTopRightRadius: 20, borderBottomRightRadius: 20 },
  center: { borderRadius: 15 },
  right: { borderTopLeftRadius: 20, borderBottomLeftRadius: 20 },
}

const styles = StyleSheet.create({
  lines: { position: 'absolute', left: 0, right: 0, top: 0, pointerEvents: 'none' },
})
