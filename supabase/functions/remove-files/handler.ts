import { callBackend, databaseOnly } from '../_shared/databaseOnly.ts'

/** Removes files that the database has no more use for, named by bucket. */
export default databaseOnly<{ files: Record<string, string[]> }>(async ({ files }, env) => {
  for (const [bucket, names] of Object.entries(files)) {
    await callBackend(env, 'DELETE', `/storage/v1/object/${bucket}`, { prefixes: names })
  }
})
