/*
 * Gives each notification type its icon and tone and, for some, a function that builds the path a
 * press opens. Those functions take the notification's data and the member's role, and return
 * false or undefined when there is nowhere to go. pathOf reduces both to undefined, and placeOf
 * builds on it for presses outside the app, with the requests view and the plain list as its other
 * destinations.
 */
import type { NotificationType, Role } from '#/state/records'
import type { IconName } from '#/ui/iconProps'
import type { ToneName } from '#/ui/theme'
import type { Entry } from './entries'

interface Kind {
  icon: IconName
  tone: ToneName
  /** The path that a press opens. */
  opens?: (data: Entry['data'], role: Role | undefined) => string | false | undefined
}

/**
 * The id becomes part of a path, so it is encoded: 'a/b' turns into 'a%2Fb'. A missing, empty or
 * non-string value gives undefined.
 */
const idIn = (data: Entry['data'], key: string) =>
  typeof data[key] === 'string' && data[key] !== '' ? encodeURIComponent(data[key]) : undefined

/**
 * The reel wins when the data has both ids.
 */
const whatWasLiked: Kind['opens'] = data =>
  data.reelId
    ? `/(tabs)/reels?reelId=${idIn(data, 'reelId')}`
    : data.postId
      ? `/(tabs)/feed?postId=${idIn(data, 'postId')}`
      : undefined

const whoLikes: Kind['opens'] = data => data.liker_id !== undefined && '/(tabs)/dating'

const dateRequests: Kind['opens'] = () => '/dating/date-requests'

/**
 * Makes an opener for one folder: under('profile', 'followerId') turns { followerId: 'f1' } into
 * '/profile/f1'. Without a usable id it gives undefined rather than a path that lacks its end.
 */
const under =
  (folder: string, key: string): Kind['opens'] =>
  data => {
    const id = idIn(data, key)
    return id && `/${folder}/${id}`
  }

/**
 * A status is opened by its owner's id, not its own. With only statusId there is a warning and no
 * path.
 */
const statusOwner: Kind['opens'] = (data, role) => {
  if (data.statusId && !data.statusOwnerId) {
    console.warn('Status owner ID not available in notification data')
  }
  return under('status', 'statusOwnerId')?.(data, role)
}

/**
 * For other roles, or without an advertisementId, this gives false and the press opens nothing.
 */
const payment: Kind['opens'] = (data, role) =>
  (role === 'admin' || role === 'super_admin') &&
  data.advertisementId !== undefined &&
  '/admin/payment-verifications?type=ads'

const adsToReview: Kind['opens'] = (_data, role) =>
  (role === 'admin' || role === 'super_admin') && '/admin/advertisements?show=waiting'

/**
 * Shared by the types without a look of their own and by kindOf for types that aren't in the
 * table.
 */
const other: Kind = { icon: 'notifications', tone: 'neutral' }

/**
 * The Record type makes the compiler ask for an entry when a NotificationType is added. An entry
 * without opens has no path of its own.
 */
const kinds: Record<NotificationType, Kind> = {
  relationship_request: { icon: 'heart', tone: 'danger' },
  relationship_end_request: { icon: 'heart-dislike', tone: 'danger' },
  relationship_end_rejected: { icon: 'heart', tone: 'success' },
  relationship_verified: { icon: 'checkmark-circle', tone: 'success' },
  relationship_ended: { icon: 'heart-outline', tone: 'neutral' },
  cheating_alert: { icon: 'warning', tone: 'warning' },
  post_like: { icon: 'heart-outline', tone: 'danger', opens: whatWasLiked },
  post_comment: { icon: 'chatbubble', tone: 'primary', opens: whatWasLiked },
  message: { icon: 'chatbubble', tone: 'primary', opens: under('messages', 'conversationId') },
  follow: { icon: 'person-add', tone: 'success', opens: under('profile', 'followerId') },
  status_reaction: { icon: 'notifications', tone: 'neutral', opens: statusOwner },
  dating_match: {
    icon: 'sparkles',
    tone: 'primary',
    opens: data => data.match_id !== undefined && '/dating/matches',
  },
  dating_like: { icon: 'heart-outline', tone: 'danger', opens: whoLikes },
  dating_super_like: { icon: 'star', tone: 'primary', opens: whoLikes },
  dating_date_request: { icon: 'calendar', tone: 'primary', opens: dateRequests },
  dating_date_accepted: { icon: 'calendar', tone: 'success', opens: dateRequests },
  dating_date_declined: { icon: 'calendar', tone: 'neutral', opens: dateRequests },
  booking: {
    icon: 'calendar',
    tone: 'primary',
    // { isProfessional: true, bookingId: 'b7' } gives '/professional/bookings?bookingId=b7'.
    // Without an id the path still leads to the bookings, with the parameter left empty.
    opens: data =>
      `${data.isProfessional ? '/professional/bookings' : '/bookings'}?bookingId=${idIn(data, 'bookingId') ?? ''}`,
  },
  session_request: { icon: 'people', tone: 'primary', opens: () => '/professional/session-requests' },
  professional_approved: {
    icon: 'briefcase',
    tone: 'success',
    opens: () => '/settings/professional-availability',
  },
  professional_rejected: { icon: 'briefcase', tone: 'danger', opens: () => '/settings/become-professional' },
  payment_submission: { icon: 'card', tone: 'warning', opens: payment },
  ad_review: { icon: 'megaphone', tone: 'warning', opens: adsToReview },
  payment_approved: { icon: 'checkmark-circle', tone: 'success' },
  payment_rejected: { icon: 'close', tone: 'danger', opens: () => '/ads' },
  moderation_warning: { icon: 'warning', tone: 'warning' },
  appeal_decision: { icon: 'shield-checkmark', tone: 'primary' },
  partner_registered: other,
  anniversary_reminder: other,
  false_relationship_report: other,
  false_relationship_resolved: other,
  verification_attempt: other,
}

/** A newer backend may tell what this app doesn't know yet. */
export const kindOf = (entry: Pick<Entry, 'type'>) => kinds[entry.type] ?? other

/** These are answered in the screen's own view of requests. */
export const isRequest = ({ type }: Pick<Entry, 'type'>) =>
  type === 'relationship_request' || type === 'relationship_end_request'

/**
 * The || turns false into undefined. placeOf relies on that, since its ?? would let false through
 * as if it were a path.
 */
export const pathOf = (entry: Pick<Entry, 'type' | 'data'>, role: Role | undefined) =>
  kindOf(entry).opens?.(entry.data, role) || undefined

/**
 * NotificationsScreen compares the view parameter with this very word, so the two have to change
 * together.
 */
const REQUESTS = '/(tabs)/notifications?view=requests'

/** Where a notification leads that was pressed outside the app: to what it is about, or to the list that has it. */
export const placeOf = (entry: Pick<Entry, 'type' | 'data'>, role: Role | undefined) =>
  isRequest(entry) ? REQUESTS : (pathOf(entry, role) ?? '/(tabs)/notifications')
