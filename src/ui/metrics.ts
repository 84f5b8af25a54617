import type { ViewStyle } from 'react-native'

/** Distances between things, in steps of four. */
export const space = { xs: 4, s: 8, m: 12, l: 16, xl: 24, xxl: 32, xxxl: 48 } as const

export const radius = { s: 8, m: 12, l: 16, xl: 24, round: 999 } as const

/** The least that a finger finds. */
export const TOUCH = 44

/** How wide a column of content grows in a wide window. */
export const column = { narrow: 440, regular: 680, wide: 1080 } as const
export type ColumnWidth = keyof typeof column

/** From this window width on there is room beside the content. */
export const WIDE_WINDOW = 900

/** Milliseconds. */
export const motion = { quick: 120, calm: 240 } as const

export const shadow = {
  card: { boxShadow: '0 1px 2px rgba(20, 32, 60, 0.05), 0 6px 20px rgba(20, 32, 60, 0.05)' },
  raised: { boxShadow: '0 2px 6px rgba(20, 32, 60, 0.08), 0 16px 40px rgba(20, 32, 60, 0.16)' },
} satisfies Record<string, ViewStyle>
