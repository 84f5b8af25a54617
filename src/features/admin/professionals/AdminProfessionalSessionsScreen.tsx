/*
 * Shows staff the newest professional sessions, narrowed by type and status, and changes none of
 * them. Both choices are part of the query key and become conditions of one bounded read. That
 * read goes through the paging hook, but there is only one page: a request for a further one is
 * answered with an empty list. Each card turns the raw status into words, a tone and an icon, and
 * leaves out facts the session does not have.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { useStaffPages } from '#/features/admin/staffPages'
import { useLiveStaffList } from '#/features/admin/useLiveStaffList'
import { shortDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { supabase } from '#/lib/supabase'
import { inWords } from '#/lib/text'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact, Facts } from '#/ui/Fact'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { Notice } from '#/ui/Notice'
import { PickOne } from '#/ui/Pick'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'

const TITLE = 'Professional Sessions'

/** Where staff watch live help and bookings as they happen. */
export const AdminProfessionalSessionsScreen = () => (
  <StaffGate title={TITLE} atLeast="moderator">
    <Sessions />
  </StaffGate>
)

/**
 * The values are compared with session_type as stored, except "all", which sets no condition. The
 * titles are for display only.
 */
const types = [
  { value: 'all', title: 'All Types' },
  { value: 'live_chat', title: 'Live Chat' },
  { value: 'offline_booking', title: 'Bookings' },
  { value: 'scheduled', title: 'Scheduled' },
  { value: 'escalated', title: 'Escalated' },
] as const
type Type = (typeof types)[number]['value']

const statuses = [
  { value: 'all', title: 'All' },
  { value: 'pending_acceptance', title: 'Pending' },
  { value: 'active', title: 'Active' },
  { value: 'ended', title: 'Ended' },
  { value: 'declined', title: 'Declined' },
] as const
type Status = (typeof statuses)[number]['value']

/**
 * The limit applies after the filters: with "Active" chosen, the result is the newest 100 active
 * sessions, not the active ones among the newest 100.
 */
const NEWEST = 100

async function readSessions(type: Type, status: Status) {
  let rows = supabase.from('session_details').select(
    `id, session_type, status, ai_summary, professional_joined_at, professional_ended_at, escalation_level,
       ended_by, ended_reason, created_at,
       user:users!professional_sessions_user_id_fkey(full_name),
       professional:professional_profiles!professional_sessions_professional_id_fkey(full_name),
       role:professional_roles(name)`,
  )
  // The conditions add up, so "escalated" with "ended" finds only sessions that are both. With
  // "all" twice the query stays unfiltered.
  if (type !== 'all') rows = rows.eq('session_type', type)
  if (status !== 'all') rows = rows.eq('status', status)
  // throwOnError makes a failure reject and also removes null from the type of data, which is why
  // Session below needs no NonNullable.
  const { data } = await rows.order('created_at', { ascending: false }).limit(NEWEST).throwOnError()
  return data
}
type Session = Awaited<ReturnType<typeof readSessions>>[number]

function Sessions() {
  const [type, setType] = useState<Type>('all')
  const [status, setStatus] = useState<Status>('all')
  // For the first page there is no last row, so the sessions are read. After that an empty page is
  // returned, since a second call of readSessions would fetch the same rows again.
  const sessions = useStaffPages<Session>(['professional_sessions', type, status], last =>
    last ? Promise.resolve([]) : readSessions(type, status),
  )
  useLiveStaffList('admin-professional-sessions', 'professional_sessions')
  // Finds the wording for the empty state, so it says "Pending" and not "pending_acceptance". The
  // fallback is there for the type of find.
  const { title } = statuses.find(({ value }) => value === status) ?? statuses[0]

  return (
    <StaffList
      title={TITLE}
      query={sessions}
      onFailure={error => {
        console.warn('Error loading sessions:', error)
        alert('Error', 'Failed to load professional sessions')
      }}
      header={
        <>
          <PickOne label="Type" options={types} value={type} onChange={setType} />
          <PickOne label="Status" options={statuses} value={status} onChange={setStatus} />
        </>
      }
      empty={
        <EmptyState
          icon="people-outline"
          title="No Sessions Found"
          text={
            status === 'all'
              ? 'No professional sessions have been created yet.'
              : `No sessions with status "${title}".`
          }
        />
      }
      renderItem={session => <SessionCard session={session} />}
    />
  )
}

/**
 * "completed" has a look of its own entry although the status filter does not offer it; it is
 * drawn like "ended". A status without an entry gets the neutral alert icon in the card.
 */
const looks = new Map<string, { tone: ToneName; icon: IconName }>([
  ['active', { tone: 'success', icon: 'checkmark-circle-outline' }],
  ['pending_acceptance', { tone: 'warning', icon: 'time-outline' }],
  ['ended', { tone: 'neutral', icon: 'checkmark-circle-outline' }],
  ['completed', { tone: 'neutral', icon: 'checkmark-circle-outline' }],
  ['declined', { tone: 'danger', icon: 'close-circle-outline' }],
])

/**
 * An undefined locale means the device's own, so the same moment may read 14:05 or 02:05 PM. The
 * result has no date, so the start and end times on a card do not reveal a change of day.
 */
const clock = (time: string) =>
  new Date(time).toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })

function SessionCard({ session }: { session: Session }) {
  const created = `${shortDate(session.created_at)} at ${clock(session.created_at)}`
  // User, professional and role are joined rows that may be null, and each is left out then;
  // "Unknown" stands for a row that exists but has no name. Escalation level 0 is not shown. A
  // missing ended_reason is filtered out before joining, so no blank line follows "Ended by".
  return (
    <Card>
      <ListRow
        {...(looks.get(session.status) ?? { tone: 'neutral', icon: 'alert-circle-outline' })}
        title={inWords(session.status).toUpperCase()}
        subtitle={created}
        trailing={session.role && <Badge title={session.role.name} tone="primary" />}
      />
      <View>
        {session.user && <Fact label="User:" value={session.user.full_name || 'Unknown'} />}
        {session.professional && (
          <Fact label="Professional:" value={session.professional.full_name || 'Unknown'} />
        )}
      </View>
      {session.ai_summary && <Notice title="AI Summary">{session.ai_summary}</Notice>}
      <Facts>
        <Fact inline label="Session Type" value={inWords(session.session_type)} />
        {session.professional_joined_at && (
          <Fact inline label="Started" value={clock(session.professional_joined_at)} />
        )}
        {session.professional_ended_at && (
          <Fact inline label="Ended" value={clock(session.professional_ended_at)} />
        )}
        {session.escalation_level > 0 && (
          <Fact inline label="Escalation" value={`Level ${session.escalation_level}`} />
        )}
      </Facts>
      {session.ended_by && (
        <Text variant="small" color="secondary">
          {[`Ended by: ${session.ended_by}`, session.ended_reason].filter(Boolean).join('\n')}
        </Text>
      )}
    </Card>
  )
}
