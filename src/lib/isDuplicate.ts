/** Whether a write failed because the row is there already. */
export const isDuplicate = (error: unknown) => (error as { code?: string } | null)?.code === '23505'
