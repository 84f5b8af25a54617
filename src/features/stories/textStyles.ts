import type { TextStyle } from 'react-native'
import { mediumFont } from './mediumFont'

/** How a story's text can look. The values are stored with the story. */

interface Look {
  value: string
  title: string
  /** On a story. */
  size: number
  /** On the small card in the strip. */
  cardSize: number
  font: TextStyle
}

const classic: Look = {
  value: 'classic',
  title: 'Classic',
  size: 32,
  cardSize: 11,
  font: { fontWeight: '600' },
}

export const textStyles: Look[] = [
  classic,
  {
    value: 'neon',
    title: 'Neon',
    size: 32,
    cardSize: 11,
    font: { fontWeight: '600', fontFamily: mediumFont },
  },
  {
    value: 'typewriter',
    title: 'Typewriter',
    size: 20,
    cardSize: 10,
    font: { fontWeight: '400', fontFamily: 'monospace' },
  },
  {
    value: 'elegant',
    title: 'Elegant',
    size: 24,
    cardSize: 12,
    font: { fontWeight: '600', fontFamily: 'serif' },
  },
  { value: 'bold', title: 'Bold', size: 32, cardSize: 11, font: { fontWeight: '700' } },
  {
    value: 'italic',
    title: 'Italic',
    size: 32,
    cardSize: 11,
    font: { fontWeight: '400', fontStyle: 'italic', fontFamily: 'serif' },
  },
]

const LINE_HEIGHT = 1.2

export function getTextStyle(style: string | null, isCard = false): TextStyle {
  const { size, cardSize, font } = textStyles.find(({ value }) => value === style) ?? classic
  const fontSize = isCard ? cardSize : size
  return { ...font, fontSize, lineHeight: fontSize * LINE_HEIGHT }
}

/** What can still be read when it is made to fit. */
export const MOST_CHARACTERS = 1000

/** For words on the smallest phone, between what stands over and under them. */
const ROOM = { width: 280, height: 440 }
/** Shares of the font size: Latin letters are about half as wide as high, many others and emoji are square. */
const widthOf = (character: string) => (character > '\u10FF' ? 1 : 0.54)

/** As `getTextStyle`, but a text that is too long for a story is smaller, so that all of it can be read. */
export function getFittingStyle(style: string | null, text: string): TextStyle {
  const look = getTextStyle(style)
  const widths = text.split('\n').map(line => [...line].reduce((sum, one) => sum + widthOf(one), 0))
  const heightAt = (size: number) =>
    widths.reduce((lines, width) => lines + Math.max(1, Math.ceil((width * size) / ROOM.width)), 0) *
    size *
    LINE_HEIGHT
  let fontSize = look.fontSize ?? 0
  while (fontSize > 8 && heightAt(fontSize) > ROOM.height) fontSize -= 1
  return { ...look, fontSize, lineHeight: fontSize * LINE_HEIGHT }
}

export const textEffects = [
  'default',
  'white-bg',
  'black-bg',
  'outline-white',
  'outline-black',
  'glow',
] as const

const shadow = (color: string, offset: number, radius: number): TextStyle => ({
  textShadowColor: color,
  textShadowOffset: { width: -offset, height: offset },
  textShadowRadius: radius,
})

/** The colour of the words and what shines around them; `color` is that of a glow. */
export function getTextEffectStyle(effect: string | null, color: string, isCard = false): TextStyle {
  const scale = isCard ? 0.5 : 1
  if (effect === 'white-bg') return { color: '#000000' }
  const white = { color: '#FFFFFF' }
  if (effect === 'outline-white') return { ...white, ...shadow('#FFFFFF', scale, 2 * scale) }
  if (effect === 'outline-black') return { ...white, ...shadow('#000000', scale, 2 * scale) }
  if (effect === 'glow') return { ...white, ...shadow(color, 0, isCard ? 8 : 20) }
  return white
}

/** What stands behind each line, if anything does. */
export const lineGroundOf = (effect: string | null) =>
  effect === 'white-bg' ? '#FFFFFF' : effect === 'black-bg' ? '#000000' : undefined

export const textAlignments = ['left', 'center', 'right'] as const
export type TextAlignment = (typeof textAlignments)[number]

export const alignmentOf = (alignment: string | null): TextAlignment =>
  textAlignments.find(known => known === alignment) ?? 'center'

/** Where a block stands across the story. */
export const sideOf = (alignment: TextAlignment) =>
  ({ left: 'flex-start', center: 'center', right: 'flex-end' })[alignment] as 'center'

export const next = <Value>(values: readonly Value[], value: Value): Value =>
  values[(values.indexOf(value) + 1) % values.length] as Value

export const DEFAULT_COLOR = '#1A73E8'

/** Some stand in it twice. */
export const backgroundColors =
  `#1A73E8 #1877F2 #42A5F5 #66BB6A #34A853 #EF5350 #EA4335 #FFA726 #FBBC04 #AB47BC
  #EC407A #FF5722 #00BCD4 #009688 #4CAF50 #8BC34A #CDDC39 #FFEB3B #FFC107 #FF9800 #FF5722 #F44336 #E91E63 #9C27B0
  #673AB7 #3F51B5 #2196F3 #00BCD4 #009688 #4CAF50 #000000 #FFFFFF #808080 #C0C0C0`.split(/\s+/)
