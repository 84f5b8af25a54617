/**
 * What the shared state holds, and how rows become it. Beside each record stands the column list to select for it:
 * every reader selects the list and maps with the function, so a record has one shape wherever it comes from.
 * An empty column becomes an absent field.
 */

import type { Database } from '#/lib/database.types'

type View<Name extends keyof Database['public']['Views']> = Database['public']['Views'][Name]['Row']

export type Role = 'user' | 'moderator' | 'admin' | 'super_admin'
export type RelationshipType = 'married' | 'engaged' | 'serious' | 'dating'
export type MessageType = 'text' | 'image' | 'document' | 'sticker'
export type AdPlacement = 'feed' | 'reels' | 'messages' | 'all'

/**
 * Splits a column list at compile time: 'id, user_id' becomes 'id' | 'user_id'. The separator is
 * exactly a comma and one space, as in `fromColumns`. The list has to keep its literal type; one
 * widened to `string` can't be split, and `RowOf` would then pick every column of the table.
 */
type ColumnsOf<List extends string> = List extends `${infer First}, ${infer Rest}`
  ? First | ColumnsOf<Rest>
  : List

/** The listed columns of a table's row. */
type RowOf<Name extends keyof Database['public']['Tables'], List extends string> = Pick<
  Database['public']['Tables'][Name]['Row'],
  ColumnsOf<List> & keyof Database['public']['Tables'][Name]['Row']
>

/**
 * Works from the left, one underscore at a time: 'media_url' gives 'media' and the capitalized
 * 'url', so 'mediaUrl'. A name without an underscore stays as it is. It has to agree with the
 * replacement in `fromColumns`, which makes the real keys.
 */
type CamelCase<Name> = Name extends `${infer First}_${infer Rest}`
  ? `${First}${Capitalize<CamelCase<Rest>>}`
  : Name

/** A row's columns in camelCase. What can be empty in the database can be absent here. */
type FieldsOf<Row> = {
  /**
   * Columns that can't be null stay required. Mapping a key to `never` removes it, so a nullable
   * column is missing from this half and appears in the other one.
   */
  [Column in keyof Row as null extends Row[Column] ? never : CamelCase<Column>]: Row[Column]
} & {
  /**
   * The nullable columns, now optional and with null taken out of their type: `string | null`
   * under `media_url` becomes `mediaUrl?: string`.
   */
  [Column in keyof Row as null extends Row[Column] ? CamelCase<Column> : never]?: NonNullable<Row[Column]>
}

/** For records that are their row with the columns' names in camelCase. */
function fromColumns<Row extends object>(columns: string, row: Row): FieldsOf<Row> {
  // The list decides which fields there are, not the row. Columns the row has beyond the list are
  // dropped, and a listed column the row lacks becomes undefined.
  const fields = columns.split(', ').map(column => {
    // Each underscore goes and the character after it is raised: 'deleted_for_sender' becomes
    // 'deletedForSender'.
    const field = column.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase())
    // Only null and undefined are replaced, so false, 0 and '' survive. The key itself stays on
    // the object with the value undefined, which means that spreading the result over defaults
    // would overwrite them.
    return [field, row[column as keyof Row] ?? undefined]
  })
  // `Object.fromEntries` gives `any` here, so the compiler doesn't compare the result with
  // `FieldsOf`. The promise holds only while the list passed in is the one that typed the row.
  return Object.fromEntries(fields)
}

// People

export interface User {
  id: string
  fullName: string
  username?: string
  email: string
  phoneNumber: string
  profilePicture?: string
  role: Role
  verifications: { phone: boolean; email: boolean; id: boolean }
  createdAt: string
}

/** Read from `accounts`, where members find their own private details. */
export const USER_COLUMNS =
  'id, full_name, username, email, phone_number, profile_picture, role, phone_verified, email_verified, id_verified, created_at'

/**
 * Any column may be null here, even those a `User` requires. `fromColumns` would make all of them
 * optional, so `toUser` names each field and gives the required ones a default.
 */
interface UserRow {
  id: string | null
  full_name: string | null
  username: string | null
  email: string | null
  phone_number: string | null
  profile_picture: string | null
  role: string | null
  phone_verified: boolean | null
  email_verified: boolean | null
  id_verified: boolean | null
  created_at: string | null
}

