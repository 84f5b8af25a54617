import { router } from 'expo-router'
import { goBackInHistory } from './history'

/** Back to where the member came from. After a shared link that is nowhere: then to the start. */
export function goBack() {
  if (router.canGoBack()) router.back()
  else if (!goBackInHistory()) router.replace('/')
}
