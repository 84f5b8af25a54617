import { router } from 'expo-router'

/** Back to where the member came from. After a reload or a shared link that is nowhere: then to the start. */
export function goBack() {
  if (router.canGoBack()) router.back()
  else router.replace('/')
}
