/** What a failed server function says of its failure: its own reason where it sent one. Never empty. */
export async function getEdgeFunctionErrorMessage(error: unknown): Promise<string> {
  const { message, context } = (error ?? {}) as { message?: string; context?: Partial<Response> }
  const otherwise = message || 'Edge Function failed'
  const text = await Promise.resolve(context?.text?.()).catch(() => '')
  if (!text) return otherwise
  try {
    const body = JSON.parse(text)
    return String(body?.error || body?.message || otherwise)
  } catch {
    return text
  }
}
