/*
 * Draws a chat's background as a plain color or as a picture under a tinted overlay, both for the
 * chat itself and for the preview in the sheet.
 */
import { StyleSheet, View } from 'react-native'
import type { Row } from '#/lib/database.types'
import { Photo } from '#/ui/Photo'

export type Background = Pick<
  Row<'chat_backgrounds'>,
  'background_type' | 'background_value' | 'opacity' | 'overlay_color'
>

/** What the member has chosen to see behind the messages. Fills what holds it. */
export function ChatGround({ background }: { background: Background | null | undefined }) {
  if (!background) return null
  const { background_type, background_value, opacity, overlay_color } = background
  if (background_type === 'color')
    return <View style={[StyleSheet.absoluteFill, { backgroundColor: background_value }]} />
  // Whatever isn't a color is drawn as a picture. Opacity 3 gives the overlay 0.3; null gives 0,
  // which leaves the picture uncovered.
  return (
    <View style={StyleSheet.absoluteFill}>
      <Photo uri={background_value} label="" style={StyleSheet.absoluteFill} />
      <View
        style={[
          StyleSheet.absoluteFill,
          { backgroundColor: overlay_color ?? '#000000', opacity: (opacity ?? 0) / 10 },
        ]}
      />
    </View>
  )
}
