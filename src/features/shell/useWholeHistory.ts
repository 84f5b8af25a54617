/** The browser's affair. */
export function useWholeHistory() {}
