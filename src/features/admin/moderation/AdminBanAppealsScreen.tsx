/*
 * Lists the appeals, filtered by status, and lets staff approve or reject those still pending. A
 * button on a card doesn't decide anything yet: it records the appeal and the verdict in
 * `answering`, which opens a sheet for the response. Saving there calls handleAppealAction, and
 * closing the sheet clears `answering`. The gate wraps the list in a component of its own, so the
 * queries belong to what is inside the gate.
 */
import { useState } from 'react'
import { Counts } from '#/features/admin/Counts'
import { Decisions } from '#/features/admin/Decisions'
import { FormSheet } from '#/features/admin/FormSheet'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { reasonOr } from '#/features/admin/staffAction'
import { asListed, useStatusCounts } from '#/features/admin/staffPages'
import { dateAndTime, shortDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { asSentence } from '#/lib/text'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'
import { type Appeal, type AppealStatus, appealStatuses, handleAppealAction, useAppeals } from './appeals'
import { features } from './features'
import { ReportedContent } from './ReportedContent'

const TITLE = 'Ban Appeals'

/** Where staff decide whether a ban or a restriction stays. */
export const AdminBanAppealsScreen = () => (
  <StaffGate title={TITLE} atLeast="moderator">
    <Appeals />
  </StaffGate>
)

/**
 * What the open sheet is about. Null in the state below means that no sheet is open.
 */
interface Answering {
  appeal: Appeal
  /**
   * Settled by the button on the card; the sheet can't switch it, so changing one's mind means
   * closing it and tapping the other button.
   */
  approved: boolean
}

function Appeals() {
  // Null stands for "All": it is the value of the first entry in the header and goes to useAppeals
  // as it is.
  const [status, setStatus] = useState<AppealStatus | null>(null)
  const [answering, setAnswering] = useState<Answering | null>(null)
  const appeals = useAppeals(status)
  // Looks the appeal up among those the query holds, because the copy in `answering` dates from
  // the tap. The sheet below shows only while this entry is pending, so it goes away once the list
  // has the appeal as decided.
  const answered = asListed(appeals, answering?.appeal)
  const { data: counts } = useStatusCounts('ban_appeals', appealStatuses)
  // Stays undefined until the counts have loaded, so "All" doesn't show a false 0. With 3 pending,
  // 4 approved and 2 rejected it is 9. It is a sum over the statuses, so the filter chosen doesn't
  // change it.
  const all = counts && [...counts.values()].reduce((sum, count) => sum + count, 0)

  return (
    <StaffList
      title={TITLE}
      query={appeals}
      onFailure={error => alert('Error', reasonOr('Failed to load ban appeals')(error))}
      renderItem={appeal => (
        <AppealCard appeal={appeal} onAnswer={approved => setAnswering({ appeal, approved })} />
      )}
      empty={<EmptyState icon="shield-outline" title="No appeals found" />}
      header={
        <Counts
          counts={[
            { value: null, title: 'All', count: all },
            ...appealStatuses.map(value => ({ value, title: asSentence(value), count: counts?.get(value) })),
          ]}
          value={status}
          onChange={setStatus}
        />
      }
    >
      {answering && answered?.status === 'pending' && (
        <ResponseSheet {...answering} onClose={() => setAnswering(null)} />
      )}
    </StaffList>
  )
}

/**
 * Statuses without an entry, 'pending' among them, get the warning tone and alert icon that
 * AppealCard falls back to.
 */
const looks = new Map<string, { icon: IconName; tone: ToneName }>([
  ['approved', { icon: 'checkmark-circle-outline', tone: 'success' }],
  ['rejected', { icon: 'close-circle-outline', tone: 'danger' }],
  ['under_review', { icon: 'time-outline', tone: 'warning' }],
])

function AppealCard({ appeal, onAnswer }: { appeal: Appeal; onAnswer: (approved: boolean) => void }) {
  // `restriction` can be missing, and then the card leaves out its reason, its date and the
  // reported content. The appeal's own reason is shown regardless.
  const { status, restriction, admin_response, reviewed_at, restricted_feature: feature } = appeal
  const name = appeal.member?.full_name || 'Unknown'
  // Takes precedence over the feature: a full ban reads "All Features" even if the appeal names
  // one.
  const isFullBan = appeal.appeal_type === 'full_ban'
  // Used for feature restrictions. A key that isn't in the list, or no key, reads "All Features"
  // as well.
  const scope = features.find(({ key }) => key === feature)?.title ?? 'All Features'
  // The response shows whenever there is one, with the date of its review if that is known. The
  // two decisions appear on pending appeals alone, and their `take` is async merely to fit
  // Decisions: it opens the sheet and is done.
  return (
    <Card>
      <ListRow
        leading={<Avatar uri={appeal.member?.profile_picture} name={name} />}
        title={name}
        subtitle={`User ID: ${appeal.user_id.slice(0, 8)}...`}
        trailing={
          <Badge
            title={asSentence(status)}
            {...(looks.get(status) ?? { icon: 'alert-circle-outline', tone: 'warning' })}
          />
        }
      />
      <Notice
        tone="danger"
        icon="ban-outline"
        title={isFullBan ? 'Full Ban Appeal' : 'Feature Restriction Appeal'}
      >
        <Fact inline label="Restricted from:" value={isFullBan ? 'All Features' : scope} />
        {restriction?.reason && <Text variant="small">{restriction.reason}</Text>}
        {restriction && <Fact inline label="Since:" value={shortDate(restriction.restricted_at)} />}
      </Notice>
      {restriction?.report && <ReportedContent snapshot={restriction.report.snapshot} author={name} />}
      <Text variant="label" color="secondary">
        Appeal Reason:
      </Text>
      <Text>{appeal.reason}</Text>
      {admin_response && (
        <Notice title="Admin Response:">
          <Text>{admin_response}</Text>
          {reviewed_at && (
            <Text variant="small" color="secondary">
              Reviewed on {shortDate(reviewed_at)}
            </Text>
          )}
        </Notice>
      )}
      <Text variant="small" color="secondary">
        Submitted: {dateAndTime(appeal.created_at)}
      </Text>
      {status === 'pending' && (
        <Decisions
          about={`appeal of ${name}`}
          decisions={[
            { title: 'Approve', tone: 'success', take: async () => onAnswer(true) },
            { title: 'Reject', tone: 'danger', take: async () => onAnswer(false) },
          ]}
        />
      )}
    </Card>
  )
}

/**
 * Takes the appeal and verdict spread from `answering`. It is mounted anew each time a sheet
 * opens, so text typed and then abandoned doesn't turn up under the next appeal.
 */
function ResponseSheet({ appeal, approved, onClose }: Answering & { onClose: () => void }) {
  // Starts from a response already stored, if there is one, so that it can be edited instead of
  // typed again. The value is read on mounting; later changes to the appeal don't overwrite what
  // is being typed.
  const [response, setResponse] = useState(appeal.admin_response ?? '')
  const verdict = approved ? 'Approve' : 'Reject'

  const decide = async () => {
    // onClose is left to the handler instead of being called here, since this component can't tell
    // from the call whether the decision went through. Awaiting it keeps the promise given to
    // FormSheet pending until the handler has finished.
    await handleAppealAction(appeal, approved, response, onClose)
  }

  return (
    <FormSheet
      title={`${verdict} Appeal`}
      button={verdict}
      buttonTone={approved ? 'success' : 'danger'}
      onClose={onClose}
      onSave={decide}
    >
      <Text>
        {approved
          ? "The user's restriction will be removed if you approve this appeal."
          : 'Please provide a reason for rejecting this appeal.'}
      </Text>
      <Field
        label="Response"
        hideLabel
        placeholder="Enter admin response (optional)"
        lines={4}
        maxLength={2000}
        value={response}
        onChangeText={setResponse}
      />
    </FormSheet>
  )
}
