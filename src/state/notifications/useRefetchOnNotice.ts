import { useIsFocused } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useApp } from '#/state/store'
import { markNoticesRead } from './markNoticesRead'

/** Keeps what is in view current: each notice of these types reads it anew, and is read with it. */
export function useRefetchOnNotice(types: readonly string[], refetch: () => unknown) {
  const isFocused = useIsFocused()
  const read = useRef(refetch)
  read.current = refetch
  const newest = useApp(
    ({ notifications }) => notifications.find(one => !one.read && types.includes(one.type))?.id,
  )
  useEffect(() => {
    if (!newest || !isFocused) return
    markNoticesRead(({ type }) => types.includes(type))
    read.current()
  }, [newest, isFocused, types])
}
