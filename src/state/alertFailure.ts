import { alert, type DialogButton } from '#/lib/dialogs'
import { useApp } from './store'

/** Says that a write failed, or why the member may not write at all. */
export async function alertFailure(message: string, buttons?: DialogButton[]) {
  const { banModalVisible, isRestrictedFrom } = useApp.getState()
  if (!banModalVisible && !(await isRestrictedFrom('all'))) alert('Error', message, buttons)
}
