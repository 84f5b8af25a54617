import { useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import type { StatusFeedItem } from './storyFeed'

const idOf = ({ user_id }: StatusFeedItem) => user_id

/**
 * Somebody who looks at the strip finds everybody where they were, however often it is read: who is new comes last.
 * What is read when they come back to it, after `readAt`, is in its own order again.
 */
export function useSteadyOrder(items: StatusFeedItem[], readAt: number) {
  const [cameAt, setCameAt] = useState(0)
  const [kept, setKept] = useState({ readAt: 0, order: [] as string[] })
  useFocusEffect(useCallback(() => setCameAt(Date.now()), []))

  const isFirstReadSince = kept.readAt <= cameAt && readAt > cameAt
  const known = new Set(isFirstReadSince ? [] : kept.order)
  const order = [...known, ...items.map(idOf).filter(id => !known.has(id))]
  if (isFirstReadSince || order.length > kept.order.length)
    setKept({ readAt: isFirstReadSince ? readAt : kept.readAt, order })

  const places = new Map(order.map((id, place) => [id, place]))
  return [...items].sort((one, other) => (places.get(idOf(one)) ?? 0) - (places.get(idOf(other)) ?? 0))
}
