import { useQuery } from '@tanstack/react-query'
import { lazy, Suspense, useEffect, useState } from 'react'
import { supabase } from '#/lib/supabase'
import type { Notification } from '#/state/records'
import { useApp } from '#/state/store'
import { getDatingProfile, mainPhoto } from './datingProfiles'
import { takeOut } from './deck'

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

/** Who is to be greeted; null when the match has ended or the other one has gone. */
async function readMatched({ id, member }: Match) {
  const [match, profile] = await Promise.all([
    supabase.from('dating_matches').select('id').eq('id', id).maybeSingle().throwOnError(),
    getDatingProfile(member),
  ])
  return match.data && profile
}

/**
 * Greets each new match once, wherever the member is and whichever of the two made it. The notice tells of it, and is
 * read with the greeting.
 */
export function MatchGreeting() {
  const me = useApp(state => state.currentUser)
  return me && <Greeting key={me.id} photo={me.profilePicture} />
}

function Greeting({ photo }: { photo: string | undefined }) {
  const notifications = useApp(state => state.notifications)
  const markAsRead = useApp(state => state.markNotificationAsRead)
  const [match, setMatch] = useState<Match | null>(null)
  const next = match ?? unseenMatch(notifications)
  if (next !== match) setMatch(next)

  const noticeId = match?.noticeId
  useEffect(() => {
    if (noticeId) void markAsRead(noticeId)
  }, [noticeId, markAsRead])

  const { data: profile, isPending } = useQuery({
    queryKey: ['new match', match?.id],
    queryFn: () => match && readMatched(match),
    enabled: match !== null,
  })
  const isOver = match !== null && profile === null
  if (isOver) setMatch(null)
  if (!match || isPending || isOver) return null

  const close = () => {
    takeOut(match.member)
    setMatch(null)
  }
  return (
    <Suspense fallback={null}>
      <MatchCelebrationModal
        key={match.id}
        matchedUserId={match.member}
        matchedUserName={profile?.user?.full_name || 'Someone'}
        matchedUserPhoto={(profile && mainPhoto(profile)) ?? profile?.user?.profile_picture}
        currentUserPhoto={photo}
        onClose={close}
      />
    </Suspense>
  )
}
