import type { PropsWithChildren } from 'react'

/** The browser brings gestures to every element by itself. */
export const GestureRoot = ({ children }: PropsWithChildren) => children