/**
 * Required texts fall back to '', optional ones become undefined, and a missing verification
 * counts as not verified. A null role becomes 'user'; any other text is cast to `Role` without
 * being checked, so a role added in the database has to be added to the type as well.
 */
export function toUser(row: UserRow): User {
  return {
    id: row.id ?? '',
    fullName: row.full_name ?? '',
    username: row.username ?? undefined,
    email: row.email ?? '',
    phoneNumber: row.phone_number ?? '',
    profilePicture: row.profile_picture ?? undefined,
    role: (row.role ?? 'user') as Role,
    verifications: {
      phone: row.phone_verified ?? false,
      email: row.email_verified ?? false,
      id: row.id_verified ?? false,
    },
    createdAt: row.created_at ?? '',
  }
}

export interface Follow {
  id: string
  followerId: string
  followingId: string
  createdAt: string
}

/**
 * One constant serves as the selection, as the source of the row's type and as the guide for the
 * mapping, so adding a column here changes all of them together.
 */
export const FOLLOW_COLUMNS = 'id, follower_id, following_id, created_at'

/**
 * Needs no casts, because no listed column is nullable or narrower in `Follow` than in the table.
 * If one became nullable, its field would turn optional and this would stop compiling.
 */
export const toFollow = (row: RowOf<'follows', typeof FOLLOW_COLUMNS>): Follow =>
  fromColumns(FOLLOW_COLUMNS, row)

// Posts, reels and comments: read from the views `feed_…`, which bring the author and count the likes

interface Liked {
  likeCount: number
  /** Whether the member likes it. */
  liked: boolean
}

/**
 * The columns that posts, reels and comments have in common. Any view row that has them fits, so
 * one helper serves the three mappers.
 */
interface FeedRow {
  author_name: string | null
  author_picture: string | null
  like_count: number | null
  liked: boolean | null
}

/**
 * Meant to be spread into a record. It renames the author's columns to `userName` and
 * `userAvatar`, and null likes count as 0 and not liked.
 */
const bylineAndLikes = (row: FeedRow) => ({
  userName: row.author_name ?? '',
  userAvatar: row.author_picture ?? undefined,
  likeCount: row.like_count ?? 0,
  liked: row.liked ?? false,
})

/** What staff decided about a post or reel. Only its author ever holds one that isn't approved. */
interface Reviewed {
  moderationStatus: string
  moderationReason?: string
}

/**
 * The status is passed on as plain text, and a null reason becomes undefined.
 */
const reviewOf = (row: { moderation_status: string; moderation_reason: string | null }): Reviewed => ({
  moderationStatus: row.moderation_status,
  moderationReason: row.moderation_reason ?? undefined,
})

export interface Post extends Liked, Reviewed {
  id: string
  userId: string
  userName: string
  userAvatar?: string
  content: string
  /**
   * An empty list, not an absent field, when the column is null, so readers can loop over it
   * without a check.
   */
  mediaUrls: string[]
  mediaType: string
  commentCount: number
  createdAt: string
}

/**
 * Written out field by field because the record's names differ from the view's, such as `userName`
 * for `author_name`, and because null content, media and media type get defaults instead of
 * becoming absent.
 */
export const toPost = (row: View<'feed_posts'>): Post => ({
  id: row.id,
  userId: row.user_id,
  ...bylineAndLikes(row),
  ...reviewOf(row),
  content: row.content ?? '',
  mediaUrls: row.media_urls ?? [],
  mediaType: row.media_type ?? '',
  commentCount: row.comment_count,
  createdAt: row.created_at,
})

export interface Reel extends Liked, Reviewed {
  id: string
  userId: string
  userName: string
  userAvatar?: string
  videoUrl: string
  thumbnailUrl?: string
  caption?: string
  commentCount: number
  viewCount: number
  createdAt: string
}

/**
 * Unlike a post's content, an empty caption or thumbnail is left undefined. The video's address
 * and the counts of comments and views are taken as they come, without a default.
 */
