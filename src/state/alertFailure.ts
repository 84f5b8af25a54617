import { alert } from '#/lib/dialogs'
import { useApp } from './store'

/** Says that a write failed, unless the restriction message is already saying why. */
export function alertFailure(message: string) {
  if (!useApp.getState().banModalVisible) alert('Error', message)
}
