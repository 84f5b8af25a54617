import type { QueryKey } from '@tanstack/react-query'
import { useFocusEffect } from 'expo-router'
import { useCallback, useRef } from 'react'
import { queryClient } from './queryClient'

/** Reads anew whenever the screen comes back into view: what it shows changes elsewhere too. */
export function useReadOnReturn(queryKey: QueryKey) {
  const key = useRef(queryKey)
  key.current = queryKey
  const hasShown = useRef(false)
  useFocusEffect(
    useCallback(() => {
      if (hasShown.current) void queryClient.invalidateQueries({ queryKey: key.current })
      hasShown.current = true
    }, []),
  )
}
