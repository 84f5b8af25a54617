import { supabase } from './supabase'

/** Has a server function do something and gives its answer. Throws what it says of a failure, or else the sentence. */
export async function askFunction<Answer extends object>(
  name: string,
  body: object,
  otherwise = `${name} failed`,
): Promise<Answer> {
  const { data, error } = await supabase.functions.invoke(name, { body })
  if (error) throw error
  if (data?.success !== true) throw new Error(data?.error || otherwise)
  return data
}