export const toReel = (row: View<'feed_reels'>): Reel => ({
  id: row.id,
  userId: row.user_id,
  ...bylineAndLikes(row),
  ...reviewOf(row),
  videoUrl: row.video_url,
  thumbnailUrl: row.thumbnail_url ?? undefined,
  caption: row.caption ?? undefined,
  commentCount: row.comment_count,
  viewCount: row.view_count,
  createdAt: row.created_at,
})

/** A comment on a post (`postId`) or on a reel (`reelId`). */
export interface Comment extends Liked {
  id: string
  postId?: string
  reelId?: string
  userId: string
  userName: string
  userAvatar?: string
  content: string
  stickerId?: string
  stickerImageUrl?: string
  messageType: 'text' | 'sticker'
  createdAt: string
  parentCommentId?: string
  /** All replies there are; `replies` holds the newest of them, oldest first. */
  replyCount: number
  replies: Comment[]
}

/**
 * `post_id` is taken out and put back as optional because a comment on a reel carries `reel_id`
 * instead. Replies are rows of the same kind, nested in their parent.
 */
type CommentRow = Omit<View<'feed_comments'>, 'post_id'> & {
  post_id?: string
  reel_id?: string
  replies?: CommentRow[]
}

/**
 * Calls itself for the replies, so nested rows are mapped to whatever depth they have, and a row
 * without replies gets an empty list. `replyCount` comes from the row, not from the list: a count
 * of 12 with 3 nested rows stays 12. A message type other than 'sticker' is read as 'text'. As it
 * is handed straight to `map`, a second parameter added here would receive the index.
 */
export const toComment = (row: CommentRow): Comment => ({
  id: row.id,
  postId: row.post_id,
  reelId: row.reel_id,
  userId: row.user_id,
  ...bylineAndLikes(row),
  content: row.content,
  stickerId: row.sticker_id ?? undefined,
  stickerImageUrl: row.sticker_image_url ?? undefined,
  messageType: row.message_type === 'sticker' ? 'sticker' : 'text',
  createdAt: row.created_at,
  parentCommentId: row.parent_comment_id ?? undefined,
  replyCount: row.reply_count ?? 0,
  replies: (row.replies ?? []).map(toComment),
})

// Messages

export interface Message {
  id: string
  conversationId: string
  senderId: string
  receiverId: string
  content: string
  mediaUrl?: string
  documentUrl?: string
  documentName?: string
  messageType: MessageType
  /**
   * Each side has its own flag, so deleting a message for one of them leaves it for the other.
   * `isDeletedFor` matches flag and member.
   */
  deletedForSender: boolean
  deletedForReceiver: boolean
  read: boolean
  createdAt: string
  /** The story that a story reply answers, and its preview picture. */
  statusId?: string
  statusPreviewUrl?: string
}

export const MESSAGE_COLUMNS =
  'id, conversation_id, sender_id, receiver_id, content, media_url, document_url, document_name, message_type, deleted_for_sender, deleted_for_receiver, read, created_at, status_id, status_preview_url'

/**
 * Only the type needs narrowing: the table has plain text, and the cast doesn't check it.
 * `messagePreview` shows the content for a type it doesn't know.
 */
export function toMessage(row: RowOf<'messages', typeof MESSAGE_COLUMNS>): Message {
  const message = fromColumns(MESSAGE_COLUMNS, row)
  return { ...message, messageType: message.messageType as MessageType }
}

/**
 * A flag counts only together with its own side's id. With `deletedForReceiver` set, the message
 * is gone for the receiver and still there for the sender; somebody who is neither gets false.
 */
export function isDeletedFor(memberId: string, message: Message) {
  return (
    (message.senderId === memberId && message.deletedForSender) ||
    (message.receiverId === memberId && message.deletedForReceiver)
  )
}

/**
 * May return '' for a message without text, and `toConversation` relies on that to fall back to
 * the row's own last message. It takes just the fields it reads, so a message not yet complete can
 * be previewed too.
 */
export function messagePreview(message: Pick<Message, 'messageType' | 'documentName' | 'content'>) {
  if (message.messageType === 'image') return '📷 Image'
  // Only a sticker without content gets the label; one with content passes on to the last line and
  // shows its text.
  if (message.messageType === 'sticker' && !message.content) return '🙂 Sticker'
  // `||` rather than `??`, so an empty name gets the general label as well as an absent one.
  if (message.messageType === 'document') return `📄 ${message.documentName || 'Document'}`
  return message.content
}

