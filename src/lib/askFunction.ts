import { supabase } from './supabase'

/** What a server function says of a failure. Some of it is worded for members, the rest for whoever runs the service. */
export class FunctionFailure extends Error {
  isForMembers = false
  /** There is no language model to ask. */
  hasNoModel = false
}

/** Has a server function do something and gives its answer. Throws what it says of a failure, or else the sentence. */
export async function askFunction<Answer extends object>(
  name: string,
  body: object,
  otherwise = `${name} failed`,
): Promise<Answer> {
  const { data, error } = await supabase.functions.invoke(name, { body })
  if (error) throw error
  if (data?.success !== true) {
    const failure = new FunctionFailure(data?.error || otherwise)
    failure.isForMembers = data?.isForMembers === true
    failure.hasNoModel = data?.hasNoModel === true
    throw failure
  }
  return data
}
