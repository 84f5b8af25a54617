import type { Platform } from '../platform'

export async function startJobs(_platform: Platform) {
  return { stop: async () => {} }
}
