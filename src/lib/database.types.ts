// Written by `npm run types`.
// biome-ignore lint/suspicious/noExplicitAny: replaced by the first run
export type Database = any
