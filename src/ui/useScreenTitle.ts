/** Names the screen in the browser's tab and history. A phone has neither. */
export function useScreenTitle(_title: string) {}
