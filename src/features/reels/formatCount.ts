/** 999, 1.0K, 12.3K, 2.5M. */
export function formatCount(count: number) {
  // Millions are tested first, since they would pass the test for thousands too.
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(1)}M`
  return count >= 1000 ? `${(count / 1000).toFixed(1)}K` : String(count)
}
