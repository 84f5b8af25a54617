import type { Slice } from './slice'

/** Held values: the registry search. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type SearchSlice = typeof held & Actions

export const searchSlice: Slice<SearchSlice> = () => ({ ...held })
