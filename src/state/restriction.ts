import type { Slice } from './slice'

/** Held values: the restriction message. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type RestrictionSlice = typeof held & Actions

export const restrictionSlice: Slice<RestrictionSlice> = () => ({ ...held })
