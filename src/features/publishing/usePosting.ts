import { useEffect, useRef, useState } from 'react'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { alertFailure } from '#/state/alertFailure'
import { goBack } from '#/ui/goBack'

interface Told {
  done: string
  failed: string
  log: string
}

/**
 * Posts what was written and leaves the screen when it is stored; after a failure everything is still there.
 * `publish` answers null when it was refused. Whoever closes the screen meanwhile hears no more of it.
 */
export function usePosting(
  publish: (onProgress: (share: number) => void) => Promise<object | null>,
  { done, failed, log }: Told,
) {
  const [isPosting, setIsPosting] = useState(false)
  const [progress, setProgress] = useState(0)
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  const post = async () => {
    setIsPosting(true)
    setProgress(0)
    let published: object | null = null
    let reason = failed
    try {
      published = await publish(setProgress)
    } catch (error) {
      console.error(log, error)
      reason = reasonOf(error, failed)
    }
    if (!isOpen.current) return
    setIsPosting(false)
    if (!published) {
      return alertFailure(reason, [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Try Again', onPress: post },
      ])
    }
    alert('Success', done)
    goBack()
  }

  return { isPosting, progress, post }
}
