import type { Slice } from './slice'

/** Held values: advertisements. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type AdsSlice = typeof held & Actions

export const adsSlice: Slice<AdsSlice> = () => ({ ...held })
