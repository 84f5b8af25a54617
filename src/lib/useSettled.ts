import { useEffect, useState } from 'react'

const PAUSE_MS = 300

/** What was typed, once typing pauses: for what must not be asked at every letter. */
export function useSettled(typed: string) {
  const [settled, setSettled] = useState(typed)
  useEffect(() => {
    const timer = setTimeout(setSettled, PAUSE_MS, typed)
    return () => clearTimeout(timer)
  }, [typed])
  return settled
}
