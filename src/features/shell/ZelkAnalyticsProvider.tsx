import type { PropsWithChildren } from 'react'

/** Where a usage-analytics service would stand. There is none: nobody's use of the app is recorded. */
export const ZelkAnalyticsProvider = ({ children }: PropsWithChildren) => children
