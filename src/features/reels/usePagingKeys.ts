/** A phone pages with a finger. */
export function usePagingKeys(_scroller: unknown, _isActive: boolean, _page: (step: 1 | -1) => void) {}
