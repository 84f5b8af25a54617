import type { Slice } from './slice'

/** Held values: relationships, requests, disputes and alerts. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type RelationshipsSlice = typeof held & Actions

export const relationshipsSlice: Slice<RelationshipsSlice> = () => ({ ...held })
