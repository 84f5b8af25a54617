import type { Slice } from './slice'

/** Held values: posts and their likes. */
const held = {}

// biome-ignore lint/complexity/noBannedTypes: filled by its family
type Actions = {}

export type PostsSlice = typeof held & Actions

export const postsSlice: Slice<PostsSlice> = () => ({ ...held })
