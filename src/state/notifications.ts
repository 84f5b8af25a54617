import type { Slice } from './slice'

/** Held values: notifications. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type NotificationsSlice = typeof held & Actions

export const notificationsSlice: Slice<NotificationsSlice> = () => ({ ...held })
