import type { Slice } from './slice'

/** Held values: reels and their likes. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type ReelsSlice = typeof held & Actions

export const reelsSlice: Slice<ReelsSlice> = () => ({ ...held })
