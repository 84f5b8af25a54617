import type { Slice } from './slice'

/** Held values: comments on posts. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type CommentsSlice = typeof held & Actions

export const commentsSlice: Slice<CommentsSlice> = () => ({ ...held })
