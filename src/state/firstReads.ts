import type { AppState } from './store'

/** What of the shared state can be read without being told which. */
export type Family = {
  [Name in keyof AppState]: Name extends `load${string}`
    ? AppState[Name] extends () => Promise<void>
      ? Name
      : never
    : never
}[keyof AppState]

/** The reads that the start-up load has begun for the signed-in member. Screens wait for them and ask for nothing twice. */
export const firstReads = new Map<Family, Promise<unknown>>()
