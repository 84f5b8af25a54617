import type { Slice } from './slice'

/** Held values: reports of content. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type ReportsSlice = typeof held & Actions

export const reportsSlice: Slice<ReportsSlice> = () => ({ ...held })
