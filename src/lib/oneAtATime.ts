const lines = new Map<string, Promise<unknown>>()

/** Runs tasks of one key one after another, in the order they came: two quick taps must not overtake each other. */
export function oneAtATime<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
  const turn = (lines.get(key) ?? Promise.resolve()).then(task, task)
  lines.set(key, turn)
  const leave = () => {
    if (lines.get(key) === turn) lines.delete(key)
  }
  turn.then(leave, leave)
  return turn
}