export interface Conversation {
  id: string
  participants: string[]
  /** One a participant, in the same order. */
  participantNames: string[]
  /**
   * Undefined entries hold the place of people without a picture, which keeps the index equal to
   * that in `participants`.
   */
  participantAvatars: (string | undefined)[]
  lastMessage: string
  lastMessageAt: string
  unreadCount: number
  /** The member talks with the assistant; a professional may be with them. */
  withAssistant: boolean
  /** The signed-in member is that professional. */
  asProfessional: boolean
}

/**
 * The last two columns are optional, so a query may leave them out; `toConversation` then takes
 * them as false.
 */
interface ConversationRow {
  id: string
  participant_ids: string[] | null
  last_message: string | null
  last_message_at: string | null
  created_at: string | null
  with_assistant?: boolean | null
  as_professional?: boolean | null
}

interface Participant {
  id: string
  full_name: string | null
  profile_picture: string | null
}

/**
 * `people` may come in any order and may lack participants. Without `newestMessage`, the last
 * message and its date come from the row.
 */
export function toConversation(
  row: ConversationRow,
  people: Participant[],
  newestMessage?: Message,
): Conversation {
  const participants = row.participant_ids ?? []
  // Somebody not found stays in the list as undefined. Filtering them out would shift the names:
  // for ['b', 'a'] with only 'a' known, the result has to be ['Unknown', 'Ana'].
  const found = participants.map(id => people.find(person => person.id === id))
  // The last message uses `||`, so an empty preview gives way to the row's text. The row holds no
  // count of unread messages, so that starts at 0 and is for the caller to fill in.
  return {
    id: row.id,
    participants,
    participantNames: found.map(person => person?.full_name ?? 'Unknown'),
    participantAvatars: found.map(person => person?.profile_picture ?? undefined),
    lastMessage: (newestMessage && messagePreview(newestMessage)) || row.last_message || '',
    lastMessageAt: newestMessage?.createdAt ?? row.last_message_at ?? row.created_at ?? '',
    unreadCount: 0,
    withAssistant: row.with_assistant ?? false,
    asProfessional: row.as_professional ?? false,
  }
}

/** Raised by the backend when a message contains words that strain relationships. */
export interface MessageWarning {
  id: string
  messageId: string
  conversationId: string
  userId: string
  partnerUserId?: string
  warningType?: string
  triggerWords: string[]
  messageContent?: string
  severity: 'low' | 'medium' | 'high'
  acknowledged: boolean
  acknowledgedAt?: string
  createdAt: string
}

export const MESSAGE_WARNING_COLUMNS =
  'id, message_id, conversation_id, user_id, partner_user_id, warning_type, trigger_words, message_content, severity, acknowledged, acknowledged_at, created_at'

/**
 * Severity is cast, not checked, and null trigger words become an empty list.
 */
export function toMessageWarning(
  row: RowOf<'message_warnings', typeof MESSAGE_WARNING_COLUMNS>,
): MessageWarning {
  const warning = fromColumns(MESSAGE_WARNING_COLUMNS, row)
  // The replacements must come after the spread. Before it, the undefined that `fromColumns`
  // leaves for a null column would overwrite the empty list.
  return {
    ...warning,
    triggerWords: warning.triggerWords ?? [],
    severity: warning.severity as MessageWarning['severity'],
  }
}

// Presence

export type Presence = 'online' | 'away' | 'busy' | 'offline'
export type Visibility = 'everyone' | 'contacts' | 'nobody'

export interface UserStatus {
  userId: string
  statusType: Presence
  customStatusText?: string
  /** Absent when the member doesn't show it. */
  lastActiveAt?: string
  statusVisibility: Visibility
  lastSeenVisibility: Visibility
  updatedAt?: string
}

const USER_STATUS_COLUMNS =
  'user_id, status_type, custom_status_text, last_active_at, status_visibility, last_seen_visibility, updated_at'

/**
 * The table holds the presence and both visibilities as text, and the casts narrow them without
 * checking. Null in `last_active_at` or `custom_status_text` leaves the field undefined.
 */
