import type { Slice } from './slice'

/** Held values: comments on reels. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type ReelCommentsSlice = typeof held & Actions

export const reelCommentsSlice: Slice<ReelCommentsSlice> = () => ({ ...held })
