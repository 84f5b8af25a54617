import { alert, showDialog } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { reloadStaffLists } from './staffPages'

interface Told<Result> {
  /** Over what was done; "Success" when not given. */
  title?: string
  done: string | ((result: Result) => string)
  /** Takes away the sheet in which it was decided. */
  close?: () => void
  failed: (error: unknown) => string
}

/** What a failure says of itself in words for people, or else the given sentence. */
export const reasonOr = (sentence: string) => (error: unknown) => reasonOf(error, sentence)

/** The shared state answers false for what the backend refused. */
export async function orThrow(done: Promise<boolean>) {
  if (!(await done)) throw new Error('Nothing was changed.')
}

/**
 * Does what a staff member decided and says how it went. Only what the backend has done counts as done; `decide`
 * throws for anything else. Ends when the lists are up to date: also after a refusal, since somebody else may have decided.
 */
export async function carryOut<Result>(
  decide: () => PromiseLike<Result>,
  { title = 'Success', done, close, failed }: Told<Result>,
): Promise<boolean> {
  let result: Result
  try {
    result = await decide()
  } catch (error) {
    console.error(failed(error), error)
    alert('Error', failed(error))
    await reloadStaffLists()
    return false
  }
  close?.()
  alert(title, typeof done === 'string' ? done : done(result))
  await reloadStaffLists()
  return true
}

/** Asks staff why they reject something. Null when they think better of it. */
export const askForReason = (title: string, message: string) =>
  new Promise<string | null>(resolve =>
    showDialog({
      title,
      message,
      input: { label: 'Reason', maxLength: 2000 },
      buttons: [
        { text: 'Cancel', style: 'cancel', onPress: () => resolve(null) },
        { text: 'Reject', style: 'destructive', onPress: resolve },
      ],
    }),
  )
