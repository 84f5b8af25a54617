import { type ImageStyle, StyleSheet, type TextStyle, type ViewStyle } from 'react-native'
import { type Look, useTheme } from './ThemeProvider'

type Styles = Record<string, ViewStyle | TextStyle | ImageStyle>

/**
 * A style sheet that follows the theme: `const useStyles = themedStyles(({ colors, tones }) => ({ … }))`, then
 * `const styles = useStyles()` in the component. Each look's sheet is built once.
 */
export function themedStyles<Sheet extends Styles>(build: (look: Look) => Sheet & Styles): () => Sheet {
  const sheets = new WeakMap<Look, Sheet>()
  // biome-ignore lint/correctness/noComponentHookFactories: made once, when the module is loaded
  return function useStyles() {
    const { look } = useTheme()
    let sheet = sheets.get(look)
    if (!sheet) {
      sheet = StyleSheet.create(build(look)) as Sheet
      sheets.set(look, sheet)
    }
    return sheet
  }
}
