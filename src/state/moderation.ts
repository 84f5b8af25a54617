import type { Slice } from './slice'

/** Held values: what staff do to content. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type ModerationSlice = typeof held & Actions

export const moderationSlice: Slice<ModerationSlice> = () => ({ ...held })
