/** Runs a task that must not fail towards its caller: a failure is logged and answered with `otherwise`. */
export async function attempt<Result, Otherwise>(
  log: string,
  otherwise: Otherwise,
  task: () => Promise<Result>,
): Promise<Result | Otherwise> {
  try {
    return await task()
  } catch (error) {
    console.error(log, error)
    return otherwise
  }
}
