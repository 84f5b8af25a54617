import { alert, confirm } from '#/lib/dialogs'
import type { Relationship } from '#/state/records'
import { useApp } from '#/state/store'

/** Lets a member undo a registration, such as of the wrong person, for as long as it waits. */
export async function takeBackRegistration({ id, partnerName }: Pick<Relationship, 'id' | 'partnerName'>) {
  const isSure = await confirm({
    title: 'Take Back Registration',
    message: `${partnerName || 'Your partner'} won't be able to accept it any more. You can register a relationship again at any time.`,
    yes: 'Take Back',
    destructive: true,
  })
  if (!isSure) return
  try {
    await useApp.getState().withdrawRegistration(id)
    alert('Registration Taken Back', 'The relationship is no longer registered.')
  } catch (error) {
    alert('Not Taken Back', (error as Error).message)
  }
}
