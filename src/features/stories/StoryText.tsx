/*
 * Draws a text story's words over the grounds of their lines, with size, effect and alignment
 * taken from the story.
 */
import { StyleSheet, Text, View } from 'react-native'
import { LineGrounds } from './LineGrounds'
import type { Status } from './story'
import { alignmentOf, DEFAULT_COLOR, getFittingStyle, getTextEffectStyle, sideOf } from './textStyles'

type Styled = Pick<
  Status,
  'text_content' | 'text_style' | 'text_effect' | 'text_alignment' | 'background_color'
>

/** The words of a text story, in the middle of their place. */
export function StoryText({ story }: { story: Styled }) {
  const alignment = alignmentOf(story.text_alignment)
  const text = story.text_content ?? ''
  // Depends on the text as well as the chosen style. Grounds and words must share this one result,
  // or the grounds would be laid out for lines of another size.
  const textStyle = getFittingStyle(story.text_style, text)
  return (
    <View style={[styles.place, { alignItems: sideOf(alignment) }]}>
      <View style={styles.block}>
        <LineGrounds text={text} effect={story.text_effect} {...{ alignment, textStyle }} />
        <Text
          style={[
            styles.text,
            textStyle,
            getTextEffectStyle(story.text_effect, story.background_color ?? DEFAULT_COLOR),
            { textAlign: alignment },
          ]}
        >
          {text}
        </Text>
      </View>
    </View>
  )
}

/**
 * The block stops at 85% of the width, so long lines wrap before the edge.
 */
const styles = StyleSheet.create({
  place: { position: 'absolute', inset: 0, justifyContent: 'center', overflow: 'hidden' },
  block: { maxWidth: '85%' },
  text: { paddingHorizontal: 12, paddingVertical: 8 },
})
