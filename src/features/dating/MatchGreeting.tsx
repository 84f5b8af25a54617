import { useQuery } from '@tanstack/react-query'
import { Image } from 'expo-image'
import { usePathname } from 'expo-router'
import { lazy, Suspense, useEffect, useState } from 'react'
import { reachable } from '#/lib/reachable'
import { supabase } from '#/lib/supabase'
import { withTimeout } from '#/lib/timing'
import type { Notification } from '#/state/records'
import { useApp } from '#/state/store'
import { getDatingProfile, mainPhoto } from './datingProfiles'
import { removeFromDeck } from './deck'

const MatchCelebrationModal = lazy(() => import('./MatchCelebrationModal'))

interface Match {
  noticeId: string
  id: string
  /** The other member. */
  member: string
}

function unseenMatch(notifications: Notification[]): Match | null {
  const notice = notifications.findLast(
    ({ type, read, data }) => type === 'dating_match' && !read && data?.matched_user_id,
  )
  return notice
    ? { noticeId: notice.id, id: String(notice.data?.match_id), member: String(notice.data?.matched_user_id) }
    : null
}

const PICTURES_MS = 1500

/** The two who are to be greeted; null when the match has ended or the other one has gone. */
async function readPair({ id, member }: Match) {
  const [match, theirs, own] = await Promise.all([
    supabase.from('dating_matches').select('id').eq('id', id).maybeSingle().throwOnError(),
    getDatingProfile(member),
    getDatingProfile(),
  ])
  if (!match.data || !theirs) return null
  const photo = mainPhoto(theirs) ?? theirs.user?.profile_picture
  const ownPhoto = own?.user?.profile_picture ?? (own && mainPhoto(own))
  // The greeting begins with both faces, unless the network is slow.
  const pictures = [photo, ownPhoto].flatMap(uri => (uri ? reachable(uri) : []))
  await withTimeout(Image.prefetch(pictures), PICTURES_MS, 'Loading the pictures').catch(() => {})
  return { name: theirs.user?.full_name, photo, ownPhoto }
}

/**
 * Greets each new match once, wherever the member is and whichever of the two made it. The notice tells of it, and is
 * read with the greeting.
 */
export function MatchGreeting() {
  const me = useApp(state => state.currentUser?.id)
  return me && <Greeting key={me} />
}

function Greeting() {
  const notifications = useApp(state => state.notifications)
  const markAsRead = useApp(state => state.markNotificationAsRead)
  const [match, setMatch] = useState<Match | null>(null)
  const next = match ?? unseenMatch(notifications)
  if (next !== match) setMatch(next)

  const { data: pair, isPending } = useQuery({
    queryKey: ['new match', match?.id],
    queryFn: () => match && readPair(match),
    enabled: match !== null,
    staleTime: Number.POSITIVE_INFINITY,
  })
  // Whoever writes to the match already needs no greeting over their chat.
  const path = usePathname()
  const isInChat = useApp(
    ({ conversations }) =>
      match !== null &&
      conversations.some(
        ({ id, participants }) => path === `/messages/${id}` && participants.includes(match.member),
      ),
  )
  // Not before the greeting shows: whoever leaves meanwhile is greeted the next time.
  const noticeId = isPending && !isInChat ? undefined : match?.noticeId
  const isOver = pair === null || isInChat
  useEffect(() => {
    if (!noticeId) return
    void markAsRead(noticeId)
    if (isOver) setMatch(null)
  }, [noticeId, isOver, markAsRead])
  if (!match || isPending || isOver) return null

  const close = () => {
    removeFromDeck(match.member)
    setMatch(null)
  }
  return (
    <Suspense fallback={null}>
      <MatchCelebrationModal
        key={match.id}
        matchedUserId={match.member}
        matchedUserName={pair?.name || 'Someone'}
        matchedUserPhoto={pair?.photo}
        currentUserPhoto={pair?.ownPhoto}
        onClose={close}
      />
    </Suspense>
  )
}
