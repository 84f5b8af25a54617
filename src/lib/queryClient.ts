import { QueryClient } from '@tanstack/react-query'

/** Keeps the answers that single screens ask for. Sign-out clears it: the next member sees nothing of the last. */
export const queryClient = new QueryClient({
  defaultOptions: { queries: { staleTime: 15_000, retry: 1 } },
})
