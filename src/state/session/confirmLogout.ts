import { confirm } from '#/lib/dialogs'
import { useApp } from '#/state/store'

/** The start-up gate takes whoever is no longer signed in to the landing page. */
export async function confirmLogout() {
  const isSure = await confirm({
    title: 'Log Out',
    message: 'Are you sure you want to log out?',
    yes: 'Log Out',
    destructive: true,
  })
  if (isSure) await useApp.getState().logout()
}
