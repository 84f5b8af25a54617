import type { Database, Row } from './database.types'
import { isDuplicate } from './isDuplicate'
import { newId } from './newId'
import { supabase } from './supabase'

type Tables = Database['public']['Tables']

/** Ids of rows that were sent and whose answer never came, by what they hold. */
const unanswered = new Map<string, string>()

/** When a row was sent says nothing about whether it is the same. */
const withoutTimes = (key: string, value: unknown) =>
  key === 'created_at' || key === 'updated_at' ? undefined : value

/**
 * Stores a new row and gives it back. The same content sent again, after its answer got lost, keeps its id, so that it
 * is stored once. Throws when the backend refuses. Name the columns to give back where clients may not read them all.
 */
export async function storeOnce<
  Name extends keyof Tables,
  Column extends keyof Row<Name> & string = keyof Row<Name> & string,
>(name: Name, row: Tables[Name]['Insert'], columns?: Column[]): Promise<Pick<Row<Name>, Column>> {
  const content = JSON.stringify([name, row], withoutTimes)
  const id = unanswered.get(content) ?? newId()
  unanswered.set(content, id)

  const table = () => supabase.from(name as 'posts')
  const answer = (columns?.join() ?? '*') as '*'
  const sent = await table()
    .insert({ ...row, id } as never)
    .select(answer)
    .single()
  // Something else may stand in its way: then there is no row with this id.
  const earlier = isDuplicate(sent.error) && (await table().select(answer).eq('id', id).maybeSingle()).data
  if (sent.error && !earlier) throw sent.error
  unanswered.delete(content)
  return (earlier || sent.data) as unknown as Pick<Row<Name>, Column>
}
