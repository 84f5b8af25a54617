/*
 * Takes the words of a text story and shows them in their final look while they are typed. The
 * input holds no text of its own: each keystroke goes through `change` into the draft, and the
 * draft comes back as the input's value. The same text, alignment and fitted style go to
 * LineGrounds, rendered first so that the words lie over the grounds.
 */
import { StyleSheet, TextInput, View } from 'react-native'
import { growing } from '#/ui/composerPlatform'
import { LineGrounds } from './LineGrounds'
import { getFittingStyle, getTextEffectStyle, MOST_CHARACTERS, sideOf } from './textStyles'
import type { StoryDraft } from './useStoryDraft'

/**
 * Effects without an entry here fall back to '#FFFFFF99' where the placeholder is drawn.
 */
const placeholderColors: Record<string, string> = {
  'white-bg': '#00000066',
  'black-bg': '#FFFFFF80',
}

/** Where the words of a text story are written, as they will be seen. */
export function DraftText({ story: { draft, change } }: { story: StoryDraft }) {
  const { text, textEffect, textAlignment: alignment, backgroundColor } = draft
  // Fitted anew to the text on each render and shared by grounds and input; two different styles
  // would break their lines at different places.
  const textStyle = getFittingStyle(draft.textStyle, text)
  return (
    <View style={[styles.place, { alignItems: sideOf(alignment) }]}>
      <View style={styles.block}>
        <LineGrounds text={text} effect={textEffect} {...{ alignment, textStyle }} />
        <TextInput
          aria-label="Story text"
          autoFocus
          multiline
          maxLength={MOST_CHARACTERS}
          placeholder="Type or @Tag"
          placeholderTextColor={placeholderColors[textEffect] ?? '#FFFFFF99'}
          value={text}
          onChangeText={next => change({ text: next })}
          style={[
            styles.input,
            textStyle,
            getTextEffectStyle(textEffect, backgroundColor),
            { textAlign: alignment },
            growing,
          ]}
        />
      </View>
    </View>
  )
}

/**
 * The input's padding of 12 and 8 equals the default reach in LineGrounds. Change one without the
 * other and the grounds slip away from their words.
 */
const styles = StyleSheet.create({
  place: { position: 'absolute', inset: 0, justifyContent: 'center' },
  block: { maxWidth: '85%', maxHeight: '70%' },
  // Before the grounds of its lines.
  input: { position: 'relative', paddingHorizontal: 12, paddingVertical: 8, outlineWidth: 0, minWidth: 40 },
})
