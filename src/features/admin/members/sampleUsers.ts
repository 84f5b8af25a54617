import { supabase } from '#/lib/supabase'
import { samplePeople } from '../../../../supabase/functions/create-sample-users/people'
import { postToFunction } from './postToFunction'

/** Who "Add All" adds. The backend makes them itself. */
export const SAMPLE_USERS = samplePeople

export interface SampleResult {
  success: boolean
  message?: string
  /** The failures in detail. */
  errorDetails?: string
  results?: { email: string; status: string; error?: string }[]
  /** Only where the request itself failed. */
  error?: unknown
}

/** Adds those who are missing. Never throws. */
export const createSampleUsers = () => ask('create-sample-users', 'create sample users', 'creating')

/** Deletes every sample member with all they have. Never throws. */
export const deleteSampleUsers = () => ask('delete-sample-users', 'delete sample users', 'deleting')

async function ask(name: string, what: string, doing: string): Promise<SampleResult> {
  try {
    const response = await postToFunction(name, {})
    if (!response) throw new Error(`You must be logged in to ${what}`)
    if (response.ok) return await response.json()
    throw new Error(await reasonOf(response))
  } catch (error) {
    console.error(`Error ${doing} sample users:`, error)
    return { success: false, message: (error as Error).message || `Failed to ${what}`, error }
  }
}

async function reasonOf(response: Response): Promise<string> {
  const status = `HTTP ${response.status}: ${response.statusText}`
  const text = await response.text()
  try {
    const body = JSON.parse(text)
    return body?.error || body?.message || status
  } catch {
    return text || status
  }
}

export async function getSampleUsersCount(): Promise<number> {
  const { count } = await supabase
    .from('users')
    .select('id', { count: 'exact', head: true })
    .eq('is_sample_user', true)
    .throwOnError()
  return count ?? 0
}
