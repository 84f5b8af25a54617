import { router, useNavigationContainerRef } from 'expo-router'
import { useEffect } from 'react'

/**
 * The router notes the first page before its screens exist, and would build all of them anew for whoever goes back to
 * it. A change that changes nothing has the page noted again.
 */
export function useWholeHistory() {
  const container = useNavigationContainerRef()
  useEffect(() => {
    const noteAgain = () => router.setParams({})
    if (container.isReady()) noteAgain()
    else return container.addListener('ready', noteAgain)
  }, [container])
}
