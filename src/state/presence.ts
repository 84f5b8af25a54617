import type { Slice } from './slice'

/** Held values: who is online. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type PresenceSlice = typeof held & Actions

export const presenceSlice: Slice<PresenceSlice> = () => ({ ...held })
