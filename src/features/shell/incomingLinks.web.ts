// Read before the router tidies the address: an account link carries its values behind the "#".
const pageAddress = globalThis.location?.href ?? null

/** The address of the page. */
export const launchLink = async () => pageAddress

/** In the browser every link loads a page of its own. */
export const onIncomingLink = (_take: (url: string) => void) => () => {}
