/*
 * Reads and changes the two catalogues that members choose from, date options and interests. Each
 * change goes through write, which reports the outcome, reloads the staff lists and returns
 * whether it worked. Deleting asks first, in remove. Screens need no error handling of their own
 * for a failed change.
 */
import { useQuery } from '@tanstack/react-query'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { changedRow } from '#/lib/changedRow'
import type { Row } from '#/lib/database.types'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { supabase } from '#/lib/supabase'

type Catalogue = 'dating_date_options' | 'dating_interests'
type DateOption = Row<'dating_date_options'>
export type Interest = Row<'dating_interests'>

/** All of them, also those that are switched off. */
export const useAllDateOptions = () =>
  useQuery({
    queryKey: ['staff', 'dating_date_options'],
    // Sorting by id last gives options with the same display_order a fixed order. With
    // throwOnError a failed request rejects, so that useQuery sees the error.
    queryFn: async () => {
      const { data } = await supabase
        .from('dating_date_options')
        .select()
        .order('display_order')
        .order('id')
        .throwOnError()
      return data
    },
    staleTime: 0,
  })

export const useAllInterests = () =>
  useQuery({
    queryKey: ['staff', 'dating_interests'],
    // Sorted by category first, so display_order counts within a category here.
    queryFn: async () => {
      const { data } = await supabase
        .from('dating_interests')
        .select()
        .order('category')
        .order('display_order')
        .order('id')
        .throwOnError()
      return data
    },
    staleTime: 0,
  })

/** Changes a catalogue and says how it went: whether it worked. Nothing is said of what the list shows anyway. */
async function write(task: () => Promise<unknown>, { done, failed }: { done?: string; failed: string }) {
  // Stays true unless the task throws, so tasks have to throw on failure and not return an error.
  let works = true
  try {
    await task()
    if (done) alert('Success', done)
  } catch (error) {
    works = false
    console.warn(failed, error)
    // This is the Postgres code for a violated unique constraint, which means the entry exists
    // already.
    const isThere = (error as { code?: string }).code === '23505'
    alert('Error', isThere ? 'This one is already in the list.' : reasonOf(error, failed))
  }
  // Runs after a failure too, since the list may be out of date then. The caller stays busy until
  // it is through.
  await reloadStaffLists()
  return works
}

/**
 * Neither id nor is_active can be passed, so both are left to the database. Selecting the id makes
 * Supabase return the new row for changedRow.
 */
export const addOption = (row: Omit<DateOption, 'id' | 'is_active'>) =>
  write(() => changedRow(supabase.from('dating_date_options').insert(row).select('id')), {
    done: 'Option created successfully',
    failed: 'Failed to create option',
  })

export const addInterest = (row: Pick<Interest, 'name' | 'category' | 'icon_emoji' | 'display_order'>) =>
  write(() => changedRow(supabase.from('dating_interests').insert(row).select('id')), {
    done: 'Interest added successfully',
    failed: 'Failed to add interest',
  })

/**
 * Writes the opposite of what the given row says, so the row as it was loaded decides the
 * direction.
 */
export const switchOption = ({ id, is_active }: DateOption) =>
  write(
    () =>
      changedRow(
        supabase.from('dating_date_options').update({ is_active: !is_active }).eq('id', id).select('id'),
      ),
    { done: 'Option updated successfully', failed: 'Failed to update option' },
  )

/**
 * Has no message for success, because the switch itself shows the change.
 */
export const switchInterest = ({ id, is_active }: Interest) =>
  write(
    () =>
      changedRow(
        supabase
          .from('dating_interests')
          .update({ is_active: !is_active, updated_at: new Date().toISOString() })
          .eq('id', id)
          .select('id'),
      ),
    { failed: 'Failed to update interest' },
  )

/**
 * The kind is used in the title and, in lower case, in the failure: "Delete Option" and "Failed to
 * delete option". Without done, a success is not announced.
 */
async function remove(catalogue: Catalogue, id: string, name: string, kind: string, done?: string) {
  const isSure = await confirm({
    title: `Delete ${kind}`,
    message: `Are you sure you want to delete "${name}"?`,
    yes: 'Delete',
    destructive: true,
  })
  if (!isSure) return
  await write(() => changedRow(supabase.from(catalogue).delete().eq('id', id).select('id')), {
    done,
    failed: `Failed to delete ${kind.toLowerCase()}`,
  })
}

/**
 * The name in the question falls back to the value, as on the card.
 */
export const deleteOption = ({ id, display_label, option_value }: DateOption) =>
  remove('dating_date_options', id, display_label || option_value, 'Option', 'Option deleted successfully')

export const deleteInterest = ({ id, name }: Interest) => remove('dating_interests', id, name, 'Interest')
