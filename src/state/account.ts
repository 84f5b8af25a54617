import type { Slice } from './slice'

/** Held values: the member, start-up load, sign-up and sign-out. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type AccountSlice = typeof held & Actions

export const accountSlice: Slice<AccountSlice> = () => ({ ...held })