export function toUserStatus(row: RowOf<'user_status', typeof USER_STATUS_COLUMNS>): UserStatus {
  const fields = fromColumns(USER_STATUS_COLUMNS, row)
  return {
    ...fields,
    statusType: fields.statusType as Presence,
    statusVisibility: fields.statusVisibility as Visibility,
    lastSeenVisibility: fields.lastSeenVisibility as Visibility,
  }
}

// Notifications

/** Every kind that the backend tells. */
export type NotificationType =
  | 'ad_review'
  | 'anniversary_reminder'
  | 'appeal_decision'
  | 'booking'
  | 'cheating_alert'
  | 'dating_date_accepted'
  | 'dating_date_declined'
  | 'dating_date_request'
  | 'dating_like'
  | 'dating_match'
  | 'dating_super_like'
  | 'false_relationship_report'
  | 'false_relationship_resolved'
  | 'follow'
  | 'message'
  | 'moderation_warning'
  | 'partner_registered'
  | 'payment_approved'
  | 'payment_rejected'
  | 'payment_submission'
  | 'post_comment'
  | 'post_like'
  | 'professional_approved'
  | 'professional_rejected'
  | 'relationship_end_rejected'
  | 'relationship_end_request'
  | 'relationship_ended'
  | 'relationship_request'
  | 'relationship_verified'
  | 'session_request'
  | 'status_reaction'
  | 'verification_attempt'

export interface Notification {
  id: string
  userId: string
  type: NotificationType
  title: string
  message: string
  /** Ids of the things concerned. */
  data?: Record<string, unknown>
  read: boolean
  createdAt: string
}

export const NOTIFICATION_COLUMNS = 'id, user_id, type, title, message, data, read, created_at'

/**
 * A null message becomes '', while null data stays undefined. The casts check nothing: a kind
 * missing from `NotificationType` still comes through at run time, so code that chooses by type
 * should expect one.
 */
export function toNotification(row: RowOf<'notifications', typeof NOTIFICATION_COLUMNS>): Notification {
  const fields = fromColumns(NOTIFICATION_COLUMNS, row)
  return {
    ...fields,
    type: fields.type as NotificationType,
    message: fields.message ?? '',
    data: fields.data as Notification['data'],
  }
}

// Advertisements

export interface Advertisement {
  id: string
  title: string
  description: string
  imageUrl?: string
  linkUrl?: string
  type: string
  placement: AdPlacement
  active: boolean
  impressions: number
  clicks: number
  createdBy?: string
  createdAt: string
  updatedAt: string
  ctaType: string
  ctaPhone?: string
  ctaMessage?: string
  ctaMessengerId?: string
  ctaUrl?: string
  sponsorName?: string
  sponsorVerified: boolean
  userId?: string
  status: string
  rejectionReason?: string
  targeting?: Record<string, unknown>
  startDate?: string
  endDate?: string
  /**
   * A budget of 0 stays 0; undefined means that the column is empty. Tests for a missing budget
   * have to tell the two apart.
   */
  dailyBudget?: number
  totalBudget?: number
  /** The highest total budget that payments cover. */
  paidBudget: number
  spend: number
  billingStatus: string
  billingProvider?: string
  billingTxnId?: string
  promotedPostId?: string
  promotedReelId?: string
}

const ADVERTISEMENT_COLUMNS =
  'id, title, description, image_url, link_url, type, placement, active, impressions, clicks, created_by, created_at, updated_at, cta_type, cta_phone, cta_message, cta_messenger_id, cta_url, sponsor_name, sponsor_verified, user_id, status, rejection_reason, targeting, start_date, end_date, daily_budget, total_budget, paid_budget, spend, billing_status, billing_provider, billing_txn_id, promoted_post_id, promoted_reel_id'

/**
 * Columns that may be null in the table but are required here get a default: '' for texts and
 * 'feed' for the placement. The other nullable ones stay undefined.
 */
export function toAdvertisement(row: RowOf<'advertisements', typeof ADVERTISEMENT_COLUMNS>): Advertisement {
  const fields = fromColumns(ADVERTISEMENT_COLUMNS, row)
  return {
    ...fields,
    title: fields.title ?? '',
    description: fields.description ?? '',
    type: fields.type ?? '',
    placement: (fields.placement ?? 'feed') as AdPlacement,
    ctaType: fields.ctaType ?? '',
    targeting: fields.targeting as Advertisement['targeting'],
  }
}

