/** The route for a path with which the system opens the app. Links are taken in by the root layout. */
export const redirectSystemPath = ({ path }: { path: string; initial: boolean }) => path || '/'
