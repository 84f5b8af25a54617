/** A browser's back button belongs to its history. */
export function useBackButton(_onBack: (() => void) | undefined) {}