// Relationships

export interface Relationship {
  id: string
  /** The member who registered it. */
  userId: string
  partnerName: string
  partnerPhone: string
  /** Absent while the partner has no account. */
  partnerUserId?: string
  type: RelationshipType
  status: 'pending' | 'verified' | 'ended'
  startDate?: string
  verifiedDate?: string
  endDate?: string
  privacyLevel?: string
  partnerFacePhoto?: string
  partnerDateOfBirthMonth?: number
  partnerDateOfBirthYear?: number
  partnerCity?: string
}

export const RELATIONSHIP_COLUMNS =
  'id, user_id, partner_name, partner_phone, partner_user_id, type, status, start_date, verified_date, end_date, privacy_level, partner_face_photo, partner_date_of_birth_month, partner_date_of_birth_year, partner_city'

/**
 * An empty partner name or phone becomes ''. `partnerUserId` is left undefined when null, so its
 * absence can still be told from an id.
 */
export function toRelationship(row: RowOf<'relationships', typeof RELATIONSHIP_COLUMNS>): Relationship {
  const fields = fromColumns(RELATIONSHIP_COLUMNS, row)
  return {
    ...fields,
    partnerName: fields.partnerName ?? '',
    partnerPhone: fields.partnerPhone ?? '',
    type: fields.type as RelationshipType,
    status: fields.status as Relationship['status'],
  }
}

export interface RelationshipRequest {
  id: string
  fromUserId: string
  fromUserName: string
  toUserId: string
  relationshipType: RelationshipType
  status: 'pending' | 'accepted' | 'rejected'
  createdAt: string
}

export const RELATIONSHIP_REQUEST_COLUMNS =
  'id, from_user_id, from_user_name, to_user_id, relationship_type, status, created_at'

/**
 * The name of the sender comes from the request's own row, so no account has to be read for it.
 */
export function toRelationshipRequest(
  row: RowOf<'relationship_requests', typeof RELATIONSHIP_REQUEST_COLUMNS>,
): RelationshipRequest {
  const fields = fromColumns(RELATIONSHIP_REQUEST_COLUMNS, row)
  return {
    ...fields,
    relationshipType: fields.relationshipType as RelationshipType,
    status: fields.status as RelationshipRequest['status'],
  }
}

export interface CheatingAlert {
  id: string
  /** The member alerted. */
  userId: string
  /** The member who caused it. */
  partnerUserId?: string
  alertType: string
  description: string
  read: boolean
  createdAt: string
}

export const CHEATING_ALERT_COLUMNS =
  'id, user_id, partner_user_id, alert_type, description, read, created_at'

/**
 * The fields already match `CheatingAlert`, so nothing is cast; a null partner is simply
 * undefined.
 */
export const toCheatingAlert = (
  row: RowOf<'cheating_alerts', typeof CHEATING_ALERT_COLUMNS>,
): CheatingAlert => fromColumns(CHEATING_ALERT_COLUMNS, row)

export interface Dispute {
  id: string
  relationshipId: string
  /** Absent once the admin who asked has left. */
  initiatedBy?: string
  disputeType: string
  description?: string
  status: string
  resolution?: string
  /** Not any more once an earlier one of the same member was declined. */
  canBeDeclined: boolean
  /**
   * `readEndRequests` passes the same column on as `endsAt`, the time at which a relationship ends
   * unless somebody declines.
   */
  autoResolveAt?: string
  resolvedAt?: string
  resolvedBy?: string
  createdAt: string
}

export const DISPUTE_COLUMNS =
  'id, relationship_id, initiated_by, dispute_type, description, status, resolution, can_be_declined, auto_resolve_at, resolved_at, resolved_by, created_at'

/**
 * `status` and `disputeType` remain plain strings, which is why no cast is needed here, unlike in
 * `toRelationship`.
 */
export const toDispute = (row: RowOf<'disputes', typeof DISPUTE_COLUMNS>): Dispute =>
  fromColumns(DISPUTE_COLUMNS, row)
