import { alert } from '#/lib/dialogs'
import { useApp } from '#/state/store'

/** For a comment that wasn't stored. A restricted member has been told so already. */
export function sayNotAdded() {
  if (useApp.getState().banModalVisible) return
  alert('Add comment error', 'Failed to add comment. Please try again.')
}
