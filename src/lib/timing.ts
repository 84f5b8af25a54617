export const pause = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

/** Gives up waiting after the limit; the operation itself goes on, and its late result is dropped. */
export function withTimeout<Result>(
  operation: PromiseLike<Result>,
  limitMs: number,
  label: string,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(`${label} timed out after ${limitMs}ms`)), limitMs)
    operation.then(resolve, reject).then(() => clearTimeout(timer))
  })
}
