import type { Slice } from './slice'

/** Held values: follows and blocks. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type TiesSlice = typeof held & Actions

export const tiesSlice: Slice<TiesSlice> = () => ({ ...held })
