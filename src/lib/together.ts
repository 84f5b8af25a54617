/** Whoever asks for the same in one moment gets one answer. Whoever asks later has it read anew. */
export function together<Answer>(read: (key: string) => Promise<Answer>) {
  const answers = new Map<string, Promise<Answer>>()
  return (key: string): Promise<Answer> => {
    const known = answers.get(key)
    if (known) return known
    const answer = read(key)
    answers.set(key, answer)
    queueMicrotask(() => answers.delete(key))
    return answer
  }
}
