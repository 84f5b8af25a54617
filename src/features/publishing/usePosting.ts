import { useEffect, useRef, useState } from 'react'
import { alert } from '#/lib/dialogs'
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
export function usePosting(publish: () => Promise<object | null>, { done, failed, log }: Told) {
  const [isPosting, setIsPosting] = useState(false)
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  const post = async () => {
    setIsPosting(true)
    let published: object | null = null
    try {
      published = await publish()
    } catch (error) {
      console.error(log, error)
    }
    if (!isOpen.current) return
    setIsPosting(false)
    if (!published) return alertFailure(failed)
    alert('Success', done)
    goBack()
  }

  return { isPosting, post }
}
