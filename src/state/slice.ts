import type { StateCreator } from 'zustand'
import type { AppState } from './store'

/** One family of the shared state: its held values, its actions, and nothing of the other families' insides. */
export type Slice<Family> = StateCreator<AppState, [], [], Family>
