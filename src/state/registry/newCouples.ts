import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { daysSince } from '#/lib/dates'
import type { Notification, Relationship } from '#/state/records'
import { useApp } from '#/state/store'

type Couple = Pick<Relationship, 'id' | 'type'>

/** Couples that came together before this member's eyes since the app began. */
const seen = new Set<string>()
const keyOf = ({ id, type }: Couple) => `${id} ${type}`
export const rememberSeen = (couple: Couple) => seen.add(keyOf(couple))

const tells = (couple: Couple) => (notice: Notification) =>
  notice.type === 'relationship_verified' && !notice.read && notice.data?.relationshipId === couple.id

/**
 * Whether to celebrate the member's relationship now: once, on the first screen that shows it after the partner agreed,
 * and until that screen is left. What tells of it is an unread notice, or that it came about since the screen was opened.
 */
export function useIsNewCouple(relationship: Relationship | null | undefined) {
  const notices = useApp(state => state.notifications)
  const markAsRead = useApp(state => state.markNotificationAsRead)
  const isFocused = useIsFocused()
  const [wasOpen, setWasOpen] = useState(false)
  const [celebrated, setCelebrated] = useState<string>()

  const isVerified = relationship?.status === 'verified'
  const notice = isVerified ? notices.find(tells(relationship)) : undefined
  const isToday = daysSince(relationship?.verifiedDate ?? new Date(0)) < 1
  const isNews = isVerified && !seen.has(keyOf(relationship)) && (notice || (wasOpen && isToday))

  if (!isVerified && !wasOpen) setWasOpen(true)
  if (isFocused && isNews && !celebrated) setCelebrated(keyOf(relationship))
  if (!isFocused && celebrated) setCelebrated(undefined)

  const isNew = isVerified && celebrated !== undefined
  useEffect(() => {
    if (!isNew) return
    if (relationship) rememberSeen(relationship)
    if (notice) void markAsRead(notice.id)
  }, [isNew, relationship, notice, markAsRead])
  return isNew
}
