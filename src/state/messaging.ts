import type { Slice } from './slice'

/** Held values: conversations and messages. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type MessagingSlice = typeof held & Actions

export const messagingSlice: Slice<MessagingSlice> = () => ({ ...held })
